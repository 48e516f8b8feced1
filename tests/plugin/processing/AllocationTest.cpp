/*
 * Counts heap allocations while blocks are processed, first in a TestPlugin directly and then
 * through the VST2 and VST3 interfaces of the loaded module. Each test sets everything up, sets
 * g_Allocations to 0, plays 20 rounds and expects it still to be 0. What the test itself needs
 * during the rounds has to be allocated beforehand.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "plugin/TestPlugin.h"
#include "plugin/hosts/Vst2Instance.h"
#include "plugin/hosts/Vst3Instance.h"
#include "support/CountAllocations.h"

namespace {

TEST(ProcessBlock, AllocatesNothing) {
  if (!kCountsAllocations) GTEST_SKIP();
  TestPlugin plugin(2, 2);
  TestAdapter* adapter = plugin.Add({0, 0, 0}, true);
  plugin.latency = 100;
  plugin.largestBlock = 1024;
  plugin.automaticGainCompensation = true;
  TestBuffers buffers(1024);
  // Calling the buffers creates them: two groups of two channels, before the counting starts.
  for (int32_t i = 0; i < 4; ++i) buffers(i / 2, i % 2);
  // Shows that the counter works, as a later 0 would otherwise prove nothing.
  EXPECT_GT(g_Allocations, 0);
  for (const auto mode : {MChannelMode::LeftRight, MChannelMode::Side, MChannelMode::Surround}) {
    plugin.channelMode = mode;
    plugin.SetUpsamplingFactor(mode == MChannelMode::Side ? 2 : 1);
    plugin.InitProcessing();
    g_Allocations = 0;
    for (int32_t round = 0; round < 20; ++round) {
      plugin.isBypassed = round % 4 == 3;
      if (round == 8) plugin.InitProcessing();  // as with another preset
      // Going back and forth between 0 and 1 gives each round a change of the parameter to
      // process.
      plugin.SetParameter(1, round % 2, false);
      plugin.NeedUpdateEditor(adapter);
      const uint8_t note[] = {0x90, 60, 100};
      plugin.ProcessMIDIEvent(0, note);
      for (const int32_t count : {64, 1024, 1, 300}) {
        plugin.ProcessBlock(buffers.pointers, buffers.pointers, count, round % 2 == 0);
      }
    }
    EXPECT_EQ(g_Allocations, 0);
  }
}

TEST(HostInterfaces, AllocateNothingOnceTheyRun) {
  if (!kCountsAllocations) GTEST_SKIP();
  const LoadedModule module;
  Vst2Instance effect(module);
  Vst3Instance component(module);
  float samples[4][64] = {};
  float* channels[] = {samples[0], samples[1], samples[2], samples[3]};

  vst3::AudioBusBuffers buses[] = {{2, 0, {channels}}, {2, 0, {channels + 2}}};
  HostEvents sent;
  vst3::ProcessData data = {};
  data.samples = 64;
  data.inputBuses = 2;
  data.outputBuses = 1;
  // Input and output share their buses, so the main pair is processed in place.
  data.inputs = data.outputs = buses;
  data.inputChanges = &component.changes;
  data.inputEvents = &component.events;
  data.outputEvents = &sent;
  component.Set(0, 0.3);
  component.Send({0, 0, 60, 1, true});

  // Room for more than the 20 events expected in each list, so that recording them doesn't count
  // as an allocation of the plug-in.
  effect.calls.reserve(1000);
  effect.received.reserve(1000);
  sent.events.reserve(1000);
  for (int32_t round = 0; round < 20; ++round) {
    if (round == 1) g_Allocations = 0;      // the module's effect has memory of its own
    samples[0][5] = round == 10 ? NAN : 0;  // filters forget it
    effect.Set(0, round / 20.0);
    effect.Send({0, 0, 60, 1, true});
    effect.effect->processReplacing(effect.effect, channels, channels, 64);
    component.processor->process(&data);
  }
  EXPECT_EQ(g_Allocations, 0);
  // One note event out for each round, in both interfaces.
  EXPECT_EQ(effect.received.size(), 20u);
  EXPECT_EQ(sent.events.size(), 20u);
}

}  // namespace
