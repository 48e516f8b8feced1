/*
 * Provides what the pages of the modulator's modes are built from: captioned groups, grids, enable
 * buttons and value controls bound to parameters. An edit takes two steps: the binding's setter
 * changes the parameter and notes it in m_edited, then AfterEdit sends the automation. Actualise
 * goes the other way and brings current values into the controls.
 */
#include "modulation/editor/modulators/MModulatorPage.h"

#include "core/text/Translate.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/layouts/layouts.h"
#include "plugin/automation/AutomationAdapter.h"
#include "plugin/editor/parameterControls.h"
#include "widgets/buttons/MCheckBox.h"

MModulatorPage::MModulatorPage(MControl* parentControl, const MString& pageName, MModulationEditor& editor,
                               MLFO& modulator)
    : MContainer(parentControl, pageName), lfo(modulator), plugin(editor.plugin), kind(editor.GetValueControlKind()) {}

MControl& MModulatorPage::AddGroup(const char* groupName, const MString& title, const char* help, MCaptionType type) {
  AddGap();
  auto& group = AddLayout<MLayoutTop>().Add<MPanel>(groupName, Framed);
  group.layoutRatioY = 0;
  group.SetCaption(title, type);
  group.SetHelpText(Translate(help));
  return group;
}

// Nothing is added while the page is empty, so the first group starts at the top edge and later
// ones are set 6 apart.
void MModulatorPage::AddGap() {
  if (!layouts.IsEmpty()) AddLayout<MLayoutOccupyBorder>(0, 6, 0, 0);
}

MLayoutGrid& MModulatorPage::AddGrid(MControl& panel, int32_t wideColumns) const {
  return panel.AddLayout<MLayoutGrid>(kind == MValueControlKind::Tracker ? 2 : wideColumns);
}

void MModulatorPage::AddEnableButton(MControl& group, MShared<bool>& enabled, const char* help) {
  auto& button = group.AddCaptionButton<MCaptionButtonEnable>(MValueRef<bool>(), &group);
  button.name = "enabled";
  button.infoText = Translate(help);
  bindings.BindCopy(
      {group, button}, [&enabled] { return enabled; }, [&enabled](bool on) { enabled = on; });
}

void MModulatorPage::AddSideChainCheckBox() {
  // With a single input group there is no side-chain to choose, so the box appears only from two
  // groups on.
  if (plugin.GetInputGroupCount() < 2) return;
  auto& box = AddLayout<MLayoutTop>().Add<MCheckBox>("SideChain", Translate("Use side-chain"));
  box.SetHelpText(
      Translate("<name>Use side-chain</name> makes the any detection in follower or envelope modes use "
                "side-chain instead of regular input."));
  bindings.Bind(
      box, [this] { return lfo.sideChain.GetValue(); }, [this](double on) { lfo.sideChain.SetValue(on); });
}

MControlValue& MModulatorPage::AddValue(MControl& panel, MPluginParameter& record, const Setting& setting,
                                        std::unique_ptr<MValue> value) {
  // A null value means that the control takes its range and format from the parameter itself; a
  // caller passes one only to show it differently.
  MControlValue& control = AddValueControl(panel, kind, Translate(setting.label), setting.name,
                                           value ? std::move(value) : MakeParameterValue(record));
  control.SetHelpText(Translate(setting.help));
  AttachAutomation(control, record);
  return control;
}

// The setter only notes which parameter was edited and leaves the sending to AfterEdit. The record
// is held by reference and must outlive the bindings.
void MModulatorPage::AttachAutomation(MControlValue& control, MPluginParameter& record) {
  bindings.Bind(
      control, [&record] { return record.GetValue(); },
      [this, &record](double edited) {
        record.Edit(edited);
        m_edited = &record;
      });
}

void MModulatorPage::AfterEdit() {
  // Clearing m_edited makes each edit send once; a call with no edit before it does nothing. A
  // parameter without an adapter has nothing to send through.
  const MPluginParameter* edited = std::exchange(m_edited, nullptr);
  if (edited && edited->adapter) edited->adapter->SendAllAutomation();
}

void MModulatorPage::Actualise() {
  bindings.Refresh();
  // Embedded editors keep bindings of their own, which the refresh above does not reach.
  for (MControl* editor : m_embedded) editor->Actualise();
}
