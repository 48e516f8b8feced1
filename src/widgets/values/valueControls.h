// All value controls, and the way to put one on a panel together with its label:
//
//   AddValueControl(panel, MValueControlKind::Knob, Translate("Gain"), "gain", std::make_unique<MValueGain>(0, -24,
//   24));
#pragma once

#include "widgets/values/MArrowSlider.h"
#include "widgets/values/MKnob.h"
#include "widgets/values/MSwitcher.h"
#include "widgets/values/MTracker.h"
#include "widgets/values/MValueButton.h"

enum class MValueControlKind : int32_t { Tracker, Knob, Button };
// For the editor mode as it is stored, which may be any number.
MValueControlKind ToValueControlKind(int32_t editorMode);

// Goes into the panel's last layout, or into a new grid of two columns. A tracker or a button stands behind its label;
// a knob shows the label itself, and takes the cells of both.
MControlValue& AddValueControl(MControl& panel, MValueControlKind kind, const MContentDataRef& label,
                               const MString& name, MValueHolder value);
// The same for what is too minor for a knob: it gets a tracker.
MControlValue& AddSimpleValueControl(MControl& panel, MValueControlKind kind, const MContentDataRef& label,
                                     const MString& name, MValueHolder value);
