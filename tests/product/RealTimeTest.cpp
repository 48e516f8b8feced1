// The complete plug-in on the audio thread of a host that automates whatever it finds.
#include <gtest/gtest.h>

#include <thread>

#include "modulation/TestEffectPlugin.h"
#include "product/MVantorelAudioEffectPlugin.h"
#include "product/OmbrellAudioEffectPlugin.h"
#include "support/CountAllocations.h"
#include "support/print.h"

namespace {

// Runs the plug-in in a test host and watches its allocations. First the parameters are set one by
// one, with a block after each, and the counter must stay at 0 through both calls. Then a state
// with a large analyzer is stored, while a hook before large allocations looks whether the state
// lock is free.
TEST(RealTime, AllocatesNothingWhateverIsAutomated) {
  if (!kCountsAllocations) GTEST_SKIP();
  TestEffectPlugin<MVantorelAudioEffectPlugin> host;
  host.Create(PluginEntry<OmbrellAudioEffectPlugin>);
  MVantorelAudioEffectPlugin& plugin = *host.plugin;
  for (MLFO& modulator : plugin.modulation.modulators) modulator.AddTarget(1, 40);
  TestBuffers input(512), output(512);
  for (int32_t channel = 0; channel < 4; ++channel) {
    std::ranges::fill(input(channel / 2, channel % 2), 0.25f);
    output(0, channel % 2);
  }
  const auto process = [&] { plugin.ProcessBlock(input.pointers, output.pointers, 512, true); };
  for (int32_t i = 0; i < 20; ++i) process();

  // Room for the host's own list, whose growth would be counted, too.
  host.automations.reserve(100'000);
  // The first value switches everything on.
  for (const double value : {0.7, 1.0, 0.3}) {
    for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) {
      g_Allocations = 0;
      plugin.SetParameter(i, value, false);
      process();
      ASSERT_EQ(g_Allocations, 0) << i;
    }
  }
}

// Blocks are silent as long as the locks are held.
TEST(RealTime, MakesNothingLargeWhileAStateIsReplaced) {
  if (!kCountsAllocations) GTEST_SKIP();
  // Static, as the hook captures nothing and can't reach local variables.
  static TestEffectPlugin<MVantorelAudioEffectPlugin>* host;
  static int32_t free, held;
  TestEffectPlugin<MVantorelAudioEffectPlugin> created;
  host = &created;
  created.Create(PluginEntry<OmbrellAudioEffectPlugin>);
  free = held = 0;
  MXMLItem state("settings");
  MXMLItem& analyzer = *state.GetOrAddSubItem("Analyzer");
  analyzer.SetAttribute("Enabled", "1");
  analyzer.SetAttribute("FFTSizePow", "18");
  g_BeforeLargeAllocation = [] {
    // Tried from another thread, as the audio thread would. The join completes the count before
    // the allocation goes on.
    std::thread([] { ++(MTryLockGuard(&host->plugin->stateLock) ? free : held); }).join();
  };
  created.plugin->StoreSettings({false, &state});
  g_BeforeLargeAllocation = nullptr;
  // Shows that the hook ran at all; otherwise 0 held locks would mean nothing.
  EXPECT_GT(free, 0);
  EXPECT_EQ(held, 0);
}

}  // namespace
