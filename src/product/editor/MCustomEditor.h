// The editor of the maker's plug-ins: the effect's frame, with the product's title, the two menus in the caption, and
// the bar of upsampling, gain compensation and slots along the bottom.
#pragma once

#include "modulation/editor/MEffectEditor.h"
#include "product/MVantorelAudioEffectPlugin.h"

class MMenu;

class MVantorelAudioEffectPlugin::MCustomEditor final : public MEffectEditor {
 public:
  static constexpr const char* kVersionText = "7.10";

  MCustomEditor(MVantorelAudioEffectPlugin& plugin, const MString& editorName);
  ~MCustomEditor() override;

  MVantorelAudioEffectPlugin& GetPlugin() const { return m_plugin; }

  // In place of the one that was opened before.
  void OpenSettingsWindow();
  MChannelMode GetChannelMode() const;
  void SetChannelMode(MChannelMode mode);
  // For all of the maker's plug-ins. Throws when it can't be written.
  void SetOnlineExchange(bool on);

  void Attach(HWND host) override;
  void Actualise() override;

 private:
  void CreateEditorContents() override;
  void DestroyEditorContents() override;
  void UpdateExchangeAddress();

  // The choice is acted on when the menu has gone.
  void ShowMenu(std::unique_ptr<MMenu> menu, std::function<void(int32_t value)> onChoice);
  void ShowMainMenu();
  void ShowChannelModeMenu();
  void UpdateChannelModeButton();

  MVantorelAudioEffectPlugin& m_plugin;
  MCaptionButton* m_channelModeButton = nullptr;  // null while there are no contents
  std::unique_ptr<MMenu> m_menu;                  // the latest
  std::unique_ptr<SettingsWindow> m_settingsWindow;
  std::function<void(int32_t)> m_onChoice;
  MEvent<MOnItemParams<int32_t>> m_choiceEvent;
};
