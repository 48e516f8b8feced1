/*
 * Moves parameters by incoming MIDI, and manages the records that say which and how. Events are
 * handled under the processing lock: controllers, pitch bend and velocities pass through
 * ApplyController, which also feeds the preset switch, while notes can further steer parameters by
 * pitch or switch them. The latest arrivals wait in two atomics until TellReceived raises them as
 * events. The rest stores, resolves and assigns records, where one counts as new if its stored
 * form equals that of a fresh record. Channels of events count from 0, those of records from 1,
 * with 0 for all.
 */
#include "modulation/midi/MMIDIControl.h"

#include <algorithm>
#include <cmath>

#include "core/text/Translate.h"
#include "io/xml/HasSameContent.h"
#include "io/xml/MXMLExchange.h"
#include "modulation/adapter/MPresetSwitch.h"

// --- What has come

// A post would take a lock, and wake a thread.
void MMIDIControl::KeepReceived(std::atomic<Received>& latest, int32_t channel, int32_t number) {
  // Only the latest arrival is kept. Channel and number sit in one atomic, so a reader can't get
  // the one without the other; the channel counts from 1 here, which leaves 0 to mean that nothing
  // has come.
  latest = {channel + 1, number};
  m_owner.plugin.NeedUpdateEditors();
}

void MMIDIControl::TellReceived() {
  const auto tell = [](std::atomic<Received>& latest, MEvent<MOnItemParams<Received>>& event) {
    // Taking the value also clears it, so an arrival is told once at most.
    const Received received = latest.exchange({});
    if (received.channel > 0) event.Raise({nullptr, nullptr, received});
  };
  tell(m_receivedController, OnControllerReceived);
  tell(m_receivedNote, OnNoteReceived);
}

// --- Controllers

void MMIDIControl::ProcessController(int32_t channel, int32_t controller, double value) {
  const MLockGuard processing(&m_owner.plugin.processingLock);
  ApplyController(channel, controller, value);
  KeepReceived(m_receivedController, channel, controller);
}

void MMIDIControl::ApplyController(int32_t channel, int32_t number, double value) {
  if (controllersEnabled) {
    for (const MController& record : controllers) {
      if (record.controller == number && record.Hears(channel + 1)) SetParameter(record, record.Map(value));
    }
  }
  // The preset switch hears the controller even when the records are switched off as a whole.
  m_presets.ProcessController(channel + 1, number, value);
}

void MMIDIControl::SetParameter(const MMIDIRecord& record, double value) {
  m_owner.plugin.SetParameter(record.parameterIndex, std::clamp(value, 0.0, 1.0), false);
}

void MMIDIControl::ProcessPitchBend(int32_t channel, double value) {
  const MLockGuard processing(&m_owner.plugin.processingLock);
  // A bend from -1 to 1 becomes 0 to 1, so the wheel at rest gives 0.5. ProcessController takes
  // the processing lock a second time, which relies on the lock being recursive.
  ProcessController(channel, ControllerPitchBend, (value + 1) / 2);
  // This reads the plug-in's pitchBend, not the value given here, so that has to be up to date
  // before the call.
  FollowPitch(channel);
}

// --- Notes

void MMIDIControl::ProcessNote(const MNoteEvent& event) {
  const MLockGuard processing(&m_owner.plugin.processingLock);
  ApplyController(event.channel, ControllerNoteVelocity, event.velocity);
  if (event.isOn) ApplyController(event.channel, ControllerNoteOnVelocity, event.velocity);
  KeepReceived(m_receivedController, event.channel, ControllerNoteOnVelocity);
  KeepReceived(m_receivedNote, event.channel, event.note);

  if (event.isOn) {
    // Indexed like the channel of a record: place 0 holds the last note of all channels, the
    // others that of their own. FollowPitch can thus look up record.channel directly.
    m_lastNotes[0] = m_lastNotes[event.channel + 1] = event.note;
    FollowPitch(event.channel);
  }
  if (!noteControllersEnabled) return;
  for (const MNoteController& record : noteControllers) {
    if (!record.IsPitch() && record.Hears(event.channel + 1) && record.HearsNote(event.note)) {
      Switch(record, event.isOn);
    }
  }
}

void MMIDIControl::FollowPitch(int32_t channel) {
  if (!noteControllersEnabled) return;
  for (const MNoteController& record : noteControllers) {
    // A bend moves nothing while no note is held on the record's channel. For a note that begins,
    // heldOnChannel must already count it, or the first one after silence would be passed over.
    if (!record.IsPitch() || !record.Hears(channel + 1) || !IsNoteHeld(record.channel)) continue;
    SetParameter(record, record.MapPitch(m_lastNotes[record.channel] + m_owner.plugin.pitchBend));
  }
}

// The channel is that of a record.
bool MMIDIControl::IsNoteHeld(int32_t channel) const {
  const auto& held = m_owner.plugin.heldOnChannel;
  // The counts are indexed from 0, while the record's channel starts at 1.
  if (channel > 0) return held[channel - 1] > 0;
  return std::any_of(std::begin(held), std::end(held), [](int32_t count) { return count > 0; });
}

void MMIDIControl::Switch(const MNoteController& record, bool isOn) {
  const bool holds = record.mode == MNoteControllerMode::OnOff || record.mode == MNoteControllerMode::OnOffAllOctaves;
  // The Switch modes act when a note begins and ignore its end; the On/Off modes need both.
  if (!holds && !isOn) return;
  const double low = record.value.continuous.value, high = record.maxValue.continuous.value;
  const double present = m_owner.plugin.GetBaseValue(record.parameterIndex);
  // Toggling goes to the end that is farther away. With a range from 0 to 1, a present 0.3 goes to
  // 1, and the next note brings it back to 0. Halfway between, it goes to the low end.
  const bool toMaximum = holds ? isOn : std::fabs(present - low) < std::fabs(present - high);
  SetParameter(record, toMaximum ? high : low);
}

// --- The records

namespace {

template <class Record>
void Write(Record& record, MXMLItem& item, MModulationOwner& owner) {
  record.Store({true, &item}, owner);
}

// As in a new instance.
template <class Record>
bool IsNew(Record& record, MModulationOwner& owner) {
  Record fresh;
  MXMLItem item, freshItem;
  Write(record, item, owner);
  // Comparing the stored forms leaves out what isn't stored, such as parameterIndex.
  Write(fresh, freshItem, owner);
  return HasSameContent(item, freshItem);
}

// New records are left out.
template <class Records>
void StoreRecords(const MXMLExchange& exchange, const char* list, const char* prefix, Records& records,
                  MModulationOwner& owner) {
  MXMLItem* item = exchange.item->GetOrAddSubItem(list);
  typename Records::value_type fresh;
  MXMLItem freshItem;
  Write(fresh, freshItem, owner);
  for (int32_t i = 0; i < MMIDIControl::kCount; ++i) {
    auto& record = records[i];
    const MString name = prefix + MString::FromInt64(i);
    if (exchange.storing) {
      // The item of an earlier save has to go even if nothing replaces it; otherwise a record that
      // is new again would come back with its old settings.
      item->RemoveSubItems(name);
      auto stored = std::make_unique<MXMLItem>(name);
      Write(record, *stored, owner);
      if (!HasSameContent(*stored, freshItem)) item->AddSubItem(std::move(stored));
    } else {
      MXMLItem* stored = item->FindSubItem(name);
      // A record without an item is read from the stored form of a new one, not from an empty
      // item: missing attributes would give it a MaxValue of 0 and the mode UpOnly instead of 1
      // and Interval.
      record.Store({false, stored ? stored : &freshItem}, owner);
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
  MLockGuard processing(&m_owner.plugin.processingLock);
  // The index is only valid for the present set of parameters; the name is what lasts.
  for (MController& record : controllers) record.Resolve(m_owner);
  for (MNoteController& record : noteControllers) record.Resolve(m_owner);
}

int32_t MMIDIControl::Attach(const MString& parameterID) {
  const MUserStep step(m_owner.plugin);
  if (!controllersEnabled) {
    // While the whole section was off, none of these moved anything. Switching it on must not
    // bring them back along with the new assignment.
    for (MController& record : controllers) record.enabled.toggle.value = false;
    controllersEnabled = true;
  }
  const auto isSame = [&](const MController& record) {
    return MLocale::CompareNoCase(record.parameterName, parameterID) == 0;
  };
  // A record that already has this parameter is only enabled; its range, channel and controller
  // stay as they were.
  auto found = std::find_if(controllers.begin(), controllers.end(), isSame);
  if (found == controllers.end()) {
    // An assignment that is switched off goes last: the user may want it back.
    found = std::find_if(controllers.begin(), controllers.end(),
                         [&](MController& record) { return IsNew(record, m_owner); });
    if (found == controllers.end()) {
      found = std::find_if(controllers.begin(), controllers.end(),
                           [](const MController& record) { return !record.enabled.toggle.value; });
    }
    if (found == controllers.end()) {
      // By now every record is enabled and none is new, so nothing has been changed when this is
      // thrown.
      throw MException("", Translate("Sorry, all controllers are already in use."), MExceptionGeneral);
    }
    found->Assign(parameterID, m_owner);
    // Assign doesn't touch these three, and a record that is taken over may still hold its former
    // ones.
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
    // Records that differ from a new one are left as they are. The prepared ones stay disabled,
    // and move nothing until they are switched on, as Attach does when it finds the name.
    const bool isFree = IsNew(record, m_owner);
    if (isFree) record.Assign("MultiParameter " + MString::FromInt64(multiParameter + 1), m_owner);
    return isFree;
  };
  prepare(controllers[0], 0);
  int32_t next = 1;
  for (size_t i = 0; i < names.size(); ++i) {
    if (names[i].IsEmpty()) continue;
    // Names "A", "" and "C" give record 1 to MultiParameter 1 with controller 21, and record 2 to
    // MultiParameter 3 with controller 22. A record that isn't free still uses up its number.
    // Record 0 is taken above, so there must be fewer non-empty names than records.
    if (prepare(controllers[next], i)) controllers[next].controller = next + 20;
    ++next;
  }
}
