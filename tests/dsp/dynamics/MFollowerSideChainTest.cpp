/*
 * Sends sines through the side-chain filters of a follower and compares their peaks in dB with
 * what the settings promise. Settings are plain fields, so a changed one takes effect through
 * SetSampleRate, DesignBandPass or the equalizer's UpdateFilters, which the tests call before they
 * measure. The filter memory is in a ChannelState outside the side-chain. The last test reads
 * settings from an XML item and writes them back.
 */
#include <gtest/gtest.h>

#include "dsp/dynamics/MFollowerSideChain.h"
#include "support/Sound.h"

namespace {

struct SideChain : testing::Test {
  // How loud a sine comes out.
  double Measure(double frequency) {
    // A new state for each measurement keeps the ringing of an earlier tone out of this one.
    MFollowerSideChain::ChannelState channel;
    std::vector<float> sound = Sine(frequency, 1, 24000);
    sideChain.Process(channel, sound.data(), sound.data(), static_cast<int32_t>(sound.size()));
    return 20 * std::log10(Peak(sound));
  }

  MFollowerSideChain sideChain;
};

TEST_F(SideChain, PassesWhatItIsToldTo) {
  sideChain.settings.bandPassEnabled = true;
  // This close to the top of the range the upper limit counts as open, so the enabled band-pass
  // still leaves the side-chain inactive.
  sideChain.settings.maximum = 19999.5;
  sideChain.SetSampleRate(kRate);
  EXPECT_FALSE(sideChain.IsActive());
  EXPECT_NEAR(Measure(100), 0, 0.001);

  sideChain.settings.minimum = 1000;
  sideChain.settings.highPassQ = 0.707;
  sideChain.DesignBandPass();
  EXPECT_TRUE(sideChain.IsActive());
  // A second-order filter with this Q is 3.01 dB down at its corner and 40 dB down a decade below.
  EXPECT_NEAR(Measure(1000), -3.01, 0.01);
  EXPECT_NEAR(Measure(100), -40, 0.1);

  sideChain.settings.equalizerEnabled = true;
  sideChain.equalizer.bands[3].x = 3;
  sideChain.equalizer.bands[3].y = 6;
  sideChain.equalizer.UpdateFilters();
  // The band stands at 10^3 Hz, so its 6 dB add to the -3.01 dB of the high-pass.
  EXPECT_NEAR(Measure(1000), 2.99, 0.01);
}

TEST_F(SideChain, WeightsAsTheEarDoes) {
  sideChain.settings.prefiltering = true;
  sideChain.SetSampleRate(kRate);
  EXPECT_LT(Measure(30), -10);
  EXPECT_NEAR(Measure(500), 0, 2);
  EXPECT_GT(Measure(12000), 8);
  // Without what lies above half the sample rate.
  sideChain.SetSampleRate(8000);
  EXPECT_NEAR(Measure(20000), 0, 1);
}

TEST_F(SideChain, LeavesTheOutlineOfAWave) {
  sideChain.settings.smoothing = true;
  sideChain.SetSampleRate(kRate);
  for (const double frequency : {100.0, 1000.0, 10000.0}) {
    MFollowerSideChain::ChannelState channel;
    const std::vector<float> sound = Sine(frequency, 1, 24000);
    std::vector<float> outline(sound.size());
    sideChain.Process(channel, sound.data(), outline.data(), static_cast<int32_t>(sound.size()));
    // The first half is left out because the outline has to rise from zero before it can settle.
    const auto [low, high] = std::minmax_element(outline.begin() + 12000, outline.end());
    EXPECT_GT(*low, 0.8) << frequency;
    EXPECT_LT(*high, 1) << frequency;
  }
}

TEST_F(SideChain, KeepsWhatItsSettingsDoNotName) {
  MXMLItem item;
  item.SetAttribute("SideChainMinF", "100");
  item.SetAttribute("SideChainMaxQ", "0");
  sideChain.settings.smoothing = true;
  sideChain.Exchange({false, &item});
  EXPECT_EQ(sideChain.settings.minimum, 100);
  EXPECT_GT(sideChain.settings.highPassQ, 0);  // or the filter would ring for ever
  EXPECT_TRUE(sideChain.settings.smoothing);
  EXPECT_FALSE(sideChain.equalizer.bands[3].enabled);
  sideChain.Exchange({true, &item});
  // The count includes the two attributes that were set by hand above.
  EXPECT_EQ(item.GetAttributes().Count(), 8);
  EXPECT_EQ(item.FindSubItem("SideChainEq")->FindSubItem("Graph")->GetSubItems().Count(), 6);
}

}  // namespace
