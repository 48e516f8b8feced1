// The window behind the main menu's "Settings": general settings, the channel mode, and how finely modulation and
// automation are followed. It shows what held when it was made, and every box acts at once.
#pragma once

#include "gui/controls/MWindow.h"
#include "product/MVantorelAudioEffectPlugin.h"
#include "widgets/buttons/MCheckBox.h"

class MVantorelAudioEffectPlugin::SettingsWindow final : public MWindow {
 public:
  class SurroundSettingsWindow;

  explicit SettingsWindow(MCustomEditor& editor);

 private:
  void AddGeneralSettings(MControl& panel);
  void AddChannelModes(MControl& panel);
  void AddProtectionLevels(MControl& panel);
  // Both add a row to the panel. The user is shown what the handler throws, and the box goes back to what it was.
  MCheckBox& AddBox(MControl& panel, const MString& boxName, const MString& markup, bool isOn,
                    std::function<void(bool)> onChange);
  void AddButton(MControl& panel, const MString& buttonName, const MString& text, const char* help,
                 void (SettingsWindow::*action)());
  // Answers whether it ended without an error.
  bool RunShowingErrors(const std::function<void()>& action);

  void OnOnlineExchangeChange(bool on);
  void OnExchangeNow();
  void OnAutomationCompatibilityChange(bool on);
  void OnSurroundActivatedChange(bool on);
  void ShowSurroundSettings();

  MCustomEditor& m_editor;
  MVantorelAudioEffectPlugin& m_plugin;
  MCheckBoxGroup m_channelModes;
  MCheckBoxGroup m_protectionLevels;
};
