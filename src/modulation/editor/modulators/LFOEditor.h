// The window of one modulator: on the left a page for each of its modes, on the right its targets.
#pragma once

#include "modulation/editor/MModulationEditor.h"
#include "modulation/editor/MModulationWindow.h"
#include "modulation/editor/targets/MTargetPanel.h"

class LFOEditor final : public MModulationWindow {
 public:
  LFOEditor(MModulationEditor& editor, MLFO& modulator);
  ~LFOEditor() override;

  void Refresh() override;
  void Actualise() override;

 private:
  void AddCaptionButtons();
  void AddSwitch(MControl& captioned, const char* switchName, const char* text, const char* help, bool& setting);
  void AddModes(MControl& column);

  // With the targets, and whether it is enabled.
  void Store(const MXMLExchange& exchange);
  void OnRandom();
  void TakeRandomBack();
  void OnCopy();
  void OnPaste();
  void OnAdvancedDetectorSettings();

  MModulationEditor& m_editor;
  MLFO& m_lfo;
  MBindings m_bindings{&m_editor.plugin.processingLock};
  std::vector<MControl*> m_pages;
  MTargetPanel<MLFOParameter>* m_targets = nullptr;
  std::unique_ptr<MControl> m_advancedSettings;
  // From before the last random settings.
  struct Backup {
    MSameState same;
    MXMLItem settings;
  };
  std::optional<Backup> m_backup;
};
