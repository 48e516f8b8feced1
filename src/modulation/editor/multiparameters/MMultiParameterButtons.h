// The row of the multiparameters in the plug-in's editor. Each has a button that opens its window, with a pencil that
// teaches it and the slider or switch that moves it.
#pragma once

#include "gui/controls/MContainer.h"
#include "modulation/editor/multiparameters/MMultiParameterControls.h"

class MLayoutSwitch;

class MMultiParameterButtons final : public MContainer {
 public:
  MMultiParameterButtons(MControl* parentControl, const MString& rowName, MModulationEditor& editor);

 private:
  struct Tab {
    MButton* button;
    MLayoutSwitch* editors;
    MControl* slider;
    MControl* switchButton;
  };

  void AddButton(MLayout& row, MMultiParameter& multiParameter);
  void UpdateMultiParameterTabCaptions();
  void OnButtonClick(MMultiParameter& multiParameter);
  void OnLearnRequest(MMultiParameter& multiParameter);

  MModulationEditor& m_editor;
  MModulation& m_modulation;
  std::array<Tab, MModulation::kCount> m_tabs{};
  MMultiParameterControls m_controls;
};
