/*
 * Tests a control whose one value moves several plugin parameters at once, as a slider, as a
 * button that travels over time, or as a row of stored banks. The fixture links the control to two
 * parameters; the tests write its value or press its button, let Apply or Process carry that to
 * the targets and read the parameters back. Apply acts at once, while a button needs blocks to
 * pass before its targets arrive. Later tests turn values into text and back, and send the state
 * through XML, including incomplete and damaged items.
 */
#include <gtest/gtest.h>

#include <future>

#include "io/xml/MXMLExchange.h"
#include "modulation/TestModulation.h"
#include "modulation/multiparameters/MMultiParameter.h"
#include "plugin/automation/MPluginParameterAdapter.h"
#include "support/throws.h"

namespace {

// The first target takes P0 through 0.2 to 0.6, the second one P1 through everything.
struct MultiParameter : testing::Test, TestModulation {
  // The second target keeps its default range, so P1 shows the position of the control itself,
  // while P0 shows it mapped to an interval: 0.25 gives 0.2 + 0.25 * 0.4 = 0.3.
  MultiParameter() {
    multiParameter.ChooseParameter(0, 0);
    multiParameter.AddTarget(1, 1);
    MMultiParameterParameter& first = *multiParameter.targets[0];
    first.enabled = true;
    first.rangeMode = MRangeMode::Interval;
    first.value.continuous.value = 0.2;
    first.maxValue.continuous.value = 0.6;
  }
  // Writing the value alone moves no slider target; Apply has to follow.
  void Set(double value) {
    multiParameter.value.continuous.value = value;
    multiParameter.Apply(false);
  }
  // Both lists start at bank 0, but the first one alone sets the number of banks. An empty second
  // list leaves the banks of the second target as they were.
  void SetBanks(std::vector<float> first, std::vector<float> second) {
    multiParameter.mode = MMultiParameterMode::Banks;
    multiParameter.bankCount = static_cast<int32_t>(first.size());
    std::copy(first.begin(), first.end(), multiParameter.targets[0]->bankValues.begin());
    std::copy(second.begin(), second.end(), multiParameter.targets[1]->bankValues.begin());
  }
  // Cuts off the places beyond bankCount, which exist in the array but aren't in use.
  std::vector<float> GetBanks(int32_t target) const {
    const auto& values = multiParameter.targets[target]->bankValues;
    return {values.begin(), values.begin() + multiParameter.bankCount};
  }
};

using Is = std::vector<float>;

TEST_F(MultiParameter, MovesItsTargets) {
  Set(0.25);
  EXPECT_NEAR(Get(0), 0.3, 1e-12);
  EXPECT_NEAR(Get(1), 0.25, 1e-12);
  Set(50);  // not from a host, but who knows
  EXPECT_NEAR(Get(0), 0.6, 1e-12);
  EXPECT_EQ(Get(1), 1);
  // While the control learns, its targets stay put, so P1 remains at 1 although the value goes to
  // 0.
  multiParameter.StartLearn(false);
  Set(0);
  EXPECT_EQ(Get(1), 1);
}

// It may move another one, and that one itself.
TEST_F(MultiParameter, EndsInACircle) {
  // Both controls become plugin parameters, 8 and 9, behind the eight there are already. Setting
  // one applies it, which sets the other, so without an end to the recursion this would never
  // return.
  for (MMultiParameter* each : {&multiParameter, &modulation->multiParameters[1]}) {
    auto* adapter = plugin.AddAutomationAdapter(std::make_unique<MPluginParameterAdapter>(plugin, each->value, "", 0));
    adapter->onSet = [each] { each->Apply(false); };
    each->valueMode = MMultiParameterValueMode::ByFirstParameter;
  }
  // The new adapters can be chosen by number only after the index has been rebuilt.
  plugin.RebuildParameterIndex();
  multiParameter.ChooseParameter(0, 9);
  modulation->multiParameters[1].ChooseParameter(0, 8);
  modulation->multiParameters[1].targets[0]->enabled = true;
  // 0.5 lies in the middle of 0.2 to 0.6, so the second control gets 0.4. Text goes round the same
  // circle, as each control asks its first parameter, and ends as a plain percentage.
  Set(0.5);
  EXPECT_NEAR(modulation->multiParameters[1].value.continuous.value, 0.4, 1e-12);
  EXPECT_EQ(multiParameter.FormatValue(0.5), "40.0%");
}

// --- The button

TEST_F(MultiParameter, SwitchesOverSomeTime) {
  multiParameter.mode = MMultiParameterMode::Switch;
  multiParameter.switchTime.continuous.value = 0.05;  // 10 blocks
  Set(0);
  EXPECT_FALSE(modulation->IsRunning());
  // The value jumps to 1 at once, and the targets follow by a tenth per block: five blocks bring
  // P1 to 0.5.
  multiParameter.Toggle();
  EXPECT_TRUE(multiParameter.IsSwitchedOn());
  EXPECT_EQ(multiParameter.value.continuous.value, 1);
  Process(5);
  EXPECT_NEAR(Get(1), 0.5, 1e-6);
  // Turning round starts from where the targets are, not from the end: 0.5 less two tenths is 0.3,
  // and three more blocks reach 0, where the button stops running.
  multiParameter.Toggle();
  Process(2);
  EXPECT_NEAR(Get(1), 0.3, 1e-6);
  Process(5);
  EXPECT_EQ(Get(1), 0);
  EXPECT_FALSE(modulation->IsRunning());

  // The host presses it by its value.
  multiParameter.value.continuous.value = 1;
  EXPECT_TRUE(modulation->IsRunning());
  Process(12);
  EXPECT_EQ(Get(1), 1);

  // Without a switch time there is no travel, and the next processing puts the target at its end.
  multiParameter.switchTime.continuous.value = 0;
  multiParameter.Toggle();
  Process();
  EXPECT_EQ(Get(1), 0);
}

TEST_F(MultiParameter, GoesThereAndBack) {
  multiParameter.mode = MMultiParameterMode::Trigger;
  multiParameter.switchTime.continuous.value = 0.05;
  // A trigger lets go by itself: the value is back at 0 while the targets are still on their way
  // up.
  multiParameter.value.continuous.value = 1;
  Process(5);
  EXPECT_EQ(multiParameter.value.continuous.value, 0);
  EXPECT_NEAR(Get(1), 0.5, 1e-6);
  multiParameter.Toggle();  // changes nothing on the way up
  // Five blocks lead up to 1 and five down to 0.5 again. The tolerance is a little more than one
  // step of 0.1, so the turn at the top may cost a block.
  Process(10);
  EXPECT_NEAR(Get(1), 0.5, 0.11);
  multiParameter.Toggle();  // but sends it up again on the way down
  Process(2);
  EXPECT_GT(Get(1), 0.55);
  // About three blocks up and ten down are left, so twenty are enough to come to rest.
  Process(20);
  EXPECT_EQ(Get(1), 0);
  EXPECT_FALSE(modulation->IsRunning());
}

// --- Banks

TEST_F(MultiParameter, BlendsBanks) {
  // Three banks lie at 0, 0.5 and 1. At 0.25 the first target is half-way from 0 to 0.5 and gets
  // 0.25; its interval of 0.2 to 0.6 plays no part with banks.
  SetBanks({0, 0.5, 1}, {1, 0, 0.5});
  multiParameter.targets[1]->interpolate = false;
  Set(0.25);
  EXPECT_NEAR(Get(0), 0.25, 1e-6);
  EXPECT_EQ(Get(1), 0);  // half-way counts as the upper one
  // 0.2 * 2 = 0.4 is nearer to bank 0, so the target that doesn't blend takes that one whole.
  Set(0.2);
  EXPECT_EQ(Get(1), 1);
  Set(1);
  EXPECT_EQ(Get(0), 1);
  EXPECT_EQ(Get(1), 0.5);
}

TEST_F(MultiParameter, OrdersBanks) {
  const Is letters{0.1f, 0.4f, 0.2f, 0.3f};
  SetBanks(letters, {0.5f, 0.6f, 0.7f, 0.8f});
  // This place lies behind the four banks in use, and no reordering may touch it.
  multiParameter.targets[0]->bankValues[4] = 0.9f;
  // The bank is taken out and put in again at index 2, so those between move down by one. P0 then
  // has 0.1, the value of the bank that was moved.
  multiParameter.MoveBank(0, 2);
  EXPECT_EQ(GetBanks(0), Is({0.4f, 0.2f, 0.1f, 0.3f}));
  EXPECT_NEAR(Get(0), 0.1, 1e-6);
  multiParameter.MoveBank(2, 0);
  EXPECT_EQ(GetBanks(0), letters);
  // Sorts downwards by the first target. The banks of the second one travel along: 0.4 had 0.6
  // beside it and still has.
  multiParameter.SortBanks(0, true);
  EXPECT_EQ(GetBanks(0), Is({0.4f, 0.3f, 0.2f, 0.1f}));
  EXPECT_EQ(GetBanks(1), Is({0.6f, 0.8f, 0.7f, 0.5f}));
  multiParameter.ReverseBanks();
  EXPECT_EQ(GetBanks(0), Is({0.1f, 0.2f, 0.3f, 0.4f}));
  EXPECT_EQ(multiParameter.targets[0]->bankValues[4], 0.9f);

  parameters->values = {0.25, 0.75};
  // Capturing reads the parameters as they are now, so bank 1 of the first target becomes 0.25.
  multiParameter.CaptureBank(1);
  EXPECT_EQ(GetBanks(0), Is({0.1f, 0.25f, 0.3f, 0.4f}));
  multiParameter.LoadBank(3);
  EXPECT_NEAR(Get(0), 0.4, 1e-6);
}

// A host that saves meanwhile would store banks in their new order with the old value.
TEST_F(MultiParameter, OrdersBanksInOneStep) {
  SetBanks({0.1f, 0.4f, 0.2f, 0.3f}, {0.5f, 0.6f, 0.7f, 0.8f});
  // Asked from another thread, as a try on the one that holds the lock would say nothing about
  // others.
  const auto canSave = [&] { return static_cast<bool>(MTryLockGuard(&plugin.editorLock)); };
  int32_t steps = 0;
  parameters->onSet = [&] {
    EXPECT_FALSE(std::async(std::launch::async, canSave).get());
    ++steps;
  };
  multiParameter.MoveBank(0, 2);
  multiParameter.SortBanks(0, true);
  multiParameter.ReverseBanks();
  // Three operations set two parameters each. The count also proves that the check in onSet has
  // run.
  EXPECT_EQ(steps, 6);
}

// --- Text

TEST_F(MultiParameter, ShowsItsValue) {
  struct Case {
    MMultiParameterMode mode;
    MMultiParameterValueMode valueMode;
    double value;
    const char* text;
  };
  using enum MMultiParameterMode;
  using enum MMultiParameterValueMode;
  // Four banks span three steps, so 0.5 is position 1.5, shown as 2.50 because banks are counted
  // from one.
  SetBanks({0, 0.5, 1, 0.5}, {});
  for (const auto& [mode, valueMode, value, text] :
       {Case{Normal, Percents, 0.25, "25.0%"}, Case{Banks, Percents, 0.5, "2.50"}}) {
    multiParameter.mode = mode;
    multiParameter.valueMode = valueMode;
    Set(value);
    EXPECT_EQ(multiParameter.GetValueText(), text);
    // Moves the value away first, so that only the parsed text can bring it back.
    Set(0);
    multiParameter.ParseValueText(text);
    EXPECT_NEAR(multiParameter.value.continuous.value, value, 1e-9);
  }
}

TEST_F(MultiParameter, TakesValuesOfItsFirstParameter) {
  multiParameter.valueMode = MMultiParameterValueMode::ByFirstParameter;
  // Text is read as a value of P0 and mapped backwards: (0.3 - 0.2) / 0.4 = 0.25.
  multiParameter.ParseValueText("0.3");
  EXPECT_NEAR(multiParameter.value.continuous.value, 0.25, 1e-8);
  EXPECT_NEAR(Get(0), 0.3, 1e-8);
  multiParameter.ParseValueText("0.9");  // out of reach
  EXPECT_NEAR(multiParameter.value.continuous.value, 0.25, 1e-8);

  // A curve may jump over it.
  MMultiParameterParameter& first = *multiParameter.targets[0];
  first.shapeEnabled = true;
  // Stairs leave out values between their steps. 0.31 isn't among those reached, so the old
  // position stays.
  first.shape.points[0]->type = MEnvelopePointType::Stairs;
  first.UpdateShape();
  multiParameter.ParseValueText("0.31");
  EXPECT_NEAR(multiParameter.value.continuous.value, 0.25, 1e-8);

  // 0.75 is first met between the third bank, 0, and the fourth, 1. That is position 2.75 of 3.
  SetBanks({0.25, 0.5, 0, 1}, {});
  multiParameter.ParseValueText("0.75");
  EXPECT_NEAR(multiParameter.value.continuous.value, 2.75 / 3, 1e-8);
}

// --- Storage

TEST_F(MultiParameter, StoresItsBanks) {
  SetBanks({0.25, 1}, {0, 0.5});
  multiParameter.name = "Drive";
  multiParameter.value.continuous.value = 0.75;
  multiParameter.targets[1]->interpolate = false;
  MXMLItem item;
  multiParameter.Store({true, &item});
  // Eight digits for each bank: only the two in use are written, not the whole array.
  EXPECT_EQ(item.FindSubItem("Parameter")->text, "0000803E0000803F");

  MMultiParameter& other = modulation->multiParameters[1];
  other.Store({false, &item});
  MXMLItem again;
  other.Store({true, &again});
  EXPECT_EQ(other.name, "Drive");
  EXPECT_EQ(other.bankCount, 2);
  EXPECT_EQ(other.targets[0]->bankValues[1], 1);
  EXPECT_FALSE(other.targets[1]->interpolate);
  // Storing what was loaded gives as many attributes as before, so none was lost or added on the
  // way.
  EXPECT_EQ(again.GetAttributes().Count(), item.GetAttributes().Count());
}

TEST_F(MultiParameter, KnowsWhatProjectsLeaveOut) {
  MXMLItem bare;
  // Loading an empty item sets these defaults, so changing one changes projects which don't
  // mention it.
  multiParameter.Store({false, &bare});
  EXPECT_EQ(multiParameter.mode, MMultiParameterMode::Normal);
  EXPECT_EQ(multiParameter.valueMode, MMultiParameterValueMode::Percents);
  EXPECT_EQ(multiParameter.bankCount, 4);
  EXPECT_EQ(multiParameter.switchTime.continuous.value, 1);
  EXPECT_EQ(multiParameter.value.continuous.value, 0.5);
  EXPECT_EQ(multiParameter.value.continuous.defaultValue, 0.5);
}

TEST_F(MultiParameter, ComesBackSwitchedOn) {
  multiParameter.mode = MMultiParameterMode::Switch;
  multiParameter.value.continuous.value = 1;
  Process(300);
  ASSERT_EQ(Get(1), 1);
  MXMLItem item;
  multiParameter.Store({true, &item});
  multiParameter.Reset();
  // Takes the parameter away from its end, so that the last check shows the loaded button putting
  // it there. The button comes back arrived, without travelling again.
  parameters->values[1] = 0;
  multiParameter.Store({false, &item});
  EXPECT_TRUE(multiParameter.IsSwitchedOn());
  multiParameter.Apply(false);
  EXPECT_EQ(Get(1), 1);
}

// A project may be saved, or another slot chosen, while a button moves its targets.
TEST_F(MultiParameter, ArrivesAfterLoading) {
  for (const auto& [mode, end] : {std::pair(MMultiParameterMode::Switch, 1), {MMultiParameterMode::Trigger, 0}}) {
    // With ten blocks for one way, three is on the way up for both modes. After thirteen the
    // switch has arrived and the trigger is on its way down.
    for (const int32_t blocks : {3, 13}) {
      multiParameter.Reset();
      multiParameter.ChooseParameter(0, 0);
      multiParameter.EnableTarget(0, true);
      multiParameter.mode = mode;
      multiParameter.switchTime.continuous.value = 0.05;  // 10 blocks
      multiParameter.Toggle();
      Process(blocks);
      const double place = Get(0);
      MXMLItem item;
      multiParameter.Store({true, &item});
      multiParameter.Reset();
      multiParameter.Store({false, &item});
      Process();
      // The first block after loading goes on from the stored place. Starting anew would leave P0
      // below it.
      if (blocks == 3) {
        EXPECT_GT(Get(0), place);
      }
      // The longest rest is that of a trigger stored after three blocks: seven up and ten down.
      Process(20);
      EXPECT_EQ(Get(0), end);
    }
  }
}

// Another slot, towards which the user morphs, may have a slider there.
TEST_F(MultiParameter, StaysAtRestWhereItsValueIsLoaded) {
  for (const MMultiParameterMode mode : {MMultiParameterMode::Switch, MMultiParameterMode::Trigger}) {
    multiParameter.mode = mode;
    for (const double loaded : {0.8, 0.2}) {
      parameters->values[0] = 0.3;
      multiParameter.value.SetValue(loaded);
      // Has to come after the value is set and before the next block, or the button could take the
      // loaded value for a press and start moving P0.
      multiParameter.SettleButton();
      Process(5);
      EXPECT_EQ(Get(0), 0.3) << loaded;
    }
  }
}

TEST_F(MultiParameter, SurvivesDamagedPresets) {
  SetBanks({0, 0.5, 1}, {1, 0, 0.5});
  MXMLItem item;
  multiParameter.Store({true, &item});
  item.SetAttribute("BankCount", "1000");
  item.SetAttribute("Value", "50");
  // It wants 32 banks now and finds three. What is there stays.
  EXPECT_THROWS(multiParameter.Store({false, &item}), "Value doesn't have correct format.", MExceptionGeneral);
  EXPECT_EQ(GetBanks(0), Is({0, 0.5, 1}));

  // Too few banks are raised to two. The second target still stores three, and more than needed
  // does no harm.
  item.SetAttribute("BankCount", "1");
  item.FindSubItem("Parameter")->text = "0000C8420000C0FF";  // 100 and not-a-number
  multiParameter.Store({false, &item});
  EXPECT_EQ(multiParameter.bankCount, 2);
  EXPECT_EQ(GetBanks(0), Is({1, 0}));
  multiParameter.Apply(false);
  // Not-a-number fails both comparisons, so this finds it as well as values out of range.
  for (const double value : parameters->values) EXPECT_TRUE(value >= 0 && value <= 1) << value;
}

}  // namespace
