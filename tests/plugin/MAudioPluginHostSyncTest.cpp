/*
 * Checks how a cycle follows the host's tempo and position, how its lengths are named, and how its
 * settings are stored and read back. Compute changes the phase and the rate it is given, in cycles
 * per sample, and leaves alone what it cannot know, so the steps of the first test build on each
 * other.
 */
#include <gtest/gtest.h>

#include "io/xml/MXMLExchange.h"
#include "plugin/MAudioPluginHostSync.h"
#include "support/print.h"

namespace {

TEST(MAudioPluginHostSync, RunsAtTheHostsTempoAndPlace) {
  MAudioPluginHostSync sync;
  sync.Setup("LFO1");
  MHostTimeRecord time{.tempo = 120, .position = 3};
  double phase = 0.1, rate = 7;
  sync.Compute(time, &phase, &rate, 48000);  // it is off
  EXPECT_EQ(rate, 7);

  sync.group.SetValue(1);
  sync.Compute(time, &phase, &rate, 48000);  // a cycle for each quarter note
  // At 120 beats a minute a quarter note lasts half a second, which is 24000 samples.
  EXPECT_DOUBLE_EQ(rate, 1.0 / 24000);
  EXPECT_DOUBLE_EQ(phase, 0.25);

  sync.length.SetValue(7);
  sync.Compute(time, &phase, &rate, 48000);
  // The cycle is now four quarter notes long, 96000 samples. Both phases expected here include a
  // shift of a quarter cycle: 3 + 0.25 leaves 0.25, and 3 / 4 + 0.25 leaves 0.
  EXPECT_DOUBLE_EQ(phase, 0.0);
  // The types shorten the cycle to 2/3, 3/4 and 4/5 of its length. The last one stays set for the
  // steps below.
  const double factors[] = {1, 1.5, 4.0 / 3, 1.25};
  for (int i = 0; i < 4; ++i) {
    sync.type.SetValue(i);
    sync.Compute(time, &phase, &rate, 48000);
    EXPECT_DOUBLE_EQ(rate, factors[i] / 96000);
  }

  time = {.tempo = 60};  // the host stands still
  phase = 0.7;
  sync.Compute(time, &phase, &rate, 48000);
  // Without a position the phase runs on from where it was, while the rate still follows the
  // tempo: four beats at 60 are 192000 samples.
  EXPECT_EQ(phase, 0.7);
  EXPECT_DOUBLE_EQ(rate, 1.25 / 192000);
  // With no usable tempo the rate stays as it was, even though the sample rate has doubled.
  time.tempo = -1;
  sync.Compute(time, &phase, &rate, 96000);
  EXPECT_DOUBLE_EQ(rate, 1.25 / 192000);
}

TEST(MAudioPluginHostSync, CallsItsLengthsByHalfWhenAsked) {
  MAudioPluginHostSync sync, shorter;
  sync.Setup("");
  shorter.Setup("", true);
  EXPECT_EQ(sync.length.FormatValue(9), "1 / 4");
  EXPECT_EQ(shorter.length.FormatValue(9), "1 / 8");
  EXPECT_EQ(shorter.length.FormatValue(14), "1 / 256");
}

TEST(MAudioPluginHostSync, StoresItsSettings) {
  MAudioPluginHostSync sync, copy;
  sync.Setup("");
  copy.Setup("");
  sync.enabled = true;
  sync.length.SetValue(3);
  sync.type.SetValue(2);
  MXMLItem item;
  sync.Store({true, &item});
  // The length is stored as its distance from 7, so 3 becomes -4.
  EXPECT_EQ(item.GetAttributeDefault("Length", ""), "-4");
  // A setting that still has its default is not written.
  EXPECT_FALSE(item.HasAttribute("Phase"));
  copy.Store({false, &item});
  EXPECT_TRUE(copy.enabled);
  EXPECT_EQ(copy.length.list.value, 3);
  EXPECT_EQ(copy.type.list.value, 2);

  MXMLItem broken;
  // Adding 7 to this number would overflow, so it has to be limited first; it ends at 14, the last
  // length.
  broken.SetAttribute("Length", "2147483647");
  broken.SetAttribute("Type", "-5");
  broken.SetAttribute("Phase", "8");
  copy.Store({false, &broken});
  EXPECT_FALSE(copy.enabled);
  EXPECT_EQ(copy.length.list.value, 14);
  EXPECT_EQ(copy.type.list.value, 0);
  EXPECT_EQ(copy.phase.continuous.value, 1);
  // What is missing goes back to its default and does not keep the value from before.
  copy.Store({false, std::make_unique<MXMLItem>().get()});
  EXPECT_EQ(copy.length.list.value, 7);
}

}  // namespace
