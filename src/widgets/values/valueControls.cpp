/*
 * Creates a control of the asked kind on a panel and gives it its label. A knob goes into a grid
 * and holds the label itself; other kinds go to AddSimpleValueControl, which leaves the pairing
 * with the label to the panel.
 */
#include "widgets/values/valueControls.h"

#include "gui/layouts/MLayoutGrid.h"

MControlValue& AddValueControl(MControl& panel, MValueControlKind kind, const MContentDataRef& label,
                               const MString& name, MValueHolder value) {
  if (kind != MValueControlKind::Knob) return AddSimpleValueControl(panel, kind, label, name, std::move(value));

  // An empty panel has no last layout, and dynamic_cast gives null for one that isn't a grid;
  // either way a new grid is added.
  auto* grid = panel.layouts.IsEmpty() ? nullptr : dynamic_cast<MLayoutGrid*>(panel.layouts[panel.layouts.Count() - 1]);
  if (!grid) grid = &panel.AddLayout<MLayoutGrid>(2);
  auto& knob = grid->Add<MKnob>(name, std::move(value));
  knob.SetLabel(label);
  grid->SetHSpan(knob, 2);
  return knob;
}

MControlValue& AddSimpleValueControl(MControl& panel, MValueControlKind kind, const MContentDataRef& label,
                                     const MString& name, MValueHolder value) {
  MControlValue& control = kind == MValueControlKind::Button
                               ? static_cast<MControlValue&>(panel.Add<MValueButton>(name, std::move(value)))
                               : panel.Add<MTracker>(name, std::move(value));
  panel.AddLabeledControl(label, control);
  return control;
}

MValueControlKind ToValueControlKind(int32_t editorMode) {
  // -3 becomes Tracker and 7 becomes Button. A kind added to the enum needs a higher bound here.
  return static_cast<MValueControlKind>(std::clamp(editorMode, 0, 2));
}
