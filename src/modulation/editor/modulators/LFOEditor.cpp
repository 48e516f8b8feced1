/*
 * Builds and runs the window of one MLFO: tabs choose its mode, each tab has a page, and a panel
 * beside them holds the targets. The controls are tied to the modulator through m_bindings, so
 * Actualise brings its current values into them, and Refresh does so after renewing the targets.
 * Copy, paste, random and its undo move the settings as an XML item, in the direction given by the
 * exchange's storing flag. The window makes these transfers under the plugin's processingLock and
 * refreshes the captions after releasing it.
 */
#include "modulation/editor/modulators/LFOEditor.h"

#include "core/text/Translate.h"
#include "dsp/editor/MDynamicsProcessorAdvancedSettings.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/layouts/layouts.h"
#include "gui/system/clipboard.h"
#include "io/xml/MXMLExchangeDocument.h"
#include "modulation/editor/modulators/MModulatorPage.h"
#include "modulation/editor/modulators/modulatorPages.h"
#include "presets/editor/MPresetBar.h"
#include "widgets/dialogs/messages.h"
#include "widgets/tabs/MTabSet.h"

namespace {

// Copy and paste must register the same name, or paste would not find what copy stored.
constexpr const char* kClipboardFormat = "VantorelModulator";

constexpr const char* kRandomHelp =
    "<name>Random button</name> generates random settings using existing presets. Note that unlike copy & paste, "
    "presets & randomization does NOT affect the set of parameters being modified, hence it serves to optimize "
    "adjustment of modulator behaviour assuming you already specified set of parameters to control.<p>If you hold "
    "<control>Shift</control>, the plugin will undo previous randomization.";
constexpr const char* kTooFewPresets =
    "Random settings are made of presets, and there are less than two. You can store some using the Presets button.";
constexpr const char* kWindowHelp =
    "<name>Modulator</name> changes parameters of the plugin by itself, for example in a rhythm or following the "
    "input. Choose how it moves on the left side, and the parameters that it controls in the list on the right side.";
constexpr const char* kReadHelp =
    "<name>R button</name> enables automation read. The value recorded with the W button then overrides the normal "
    "modulator behaviour. The results may differ when automation is used, with potentially lower audio quality and "
    "slower response.";
constexpr const char* kWriteHelp =
    "<name>W button</name> enables automation write. It records the modulator value, so that you can edit it and read "
    "it back with the R button. The results may differ when automation is used, with potentially lower audio quality "
    "and slower response.";
constexpr const char* kModeHelp =
    "<name>Mode</name> defines the way the modulator works. <value>Normal</value> mode uses a standard oscillator to "
    "drive the parameters. <value>Follower</value> mode uses level of input signal. <value>Envelope</value> generates "
    "an envelope using MIDI notes or following input signal level. <value>Random</value> generates randomized output "
    "which is however the same everytime you render the song. <value>Pitch</value> detects and follows pitch of the "
    "input.";

// GetIndex counts from 0 and the user from 1, so index 0 gives a window named "ModulatorEditor1".
MString GetNumber(const MLFO& modulator) { return MString::FromInt64(modulator.GetIndex() + 1); }

}  // namespace

// --- Building

LFOEditor::LFOEditor(MModulationEditor& editor, MLFO& modulator)
    : MModulationWindow("ModulatorEditor" + GetNumber(modulator), Translate("Modulator ") + GetNumber(modulator)),
      m_editor(editor),
      m_lfo(modulator) {
  SetMinClientSize(300, 0);
  LoadHelp("FModulator", kWindowHelp);

  auto& columns = AddLayout<MLayoutHorizontal>();
  AddModes(columns.Add<MContainer>("CRight"));
  // Refresh and Actualise use m_targets without a null check, so it is set before
  // AddCaptionButtons connects presetChanged to Refresh.
  m_targets = &columns.Add<MTargetPanel<MLFOParameter>>("LFOParameters", modulator, editor.plugin,
                                                        editor.GetValueControlKind());
  AddSwitch(*m_targets, "RestoreWhenDisabled", "Restore when disabled",
            "<name>Restore when disabled button</name> makes the LFO restore the original parameter values when "
            "disabled by automation or modulation. Normally when you manually disable the LFO, the original values are "
            "restored as it is usually desired. However when you control the LFO enable state by automation or "
            "modulation, you may or may not want this to happen.",
            modulator.restoreWhenDisabled);
  AddCaptionButtons();
}

LFOEditor::~LFOEditor() = default;

void LFOEditor::AddCaptionButtons() {
  auto& random = AddCaptionButton("random", Translate("Random"));
  random.infoText = Translate(kRandomHelp);
  random.separated = true;
  random.clickEvent.Connect(this, [this] { OnRandom(); });
  auto& copy = AddCaptionButton("ModulatorCopy", MStdIcon::ClipboardCopy);
  copy.infoText = Translate("<name><img icon=ClipboardCopy> button</name> copies the modulator to the clipboard.");
  copy.clickEvent.Connect(this, [this] { OnCopy(); });
  auto& paste = AddCaptionButton("ModulatorPaste", MStdIcon::ClipboardPaste);
  paste.infoText = Translate("<name><img icon=ClipboardPaste> button</name> loads the modulator from the clipboard.");
  paste.separated = true;
  paste.clickEvent.Connect(this, [this] { OnPaste(); });

  AddPresetBar(*this, m_lfo.presets);
  // A preset changes settings without going through the controls, so everything shown is read
  // again, the advanced settings window included.
  m_lfo.presets.presetChanged.Connect(this, [this] { Refresh(); });
  AddSwitch(*this, "AutomationR", " R ", kReadHelp, m_lfo.automationRead);
  AddSwitch(*this, "AutomationW", " W ", kWriteHelp, m_lfo.automationWrite);
}

// The getter and the setter keep a reference to the caller's field itself, so the field must
// outlive m_bindings. Callers therefore pass members of the modulator, not locals.
void LFOEditor::AddSwitch(MControl& captioned, const char* switchName, const char* text, const char* help,
                          bool& setting) {
  auto& button = captioned.AddCaptionButton(switchName, text, MCaptionButton::Switch);
  button.infoText = Translate(help);
  m_bindings.BindCopy(
      {captioned, button}, [&setting] { return setting; }, [&setting](bool on) { setting = on; });
}

// Tabs and pages are made in pairs: addPage puts a page into the switch layout, hands it to its
// tab and keeps it in m_pages for Actualise. The binding at the end ties the chosen tab to
// m_lfo.mode.
void LFOEditor::AddModes(MControl& column) {
  auto& tabs = column.AddLayout<MLayoutTop>().Add<MTabSet>("Mode", MTabSet::FitAllButtons);
  tabs.SetFont(MStdFont::Large1);
  tabs.SetHelpText(Translate(kModeHelp));
  auto& pages = column.AddClient<MPanel>("ModePanel", MPanel::Framed).AddLayout<MLayoutSwitch>();
  const auto addPage = [&](const char* pageName) -> MModulatorPage& {
    auto& page = pages.Add<MModulatorPage>(pageName, m_editor, m_lfo);
    tabs.AddTab(MContentDataRef(Translate(pageName), MContentDataRef::kCentered), &page);
    m_pages.push_back(&page);
    return page;
  };
  // In the order of MLFOMode.
  FillNormalPage(addPage("Normal"));
  // The page gets only a callback, because this window owns the advanced settings window and has
  // to refresh it.
  FillFollowerPage(addPage("Follower"), [this] { OnAdvancedDetectorSettings(); });
  FillEnvelopePage(addPage("Envelope"));
  FillRandomPage(addPage("Random"));
  FillPitchPage(addPage("Pitch"));
  m_bindings.BindCopy(
      tabs, [this] { return m_lfo.mode; }, [this](MLFOMode mode) { m_lfo.mode = mode; });
}

// --- Showing

void LFOEditor::Refresh() {
  m_targets->Refresh();
  Actualise();
  // Null until the user first asks for the advanced settings.
  if (m_advancedSettings) m_advancedSettings->Actualise();
}

void LFOEditor::Actualise() {
  m_bindings.Refresh();
  m_targets->Actualise();
  // The pages of the other modes are refreshed too, so that they are current when the user changes
  // tabs.
  for (MControl* page : m_pages) page->Actualise();
}

// --- What the user does

void LFOEditor::Store(const MXMLExchange& exchange) {
  {
    const MLockGuard guard(&m_editor.plugin.processingLock);
    // With true the targets and the enabled state go along. The random functions pass false, since
    // random settings must leave the targets alone.
    m_lfo.Store(exchange, true);
  }
  // Storing changes nothing in the modulator, so only a load has to renew the captions.
  if (!exchange.storing) m_editor.RefreshCaptions();
}

// The current settings are saved before LoadRandomPreset overwrites them. There is one backup,
// replaced each time: after two clicks, a Shift-click brings back the settings from between them,
// not those from before the first.
void LFOEditor::OnRandom() {
  if (GetInputState() & MModifierShift) return TakeRandomBack();
  {
    const MLockGuard guard(&m_editor.plugin.processingLock);
    m_backup.emplace(MSameState(&m_editor.plugin.stateLoads));
    m_lfo.Store({true, &m_backup->settings}, false);
  }
  // The window may be gone when LoadRandomPreset returns, so this is tested before the window
  // serves as the parent of the message.
  const MLifeGuard alive(*this);
  if (m_lfo.presets.LoadRandomPreset() == 0 && alive) ShowInformationMessage(Translate(kTooFewPresets), this);
}

void LFOEditor::TakeRandomBack() {
  // Taking the backup out empties m_backup, so a second Shift-click in a row finds nothing and
  // returns.
  std::optional<Backup> backup = std::exchange(m_backup, std::nullopt);
  if (!backup) return;
  {
    const MLockGuard guard(&m_editor.plugin.processingLock);
    // Tied to the plugin's stateLoads and tested under the lock that also covers the restore. If
    // it no longer holds, the backup is dropped and the modulator stays as it is.
    if (!backup->same) return;
    m_lfo.Store({false, &backup->settings}, false);
  }
  m_editor.RefreshCaptions();
}

void LFOEditor::OnCopy() {
  MXMLExchangeDocument document("Modulator");
  Store(document);
  SaveXMLItemToClipboard(RegisterClipboardFormatByName(kClipboardFormat), *document.item);
}

void LFOEditor::OnPaste() {
  MXMLItem pasted;
  LoadXMLItemFromClipboard(RegisterClipboardFormatByName(kClipboardFormat), pasted);
  // The storing flag is false, so this loads, and through Store it replaces the targets and the
  // enabled state as well.
  Store({false, &pasted});
}

void LFOEditor::OnAdvancedDetectorSettings() {
  MLFOFollower& follower = m_lfo.follower;
  MSynchronizer& lock = m_editor.plugin.processingLock;
  const MDynamicsProcessorAdvancedSettings::Subject subject = {follower.follower, follower.detector, follower.sideChain,
                                                               lock};
  // The new window is complete before the assignment destroys the one from an earlier click. The
  // member keeps it alive after this function returns.
  m_advancedSettings = std::make_unique<MDynamicsProcessorAdvancedSettings>(
      "AdvancedDetectorSettings", Translate("Advanced settings"), subject, m_editor.GetValueControlKind());
  // The handler outlives this function. That works because follower and lock are references:
  // capturing them refers to the objects in the modulator and the plugin. A local object captured
  // this way would dangle.
  m_advancedSettings->changeEvent.Connect(this, [&] {
    const MLockGuard guard(&lock);
    follower.ApplySettings();
  });
  m_advancedSettings->Show(this);
}
