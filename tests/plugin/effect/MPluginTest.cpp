/*
 * Checks how an effect's values are stored, loaded and drawn at random. Store and Load carry all
 * parameters and the effect's own settings through the attributes of an MXMLItem, while StoreGroup
 * and LoadGroup do so for one group and leave the others alone. Loading has to end in usable
 * values whatever the attributes say. The random test starts from a fixed g_RandomState and counts
 * how often preset libraries are asked for a preset.
 */
#include <gmock/gmock.h>

#include <thread>

#include "core/MRandom.h"
#include "plugin/TestEffect.h"
#include "plugin/effect/MPlugin.h"
#include "presets/MPresetManager.h"
#include "support/UserFolder.h"
#include "support/print.h"

namespace {

TEST(MPlugin, StoresParametersAndSettings) {
  TestEffect effect, copy;
  effect.gain.continuous.value = -1.25;
  effect.attack.continuous.value = 1.0 / 3;
  effect.isShaping = true;
  effect.shape.list.value = 3;
  effect.steps.integer.value = 7;
  effect.bypass.toggle.value = true;
  effect.note = "Ä";
  MXMLItem item;
  effect.Store(item);
  EXPECT_EQ(item.GetAttributeDefault("parameterGain", ""), "-1.25");
  // A list is stored by the text of its entry, under the parameter's name with "Enum" added. The
  // plain name holds an index instead, which Load still accepts.
  EXPECT_EQ(item.GetAttributeDefault("parameterShape 1Enum", ""), "Tube");

  copy.Load(item);
  EXPECT_EQ(copy.gain.continuous.value, -1.25);
  EXPECT_EQ(copy.gain.continuous.previous, 0);  // it moves there with the next block
  EXPECT_NEAR(copy.attack.continuous.value, 1.0 / 3, 1e-12);
  EXPECT_TRUE(copy.isShaping);
  EXPECT_EQ(copy.shape.list.value, 3);
  EXPECT_EQ(copy.steps.integer.value, 7);
  EXPECT_TRUE(copy.bypass.toggle.value);
  EXPECT_EQ(copy.note, "Ä");
  // One Load updates the processing state once, however many parameters it sets.
  EXPECT_EQ(copy.actualised, 1);

  // An item without attributes doesn't leave the old values: each parameter goes back to its
  // default.
  copy.Load(*std::make_unique<MXMLItem>());
  EXPECT_EQ(copy.attack.continuous.value, 25);
  EXPECT_EQ(copy.shape.list.value, 1);
  EXPECT_EQ(copy.steps.integer.value, 5);
  EXPECT_FALSE(copy.isShaping || copy.bypass.toggle.value);
}

// Settings that no block needs may be in use for long.
TEST(MPlugin, StoresSettingsWhileBlocksGoOn) {
  struct : TestEffect {
    void StoreSettings(const MXMLExchange&) override {
      // Another thread has to try the lock, since a recursive lock would let in the thread that
      // already holds it. The join makes sure that the result is there before Store goes on.
      std::thread([this] { isLockFree = static_cast<bool>(MTryLockGuard(lockPointer)); }).join();
    }
    bool isLockFree = false;
  } effect;
  MXMLItem item;
  effect.Store(item);
  EXPECT_TRUE(effect.isLockFree);
}

TEST(MPlugin, LoadsNothingThatItCouldNotUse) {
  TestEffect effect;
  const struct {
    MPluginParameter& parameter;
    const char *attribute, *text;
    double value;
  } cases[] = {
      {effect.gain, "parameterGain", "1e300", 24},
      {effect.gain, "parameterGain", "nan", 0},
      {effect.gain, "parameterGain", "loud", 0},
      {effect.steps, "parameterSteps", "99999999999", 10},
      {effect.steps, "parameterSteps", "-3", 0},
      {effect.shape, "parameterShape 1", "2", 2},  // of an older version
      {effect.shape, "parameterShape 1", "-1", 0},
      {effect.shape, "parameterShape 1", "4", 3},
      {effect.shape, "parameterShape 1Enum", "hard", 1},
      {effect.shape, "parameterShape 1Enum", "Fuzz", 1},
      {effect.bypass, "parameterBypass", "7", 1},
  };
  // The same effect serves all cases. That "nan" gives 0 right after a 24 shows that unreadable
  // text brings the default back and doesn't keep the present value. Numbers that can be read are
  // moved to the nearest limit, even one too large for 32 bits: 99999999999 becomes 10.
  for (const auto& [parameter, attribute, text, value] : cases) {
    MXMLItem item;
    item.SetAttribute(attribute, text);
    effect.Load(item);
    EXPECT_EQ(parameter.GetValue(), value) << attribute << "=" << text;
  }
}

TEST(MPlugin, StoresAGroupWithoutItsNumber) {
  TestEffect effect;
  effect.attack.continuous.value = 50;
  effect.shape.list.value = 2;
  MXMLItem first, second;
  effect.StoreGroup(0, first);
  effect.StoreGroup(2, second);
  EXPECT_EQ(first.GetAttributeDefault("parameterAttack", ""), "50");
  EXPECT_FALSE(first.HasAttribute("parameterShapeEnum"));
  // A full Store calls this attribute "parameterShape 1Enum"; in a group the number is left out.
  EXPECT_EQ(second.GetAttributeDefault("parameterShapeEnum", ""), "Tape");
  EXPECT_FALSE(second.HasAttribute("parameterAttack"));

  // Another band takes it.
  effect.shape.identifier = "Shape 2";
  // The value is cleared first, so the 2 below can only come from the item. The attack keeps its
  // 50, where a full Load would have reset it to 25.
  effect.shape.list.value = 0;
  effect.LoadGroup(2, second);
  EXPECT_EQ(effect.shape.list.value, 2);
  EXPECT_EQ(effect.attack.continuous.value, 50);
  effect.LoadGroup(-1, second);
  effect.LoadGroup(6, second);
}

// Settings with a library that has enough to mix.
struct TestPresets {
  TestPresets() {
    // Runs in the constructor's body, when both members exist, as the manager was given a
    // reference to this object.
    for (const char* name : {"A", "B"}) manager.AddPreset(name);
  }
  void StorePreset(MXMLItem&) {}
  // Counts the calls; the count is above 0 by then and so also reports success.
  bool LoadPreset(MXMLItem&) { return ++loaded; }

  MPresetManagerT<TestPresets> manager{*this, "Test"};
  int loaded = 0;
};

TEST(MPlugin, DrawsRandomSettings) {
  TestEffect effect;
  const UserFolder folder;
  TestPresets generator, group;
  MPluginSpecialParameter special;
  // Two libraries tell apart who draws from them: one belongs to a special parameter, the other to
  // the section.
  special.presets = &generator.manager;
  effect.parameterBlock.specials.Append(&special);
  effect.section.presets = &group.manager;
  effect.steps.isRandomizable = false;

  // A fixed start makes the draws the same in each run, so the limits below can't fail by chance.
  g_RandomState = 1;
  std::vector<double> values[3];
  int switched = 0;
  for (int i = 0; i < 100; ++i) {
    effect.Randomize(1);
    values[0].push_back(effect.gain.GetValue());
    values[1].push_back(effect.attack.GetValue());
    values[2].push_back(effect.shape.GetValue());
    switched += effect.bypass.toggle.value;
    EXPECT_EQ(effect.steps.integer.value, 5);
  }
  EXPECT_THAT(values[0], testing::Each(testing::AllOf(testing::Ge(-24), testing::Le(24))));
  EXPECT_THAT(values[0], testing::Contains(testing::Lt(-20)));
  EXPECT_THAT(values[2], testing::AllOf(testing::Contains(0), testing::Contains(3)));
  // Half of the host's range is a quarter of the values.
  EXPECT_NEAR(std::count_if(values[1].begin(), values[1].end(), [](double x) { return x < 25; }), 50, 15);
  // Of 100 even draws about 50 switch it on, with a standard deviation of 5, so 15 allows for
  // three of them.
  EXPECT_NEAR(switched, 50, 15);
  EXPECT_EQ(generator.loaded, 100);
  // Randomize leaves the library of a group alone. Only RandomizeGroupPresets draws from it.
  EXPECT_EQ(group.loaded, 0);
  effect.RandomizeGroupPresets();
  EXPECT_EQ(group.loaded, 1);

  // An amount below 1 moves the present values.
  effect.gain.continuous.value = 0;
  effect.attack.continuous.value = 25;
  const bool before = effect.bypass.toggle.value;
  for (int i = 0; i < 100; ++i) {
    effect.Randomize(0);
    EXPECT_NEAR(effect.attack.GetValue(), 25, 1e-9);
    // Both values are put back before the next draw that checks them, or small moves would add up
    // over the rounds. An amount of 0.1 may move the gain by a tenth of its 48 dB, which is 4.8.
    effect.gain.continuous.value = 0;
    effect.Randomize(0.1);
    EXPECT_NEAR(effect.gain.GetValue(), 0, 4.8);
    effect.attack.continuous.value = 25;
    EXPECT_EQ(effect.bypass.toggle.value, before);
  }
  // Amounts below 1 load no preset, so the count is still that of the first loop.
  EXPECT_EQ(generator.loaded, 100);
}

}  // namespace
