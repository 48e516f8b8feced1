#include "modulation/midi/MMIDIControl.h"

#include <algorithm>

#include "core/text/Translate.h"
#include "io/xml/MXMLExchange.h"
#include "modulation/adapter/MPresetSwitch.h"

// --- What has come

// A post would take a lock, and wake a thread.
void MMIDIControl::KeepReceived(std::atomic<int64_t>& latest, int32_t channel, int32_t number) {
  latest = int64_t{channel + 1} << 32 | number;
  m_owner.plugin.NeedUpdateEditors();
}

void MMIDIControl::TellReceived() {
  const auto tell = [](std::atomic<int64_t>& latest, MEvent<MOnItemParams<Received>>& event) {
    const int64_t received = latest.exchange(kNothing);
    if (received == kNothing) return;
    event.Raise({nullptr, nullptr, {static_cast<int32_t>(received >> 32), static_cast<int32_t>(received)}});
  };
  tell(m_receivedController, OnControllerReceived);
  tell(m_receivedNote, OnNoteReceived);
}

// --- Controllers

void MMIDIControl::ProcessController(int32_t channel, int32_t controller, double value) {
  ApplyController(channel, controller, value);
  KeepReceived(m_receivedController, channel, controller);
}

void MMIDIControl::ApplyController(int32_t channel, int32_t number, double value) {
  if (controllersEnabled) {
    for (const MController& record : controllers) {
      if (record.controller == number && record.Hears(channel + 1)) SetParameter(record, record.Map(value));
    }
  }
  m_presets.ProcessController(channel + 1, number, value);
}

void MMIDIControl::SetParameter(const MMIDIRecord& record, double value) {
  m_owner.plugin.SetParameter(record.parameterIndex, std::clamp(value, 0.0, 1.0), false);
}

void MMIDIControl::ProcessPitchBend(int32_t channel, double value) {
  ProcessController(channel, ControllerPitchBend, (value + 1) / 2);
  if (m_heldNotes > 0) FollowPitch(channel, m_lastNote);
}

// --- Notes

void MMIDIControl::ProcessNote(const MNoteEvent& event) {
  ApplyController(event.channel, ControllerNoteVelocity, event.velocity);
  if (event.isOn) ApplyController(event.channel, ControllerNoteOnVelocity, event.velocity);
  KeepReceived(m_receivedController, event.channel, ControllerNoteOnVelocity);
  KeepReceived(m_receivedNote, event.channel, event.note);

  // They are counted while nobody follows them too: the user may switch that on under a held note.
  m_heldNotes = std::max(m_heldNotes + (event.isOn ? 1 : -1), 0);
  if (event.isOn) FollowPitch(event.channel, event.note);
  if (!noteControllersEnabled) return;
  for (const MNoteController& record : noteControllers) {
    if (!record.IsPitch() && record.Hears(event.channel + 1) && record.HearsNote(event.note)) {
      Switch(record, event.isOn);
    }
  }
}

void MMIDIControl::FollowPitch(int32_t channel, int32_t note) {
  if (!noteControllersEnabled) return;
  for (const MNoteController& record : noteControllers) {
    if (!record.IsPitch() || !record.Hears(channel + 1)) continue;
    SetParameter(record, record.MapPitch(note + m_owner.plugin.pitchBend));
    m_lastNote = note;
  }
}

void MMIDIControl::Switch(const MNoteController& record, bool isOn) {
  const bool holds = record.mode == MNoteControllerMode::OnOff || record.mode == MNoteControllerMode::OnOffAllOctaves;
  if (!holds && !isOn) return;
  const bool toMaximum = holds ? isOn : m_owner.plugin.GetParameter(record.parameterIndex) < 0.5;
  SetParameter(record, toMaximum ? record.maxValue.continuous.value : record.value.continuous.value);
}

// --- The records

namespace {

template <class Records>
void StoreRecords(const MXMLExchange& exchange, const char* list, const char* prefix, Records& records,
                  MModulationOwner& owner) {
  MXMLItem* item = exchange.item->GetOrAddSubItem(list);
  for (int32_t i = 0; i < MMIDIControl::kCount; ++i) {
    auto& record = records[i];
    const MString name = prefix + MString::FromInt64(i);
    if (exchange.storing) {
      item->RemoveSubItems(name);
      if (record.enabled.toggle.value) record.Store({true, item->AddSubItem(name)}, owner);
    } else if (MXMLItem* stored = item->FindSubItem(name)) {
      record.Store({false, stored}, owner);
    } else {
      record.enabled.toggle.value = false;
    }
  }
}

}  // namespace

void MMIDIControl::StoreControllers(const MXMLExchange& exchange) {
  MLockGuard processing(&m_owner.plugin.processingLock);
  StoreRecords(exchange, "Controllers", "Controller", controllers, m_owner);
  StoreRecords(exchange, "NoteControllers", "NoteController", noteControllers, m_owner);
}

void MMIDIControl::ResolveParameters() {
  for (MController& record : controllers) record.Resolve(m_owner);
  for (MNoteController& record : noteControllers) record.Resolve(m_owner);
}

int32_t MMIDIControl::Attach(const MString& parameterID) {
  MLockGuard processing(&m_owner.plugin.processingLock);
  if (!controllersEnabled) {
    for (MController& record : controllers) record.enabled.toggle.value = false;
    controllersEnabled = true;
  }
  const auto isSame = [&](const MController& record) {
    return MLocale::CompareNoCase(record.parameterName, parameterID) == 0;
  };
  auto found = std::find_if(controllers.begin(), controllers.end(), isSame);
  if (found == controllers.end()) {
    const auto isFree = [](const MController& record) { return !record.enabled.toggle.value; };
    found = std::find_if(controllers.begin(), controllers.end(), isFree);
    if (found == controllers.end()) {
      throw MException("", Translate("Sorry, all controllers are already in use."), MExceptionGeneral);
    }
    found->Assign(parameterID, m_owner);
    found->channel = 0;
    found->controller = 1;
    found->invert.toggle.value = false;
  }
  found->enabled.toggle.value = true;
  return static_cast<int32_t>(found - controllers.begin());
}

void MMIDIControl::PrepareMultiParameterControllers(std::span<const MString> names) {
  MLockGuard processing(&m_owner.plugin.processingLock);
  const auto prepare = [&](MController& record, size_t multiParameter) {
    const bool isFree = !record.enabled.toggle.value;
    if (isFree) record.Assign("MultiParameter " + MString::FromInt64(multiParameter + 1), m_owner);
    return isFree;
  };
  prepare(controllers[0], 0);
  int32_t next = 1;
  for (size_t i = 0; i < names.size(); ++i) {
    if (names[i].IsEmpty()) continue;
    if (prepare(controllers[next], i)) controllers[next].controller = next + 20;
    ++next;
  }
}
