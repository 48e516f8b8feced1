/*
 * Lays out the settings in a grid above a panel of targets, whose pages hold either the ranges or
 * the banks, as the mode asks. Name and group are read and written by hand under the processing
 * lock, while the switchers and the switch time go through m_bindings, which is given the same
 * lock. Refresh brings all of it up to date; Actualise leaves out the texts and the choice of the
 * page. Copy and paste pass the multiparameter through the clipboard as XML.
 */
#include "modulation/editor/multiparameters/MultiParameterEditor.h"

#include "core/text/Translate.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/layouts/layouts.h"
#include "gui/system/clipboard.h"
#include "io/xml/MXMLExchangeDocument.h"
#include "values/MValueEnum.h"
#include "values/MValueScalePower.h"
#include "values/UnitValues.h"
#include "widgets/buttons/MButton.h"
#include "widgets/dialogs/MEditTextDialog.h"
#include "widgets/edits/MEdit.h"

namespace {

// Copy and paste register their format by this one name. With two different names, paste wouldn't
// find what copy has stored.
constexpr char kClipboardFormat[] = "VantorelMultiParameter";
constexpr char kWindowHelp[] =
    "<name>Multiparameter</name> is one control for several parameters of the plugin. Each of them moves through a "
    "range of its own.";
constexpr char kNameHelp[] =
    "<name>Name</name> is shown on the multiparameter button, and names the multiparameter on the panel of an active "
    "preset. If it begins with *, the multiparameter is hidden there.";
constexpr char kGroupHelp[] =
    "<name>Group</name> puts multiparameters together: those of one group share a panel in an active preset.";
constexpr char kModeHelp[] =
    "<name>Mode</name> defines how the multiparameter is controlled.<p><value>Normal</value> is a "
    "slider.<p><value>Switch</value> is a button with two states, which goes from 0% to 100% over the switch time, "
    "and back at the next press.<p><value>Trigger</value> goes up and back down with one "
    "press.<p><value>Banks</value> is a slider that moves between stored settings.";
constexpr char kValueModeHelp[] =
    "<name>Value mode</name> defines how the value is displayed. <value>Percents</value> shows 0% to 100%, <value>By "
    "first parameter</value> shows the value of the first target parameter in its own units.";
constexpr char kSwitchTimeHelp[] =
    "<name>Switch time</name> defines the time needed to go from the minimum to the maximum or back. It is used only "
    "in Switch and Trigger mode.";
constexpr char kInformationHelp[] =
    "<name>Edit information button</name> lets you write down what the multiparameter is for. Active presets show it "
    "as its help.";

// Counts from one, as the user does: index 0 gives "1". The constructor puts it into the window's
// name as well as its title.
MString GetNumber(const MMultiParameter& multiParameter) { return MString::FromInt64(multiParameter.GetIndex() + 1); }

}  // namespace

// --- Building

MultiParameterEditor::MultiParameterEditor(MModulationEditor& editor, MMultiParameter& multiParameter)
    : MModulationWindow("MultiParameterEditor" + GetNumber(multiParameter),
                        Translate("Multiparameter ") + GetNumber(multiParameter)),
      m_editor(editor),
      m_multiParameter(multiParameter) {
  SetMinClientSize(700, 0);
  LoadHelp("FMultiParameter", kWindowHelp);
  AddClipboardButtons();
  AddSettings(AddLayout<MLayoutTop>().Add<MContainer>("global"));

  // The panel has to come first: the bank page is added to the panel's pages and takes the panel
  // as an argument.
  m_targets = &AddClient<MBankPage::TargetPanel>("MultiParamParameters", multiParameter, editor.plugin,
                                                 editor.GetValueControlKind());
  m_banks = &m_targets->GetPages().Add<MBankPage>("Bank", editor, multiParameter, *m_targets);
  // The bank page follows the panel, so that it is refreshed whenever the panel reports that it
  // has been.
  m_targets->refreshedEvent.Connect(m_banks, [this] { m_banks->Refresh(); });
  ShowTexts();
  // Uses m_switchTime, m_targets and m_banks, so it can only run once all of them have been
  // created.
  ShowMode();
}

void MultiParameterEditor::AddClipboardButtons() {
  auto& copy = AddCaptionButton("Copy", MStdIcon::ClipboardCopy);
  copy.infoText = Translate("<name><img icon=ClipboardCopy> button</name> copies the multiparameter to the clipboard.");
  copy.clickEvent.Connect(this, [this] { OnCopy(); });
  auto& paste = AddCaptionButton("Paste", MStdIcon::ClipboardPaste);
  paste.infoText =
      Translate("<name><img icon=ClipboardPaste> button</name> loads the multiparameter from the clipboard.");
  paste.clickEvent.Connect(this, [this] { OnPaste(); });
}

void MultiParameterEditor::AddSettings(MControl& settings) {
  auto& grid = settings.AddLayout<MLayoutGrid>(4);
  m_name = &AddTextSetting(settings, "Name", m_multiParameter.name, kNameHelp);
  m_group = &AddTextSetting(settings, "Group", m_multiParameter.group, kGroupHelp);

  const auto add = [&](const char* label, MControl& control, const char* help) {
    control.SetHelpText(Translate(help));
    settings.AddLabeledControl(Translate(label), control);
  };
  auto mode = std::make_unique<MValueEnum<MMultiParameterMode>>(MMultiParameterMode::Normal);
  add("Mode", m_bindings.Bind(settings.Add<MSwitcher>("Mode", std::move(mode)), m_multiParameter.mode), kModeHelp);
  auto valueMode = std::make_unique<MValueEnum<MMultiParameterValueMode>>(MMultiParameterValueMode::Percents);
  add("Value mode",
      m_bindings.Bind(settings.Add<MSwitcher>("ValueMode", std::move(valueMode)), m_multiParameter.valueMode),
      kValueModeHelp);

  auto time = std::make_unique<MValueTimeMS>(1.0, 0, 60);
  // The steps are set before the value is moved into its scale, because the pointer is empty
  // afterwards.
  time->inc = 0.001;
  time->maxinc = 0.01;
  // The switch time is reached through GetValue and SetValue, so it is bound by a pair of
  // functions, whereas the two modes are bound directly as fields.
  m_switchTime = &m_bindings.Bind(
      settings.Add<MTracker>("SwitchTime", std::make_unique<MValueScaleSqr>(std::move(time))),
      [this] { return m_multiParameter.switchTime.GetValue(); },
      [this](double seconds) { m_multiParameter.switchTime.SetValue(seconds); });
  add("Switch time", *m_switchTime, kSwitchTimeHelp);
  // Three columns and the one of the label fill a row of the four-column grid.
  grid.SetHSpan(*m_switchTime, 3);

  auto& setDefault =
      grid.Add<MButton>("SetDefault", Translate("Set current value as defaut"), [this] { OnSetDefault(); });
  setDefault.SetHelpText(Translate(
      "<name>Set current value as defaut</name> stores current value as default one for the multiparameter."));
  // Two columns for this button and two for the next let them share a row.
  grid.SetHSpan(setDefault, 2);
  auto& information = grid.Add<MButton>("Info", Translate("Edit information about the multiparameter"),
                                        [this] { OnEditInformation(); });
  information.SetHelpText(Translate(kInformationHelp));
  grid.SetHSpan(information, 2);
}

// The text is a reference to the multiparameter's own string, into which the handler writes, so
// that string has to outlive the edit. The setting's name serves twice: as it is for the control,
// and translated for the label.
MEdit& MultiParameterEditor::AddTextSetting(MControl& settings, const char* settingName, MString& text,
                                            const char* help) {
  auto& edit = settings.Add<MEdit>(settingName);
  edit.SetHelpText(Translate(help));
  edit.changeEvent.Connect(this, [this, &edit, &text] {
    {
      // Only the assignment needs the lock. The captions are refreshed once it has been released.
      const MLockGuard guard(&m_lock);
      text = edit.GetText();
    }
    m_editor.RefreshCaptions();
  });
  settings.AddLabeledControl(Translate(settingName), edit);
  return edit;
}

// --- Showing

void MultiParameterEditor::Refresh() {
  ShowTexts();
  m_bindings.Refresh();
  m_targets->Refresh();
  ShowMode();
}

void MultiParameterEditor::Actualise() {
  m_bindings.Refresh();
  m_targets->Actualise();
  // Called directly here, whereas Refresh reaches the bank page through the panel's
  // refreshedEvent.
  m_banks->Actualise();
}

// Each text is copied under the lock and compared after it, so that no control is touched while
// the lock is held. An edit that already shows the stored text isn't set again.
void MultiParameterEditor::ShowTexts() {
  const auto show = [this](MEdit& edit, const MString& stored) {
    MString text;
    {
      const MLockGuard guard(&m_lock);
      text = stored;
    }
    // What the user is typing gets here a moment later.
    if (text != edit.GetText() && !edit.changeEvent.IsQueued()) edit.SetText(text);
  };
  show(*m_name, m_multiParameter.name);
  show(*m_group, m_multiParameter.group);
}

void MultiParameterEditor::ShowMode() {
  bool isButton, hasBanks;
  {
    const MLockGuard guard(&m_lock);
    isButton = m_multiParameter.IsButton();
    hasBanks = m_multiParameter.mode == MMultiParameterMode::Banks;
  }
  // The switch time matters only to the modes that act as a button, so it is disabled in the
  // others.
  m_switchTime->SetEnabled(isButton);
  // Switches only when the wrong page is visible. If hasBanks is true, a hidden bank page or a
  // visible range page calls for it; when the bank page alone is shown, both halves are false and
  // nothing happens.
  if (m_banks->flags.visible != hasBanks || m_targets->GetRangePage().flags.visible == hasBanks) {
    m_targets->GetPages().SwitchTo(hasBanks ? m_banks : &m_targets->GetRangePage());
  }
}

// --- What the user does

void MultiParameterEditor::OnSetDefault() {
  {
    const MLockGuard guard(&m_lock);
    // Only the default changes here, not the value. MMultiParameterControls copies it into its
    // sliders at its next update.
    m_multiParameter.value.continuous.defaultValue = m_multiParameter.value.GetValue();
  }
  m_editor.RefreshCaptions();
}

void MultiParameterEditor::OnEditInformation() {
  MString info;
  {
    const MLockGuard guard(&m_lock);
    info = m_multiParameter.info;
  }
  // The dialog is modeless, so this method returns while it is still open. It therefore gets a
  // copy of the text, and the lambda takes the lock for itself when the new text arrives.
  // Assigning to m_infoDialog deletes a dialog that it still holds from an earlier click.
  m_infoDialog = AskForMultiLineTextModeless(
      Translate("Specify multiparameter information"), info,
      [this](const MString& text) {
        const MLockGuard guard(&m_lock);
        m_multiParameter.info = text;
      },
      this);
}

void MultiParameterEditor::OnCopy() {
  MXMLExchangeDocument document("MultiParameter");
  m_multiParameter.Store(document);
  SaveXMLItemToClipboard(RegisterClipboardFormatByName(kClipboardFormat), *document.item);
}

void MultiParameterEditor::OnPaste() {
  MXMLItem pasted;
  LoadXMLItemFromClipboard(RegisterClipboardFormatByName(kClipboardFormat), pasted);
  // Store works in both directions: OnCopy has it write into a document, while the false here
  // makes it read from the pasted item.
  m_multiParameter.Store({false, &pasted});
  m_editor.RefreshCaptions();
}
