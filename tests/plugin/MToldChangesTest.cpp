// Whatever a command of the user changes, the host hears what it doesn't know, and nothing else.
#include <gmock/gmock.h>

#include <map>
#include <optional>
#include <random>
#include <thread>

#include "plugin/MToldChanges.h"
#include "plugin/TestPlugin.h"
#include "support/seed.h"

namespace {

// Stands for the host's side of the conversation: known is what it believes each value to be, told
// lists only what SendAutomation brought, in order and with repeats.
struct Host : MAudioPluginAdapter {
  void SendAutomation(int32_t index, double value) override {
    // The callback is taken out before it runs, so it fires for one message only. It runs before
    // the value is stored, as if the host moved the parameter while the message was still on its
    // way.
    if (onTold) std::exchange(onTold, {})(index);
    known[index] = value;
    told.push_back(index);
  }
  void KeepHostValue(int32_t index, double value) override { known[index] = value; }
  void GenerateMIDIEvent(int32_t, const uint8_t*) override {}
  std::map<int32_t, double> known;
  std::vector<int32_t> told;
  std::function<void(int32_t index)> onTold;
};

class ToldChanges : public testing::Test {
 protected:
  ToldChanges() { plugin.hostAdapter = &host; }

  // Declared before the plug-in, so it outlives the plug-in that points to it.
  Host host;
  TestPlugin plugin;
  TestAdapter* parameters = plugin.Add(std::vector(8, 0.5));
};

// The user has several windows and MIDI, so commands meet each other and the host's automation in any order.
TEST_F(ToldChanges, LeaveTheHostWithWhatItCanRead) {
  const uint32_t seed = GetSeed();
  SCOPED_TRACE(seed);
  std::mt19937 random(seed);
  const auto draw = [&](int32_t count) { return static_cast<int32_t>(random() % count); };
  std::optional<MToldChanges> commands[2];
  // The host must start in agreement, since an entry it lacks would read as 0 and not as 0.5.
  for (int32_t i = 0; i < 8; ++i) host.known[i] = parameters->values[i];
  for (int32_t step = 0; step < 10000; ++step) {
    // Only with both commands closed must the two sides agree; an open one may still owe the host
    // its changes.
    const bool isQuiet = !commands[0] && !commands[1];
    if (isQuiet) {
      for (int32_t i = 0; i < 8; ++i) ASSERT_EQ(host.known[i], parameters->values[i]) << step;
    }
    const int32_t index = draw(8);
    // Just 0, 0.5 and 1, so a value often returns to what it was.
    const double value = draw(3) / 2.0;
    std::optional<MToldChanges>& command = commands[draw(2)];
    switch (draw(4)) {
      case 0: command ? command.reset() : static_cast<void>(command.emplace(plugin)); break;
      case 1:
        plugin.SetParameterSoon(index, value);
        host.known[index] = value;
        break;
      default:
        // Half of the steps write behind the plug-in's back. Outside a command nobody would tell
        // the host, so they do so only within one.
        if (!isQuiet) parameters->values[index] = value;
    }
  }
}

TEST_F(ToldChanges, AreNotWhatTheHostKnows) {
  {
    const MToldChanges changes(plugin);
    // Parameter 1 moves by too little to count, and 2 is a plain change. Parameter 3 ends at the
    // host's own 0.8. Parameter 4 is back at its first value, but the host last set 0.8, so it
    // must hear of 0.5.
    parameters->values = {0.5, 0.5 + 1e-8, 0.6, 0.7, 0.5, 0.5, 0.5, 0.5};
    plugin.SetParameterSoon(3, 0.8);
    plugin.SetParameterSoon(4, 0.8);
    parameters->values[4] = 0.5;
  }
  EXPECT_THAT(host.told, testing::ElementsAre(2, 4));
}

// Its automation goes on, and may have the last word.
TEST_F(ToldChanges, AreNoneThatTheHostHasReplaced) {
  // Joining the thread makes sure that the host's 0.8 arrives while 0.7 is being sent.
  host.onTold = [&](int32_t index) { std::thread([&] { plugin.SetParameterSoon(index, 0.8); }).join(); };
  {
    const MToldChanges changes(plugin);
    parameters->values[3] = 0.7;
  }
  EXPECT_EQ(parameters->values[3], 0.8);
  EXPECT_EQ(host.known[3], 0.8);
}

TEST_F(ToldChanges, AreAllValuesForAHostThatHasNeverHeardOfAny) {
  // The first command tells all eight although none changed; the second has nothing left to tell.
  plugin.isHostInformed = false;
  { const MToldChanges changes(plugin); }
  EXPECT_EQ(host.told.size(), 8u);
  { const MToldChanges changes(plugin); }
  EXPECT_EQ(host.told.size(), 8u);
}

}  // namespace
