// What the editor shows of an active preset: a knob or a button for each multiparameter that has a name, in a panel for
// each group. A name that begins with "*" hides it here. The editor makes a new one for each preset.
#pragma once

#include "gui/controls/MContainer.h"
#include "modulation/editor/multiparameters/MMultiParameterControls.h"

class MActivePresetPanel final : public MContainer {
 public:
  MActivePresetPanel(MControl* parentControl, const MString& panelName, MModulationEditor& editor);

 private:
  struct Shown {
    MMultiParameter* multiParameter;
    MString name;
    MString group;
    MString info;
    bool isButton;
  };

  static std::vector<Shown> CollectShown(MAudioEffectPluginToAudioPluginAdapter& plugin);
  void AddGroups(const std::vector<Shown>& shown);
  void AddControl(MLayout& row, const Shown& shown);

  MMultiParameterControls m_controls;
};
