// Ties sliders, knobs and switches to the multiparameters that they move. The row of buttons and the panel of the
// active preset each have one.
#pragma once

#include "modulation/editor/MModulationEditor.h"
#include "values/MValueNumber.h"
#include "widgets/values/MBindings.h"

class MMultiParameterControls : public MEventTarget {
 public:
  static constexpr int32_t kLongestCaption = 32;  // of a name: they stand side by side

  explicit MMultiParameterControls(MModulationEditor& editor);

  // Gives the control its value.
  void BindValue(MControlValue& control, MMultiParameter& multiParameter);
  void BindSwitch(MButton& button, MMultiParameter& multiParameter);

  // Follows every change of a value by itself.
  void UpdateMultiParameterControls();

 private:
  struct Slider {
    MMultiParameter& multiParameter;
    MControlValue& control;
    MValueNumber<double>& value;
    MString text;  // that it shows
  };
  struct Switch {
    MMultiParameter& multiParameter;
    MButton& button;
  };

  MModulationEditor& m_editor;
  MBindings m_bindings;
  std::vector<Slider> m_sliders;
  std::vector<Switch> m_switches;
};
