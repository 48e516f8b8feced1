/*
 * Checks how a plug-in joins its adapters into one row of numbers, and what hosts and editors get
 * through it. A rebuild of the index gives each adapter its firstIndex; after that a number leads
 * to the adapter that holds it and to the place within it. The same numbers serve for IDs, for the
 * search by ID, for random choice and for automation sent to the host. Adapters here only keep
 * their values, so what arrives can be read straight from them.
 */
#include <gmock/gmock.h>

#include "core/events/PostToUI.h"
#include "plugin/TestPlugin.h"
#include "support/print.h"

namespace {

using testing::ElementsAre;

TEST(Parameters, AreNumberedThroughTheAdapters) {
  TestPlugin plugin;
  plugin.Add({0.1});
  TestAdapter* second = plugin.Add({0.2, 0.3, 0.4, 0.5});
  TestAdapter* third = plugin.Add({0.6});
  EXPECT_EQ(plugin.GetParameterCount(), 6);
  EXPECT_EQ(second->firstIndex, 1);
  EXPECT_EQ(third->firstIndex, 5);

  // The second adapter starts at 1, so 3 is its place 3 - 1 = 2.
  plugin.SetParameter(3, 0.9, false);
  EXPECT_THAT(second->values, ElementsAre(0.2, 0.3, 0.9, 0.5));
  EXPECT_EQ(plugin.GetParameter(5), 0.6);

  second->idPrefix = "LFO 1";
  second->pathText = "Shape";
  EXPECT_EQ(plugin.GetParameterID(3), "LFO 1 - Shape - P2");
  EXPECT_EQ(plugin.GetParameterID(0), "P0");

  // Hosts ask for numbers that don't exist.
  for (const int32_t index : {-1, 6, 32767, INT32_MIN}) {
    plugin.SetParameter(index, 1, false);
    plugin.SetParameterIfChanged(index, 1, false);
    EXPECT_EQ(plugin.GetParameter(index), 0.0);
    EXPECT_EQ(plugin.GetParameterID(index), "");
    EXPECT_EQ(plugin.GetParameterValueNameFrom01(index, 1), "");
    // A number that doesn't exist still gets an answer a host can work with: type 1 and a default
    // in the middle.
    EXPECT_EQ(plugin.GetParameterType(index), 1);
    EXPECT_EQ(plugin.GetParameterDefaultValue(index), 0.5);
    EXPECT_FALSE(plugin.IsParameterRandomizable(index));
  }
  EXPECT_THAT(third->values, ElementsAre(0.6));
}

TEST(Parameters, ChangeOnlyForAValueThatDiffers) {
  TestPlugin plugin;
  TestAdapter* adapter = plugin.Add({0.5});
  // The limit lies between these two: a step of 5e-8 is taken for rounding, one of 2e-7 is a
  // change.
  plugin.SetParameterIfChanged(0, 0.5 + 5e-8, false);
  EXPECT_EQ(adapter->values[0], 0.5);
  plugin.SetParameterIfChanged(0, 0.5 + 2e-7, false);
  EXPECT_EQ(adapter->values[0], 0.5 + 2e-7);
}

TEST(Parameters, KeepTheirNumbersWhenTemporaryOnesComeAndGo) {
  TestPlugin plugin;
  // Add rebuilds the index each time, so the mode stays off until all the keys are set.
  plugin.automationCompatibilityMode = false;
  const int32_t keys[] = {5, 2, 2, 9};
  TestAdapter* adapters[4];
  for (int i = 0; i < 4; ++i) {
    adapters[i] = plugin.Add({i * 0.1});
    adapters[i]->orderKey = keys[i];
  }
  TestAdapter* temporary = plugin.Add({0.9, 0.9});
  temporary->isTemporary = true;
  temporary->orderKey = 1;

  plugin.automationCompatibilityMode = true;
  plugin.RebuildParameterIndex();
  const auto& order = plugin.GetAutomationAdapters();
  // Sorted by 5, 2, 2, 9, with equal keys in the order they were added. The temporary adapter has
  // the lowest key and still comes last, so it can't move the numbers a host has saved.
  EXPECT_THAT(std::vector(order.begin(), order.end()),
              ElementsAre(adapters[1], adapters[2], adapters[0], adapters[3], temporary));
  EXPECT_EQ(plugin.GetParameterCount(), 4);
  EXPECT_EQ(plugin.GetTotalParameterCount(), 6);
  EXPECT_EQ(plugin.GetParameter(4), 0.9);

  plugin.DestroyTemporaryAutomationAdapters();
  EXPECT_EQ(plugin.GetTotalParameterCount(), 4);
  EXPECT_EQ(plugin.GetParameter(4), 0.0);
  // Number 2 is still the adapter with key 5, whose value is 0.
  EXPECT_EQ(plugin.GetParameter(2), 0.0);
}

TEST(Parameters, LeaveAnAdapterThatIsNotTheirs) {
  TestAdapter own({0.5});
  // The adapter is on the stack and must not be deleted with the plug-in.
  own.deleteOnRemoval = false;
  {
    TestPlugin plugin;
    plugin.AddAutomationAdapter(&own);
    plugin.RebuildParameterIndex();
  }
  EXPECT_EQ(own.values[0], 0.5);
}

TEST(Parameters, AreFoundByID) {
  TestPlugin plugin;
  plugin.Add({0, 0})->idPrefix = "Band 1";
  plugin.Add({0, 0})->idPrefix = "Band 2";
  // The case doesn't matter, but the whole ID has to fit: "P1" alone finds nothing here, as both
  // adapters have a prefix. An empty ID gives the first parameter.
  EXPECT_EQ(plugin.FindParameterByID("band 2 - p1"), 3);
  EXPECT_EQ(plugin.FindParameterByID("P1"), -1);
  EXPECT_EQ(plugin.FindParameterByID(""), 0);
  plugin.Add({0});
  EXPECT_EQ(plugin.FindParameterByID("P0"), 4);
}

TEST(Parameters, AreChosenAtRandomOutsideTheExcludedWords) {
  TestPlugin plugin;
  plugin.Add({0, 0})->idPrefix = "LFO 1";
  plugin.Add({0})->idPrefix = "Band";
  plugin.Add({0})->idPrefix = "lfo";
  MStringList words;
  words.Append("LFO");
  // The words do depend on the case: "LFO" rules out 0 and 1, but not "lfo" at 3.
  for (int i = 0; i < 50; ++i) EXPECT_THAT(plugin.GetRandomParameterIndex(words), testing::AnyOf(2, 3));
  // Every name has a P in it, so nothing is left to choose and the answer is -1.
  words.Append("P");
  EXPECT_EQ(plugin.GetRandomParameterIndex(words), -1);
}

TEST(Parameters, AreDrawnAtRandomWithinTheAmount) {
  TestAdapter adapter({0.95, 0.5});
  adapter.Randomize(0);
  EXPECT_THAT(adapter.values, ElementsAre(0.95, 0.5));
  for (int i = 0; i < 50; ++i) {
    adapter.values = {0.95, 0.5};
    adapter.Randomize(0.1);
    // The draw reaches 0.1 to either side but stops at the ends of the range: from 0.95 it is 0.85
    // to 1, not 1.05.
    EXPECT_GE(adapter.values[0], 0.85);
    EXPECT_LE(adapter.values[0], 1);
    EXPECT_NEAR(adapter.values[1], 0.5, 0.1);
  }
  adapter.Randomize(1);
  // Each value has a draw of its own; a single one for both would make them equal here.
  EXPECT_NE(adapter.values[0], adapter.values[1]);
}

struct TestHost : MAudioPluginAdapter {
  void SendAutomation(int32_t index, double value) override { sent.emplace_back(index, value); }
  void GenerateMIDIEvent(int32_t, const uint8_t*) override {}
  std::vector<std::pair<int32_t, double>> sent;
};

TEST(Parameters, ReachTheHostAsAutomation) {
  TestHost host;
  TestPlugin plugin;
  plugin.Add({0.1});
  TestAdapter* adapter = plugin.Add({0.2, 0.3});
  // Must do nothing without a host.
  adapter->SendAutomation(0);  // there is no host yet
  plugin.hostAdapter = &host;
  const std::pair<int32_t, double> all[] = {{0, 0.1}, {1, 0.2}, {2, 0.3}};

  plugin.SendAllParametersToHost();
  EXPECT_THAT(host.sent, testing::ElementsAreArray(all));
  host.sent.clear();
  EXPECT_EQ(adapter->SendAllAutomation(), 2);
  // The adapter counts from 0, the host from firstIndex, so places 0 and 1 are sent as 1 and 2.
  EXPECT_THAT(host.sent, ElementsAre(all[1], all[2]));
  host.sent.clear();
  // A value slightly off goes first, so the host sees a change even if it has the value already.
  // The step is downwards, 0.5 - 1e-10, except at 0, where it has to go up to stay in range.
  adapter->SendAutomationValueWithChange(1, 0.0);
  adapter->SendAutomationValueWithChange(1, 0.5);
  EXPECT_THAT(host.sent, ElementsAre(testing::Pair(2, 1e-10), testing::Pair(2, 0.0), testing::Pair(2, 0.5 - 1e-10),
                                     testing::Pair(2, 0.5)));
}

TEST(Parameters, UpdateTheirEditorsOnceForManyRequests) {
  TestPlugin plugin;
  TestAdapter* first = plugin.Add({0});
  TestAdapter* second = plugin.Add({0});
  plugin.NeedUpdateEditor(second);
  plugin.NeedUpdateEditor(second);
  plugin.UpdateEditors();
  // The first update used up both requests, so this one finds nothing to do.
  plugin.UpdateEditors();
  EXPECT_EQ(first->editorUpdates, 0);
  EXPECT_EQ(second->editorUpdates, 1);
}

}  // namespace
