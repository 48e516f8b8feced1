// The frame that every effect has in a host: the caption with the presets, "Bypass" and the panic button; the effect's
// parameters and its own controls in the middle; the multiparameters and the modulators below.
#pragma once

#include "modulation/adapter/MAudioEffectPluginToAudioPluginAdapter.h"
#include "modulation/editor/MModulationEditor.h"
#include "plugin/editor/MEditor.h"

class MPerformanceView;
class MPluginParameters;

class MEffectEditor : public MAudioPlugin::MEditor {
 public:
  MEffectEditor(MAudioEffectPluginToAudioPluginAdapter& plugin, const MString& editorName);

  // For all instances of the plug-in. This editor is rebuilt with such controls.
  void SetEditorMode(int32_t mode);
  int32_t GetEditorMode() const;

  // A section of the documentation that the user has installed, else the built-in text, translated.
  static MString LoadDocumentation(const MString& section, const char* builtIn);

  void Actualise() override;
  void UpdateParameter(int32_t index) override;
  void OnTimer() override;

 protected:
  void CreateEditorContents() override;
  void DestroyEditorContents() override;
  // For what a subclass adds: the performance view is to go without it.
  void ShowOnlyWhileEditing(MControl& control);

 private:
  void AddCaptionButtons();
  void AddPanels(MControl& contents);
  // Answers whether the button has changed.
  bool ShowBypass();

  MAudioEffectPluginToAudioPluginAdapter& m_plugin;
  MModulationEditor m_modulation{m_plugin, *this};

  bool m_wasBypassed = false;  // when the editor last knew

  // Null while there are no contents.
  MCaptionButton* m_bypass = nullptr;
  MPluginParameters* m_parameters = nullptr;
  MPerformanceView* m_performanceView = nullptr;  // also without active presets
};
