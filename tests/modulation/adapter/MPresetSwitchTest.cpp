#include <gtest/gtest.h>

#include <semaphore>
#include <vector>

#include "core/events/PostToUI.h"
#include "modulation/adapter/MPresetSwitch.h"
#include "modulation/midi/MController.h"

namespace {

struct Presets {
  void operator()(int32_t step) {
    steps.push_back(step);
    stepped.release();
  }

  std::vector<int32_t> steps;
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

  std::vector<int32_t> TakeSteps() {
    g_EventProcessor.ExecuteEvents();
    return std::exchange(m_presets.steps, {});
  }

  Presets m_presets;
  MPresetSwitch m_switch;
};

using Steps = std::vector<int32_t>;

TEST_F(PresetSwitch, TriggersFireWhenTheyComeToTheirLastThird) {
  const auto set = [&](MPluginParameter& trigger, double value) {
    trigger.continuous.value = value;
    m_switch.PrepareBlock();
    return TakeSteps();
  };
  EXPECT_EQ(set(m_switch.next, 0.5), Steps());
  EXPECT_EQ(set(m_switch.next, 0.7), Steps{1});
  EXPECT_EQ(set(m_switch.next, 1), Steps());
  EXPECT_EQ(set(m_switch.next, 0.6), Steps());
  EXPECT_EQ(set(m_switch.next, 1), Steps{1});
  EXPECT_EQ(set(m_switch.previous, 1), Steps{-1});
}

TEST_F(PresetSwitch, AControllerFiresOnceOnItsWay) {
  const auto send = [&](std::initializer_list<double> values, int32_t channel = 3, int32_t controller = 20) {
    for (const double value : values) m_switch.ProcessController(channel, controller, value);
    return TakeSteps();
  };
  m_switch.controller = 20;
  EXPECT_EQ(send({0, 1}), Steps());
  m_switch.enabled = true;
  EXPECT_EQ(send({0, 0.1, 0}), Steps{-1});
  EXPECT_EQ(send({0.2, 0.4, 0.5, 0.7, 0.8, 1}), Steps{1});
  EXPECT_EQ(send({0.9, 0.6, 0.4, 0.3, 0}), Steps{-1});
  EXPECT_EQ(send({1}, 3, 21), Steps());
  m_switch.channel = 2;
  EXPECT_EQ(send({1}), Steps());

  m_switch.channel = 3;
  m_switch.controller = ControllerNoteOnVelocity;
  EXPECT_EQ(send({0.1, 0.1}, 3, ControllerNoteOnVelocity), (Steps{1, 1}));
}

TEST(MPresetSwitch, StepsWithoutAWindowSystem) {
  Presets presets;
  MPresetSwitch presetSwitch;
  presetSwitch.SetStepper(std::ref(presets));
  presetSwitch.next.continuous.value = 1;
  presetSwitch.PrepareBlock();
  presets.stepped.acquire();
  presetSwitch.previous.continuous.value = 1;
  presetSwitch.PrepareBlock();
  presets.stepped.acquire();
  presetSwitch.SetStepper({});
  EXPECT_EQ(presets.steps, (Steps{1, -1}));
}

}  // namespace
