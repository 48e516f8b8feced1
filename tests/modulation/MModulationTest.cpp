/*
 * Stores, reorders and randomizes modulators and multiparameters, and checks what other threads
 * and the user notice of it. The fixture is itself a TestModulation, so a test reaches its
 * parameters, locks and callbacks directly. A Store call with true writes into the item and one
 * with false reads from it, which lets one instance take over what another has written.
 */
#include <gtest/gtest.h>

#include <thread>

#include "core/MRandom.h"
#include "io/xml/MXMLExchange.h"
#include "modulation/MModulation.h"
#include "modulation/TestModulation.h"
#include "support/print.h"

namespace {

struct Modulation : testing::Test, TestModulation {
  int32_t CountEnabled() const {
    int32_t count = 0;
    for (const MLFO& modulator : modulation->modulators) count += modulator.enabled.toggle.value;
    return count;
  }
};

TEST_F(Modulation, StoresWhatIsNotAsInANewInstance) {
  MLFO& third = modulation->modulators[2];
  third.ChooseParameter(0, 4);
  third.targets[0]->enabled = true;
  third.SetEnabled(true);
  modulation->modulatorsEnabled = false;
  MXMLItem state;
  modulation->StoreLFO({true, &state});
  modulation->StoreMultiParameters({true, &state});
  EXPECT_EQ(state.FindSubItem("LFOs")->GetSubItems().Count(), 1);
  modulation->modulators[0].frequency.SetValue(0.7);  // that of one that is off, and drives nothing
  MXMLItem second;
  modulation->StoreLFO({true, &second});
  EXPECT_EQ(second.FindSubItem("LFOs")->GetSubItems().Count(), 2);
  EXPECT_EQ(state.FindSubItem("MultiParameters")->GetSubItems().Count(), 0);

  // This instance differs from a new one where the state is silent. Loading has to undo that too,
  // so the second target, the running modulator and the name must go.
  TestModulation other;
  other.lfo.AddTarget(1, 2);
  other.lfo.SetEnabled(true);
  other.multiParameter.name = "Gone";
  other.modulation->StoreLFO({false, &state});
  other.modulation->StoreMultiParameters({false, &state});
  EXPECT_FALSE(other.modulation->modulatorsEnabled);
  EXPECT_TRUE(other.modulation->modulators[2].enabled.toggle.value);
  EXPECT_EQ(other.modulation->modulators[2].targets[0]->index, 4);
  EXPECT_FALSE(other.lfo.enabled.toggle.value);
  EXPECT_EQ(other.lfo.targets.Count(), 1);
  EXPECT_EQ(other.multiParameter.name, "");
}

TEST_F(Modulation, MovesMultiParameters) {
  for (int32_t i = 0; i < 4; ++i) modulation->multiParameters[i].name = MString::FromInt64(i);
  // The moved one lands at index 3 and the others shift down by one: 0123 becomes 1230.
  modulation->MoveMultiParameter(0, 3);
  MString order;
  for (const MMultiParameter& multiParameter : modulation->multiParameters) order.Append(multiParameter.name);
  EXPECT_EQ(order, "1230");
}

// A host that saved between two changes would get half of the step.
TEST_F(Modulation, LetsNobodySaveWithinAStep) {
  int32_t steps = 0;
  onTargetsReplaced = [&] {
    ++steps;
    // Another thread has to try, since the one that makes the step is to hold the lock itself.
    std::thread([&] { EXPECT_FALSE(MTryLockGuard(&plugin.editorLock)); }).join();
  };
  MXMLItem preset;
  modulation->StorePreset(preset);
  lfo.SetEnabled(true);
  const std::function<void()> each[] = {
      [&] { modulation->MoveMultiParameter(0, 2); },
      [&] { modulation->RandomizeEnabledModulators(); },
      [&] { modulation->LoadPreset(preset); },
      [&] { lfo.AddTarget(1, 1), lfo.DeleteTarget(0); },
  };
  for (const auto& step : each) {
    // A step that never called back would have tested no lock, so the calls are counted anew for
    // each.
    steps = 0;
    step();
    EXPECT_GT(steps, 0);
  }
}

TEST_F(Modulation, RandomizesModulators) {
  lfo.ChooseParameter(0, 2);
  lfo.targets[0]->enabled = true;
  int32_t most = 0;
  for (uint32_t seed = 0; seed < 50; ++seed) {
    // A fixed state makes a failure repeatable. The product wraps around in 32 bits.
    g_RandomState = seed * 0x9E3779B9;
    parameters->values.assign(8, 0.5);
    lfo.SetEnabled(true);
    Process(10);
    modulation->RandomizeModulators();
    // Nothing moves before the modulators run again.
    for (const double value : parameters->values) EXPECT_EQ(value, 0.5);
    EXPECT_FALSE(modulation->modulators[3].enabled.toggle.value);
    most = std::max(most, CountEnabled());
    for (const MLFO& modulator : modulation->modulators) {
      if (!modulator.enabled.toggle.value) continue;
      EXPECT_LE(modulator.targets.Count(), 3);
      for (const MLFOParameter* target : modulator.targets) EXPECT_TRUE(target->enabled);
    }
  }
  // Exactly 3 means that no seed switched on more and that at least one reached the limit.
  EXPECT_EQ(most, 3);
}

TEST_F(Modulation, TellsWhenNoMIDIControllerIsFree) {
  struct Full : TestModulation {
    // The ID counts from 1, so index 2 arrives as "MultiParameter 3". The exception has to be
    // caught within the call and its text handed to ShowError.
    void AttachMIDIController(const MString& id) override { throw MException("", id, MExceptionGeneral); }
  } full;
  full.modulation->AttachMIDIController(2);
  EXPECT_EQ(full.error, "MultiParameter 3");
}

}  // namespace
