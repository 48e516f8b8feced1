/*
 * Tests the list of parameters that an LFO or a multiparameter drives: choosing, adding, deleting,
 * learning, validating and storing them. The host holds on to the range parameters of the first
 * targets, so these must keep their addresses while the targets behind them move. For the first
 * target they lie in its record; for the next ones they are separate, and SyncTargets brings over
 * what the host has changed there.
 */
#include <gtest/gtest.h>

#include "modulation/TestModulation.h"
#include "modulation/targets/MParameterToEditContainer.h"
#include "plugin/automation/MPluginParameterAdapter.h"
#include "presets/presetItems.h"
#include "support/print.h"

namespace {

struct Targets : testing::Test, TestModulation {
  // P1, P2 and P3.
  void AddThree() {
    lfo.ChooseParameter(0, 1);
    lfo.AddTarget(1, 2);
    lfo.AddTarget(2, 3);
  }
  std::vector<int32_t> Parameters() const {
    std::vector<int32_t> result;
    for (const MLFOParameter* target : lfo.targets) result.push_back(target->index);
    return result;
  }
};

using Is = std::vector<int32_t>;

TEST_F(Targets, GiveTheirParametersBackWhenTheUserTakesThemAway) {
  AddThree();
  lfo.targets[0]->enabled = true;
  lfo.SetEnabled(true);
  Process(10);
  // Makes sure that the LFO has moved them, or finding 0.5 again below would prove nothing.
  for (const int32_t i : {1, 2}) ASSERT_NE(Get(i), 0.5);
  MPluginParameter* published = lfo.GetPublishedRange(0)[0];
  // The parameter that loses its target goes back to where it was before the modulation.
  lfo.ChooseParameter(1, 4);
  EXPECT_EQ(Parameters(), Is({1, 4, 3}));
  EXPECT_EQ(Get(2), 0.5);

  lfo.targets[1]->value.continuous.value = 0.3;
  // Deleting the first target moves the contents of the second into its record, so P4 and its 0.3
  // now lie where P1 was.
  EXPECT_TRUE(lfo.DeleteTarget(0));
  EXPECT_EQ(Parameters(), Is({4, 3}));
  EXPECT_EQ(Get(1), 0.5);
  EXPECT_EQ(shownTargets, 2);
  // The first record stays, since the host's parameters lie in it.
  EXPECT_EQ(&lfo.targets[0]->value, published);
  EXPECT_EQ(published->continuous.value, 0.3);

  EXPECT_TRUE(lfo.DeleteTarget(1));
  // The last target can't be deleted.
  EXPECT_FALSE(lfo.DeleteTarget(0));
  EXPECT_EQ(Parameters(), Is({4}));

  // A multiparameter leaves parameters where they are.
  multiParameter.ChooseParameter(0, 5);
  parameters->values[5] = 0.9;
  multiParameter.ChooseParameter(0, 6);
  EXPECT_EQ(Get(5), 0.9);
}

// The published values of a target are its value, its maximum and its range, in this order.
TEST_F(Targets, TakeOverWhatTheHostChanges) {
  AddThree();
  lfo.AddTarget(3, 4);
  lfo.AddTarget(4, 5);
  // Changed on the side of the target. The published range still has the old number, and syncing
  // must not write that back.
  lfo.targets[2]->range.continuous.value = 0.7;
  lfo.GetPublishedRange(1)[0]->continuous.value = 0.1;
  lfo.GetPublishedRange(3)[1]->continuous.value = 0.2;
  lfo.SyncTargets();
  EXPECT_EQ(lfo.targets[1]->value.continuous.value, 0.1);
  EXPECT_EQ(lfo.targets[2]->range.continuous.value, 0.7);  // the host didn't touch it
  EXPECT_EQ(lfo.targets[3]->maxValue.continuous.value, 0.2);
  EXPECT_EQ(lfo.GetPublishedRange(2)[2]->name, "Parameter 3 Range");
}

// The host sees the ranges of the second to the fourth target wherever these come from, and what it changes is kept
// while nothing runs, too.
TEST_F(Targets, ShowTheHostTheirRanges) {
  AddThree();
  const auto published = [&](MLFO & owner, int32_t target) -> auto& {
    return owner.GetPublishedRange(target)[2]->continuous.value;
  };
  // No sync follows before storing, yet the preset must contain the 0.3.
  published(lfo, 1) = 0.3;
  MXMLItem preset;
  lfo.Store({true, &preset}, true);

  MLFO& other = modulation->modulators[1];
  other.AddTarget(1, 7);
  // A change still waiting when a preset is loaded is dropped. Otherwise the next sync would put
  // 0.8 over the loaded 0.3.
  published(other, 1) = 0.8;  // not heard any more
  other.Store({false, &preset}, true);
  other.SyncTargets();
  EXPECT_EQ(other.targets[1]->range.continuous.value, 0.3);
  EXPECT_EQ(published(other, 1), 0.3);

  published(lfo, 2) = 0.4;
  // The waiting 0.4 belongs to the third target and has to move down with it to place 1.
  lfo.DeleteTarget(1);
  lfo.SyncTargets();
  EXPECT_EQ(lfo.targets[1]->range.continuous.value, 0.4);
  EXPECT_EQ(published(lfo, 1), 0.4);
  // Inserting pushes the 0.4 up again, and the new target shows the default range of 1.
  lfo.AddTarget(1, 5);
  EXPECT_EQ(published(lfo, 1), 1);
  EXPECT_EQ(published(lfo, 2), 0.4);
  lfo.Reset();
  EXPECT_EQ(published(lfo, 2), 1);
}

TEST_F(Targets, AreLearnedFromWhatTheUserMoves) {
  AddThree();
  lfo.SetEnabled(true);
  // With true the present targets make way for the learned ones; with false, further down, they
  // stay.
  lfo.StartLearn(true);
  Move(6, 0.2);
  Move(7, 0.5);  // only once: no range
  Move(6, 0.6);
  MXMLItem state;  // as if it had ended
  // Storing in the middle of learning must write what EndLearn is going to make, without ending
  // it.
  lfo.Store({true, &state}, true);
  lfo.EndLearn();
  ASSERT_EQ(Parameters(), Is({6}));
  MXMLItem ended;
  lfo.Store({true, &ended}, true);
  EXPECT_TRUE(IsSameItem(state, ended));
  const MLFOParameter& target = *lfo.targets[0];
  EXPECT_TRUE(target.enabled);
  EXPECT_EQ(target.rangeMode, MRangeMode::Interval);
  EXPECT_EQ(target.value.continuous.value, 0.2);
  EXPECT_EQ(target.maxValue.continuous.value, 0.6);
  // The range follows from the two ends: 0.6 - 0.2.
  EXPECT_NEAR(target.range.continuous.value, 0.4, 1e-12);

  // Learning more keeps what isn't touched.
  lfo.StartLearn(false);
  Move(2, 0);
  Move(2, 1);
  lfo.EndLearn();
  EXPECT_EQ(Parameters(), Is({6, 2}));
  // After the end, moves by the user add nothing.
  Move(5, 0);
  Move(5, 1);
  EXPECT_EQ(Parameters(), Is({6, 2}));

  // Nothing learned leaves one that drives nothing.
  lfo.StartLearn(true);
  lfo.EndLearn();
  EXPECT_EQ(Parameters(), Is({6}));
  EXPECT_FALSE(lfo.targets[0]->enabled);
}

// A target that was off stays off when others are learned, while the learned one is switched on.
TEST_F(Targets, KeepTheirTicksWhenLearningDoesNotTouchThem) {
  ASSERT_FALSE(lfo.targets[0]->enabled);
  lfo.StartLearn(false);
  Move(6, 0.2);
  Move(6, 0.6);
  lfo.EndLearn();
  ASSERT_EQ(lfo.targets.Count(), 2);
  EXPECT_FALSE(lfo.targets[0]->enabled);
  EXPECT_TRUE(lfo.targets[1]->enabled);
}

// The number shown must be that of the finished list, not one from the middle of loading or
// randomizing. Chance decides the latter, hence the twenty rounds.
TEST_F(Targets, AreShownWhenTheyAreComplete) {
  AddThree();
  MXMLItem preset;
  lfo.Store({true, &preset}, true);
  lfo.Reset();
  EXPECT_EQ(shownTargets, 1);
  lfo.Store({false, &preset}, true);
  EXPECT_EQ(shownTargets, 3);
  for (int32_t i = 0; i < 20; ++i) {
    lfo.RandomizeTargets();
    EXPECT_EQ(shownTargets, lfo.targets.Count());
  }
}

TEST_F(Targets, GoWithTheirParameters) {
  AddThree();
  plugin.Add({0.1});
  lfo.targets[0]->name = "Gone";
  lfo.targets[2]->name = "Gone too";
  // Goes by the names: two targets whose names no longer fit are removed although their indices
  // exist.
  lfo.ValidateTargets();
  EXPECT_EQ(Parameters(), Is({2}));
  lfo.targets[0]->name = "Gone as well";
  lfo.ValidateTargets();
  // The last one can't be removed, so it falls back to the first parameter and is switched off,
  // lest it move something nobody chose.
  EXPECT_EQ(Parameters(), Is({0}));
  EXPECT_FALSE(lfo.targets[0]->enabled);
}

TEST_F(Targets, AreStoredByName) {
  AddThree();
  lfo.targets[1]->invert = true;
  lfo.targets[1]->rangeMode = MRangeMode::Interval;
  lfo.targets[2]->shapeEnabled = true;
  lfo.targets[2]->shape.Reset(1, 0);
  MXMLItem item;
  lfo.Store({true, &item}, true);
  // Storing twice into the same item replaces the targets, so there are still three of them.
  lfo.Store({true, &item}, true);
  EXPECT_EQ(item.GetSubItems().Count(), 3 + 8);
  // Besides these only the maximum value, whose default in presets is another one.
  for (const char* name : {"FullRange", "ParameterEnabled", "ParameterName"}) {
    EXPECT_TRUE(item.FindSubItem("Parameter")->HasAttribute(name)) << name;
  }
  EXPECT_EQ(item.FindSubItem("Parameter")->GetAttributes().Count(), 4);

  MLFO& other = modulation->modulators[1];
  other.AddTarget(1, 7);
  other.Store({false, &item}, true);
  ASSERT_EQ(other.targets.Count(), 3);
  EXPECT_EQ(other.targets[0]->index, 1);
  EXPECT_TRUE(other.targets[1]->invert);
  EXPECT_EQ(other.targets[1]->rangeMode, MRangeMode::Interval);
  // The curve falls from 1 to 0, so the lowest position gives the highest value.
  EXPECT_NEAR(other.targets[2]->Compute(-1, *other.targets[0]), 1, 1e-12);

  // Old settings name a single target beside everything else, and others name what is no more.
  MXMLItem old;
  old.SetAttribute("ParameterName", "p5");
  // The name is found in spite of its small letter and then replaced by the parameter's own
  // spelling.
  other.Store({false, &old}, true);
  ASSERT_EQ(other.targets.Count(), 1);
  EXPECT_EQ(other.targets[0]->index, 5);
  EXPECT_EQ(other.targets[0]->name, "P5");
  old.SetAttribute("ParameterName", "P99");
  other.Store({false, &old}, true);
  // An unknown name is kept with the index -1, so it isn't lost when stored again.
  EXPECT_EQ(other.targets[0]->index, -1);
  EXPECT_EQ(other.targets[0]->name, "P99");

  // Nor does a damaged preset bring more targets than a block can move.
  MXMLItem endless;
  for (int32_t i = 0; i < 5000; ++i) endless.AddSubItem("Parameter");
  other.Store({false, &endless}, true);
  EXPECT_EQ(other.targets.Count(), 1000);
}

// A target may be the value of a target, and that may be its own.
TEST_F(Targets, ShowTheirValuesAsTheFirstParameterDoes) {
  // Shows ten times the value, so its text can't be mistaken for the usual percentage.
  class Decibels : public TestAdapter {
   public:
    Decibels() : TestAdapter({0.5}) {}
    MString GetParameterValueNameFrom01(int32_t, double value) override { return MString::FromDouble(value * 10, 1); }
    double ParseParameterValueName(int32_t, const MString& text) override { return MString::ToDouble(text) / 10; }
  };
  plugin.AddAutomationAdapter(new Decibels);
  plugin.AddAutomationAdapter(std::make_unique<MPluginParameterAdapter>(plugin, lfo.targets[0]->value, "LFO 1", 0));
  plugin.RebuildParameterIndex();
  lfo.ChooseParameter(0, 8);
  // This target drives P0, yet its maximum is written in the way of parameter 8, which the first
  // target drives.
  lfo.AddTarget(1, 0);
  MPluginParameter& maxValue = lfo.targets[1]->maxValue;
  EXPECT_EQ(maxValue.FormatValue(0.25), "2.5");
  EXPECT_EQ(maxValue.ParseValue("7"), 0.7);
  // Parameter 9 is the value of this very target, so asking it for its text leads back here.
  // Percentages end the circle.
  lfo.ChooseParameter(0, 9);
  EXPECT_EQ(maxValue.FormatValue(0.25), "25.0%");
  EXPECT_NEAR(maxValue.ParseValue("70"), 0.7, 1e-12);
}

}  // namespace
