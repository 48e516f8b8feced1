// Controls for the parameter records of an effect or a modulator. Each edits a copy, which its bindings write into the
// record and read from it again.
#pragma once

#include "plugin/effect/MPluginParameter.h"
#include "widgets/values/valueControls.h"

class MBindings;
class MLayoutGrid;

// With a variable of its own, the record's range, default and texts. Null for a record that is no number and no list.
std::unique_ptr<MValue> MakeParameterValue(const MPluginParameter& parameter);

// Named by the record's identifier, with its help; numbers get the kind of control that is asked for. Null for records
// without a value. The record must outlive the control.
MControl* CreateParameterControl(MControl& parent, MPluginParameter& parameter, MValueControlKind kind,
                                 MBindings& bindings);

// The same in the next two cells of a grid, behind a label unless it shows the name itself.
MControl* AddParameterControl(MLayoutGrid& grid, MPluginParameter& parameter, MValueControlKind kind,
                              MBindings& bindings);
