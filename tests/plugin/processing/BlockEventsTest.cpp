/*
 * Checks when parameter changes reach the effect: events with an offset inside a block, events
 * that have to wait for a lock, and values set from a host's thread. The effect writes the current
 * value of the parameter into the first channel, so the sound that Play returns is a record of the
 * value at each sample. Events are added before the block they belong to and are used up by it.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <random>
#include <thread>

#include "plugin/TestPlugin.h"
#include "support/seed.h"

namespace {

// What a plug-in makes of automation: each sample is the parameter's value then.
class BlockEvents : public testing::Test {
 protected:
  BlockEvents() {
    m_plugin.effect = [this](float**, float** outputs, int32_t count) {
      std::fill_n(outputs[0], count, static_cast<float>(m_parameter->values[0]));
    };
  }
  std::vector<float> Play(int32_t count) {
    TestBuffers block(count);
    // Asking for a channel creates its buffer, so both calls have to come before the pointers are
    // handed over.
    block(0, 1);
    const std::vector<float>& sound = block(0, 0);
    m_plugin.ProcessBlock(block.pointers, block.pointers, count, true);
    return sound;
  }
  static MBlockEvent Value(int32_t offset, double value) {
    return {.kind = MBlockEvent::Parameter, .offset = offset, .value = value};
  }

  // Has to stand before m_parameter, whose initializer adds the adapter to it.
  TestPlugin m_plugin;
  TestAdapter* m_parameter = m_plugin.Add({0});
};

// Some 60 samples early at most: slices have a shortest length.
TEST_F(BlockEvents, ActInTheirPlaceWhateverTheLengthOfTheBlock) {
  const uint32_t seed = GetSeed();
  SCOPED_TRACE(seed);
  std::mt19937 random(seed);
  const auto draw = [&](int32_t most) { return std::uniform_int_distribution<int32_t>(0, most)(random); };
  double now = 0;
  for (int32_t round = 0; round < 50; ++round) {
    const int32_t count = 1 + draw(8191);
    std::map<int32_t, double> values = {{0, now}};
    std::vector<MBlockEvent> events;
    for (int32_t i = draw(20); i > 0; --i) events.push_back(Value(draw(count - 1), draw(1000) / 1000.0));
    // The sort may swap events with the same offset, but it comes before both uses, so the map and
    // the plug-in agree on which is last.
    std::ranges::sort(events, {}, &MBlockEvent::offset);  // as hosts send automation
    for (const MBlockEvent& event : events) {
      values[event.offset] = event.value;
      m_plugin.AddEvent(event);
    }
    const std::vector<float> sound = Play(count);
    for (int32_t i = 0; i < count; ++i) {
      const auto isValueAt = [&](int32_t place) {
        // The last event at or before the place decides. With events at 0 and 100, sample 60 may
        // already have the value of the second, because 60 + 40 reaches it within the 64 that are
        // tried.
        return std::fabs(std::prev(values.upper_bound(place))->second - sound[i]) < 1e-6;
      };
      bool isInPlace = false;
      for (int32_t early = 0; early < 64 && !isInPlace; ++early) isInPlace = isValueAt(i + early);
      ASSERT_TRUE(isInPlace) << i << " of " << count;
    }
    // The last value goes on into the next block, where it stands at offset 0 of the map.
    now = values.rbegin()->second;
    EXPECT_EQ(m_parameter->values[0], now);
  }
}

TEST_F(BlockEvents, AutomationGoesStraightFromPointToPoint) {
  MBlockEvent line = Value(3000, 1);
  line.lineStart = 1000;
  line.lineValue = 0;
  m_plugin.AddEvent(line);
  const std::vector<float> sound = Play(4096);
  // Halfway, at sample 2000, the line is at 0.5. It rises by 1/2000 a sample, so a slice of 64
  // samples may be off by 0.032, just within the tolerance.
  for (int32_t i = 0; i < 4096; ++i) EXPECT_NEAR(sound[i], std::clamp((i - 1000) / 2000.0, 0.0, 1.0), 0.033) << i;
}

TEST_F(BlockEvents, WaitForABlockThatSettingsDoNotKeepAway) {
  m_plugin.AddEvent(Value(200, 0.5));
  {
    const MLockGuard loading(&m_plugin.stateLock);
    // Played on another thread, so that the lock is really held against it. The block passes
    // without using up the event.
    std::thread([&] { Play(256); }).join();
  }
  EXPECT_EQ(m_parameter->values[0], 0);
  // Offset 200 lies beyond this block, but the event is overdue and acts from the first sample.
  EXPECT_EQ(Play(100), std::vector<float>(100, 0.5f));
}

TEST_F(BlockEvents, TooManyLeaveTheLatestValues) {
  m_plugin.Add({0});
  // The two parameters take turns, 12002 events in all, so keeping only the very last event would
  // lose the final value of parameter 0.
  for (int32_t i = 0; i <= 6000; ++i) {
    for (const int32_t number : {0, 1}) {
      m_plugin.AddEvent({.kind = MBlockEvent::Parameter, .offset = i, .number = number, .value = i / 6000.0});
    }
  }
  Play(8192);
  for (const int32_t number : {0, 1}) EXPECT_EQ(m_plugin.GetParameter(number), 1);
}

// A host's thread sets values while another one holds what the plug-in processes with.
TEST_F(BlockEvents, HostsNeverWaitToSetAParameter) {
  {
    const MLockGuard busy(&m_plugin.processingLock);
    // Were this call to wait for the lock, join would never return. The new value is readable as
    // the base value at once, while the adapter gets it when the lock is free.
    std::thread([&] { m_plugin.SetParameterSoon(0, 0.5); }).join();
    EXPECT_EQ(m_parameter->values[0], 0);
    EXPECT_EQ(m_plugin.GetBaseValue(0), 0.5);
  }
  EXPECT_EQ(m_parameter->values[0], 0.5);
  EXPECT_EQ(m_plugin.GetBaseValue(0), 0.5);
}

// So that none is missed while a state loads.
TEST_F(BlockEvents, ATriggerIsHeardThatGoesBackWhileThePlugInIsBusy) {
  struct Trigger : TestAdapter {
    Trigger() : TestAdapter({0}) {}
    void SetParameter(int32_t, double value, bool) override { heard.push_back(values[0] = value); }
    std::vector<double> heard;
  };
  auto* trigger = m_plugin.AddAutomationAdapter(std::make_unique<Trigger>());
  m_plugin.RebuildParameterIndex();
  {
    const MLockGuard busy(&m_plugin.processingLock);
    std::thread([&] {
      for (const double value : {0.2, 0.9, 0.5, 0.0}) m_plugin.SetParameterSoon(trigger->firstIndex, value);
    }).join();
  }
  // Of the values set meanwhile, the highest and the last arrive, in that order. 0.2 and 0.5 are
  // dropped, but the trigger still sees that it was pressed and let go.
  EXPECT_EQ(trigger->heard, (std::vector{0.9, 0.0}));
}

}  // namespace
