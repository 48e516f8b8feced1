/*
 * Checks that a preset switch asks its stepper for 1 or -1 when a trigger parameter or a MIDI
 * controller comes to the end of its way. The fixture records the steps and pumps the event queue
 * until the expected ones are there. The last test sets no hook for a window system and pumps
 * nothing, so there a semaphore tells when the stepper was called.
 */
#include <gtest/gtest.h>

#include <semaphore>
#include <thread>
#include <vector>

#include "core/events/PostToUI.h"
#include "io/xml/MXMLExchange.h"
#include "modulation/adapter/MPresetSwitch.h"
#include "modulation/midi/MController.h"
#include "support/Eventually.h"

namespace {

using Steps = std::vector<int32_t>;

struct Presets {
  void operator()(int32_t step) {
    steps.push_back(step);
    stepped.release();
  }

  Steps steps;
  std::counting_semaphore<> stepped{0};
};

// Steps through the user interface, whose thread is this one.
class PresetSwitch : public testing::Test {
 protected:
  PresetSwitch() {
    g_WakeWindowSystem = [] {};
    m_switch.SetStepper(std::ref(m_presets));
  }
  ~PresetSwitch() override {
    m_switch.SetStepper({});
    g_WakeWindowSystem = nullptr;
  }

  // They come by way of another thread.
  Steps TakeSteps(size_t expected) {
    // Events are run at each poll, because a step is recorded only when its event is executed.
    Eventually([&] { return g_EventProcessor.ExecuteEvents(), m_presets.steps.size() >= expected; });
    return std::exchange(m_presets.steps, {});
  }

  Presets m_presets;
  MPresetSwitch m_switch;
};

TEST_F(PresetSwitch, TriggersFireWhenTheyComeToTheirLastThird) {
  // Only the way up across the threshold counts: 0.5 to 0.7 fires, 0.7 to 1 doesn't, and going
  // back to 0.6 arms the trigger again.
  const auto set = [&](MPluginParameter& trigger, double value, const Steps& expected) {
    trigger.continuous.value = value;
    m_switch.CheckTriggers();
    EXPECT_EQ(TakeSteps(expected.size()), expected);
  };
  set(m_switch.next, 0.5, {});
  set(m_switch.next, 0.7, {1});
  set(m_switch.next, 1, {});
  set(m_switch.next, 0.6, {});
  set(m_switch.next, 1, {1});
  set(m_switch.previous, 1, {-1});

  // One that a state has there was not moved.
  set(m_switch.next, 0, {});
  MXMLItem state;
  state.SetAttribute("NextTrigger", "1");
  m_switch.Store({false, &state});
  // A step made here would come ahead of the -1 expected next and spoil that comparison.
  m_switch.CheckTriggers();
  set(m_switch.previous, 1, {-1});
}

TEST_F(PresetSwitch, AControllerFiresOnceOnItsWay) {
  const auto send = [&](std::initializer_list<double> values, const Steps& expected, int32_t channel = 3,
                        int32_t controller = 20) {
    for (const double value : values) m_switch.ProcessController(channel, controller, value);
    EXPECT_EQ(TakeSteps(expected.size()), expected);
  };
  m_switch.controller = 20;
  send({0, 1}, {});
  m_switch.enabled = true;
  send({0, 0.1, 0}, {-1});
  // Six values on one way up give a single step, and the way down gives a single one back.
  send({0.2, 0.4, 0.5, 0.7, 0.8, 1}, {1});
  send({0.9, 0.6, 0.4, 0.3, 0}, {-1});
  send({1}, {}, 3, 21);
  m_switch.channel = 2;
  send({1}, {});

  m_switch.channel = 3;
  m_switch.controller = ControllerNoteOnVelocity;
  // Equal velocities still give a step each, as every note counts by itself.
  send({0.1, 0.1}, {1, 1}, 3, ControllerNoteOnVelocity);
}

TEST(MPresetSwitch, StepsWithoutAWindowSystem) {
  Presets presets;
  MPresetSwitch presetSwitch;
  presetSwitch.SetStepper(std::ref(presets));
  presetSwitch.next.continuous.value = 1;
  presetSwitch.CheckTriggers();
  // Waiting here keeps the two steps in order.
  presets.stepped.acquire();
  presetSwitch.previous.continuous.value = 1;
  presetSwitch.CheckTriggers();
  presets.stepped.acquire();
  presetSwitch.SetStepper({});
  EXPECT_EQ(presets.steps, (Steps{1, -1}));
}

}  // namespace
