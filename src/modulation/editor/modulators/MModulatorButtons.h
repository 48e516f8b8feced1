// The row of the modulators in the plug-in's editor. Each has a button that opens its window, with a box that enables
// it and a pencil that teaches it; the last button has a menu for all of them.
#pragma once

#include "gui/controls/MContainer.h"
#include "modulation/editor/MModulationEditor.h"
#include "presets/editor/MPresetBar.h"
#include "widgets/values/MBindings.h"

class MModulatorButtons final : public MContainer {
 public:
  MModulatorButtons(MControl* parentControl, const MString& rowName, MModulationEditor& editor);

 private:
  void AddButton(MLayout& row, MLFO& modulator);
  void UpdateModulatorTabCaptions();
  void OnModulatorButtonClick(MLFO& modulator);
  void ShowModulatorsMenu();

  MModulationEditor& m_editor;
  MModulation& m_modulation;
  std::array<MButton*, MModulation::kCount> m_buttons{};
  MBindings m_boxes;
  MPresetBar m_presets;
};
