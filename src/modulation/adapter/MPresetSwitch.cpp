#include "modulation/adapter/MPresetSwitch.h"

#include "core/ShieldEntry.h"
#include "core/events/PostToUI.h"
#include "io/xml/MXMLExchange.h"
#include "modulation/midi/MController.h"

namespace {

constexpr double kFirstThird = 1.0 / 3;
constexpr double kLastThird = 2.0 / 3;

constexpr int32_t kStop = INT32_MIN;  // among the requested steps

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

void MPresetSwitch::SetStepper(std::function<void(int32_t step)> stepper) {
  StopLoader();
  m_requestedStep = 0;
  m_stepper = std::move(stepper);
  if (m_stepper) m_loader = std::thread(&MPresetSwitch::LoadRequested, this);
}

void MPresetSwitch::Store(const MXMLExchange& exchange) {
  exchange.ExchangeUnlessDefault("Enabled", enabled);
  exchange.ExchangeUnlessDefault("Controller", controller);
  exchange.ExchangeUnlessDefault("Channel", channel);
}

// --- Audio thread

void MPresetSwitch::PrepareBlock() {
  const auto fires = [](MPluginParameter& trigger) {
    const double last = std::exchange(trigger.continuous.previous, trigger.continuous.value);
    return last < kLastThird && trigger.continuous.value >= kLastThird;
  };
  if (fires(previous)) Request(-1);
  if (fires(next)) Request(1);
}

void MPresetSwitch::ProcessController(int32_t eventChannel, int32_t number, double value) {
  if (!enabled || controller != number || (channel != 0 && channel != eventChannel)) return;
  if (number >= ControllerNoteVelocity) {
    Request(1);
    return;
  }
  const double last = std::exchange(m_lastValue, value);
  if (last >= kFirstThird && value < kFirstThird) {
    Request(-1);
  } else if (last < kLastThird && value >= kLastThird) {
    Request(1);
  }
}

void MPresetSwitch::Request(int32_t step) {
  if (PostToUI(m_stepEvent, {nullptr, this, step})) return;
  int32_t none = 0;
  // What is asked for while a preset is being loaded counts once.
  if (m_requestedStep.compare_exchange_strong(none, step)) m_requestedStep.notify_one();
}

// --- The other threads

void MPresetSwitch::Step(int32_t step) {
  if (m_stepper) ShieldEntry("OnPresetStep", [&] { m_stepper(step); });
}

void MPresetSwitch::LoadRequested() {
  for (int32_t step; (step = m_requestedStep.exchange(0)) != kStop;) {
    if (step != 0) {
      Step(step);
    } else {
      m_requestedStep.wait(0);
    }
  }
}

void MPresetSwitch::StopLoader() {
  if (!m_loader.joinable()) return;
  m_requestedStep = kStop;
  m_requestedStep.notify_one();
  m_loader.join();
}
