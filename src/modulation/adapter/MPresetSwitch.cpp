/*
 * Carries preset changes from the audio thread to a loader thread. Requests only change atomics
 * and then call Wake, which raises m_requests; the loader takes a wanted slot first and then one
 * step at a time. A step is posted to the thread of the preset windows, or done by the loader
 * itself when posting fails, and no further load starts until it has ended. m_loaded follows
 * m_requests once nothing is left to load, and a render compares the two.
 */
#include "modulation/adapter/MPresetSwitch.h"

#include "core/ShieldEntry.h"
#include "core/events/PostToUI.h"
#include "io/xml/MXMLExchange.h"
#include "modulation/midi/MController.h"

namespace {

constexpr double kFirstThird = 1.0 / 3;
constexpr double kLastThird = 2.0 / 3;

void DefineTrigger(MPluginParameter& trigger, const char* name) {
  trigger.DefineContinuous(name, {}, "", 0, 1, 0);
  trigger.isRandomizable = false;  // random settings would be replaced at once
}

}  // namespace

MPresetSwitch::MPresetSwitch() {
  DefineTrigger(previous, "Preset trigger - previous");
  DefineTrigger(next, "Preset trigger - next");
  m_stepEvent.Connect(this, &MPresetSwitch::OnPresetStep);
}

// The old thread has to end first, because it reads m_stepper without a lock. Requests that are
// still open are dropped, and an empty stepper starts no thread, so that IsLoading answers false.
void MPresetSwitch::SetStepper(std::function<void(int32_t step)> stepper) {
  StopLoader();
  m_steps = 0;
  m_slot = kNone;
  m_isStopping = false;
  m_stepper = std::move(stepper);
  if (m_stepper) m_loader = std::thread(&MPresetSwitch::LoadRequested, this);
}

void MPresetSwitch::Store(const MXMLExchange& exchange) {
  exchange.ExchangeUnlessDefault("Enabled", enabled);
  exchange.ExchangeUnlessDefault("Controller", controller);
  exchange.ExchangeUnlessDefault("Channel", channel);
  for (const auto& [trigger, name] : {std::pair(&previous, "PreviousTrigger"), std::pair(&next, "NextTrigger")}) {
    exchange.ExchangeUnlessDefault(name, trigger->continuous.value);
    if (!exchange.storing) trigger->Clamp();
  }
  // Without this a state saved with a trigger at 1 would look like a rise and load another preset
  // at once.
  if (!exchange.storing) SettleTriggers();
}

// --- Audio thread

void MPresetSwitch::CheckTriggers() {
  const auto fires = [](MPluginParameter& trigger) {
    // Each rise fires once: 0.5 to 0.7 does, 0.7 to 0.9 doesn't, and the value must fall below two
    // thirds before it can fire again.
    const double last = std::exchange(trigger.continuous.previous, trigger.continuous.value);
    return last < kLastThird && trigger.continuous.value >= kLastThird;
  };
  if (fires(previous)) RequestStep(-1);
  if (fires(next)) RequestStep(1);
}

void MPresetSwitch::SettleTriggers() {
  for (MPluginParameter* trigger : {&previous, &next}) trigger->continuous.previous = trigger->continuous.value;
}

void MPresetSwitch::ProcessController(int32_t eventChannel, int32_t number, double value) {
  if (!enabled || controller != number || (channel != 0 && channel != eventChannel)) return;
  // Numbers from here on have no way to travel, so each event is a step forward, whatever its
  // value.
  if (number >= ControllerNoteVelocity) {
    RequestStep(1);
    return;
  }
  // From the initial 0.5, a move to 0.2 steps back, 0.1 then does nothing, and 0.8 steps forward.
  const double last = std::exchange(m_lastValue, value);
  if (last >= kFirstThird && value < kFirstThird) {
    RequestStep(-1);
  } else if (last < kLastThird && value >= kLastThird) {
    RequestStep(1);
  }
}

// Steps add up, so one back and one forward that the loader hasn't seen yet cancel out. The count
// must change before Wake, or the loader could look too early and sleep.
void MPresetSwitch::RequestStep(int32_t step) {
  m_steps += step;
  Wake();
}

// Of several slots the last one counts.
void MPresetSwitch::RequestSlot(int32_t slot) {
  m_slot = slot;
  Wake();
}

void MPresetSwitch::Wake() {
  ++m_requests;
  m_requests.notify_one();
}

// --- The other threads

void MPresetSwitch::Step(int32_t step) {
  if (m_stepper) ShieldEntry("OnPresetStep", [&] { m_stepper(step); });
  m_isStepping = false;
  Wake();
}

// m_loaded is read before the check, so a change between check and wait ends the wait at once.
void MPresetSwitch::Finish() {
  for (uint32_t loaded; loaded = m_loaded, IsLoading();) m_loaded.wait(loaded);
}

void MPresetSwitch::LoadRequested() {
  // The count is taken before the work. A request that arrives meanwhile makes it differ, and the
  // wait returns at once for another round.
  for (uint32_t seen; seen = m_requests, !m_isStopping; m_requests.wait(seen)) {
    while (!m_isStopping && !m_isStepping && (m_slot != kNone || m_steps != 0)) LoadNext();
    // A posted step isn't loaded yet, so m_loaded stays behind; Step wakes this loop when it is
    // done.
    if (m_isStepping) continue;
    m_loaded = seen;
    m_loaded.notify_all();
  }
  m_loaded = m_requests.load();  // nobody will
  m_loaded.notify_all();
}

void MPresetSwitch::LoadNext() {
  if (const int32_t slot = m_slot.exchange(kNone); slot != kNone) {
    if (m_selector) ShieldEntry("OnProgramChange", [&] { m_selector(slot); });
    return;
  }
  const int32_t step = m_steps > 0 ? 1 : -1;
  // Takes off one step only: 3 becomes 2, and steps requested meanwhile still count.
  m_steps -= step;
  // Set before posting, since the other thread may finish the step and clear this before PostToUI
  // returns.
  m_isStepping = true;
  if (!PostToUI(m_stepEvent, {nullptr, this, step})) Step(step);
}

void MPresetSwitch::StopLoader() {
  // The destructor and the unload hook may both come here; the second finds nothing to join.
  const std::lock_guard guard(m_stopping);
  if (!m_loader.joinable()) return;
  m_isStopping = true;
  Wake();
  m_loader.join();
}
