// The window of one multiparameter: its name and mode, and its targets with their ranges or their banks.
#pragma once

#include "modulation/editor/MModulationWindow.h"
#include "modulation/editor/multiparameters/MBankPage.h"

class MEdit;

class MultiParameterEditor final : public MModulationWindow {
 public:
  MultiParameterEditor(MModulationEditor& editor, MMultiParameter& multiParameter);

  void Refresh() override;
  void Actualise() override;

 private:
  void AddClipboardButtons();
  void AddSettings(MControl& settings);
  MEdit& AddTextSetting(MControl& settings, const char* settingName, MString& text, const char* help);
  void ShowTexts();
  void ShowMode();

  void OnSetDefault();
  void OnEditInformation();
  void OnCopy();
  void OnPaste();

  MModulationEditor& m_editor;
  MMultiParameter& m_multiParameter;
  // Members are initialised in the order in which they stand here, so this has to come after
  // m_editor, from which it is taken, and before m_bindings, which gets its address.
  MSynchronizer& m_lock = m_editor.plugin.processingLock;
  MBindings m_bindings{&m_lock, [this] { m_editor.RefreshCaptions(); }};

  // These are null until the constructor has built the controls. ShowTexts and ShowMode use them
  // without a test.
  MEdit* m_name = nullptr;
  MEdit* m_group = nullptr;
  MControl* m_switchTime = nullptr;
  MBankPage::TargetPanel* m_targets = nullptr;
  MBankPage* m_banks = nullptr;
  // Keeps the modeless dialog alive after OnEditInformation has returned.
  std::unique_ptr<MControl> m_infoDialog;
};
