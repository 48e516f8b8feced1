/*
 * Adds the header bar, the caption buttons, the menus and the settings window to the plug-in's
 * editor. A menu choice takes a detour: closing the menu posts m_choiceEvent, and only its
 * delivery runs the handler that ShowMenu stored. The caption buttons are made in
 * CreateEditorContents, and DestroyEditorContents clears the pointer to the one that is updated
 * later. The switch of the online exchange lives in the configuration, from which
 * UpdateExchangeAddress derives the address for the presets.
 */
#include "product/editor/MCustomEditor.h"

#include "core/ShieldEntry.h"
#include "core/text/Translate.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/layouts/layouts.h"
#include "presets/onlineExchange.h"
#include "product/editor/MHeaderBar.h"
#include "product/editor/channelModeTexts.h"
#include "product/editor/mainMenu.h"
#include "product/editor/settings/SettingsWindow.h"
#include "product/exchange.h"
#include "widgets/dialogs/messages.h"
#include "widgets/menus/MMenu.h"

using MCustomEditor = MVantorelAudioEffectPlugin::MCustomEditor;

namespace {

constexpr const char* kExchangeAttribute = "OnlinePresetExchange";

constexpr const char* kEditorHelp =
    "<name>Tessivar</name> is an equalizer with 7 bands, each of which can follow the level of the input. It can also "
    "equalize automatically, so that your audio sounds like another recording.";
constexpr const char* kChannelModeHelp =
    "<name>Channel mode button</name> shows which channels are processed, and lets you choose others, for example only "
    "the left or only the mid channel.";
constexpr const char* kSettingsHelp =
    "<name>Settings button</name> shows a menu with the settings of the plugin, its style and size, the editor modes, "
    "and the ways to contact Vantorel.";

}  // namespace

MCustomEditor::MCustomEditor(MVantorelAudioEffectPlugin& plugin, const MString& editorName)
    : MEffectEditor(plugin, editorName), m_plugin(plugin) {
  m_choiceEvent.Connect(this, [this](MOnItemParams<int32_t>* choice) {
    // The event is posted, so the editor may have been closed before it arrives.
    if (!IsOpened()) return;
    const MLifeGuard alive(*this);
    try {
      // The handler is taken out before it runs. It is then used once, survives if the editor goes
      // meanwhile, and can open a menu whose new handler isn't overwritten.
      std::exchange(m_onChoice, [](int32_t) {})(choice->item);
    } catch (const MException& error) {
      if (alive) ShowErrorMessage(error, this);
    }
  });
}

MCustomEditor::~MCustomEditor() = default;

// --- Building

void MCustomEditor::CreateEditorContents() {
  // The first layout has the bottom edge.
  auto& bar = AddLayout<MLayoutBottom>().Add<MHeaderBar>("container", *this);
  MEffectEditor::CreateEditorContents();
  ShowOnlyWhileEditing(bar);

  SetCaptionContent(
      MContentDataRef::FromRichText("<p singleline=1>" + m_plugin.productName + " <normal>(" + kVersionText + ")"));
  SetHelpText(LoadDocumentation(m_plugin.productName, kEditorHelp));

  m_channelModeButton = &AddCaptionButton("ChannelMode", "");
  m_channelModeButton->infoText = LoadDocumentation("FChannelMode", kChannelModeHelp);
  m_channelModeButton->clickEvent.Connect(this, [this] { ShowChannelModeMenu(); });
  UpdateChannelModeButton();

  MCaptionButton& settings = AddCaptionButton("settings", Translate("Settings"));
  settings.infoText = LoadDocumentation("FPluginSettings", kSettingsHelp);
  settings.clickEvent.Connect(this, [this] { ShowMainMenu(); });
}

void MCustomEditor::DestroyEditorContents() {
  // Cleared first, since the button goes with the contents and UpdateChannelModeButton tests this
  // pointer. The menu and the settings window go before the contents as well.
  m_channelModeButton = nullptr;
  m_menu.reset();
  m_settingsWindow.reset();
  MEffectEditor::DestroyEditorContents();
}

void MCustomEditor::Attach(HWND host) {
  UpdateExchangeAddress();
  MEffectEditor::Attach(host);
}

// The user may have switched the exchange in another instance.
void MCustomEditor::UpdateExchangeAddress() {
  const MString setting = GetConfigurationAttribute(kExchangeAttribute, "");
  // A configuration that can't be written is no reason to go without an editor.
  if (setting.IsEmpty()) {
    ShieldEntry("Main CreateEditorContents", [&] {
      // The attribute is tested again in here, so a value that has been stored since the read
      // above is kept.
      ChangePluginConfiguration([](MXMLItem& document) {
        if (!document.HasAttribute(kExchangeAttribute)) document.SetAttribute(kExchangeAttribute, "0");
      });
    });
  }
  // SetOnlineExchange stores 1 or 0: 1 gives the presets the web address, 0 an empty string.
  const bool isOn = MLocale::ParseInt64(setting, 10) != 0;
  m_plugin.presets.exchangeAddress = isOn ? GetWebAddress(kPresetExchangePath) : MString();
}

void MCustomEditor::Actualise() {
  UpdateChannelModeButton();
  MEffectEditor::Actualise();
}

// --- The menus

void MCustomEditor::ShowMenu(std::unique_ptr<MMenu> menu, std::function<void(int32_t)> onChoice) {
  m_menu = std::move(menu);
  m_onChoice = std::move(onChoice);
  // The choice is posted and not handled here, because the handler may show another menu, and
  // assigning m_menu would destroy this one in the middle of its own event. Closing without a
  // choice posts nothing.
  m_menu->closeEvent.Connect(this, [this, shown = m_menu.get()] {
    const int32_t value = shown->GetResultValue();
    if (value != MMenu::kNothingChosen) m_choiceEvent.Post(&g_EventProcessor, {nullptr, this, value});
  });
  m_menu->Show(this);
}

void MCustomEditor::ShowMainMenu() {
  try {
    ShowMenu(MakeMainMenu(*this), [this](int32_t command) { OnMainMenuCommand(*this, command); });
  } catch (const MException& error) {
    ShowErrorMessage(error, this);
  }
}

void MCustomEditor::ShowChannelModeMenu() {
  auto menu = std::make_unique<MMenu>(this, "ChannelModeMenu");
  // The loop index is also the entry's result value, which the handler below casts back to a mode.
  // This relies on Surround being the last enumerator and on values without gaps from 0.
  for (int32_t i = 0; i <= static_cast<int32_t>(MChannelMode::Surround); ++i) {
    const auto mode = static_cast<MChannelMode>(i);
    menu->AddEntry(MContentDataRef::FromRichText(ChannelModeEntryText(mode)), i).enabled =
        mode != MChannelMode::Surround || GetSurround();
  }
  ShowMenu(std::move(menu), [this](int32_t mode) { SetChannelMode(static_cast<MChannelMode>(mode)); });
}

// --- Settings

void MCustomEditor::OpenSettingsWindow() {
  // The old one writes down where it stood, and the new one opens there.
  if (m_settingsWindow) m_settingsWindow->HideWindow();
  UpdateExchangeAddress();
  // The new window is constructed before the assignment destroys the old one, so the old one's
  // destructor would come too late to leave its position for it.
  m_settingsWindow = std::make_unique<SettingsWindow>(*this);
  m_settingsWindow->Show(this);
}

void MCustomEditor::SetOnlineExchange(bool on) {
  SetConfigurationAttribute(kExchangeAttribute, on ? "1" : "0");
  UpdateExchangeAddress();
}

MChannelMode MCustomEditor::GetChannelMode() const {
  // The mode is copied into the return value while the lock is held; the guard ends after that.
  const MLockGuard processing(&m_plugin.processingLock);
  return m_plugin.channelMode;
}

void MCustomEditor::SetChannelMode(MChannelMode mode) {
  m_plugin.SetChannelMode(mode);
  Actualise();
}

void MCustomEditor::UpdateChannelModeButton() {
  if (m_channelModeButton) m_channelModeButton->content = GetChannelModeTexts(GetChannelMode()).shortName;
}
