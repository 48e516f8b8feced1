/*
 * Builds the settings window and applies each change as soon as a box or button is used. The
 * constructor fills three panels from the current state of the plugin, the editor and some global
 * settings. Every row is made by AddBox or AddButton, which wrap its handler in RunShowingErrors,
 * so a handler simply throws when it fails. A box is then set back, which keeps the window in step
 * with what really holds.
 */
#include "product/editor/settings/SettingsWindow.h"

#include "core/text/MFormat.h"
#include "gui/controls/MPanel.h"
#include "gui/layouts/layouts.h"
#include "presets/editor/presetDialogs.h"
#include "presets/onlineExchange.h"
#include "product/editor/MCustomEditor.h"
#include "product/editor/channelModeTexts.h"
#include "product/editor/settings/SurroundSettingsWindow.h"
#include "product/exchange.h"
#include "widgets/buttons/MButton.h"
#include "widgets/dialogs/messages.h"

using SettingsWindow = MVantorelAudioEffectPlugin::SettingsWindow;

namespace {

// The smaller the block, the more closely modulation is followed and the more CPU it takes. The
// size is also the identity of a level: it is handed to the plugin, compared with the plugin's
// current value, and makes up the name of the box, such as block32.
constexpr struct {
  const char* name;
  const char* help;
  int32_t blockSize;
} kProtectionLevels[] = {
    {"Minimal protection", "Minimal quality, minimal CPU hit.", 2048},
    {"Normal protection", "Normal quality, average CPU hit, usually good enough.", 256},
    {"High protection", "High quality, higher CPU hit.", 32},
    {"Very high protection", "Very high quality, very high CPU hit, artifacts very rare.", 8},
    {"Extreme protection", "Maximum quality, extreme CPU hit, artifacts caused only by digital audio limitations.", 1},
};

constexpr const char* kWindowHelp =
    "<name>Settings</name> define how the plugin works in your host, how many channels it processes, and how exactly "
    "it follows modulators and automation. The <img icon=Help> buttons explain each group.";
// The constants ending in Text label a box and also become its help, for which AddBox turns the
// bold tags into name tags. Their titles therefore have to be bold. Those ending in Help are used
// as help only and carry the name tags already.
constexpr const char* kExchangeText =
    "<p><b>Enable online preset exchange</b><p>This feature shares your presets and receives presets from other users.";
constexpr const char* kExchangeNowHelp =
    "<name>Exchange now button</name> sends your presets to Vantorel and adds the new ones from there to yours, "
    "whether the exchange is enabled or not.";
constexpr const char* kConfirmationsText =
    "<p><b>Show confirmations for destructive actions</b><p>Should a confirmation window be shown when reseting "
    "settings etc.?";
constexpr const char* kUpsamplingText =
    "<p><b>High-quality upsampling</b><p>Provides maximum quality when upsampling, but requires more CPU and induces "
    "latency.";
constexpr const char* kCompatibilityText =
    "<p><b>Automation compatibility mode</b><p>Fixes host automation assignments. Note that it is a system global "
    "setting.";
constexpr const char* kTabletText =
    "<p><b>Tablet mode</b><p>Enables better support for tablets at the expense of worse support for mouse.";
constexpr const char* kSurroundText =
    "<p><b>Activate surround</b><p>You may disable surround for some older hosts, which do not support surround "
    "compliant plugins.";
constexpr const char* kSurroundHelp =
    "<name>Surround settings button</name> lets you choose which of the surround channels are processed.";

}  // namespace

// The panels appear in the order in which they are added, since the grid has a single column.
SettingsWindow::SettingsWindow(MCustomEditor& editor)
    : MWindow(&editor, "Settings", Translate("Settings")), m_editor(editor), m_plugin(editor.GetPlugin()) {
  SaveOnlyPlacement();
  SetHelpText(Translate(kWindowHelp));
  auto& column = AddLayout<MLayoutGrid>(1);
  const auto addPanel = [&](const char* panelName, const char* title) -> MControl& {
    auto& panel = column.Add<MPanel>(panelName, MPanel::Framed);
    panel.SetCaption(Translate(title));
    return panel;
  };
  AddGeneralSettings(addPanel("general", "General settings"));
  AddChannelModes(addPanel("Channel", "Channel mode"));
  AddProtectionLevels(addPanel("Modulator", "Modulator & automation protection"));
}

// --- Building

void SettingsWindow::AddGeneralSettings(MControl& panel) {
  // The flag is shared with the processing, so it is read under the processing lock. The lambda
  // limits the lock to this one read: it is released before any control is built.
  const bool isHighQuality = [&] {
    const MLockGuard processing(&m_plugin.processingLock);
    return m_plugin.highQualityUpsampling;
  }();
  // The exchange has no flag of its own here: it counts as enabled while an exchange address is
  // set.
  AddBox(panel, "enableonlinepresetexchange", Translate(kExchangeText), !m_plugin.presets.exchangeAddress.IsEmpty(),
         [this](bool on) { OnOnlineExchangeChange(on); });
  AddButton(panel, "onlinepresetexchangenow", "Exchange now!", kExchangeNowHelp, &SettingsWindow::OnExchangeNow);
  AddBox(panel, "showconfirmations", Translate(kConfirmationsText), GetConfirmationEnabled(), SetConfirmationEnabled);
  AddBox(panel, "hqupsampling", Translate(kUpsamplingText), isHighQuality, [this](bool on) {
    const MLockGuard processing(&m_plugin.processingLock);
    m_plugin.highQualityUpsampling = on;
  });
  AddBox(panel, "automationcompatibilitymode", Translate(kCompatibilityText), m_plugin.automationCompatibilityMode,
         [this](bool on) { OnAutomationCompatibilityChange(on); });
  // The handler ignores its argument because the box is bound to g_TabletMode, and only the saving
  // is left to do.
  AddBox(panel, "TabletMode", Translate(kTabletText), g_TabletMode, [](bool) {
    MEditor::SaveTabletMode();
  }).BindState(&g_TabletMode);
  AddBox(panel, "SurroundActivated", Translate(kSurroundText), GetSurround(),
         [this](bool on) { OnSurroundActivatedChange(on); });
}

void SettingsWindow::AddChannelModes(MControl& panel) {
  const MChannelMode current = m_editor.GetChannelMode();
  const bool hasSurround = GetSurround();
  // Runs up to and including Surround, so it relies on that being the last mode. A mode added
  // after it would get no box.
  for (int32_t i = 0; i <= static_cast<int32_t>(MChannelMode::Surround); ++i) {
    const auto mode = static_cast<MChannelMode>(i);
    // The mode is captured by value, because the handler runs long after this loop variable is
    // gone.
    MCheckBox& box = AddBox(panel, Format("mode{0}", i), ChannelModeEntryText(mode), mode == current,
                            [this, mode](bool) { m_editor.SetChannelMode(mode); });
    // Without surround the mode stays listed but can't be chosen, and the button for its channels
    // is left out below.
    m_channelModes.Add(box).SetEnabled(mode != MChannelMode::Surround || hasSurround);
  }
  if (!hasSurround) return;
  AddButton(panel, "SurroundSettings", "Surround settings", kSurroundHelp, &SettingsWindow::ShowSurroundSettings);
}

// The box whose size equals the plugin's current value starts checked. If the plugin holds some
// other size, such as 64, none does.
void SettingsWindow::AddProtectionLevels(MControl& panel) {
  const int32_t current = m_plugin.GetLargestModulatedBlock();
  for (const auto& level : kProtectionLevels) {
    const int32_t size = level.blockSize;
    m_protectionLevels.Add(AddBox(panel, Format("block{0}", size),
                                  Format("<p><b>{0}</b><p>{1}", level.name, level.help), size == current,
                                  [this, size](bool) { m_plugin.SetLargestModulatedBlock(size); }));
  }
}

// Expects markup that is already translated and has its title in bold. The handler gets the new
// state of the box, and may throw to refuse it.
MCheckBox& SettingsWindow::AddBox(MControl& panel, const MString& boxName, const MString& markup, bool isOn,
                                  std::function<void(bool)> onChange) {
  auto& box = panel.AddLayout<MLayoutTop>().Add<MCheckBox>(boxName, MContentDataRef::FromRichText(markup), isOn);
  // The box explains itself already, but that is nothing to who asks for help.
  MString help = markup;
  // A title in bold, such as Tablet mode, thus becomes a name in the help text, as in the other
  // help texts here.
  help.ReplaceAllNoCase("<b>", "<name>");
  help.ReplaceAllNoCase("</b>", "</name>");
  box.SetHelpText(help);
  box.changeEvent.Connect(this, [this, &box, onChange] {
    // Handlers may show modal windows, during which this window can be closed. The guard is
    // therefore set up before the handler runs, and the box is touched afterwards only if it still
    // exists.
    const MLifeGuard alive(box);
    const bool on = box.IsChecked();
    // The order matters: the handler runs first, and only then is the guard asked. If enabling
    // fails, on is true and the box goes back to unchecked.
    if (!RunShowingErrors([&] { onChange(on); }) && alive) box.SetChecked(!on);
  });
  return box;
}

// Takes a member function without arguments, which is called on this window for every click. There
// is no state to restore after an error, so the result of RunShowingErrors isn't used.
void SettingsWindow::AddButton(MControl& panel, const MString& buttonName, const MString& text, const char* help,
                               void (SettingsWindow::*action)()) {
  const auto onClick = [this, action] { RunShowingErrors([&] { (this->*action)(); }); };
  panel.AddLayout<MLayoutTop>().Add<MButton>(buttonName, text, onClick).SetHelpText(Translate(help));
}

// Catches MException only; other exceptions pass through. If the window has gone while the action
// ran, the error isn't shown, as there is no owner left for the message, but the answer is still
// false.
bool SettingsWindow::RunShowingErrors(const std::function<void()>& action) {
  const MLifeGuard alive(*this);
  try {
    action();
    return true;
  } catch (const MException& error) {
    if (alive) ShowErrorMessage(error, this);
    return false;
  }
}

// --- The handlers

void SettingsWindow::OnOnlineExchangeChange(bool on) {
  // Asked for before anything is changed: if this throws, SetOnlineExchange isn't reached and
  // AddBox unchecks the box again. Disabling needs no address.
  if (on) RequireWebAddress(kPresetExchangePath);
  m_editor.SetOnlineExchange(on);
}

// The check box only rules the exchanges that nobody has asked for.
void SettingsWindow::OnExchangeNow() {
  const std::optional<int32_t> added =
      ExchangePresetsOnline(m_plugin.presets.library, RequireWebAddress(kPresetExchangePath), *this);
  // No value means that there is no result to report, so the window stays silent. Zero is a
  // result, namely an exchange that brought nothing new, and gets its own message.
  if (!added) return;
  ShowInformationMessage(*added > 0 ? MString(Format(Translate("{0} presets have been added."), *added))
                                    : Translate("There are no new presets available. Note that presets are managed by "
                                                "our administrators and this is done usually once a week."),
                         this);
}

void SettingsWindow::OnAutomationCompatibilityChange(bool on) {
  m_plugin.SetAutomationCompatibilityMode(on);
  ShowInformationMessage(
      Translate("The automation compatibility mode has been changed. You need to restart the plugin in order for the "
                "settings to change effect. Note that this setting should be disabled only if your host does not "
                "select correct parameters after updating the plugin."),
      this);
}

// Only the setting is changed. The Surround box and its button in the channel panel stay as the
// constructor made them until the window is opened anew.
void SettingsWindow::OnSurroundActivatedChange(bool on) {
  SetSurround(on);
  ShowInformationMessage(Translate("Please restart your host for the settings to take effect. You may also need to "
                                   "make your host rescan the plugins."),
                         this);
}

// The window is a temporary that lives for just this call, so it has to be modal.
void SettingsWindow::ShowSurroundSettings() { SurroundSettingsWindow(m_plugin).ShowModal(this); }
