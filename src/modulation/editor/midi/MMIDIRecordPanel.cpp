/*
 * Shows a fixed list of MIDI records and edits the selected one, reaching them through a function
 * that the owner supplies. ShowList copies names and ticks from the records and keeps the selected
 * record's parameter in m_parameter, from which the value controls take their units. Learning is
 * tracked per record in two sets of flags: m_learning says who listens, m_learned who has received
 * something since. Records are read and written under processingLock.
 */
#include "modulation/editor/midi/MMIDIRecordPanel.h"

#include "core/text/Translate.h"
#include "gui/content/Abridge.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MContainer.h"
#include "gui/layouts/layouts.h"
#include "modulation/editor/targets/MTargetValue.h"
#include "modulation/editor/targets/SelectParameter.h"
#include "widgets/buttons/MButton.h"
#include "widgets/values/MTracker.h"

namespace {

MControl& AddGroup(MControl& settings, const char* name, int32_t columns) {
  auto& group = settings.AddLayout<MLayoutTop>().Add<MPanel>(name, MPanel::Framed);
  group.SetCaption(Translate(name), MCaptionType::Small);
  group.AddLayout<MLayoutGrid>(columns);
  return group;
}

}  // namespace

// The switch does nothing by itself: whoever adds it connects its click or asks IsOn.
MCaptionButton& AddLearnSwitch(MControl& panel) {
  auto& button = panel.AddCaptionButton("Learn", Translate("Learn"), MCaptionButton::Switch);
  button.infoText = Translate("<name>Learn</name> enables or disables MIDI learn.");
  return button;
}

MMIDIRecordPanel::MMIDIRecordPanel(MControl* parentControl, const MString& panelName, const MString& listName,
                                   MModulationOwner& modulationOwner, Records records)
    : MPanel(parentControl, panelName, Framed),
      bindings(&modulationOwner.plugin.processingLock),
      m_owner(modulationOwner),
      m_records(std::move(records)) {
  SetCaption(Translate(panelName));

  m_list = &AddLayout<MLayoutLeft>().Add<MStringListBox>(listName);
  m_list->SetMinClientSize(150, 0);
  m_list->SetHelpText(Translate(
      "<name>List</name> contains the controlled parameters. Select one to edit its settings, and check it to "
      "make them work."));
  m_list->itemChecks = true;
  // One row for each record, in the same order, so a row's index is also the record's. ShowList
  // fills in the texts.
  for (int32_t i = 0; i < MMIDIControl::kCount; ++i) m_list->EmplaceItem();
  m_list->SelectEvent.Connect(this, [this] {
    const int32_t former = std::exchange(m_selected, m_list->GetCurrentIndex());
    // Leaving a row ends learning for records that have received something, while those still
    // waiting go on. If 2 and 3 listen and only 2 has been served, just 3 still listens
    // afterwards.
    if (former != m_selected) {
      m_learning &= ~m_learned;
      m_learned.reset();
    }
    Actualise();
  });
  m_list->CheckEvent.Connect(this, [this](MOnItemParams<MStringListBoxItem*>* row) {
    const MLockGuard guard(&m_owner.plugin.processingLock);
    // Whatever is not Off counts as enabled.
    m_records(m_list->GetItemIndex(row->item)).enabled.SetValue(row->item->GetCheck() != MCheckBoxState::Off);
  });

  auto& settings = AddClient<MContainer>("Settings");
  m_parameterButton = &settings.AddLayout<MLayoutTop>().Add<MButton>("Parameter", "", [this] { OnChooseParameter(); });
  m_parameterButton->SetHelpText(
      Translate("<name>Parameter button</name> lets you choose the parameter being "
                "controlled. The set contains all automatable parameters."));
  m_source = &AddGroup(settings, "MIDI", 4);
  m_values = &AddGroup(settings, "Values", 2);
  m_learnButton = &AddLearnSwitch(*m_source);
  m_learnButton->clickEvent.Connect(this, [this] {
    m_learning[m_selected] = m_learnButton->IsOn();
    // Learning that starts anew has received nothing yet, so it survives a change of row until
    // something arrives.
    m_learned[m_selected] = false;
  });
}

MControlValue& MMIDIRecordPanel::AddPlace(const MString& controlName, MPluginParameter MMIDIRecord::*place,
                                          double defaultPlace) {
  // The value asks for the parameter each time it needs it, because another row or another choice
  // changes it.
  auto value = std::make_unique<MTargetValue>(m_owner.plugin, defaultPlace, [this] { return m_parameter; });
  auto& tracker = bindings.Bind(
      m_values->Add<MTracker>(controlName, std::move(value)),
      [=, this] { return (m_records(m_selected).*place).GetValue(); },
      [=, this](double edited) { (m_records(m_selected).*place).SetValue(edited); });
  // Remembered for ShowList, which has these controls redraw when the parameter changes.
  m_places.push_back(&tracker);
  return tracker;
}

void MMIDIRecordPanel::Select(int32_t index, bool learn) {
  // Set before the list is told, so that a SelectEvent for this row would see no change and leave
  // the learning as it is.
  m_selected = index;
  m_learning[index] = learn;
  m_list->SetSelected(index, false);
  Actualise();
}

bool MMIDIRecordPanel::Learn(int32_t index) {
  // Called when something has been received: a record that listens is marked as served, and the
  // caller then writes to it if the result is true.
  m_learned[index] = m_learning[index];
  return m_learning[index];
}

void MMIDIRecordPanel::Actualise() {
  // Has to come first, as it updates m_parameter, on which the values shown by the bindings
  // depend.
  ShowList();
  bindings.Refresh();
  // The layout is redone only when the switch really changes, since this runs often.
  if (m_learnButton->IsOn() != m_learning[m_selected]) {
    m_learnButton->SetOn(m_learning[m_selected]);
    m_source->Relayout();
  }
}

void MMIDIRecordPanel::ShowList() {
  bool hasChanged = false;
  const int32_t oldParameter = m_parameter;
  {
    const MLockGuard guard(&m_owner.plugin.processingLock);
    for (int32_t i = 0; i < MMIDIControl::kCount; ++i) {
      MMIDIRecord& record = m_records(i);
      // A new record has no name yet.
      const MString parameterID =
          record.parameterName.IsEmpty() ? m_owner.plugin.GetParameterID(record.parameterIndex) : record.parameterName;
      MStringListBoxItem& item = *m_list->GetItem(i);
      const auto check = record.enabled.GetValue() != 0 ? MCheckBoxState::On : MCheckBoxState::Off;
      // A tick that the user has just set is still on its way to the record.
      if ((item.text == parameterID && item.GetCheck() == check) || m_list->CheckEvent.IsQueued()) continue;
      item.text = parameterID;
      item.SetCheck(check);
      hasChanged = true;
    }
    m_parameter = m_records(m_selected).parameterIndex;
  }
  // Once for all rows, and after the lock has been released.
  if (hasChanged) m_list->Actualise();
  const MString parameterID = Abridge(m_list->GetItem(m_selected)->text);
  if (m_parameterButton->GetContent().GetText() != parameterID) m_parameterButton->SetContent(parameterID);
  // The same parameter means the same units, and the bindings take care of the values.
  if (m_parameter == oldParameter) return;
  for (MControl* place : m_places) place->Actualise();  // the units are others
}

void MMIDIRecordPanel::OnChooseParameter() {
  const int32_t parameter = SelectParameter(m_owner.plugin, *this, m_parameter);
  // Negative when no parameter was chosen; the record then stays as it was.
  if (parameter < 0) return;
  {
    const MLockGuard guard(&m_owner.plugin.processingLock);
    // The record gets the parameter's ID, not its index, and ShowList reads the resulting index
    // back.
    m_records(m_selected).SetParameterName(m_owner.plugin.GetParameterID(parameter), m_owner);
  }
  Actualise();
}
