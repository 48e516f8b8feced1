// A page of the modulator's window: the settings of one mode, in groups one below the other. This has what the five
// pages are made of; modulatorPages.h makes them.
#pragma once

#include "gui/controls/MContainer.h"
#include "modulation/editor/MModulationEditor.h"
#include "widgets/values/MBindings.h"

class MLayoutGrid;

class MModulatorPage final : public MContainer {
 public:
  // The label and the help are translated here.
  struct Setting {
    const char* name;
    const char* label;
    const char* help;
  };

  MModulatorPage(MControl* parentControl, const MString& pageName, MModulationEditor& editor, MLFO& modulator);

  MLFO& lfo;
  MAudioEffectPluginToAudioPluginAdapter& plugin;
  const MValueControlKind kind;
  // For settings that the host doesn't know.
  MBindings bindings{&plugin.processingLock, [this] { AfterEdit(); }};

  // A framed panel below what is there.
  MControl& AddGroup(const char* groupName, const MString& title, const char* help,
                     MCaptionType type = MCaptionType::Small);
  void AddGap();
  // Sliders always stand in two columns.
  MLayoutGrid& AddGrid(MControl& panel, int32_t wideColumns) const;
  // The switch in a group's caption, which enables its contents.
  void AddEnableButton(MControl& group, MShared<bool>& enabled, const char* help);
  void AddSideChainCheckBox();

  // In the panel's last grid. Without a value of its own, it has the range and the texts of the record.
  MControlValue& AddValue(MControl& panel, MPluginParameter& record, const Setting& setting,
                          std::unique_ptr<MValue> value = nullptr);
  // What the user changes goes to the host as automation.
  void AttachAutomation(MControlValue& control, MPluginParameter& record);

  // For an editor that shows the model by itself: it is actualised with the page.
  void AddEmbedded(MControl& editor) { m_embedded.push_back(&editor); }

  void Actualise() override;

 private:
  void AfterEdit();

  MPluginParameter* m_edited = nullptr;  // until the host has been told
  std::vector<MControl*> m_embedded;
};
