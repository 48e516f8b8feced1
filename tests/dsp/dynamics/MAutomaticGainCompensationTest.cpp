/*
 * Plays signals through a simulated effect and checks the gain that makes its output as loud as
 * its input. For each block MeasureInput has to see the input before the effect changes it, and
 * ApplyToOutput then scales the output in place. Setup starts afresh, and Relearn announces that
 * the effect has got other settings. Most of the tests judge the resulting sound, as the gain that
 * GetGain reports may be ahead of the one that is heard.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

#include "dsp/dynamics/MAutomaticGainCompensation.h"
#include "support/Sound.h"

namespace {

constexpr int32_t kBlock = 480;  // 10 ms

class AutomaticGainCompensation : public testing::Test {
 protected:
  // The last argument is the delay of the effect in samples.
  AutomaticGainCompensation() { agc.Setup(kRate, 2, 0); }

  // An effect that changes the amplitude by a factor. Answers the last output sample against the input.
  void Run(double seconds, float level, float effect, int32_t channelCount = 2) {
    const int32_t blocks = static_cast<int32_t>(seconds * 100);
    for (int32_t block = 0; block < blocks; ++block) {
      std::vector<float> left(kBlock), right(kBlock);
      for (int32_t i = 0; i < kBlock; ++i)
        left[i] = right[i] = level * static_cast<float>(std::sin(2 * std::numbers::pi * 1000 * i / kRate));
      // Both channels are passed even when channelCount is 1, and the results are taken from the
      // left one. A block holds ten whole periods of 1 kHz, so blocks join without a leap.
      float* const channels[] = {left.data(), right.data()};
      agc.MeasureInput(channels, kBlock, channelCount);
      for (float* channel : channels)
        for (int32_t i = 0; i < kBlock; ++i) channel[i] *= effect;
      agc.ApplyToOutput(channels, kBlock, channelCount);
      // Sample 12 is the crest of a period of 48 samples, and the twelfth from the end is a
      // trough. Without the effect's factor, first is level * gain and last is -level * gain: a
      // level of 0.5 with a gain of 2 gives a last of -1.
      first = left[12] / effect;
      last = left[kBlock - 12] / effect;
    }
  }

  // What becomes of an effect's output, which may get other settings at some block.
  std::vector<float> Compensate(const std::vector<float>& input, std::vector<float> output, int32_t block,
                                size_t change = SIZE_MAX) {
    agc.Setup(kRate, 1, 0);
    for (size_t first = 0; first < input.size(); first += block) {
      // Relearn is called when a block starts exactly at change, so change has to be a multiple of
      // block. The default is never reached.
      if (first == change) agc.Relearn();
      const auto n = static_cast<int32_t>(std::min<size_t>(block, input.size() - first));
      const float* const source = &input[first];
      float* const destination = &output[first];
      agc.MeasureInput(&source, n, 1);
      agc.ApplyToOutput(&destination, n, 1);
    }
    return output;
  }

  MAutomaticGainCompensation agc;
  float first = 0, last = 0;
};

// The gain is known long before it is heard: after 1.91 seconds GetGain says 2 while the output is
// still unchanged, and 0.2 seconds later it is applied.
TEST_F(AutomaticGainCompensation, MakesUpForTheEffect) {
  Run(0.01, 0.5, 0.5);
  EXPECT_NEAR(first, 0.5 * 12 / kBlock, 1e-4);  // fades in
  Run(1.9, 0.5, 0.5);
  EXPECT_NEAR(last, -0.5, 1e-2);  // not louder yet
  EXPECT_NEAR(agc.GetGain(), 2, 1e-3);
  Run(0.2, 0.5, 0.5);
  EXPECT_NEAR(last, -1, 1e-2);
  Run(1, 0.5, 4, 1);
  EXPECT_NEAR(agc.GetGain(), 0.25, 1e-3);
}

TEST_F(AutomaticGainCompensation, SoonGetsToTheGainOfOtherSettings) {
  // The settings change after 3 seconds, but the effect sounds different just 1200 samples, or 25
  // ms, later. Relearn therefore comes while the old sound goes on.
  constexpr int32_t kChange = 3 * 48000, kHeard = kChange + 1200;
  const std::vector<float> bass = Sine(50, 0.3, kChange + 48000);
  const struct {
    int32_t block;
    float former, present;
  } cases[] = {{16, 1, 0.2f}, {16, 0.2f, 1}, {300, 1, 0.2f}, {300, 0.2f, 1}};
  for (const auto& c : cases) {
    SCOPED_TRACE(testing::Message() << c.block << ", " << c.former);
    agc.Setup(kRate, 1, 0);
    std::vector<float> output;
    // The block sizes 16 and 300 both divide kChange and the total length, so a block starts right
    // at the change and the last one is full.
    for (int32_t first = 0; first < kChange + 48000; first += c.block) {
      if (first == kChange) agc.Relearn();
      const float* const source = &bass[first];
      for (int32_t i = 0; i < c.block; ++i) output.push_back(source[i] * (first < kHeard ? c.former : c.present));
      // Taken after the samples were appended, as push_back may move the buffer.
      float* const destination = &output[first];
      agc.MeasureInput(&source, c.block, 1);
      agc.ApplyToOutput(&destination, c.block, 1);
    }
    // From a factor of 0.2 to 1, the old gain of 5 would give a peak of 1.5, where 0.6 is allowed.
    for (size_t i = kChange; i < bass.size(); ++i) ASSERT_LT(std::fabs(output[i]), 2 * 0.3) << i;
    // 900 samples, less than 19 ms, are granted to reach the new gain.
    for (size_t i = kHeard + 900; i < bass.size(); ++i) ASSERT_NEAR(output[i], bass[i], 0.01) << i;
    // Without a click. The effect itself jumps before.
    for (size_t i = kHeard + 310; i < bass.size(); ++i)
      ASSERT_LT(std::fabs(output[i] - 2 * output[i - 1] + output[i - 2]), 0.01) << i;
  }
}

// The effect lets the attack of a sound through, which is like nothing that follows.
TEST_F(AutomaticGainCompensation, DoesSoHoweverASoundHasBegun) {
  // Silence, then 20 ms of attack at 20 times the level, then a steady sound that passes
  // unchanged. The attack must not mislead the gain when 30 ms after Relearn the effect starts to
  // halve the sound: 0.5 * 2 makes the expected -1.
  Run(1, 0, 1);
  Run(0.02, 0.5, 20);
  Run(2.5, 0.5, 1);
  agc.Relearn();
  Run(0.03, 0.5, 1);
  Run(0.03, 0.5, 0.5);
  EXPECT_NEAR(last, -1, 0.05);
}

// The effect lets the hats through, and less of the kicks. A moment of either tells nothing.
TEST_F(AutomaticGainCompensation, KeepsItsGainBetweenSettingsThatSoundTheSame) {
  const std::vector<float> bass = Sine(100, 0.8, 5 * 48000), noise = Noise(0.1, bass.size());
  for (const float factor : {0.05f, 0.5f}) {
    std::vector<float> input, output;
    for (size_t i = 0; i < bass.size(); ++i) {
      // Each quarter of a second starts a new hit that dies away. Hats sound in all of them and
      // kicks in every other one.
      const float fall = std::exp(-static_cast<float>(i % 12000) / 3000);
      const float kick = i / 12000 % 2 ? 0 : bass[i] * fall, hat = noise[i] * fall;
      input.push_back(kick + hat);
      output.push_back(factor * kick + hat);
    }
    const std::vector<float> expected = Compensate(input, output, kBlock);
    // Moves the change through one full round of kick and hat in steps of 50 ms. As the effect
    // stays the same, each result has to match the one without a change.
    for (size_t change = 3 * 48000; change < 3 * 48000 + 24000; change += 5 * kBlock) {
      const std::vector<float> sound = Compensate(input, output, kBlock, change);
      for (size_t i = 0; i < sound.size(); ++i) ASSERT_NEAR(sound[i], expected[i], 0.02) << change << ", " << i;
    }
  }
}

TEST_F(AutomaticGainCompensation, LeavesSilenceAlone) {
  Run(3, 0.7f, 0.3f);
  Run(1, 0, 1);
  // Silence holds no ratio to learn from, so the gain goes back to exactly 1 and does not keep the
  // value from before.
  EXPECT_EQ(agc.GetGain(), 1);
  Run(1, 1e-4f, 1);
  EXPECT_NEAR(agc.GetGain(), 1, 1e-3);
}

// A gain near 100 is right for the faint sound but would turn the first crest of the hit into 50.
// It has to be down within the first 12 samples.
TEST_F(AutomaticGainCompensation, DoesNotBeginAHitWithTheGainOfNearSilence) {
  Run(3, 0.01f, 0.01f);
  EXPECT_GT(agc.GetGain(), 90);
  Run(0.01, 0.5, 1);
  EXPECT_LT(first, 2 * agc.GetGain());
}

// The squares of the first block reach 1e16. In a running sum of that size the later signal's mean
// power of 0.005 would be lost to rounding, even after the loud block has left it.
TEST_F(AutomaticGainCompensation, ForgetsWhatWasFarTooLoud) {
  Run(0.01, 1e8f, 1e-8f);
  Run(3, 0.1f, 0.5);
  EXPECT_NEAR(agc.GetGain(), 2, 1e-3);
}

TEST_F(AutomaticGainCompensation, IsNeverLouderThanTwiceTheInput) {
  const std::vector<float> bass = Sine(50, 0.3, 6 * 48000), noise = Noise(0.3, bass.size());
  for (const double hitsPerSecond : {0.7, 2.0, 6.0}) {
    // The effect leaves 2 % of the bass, and all of the hits.
    std::vector<float> input = bass, output = bass;
    for (size_t i = 0; i < bass.size(); ++i) {
      // A hit fills a tenth of its period, from 143 ms at 0.7 a second to 17 ms at 6. Between hits
      // the 2 % of bass call for a gain of 50, which a hit must not meet.
      const float hit = std::fmod(i * hitsPerSecond / kRate, 1) < 0.1 ? noise[i] : 0;
      input[i] += hit;
      output[i] = 0.02f * bass[i] + hit;
    }
    for (const int32_t block : {16, 64, 480, 1024, 4096})
      EXPECT_LT(Peak(Compensate(input, output, block)), 2 * Peak(input))
          << hitsPerSecond << " hits a second, in blocks of " << block;
  }
}

TEST_F(AutomaticGainCompensation, KeepsTheShapeOfASteadyBass) {
  const std::vector<float> bass = Sine(41, 0.05, 6 * 48000);
  std::vector<float> input = Sine(3000, 0.3, bass.size());
  for (size_t i = 0; i < bass.size(); ++i) input[i] += bass[i];
  for (const int32_t block : {16, 64, 1024}) {
    const std::vector<float> output = Compensate(input, bass, block);
    const double gain = Peak(output) / Peak(bass);
    EXPECT_LT(gain, 15);  // it would be 19
    for (size_t i = bass.size() / 2; i < bass.size(); ++i) ASSERT_NEAR(output[i], gain * bass[i], 0.001) << i;
  }
}

// Hosts play more or less silence before it.
TEST_F(AutomaticGainCompensation, MakesTheSameOfTheSameSong) {
  const std::vector<float> bass = Sine(50, 0.3, 4 * 48000), noise = Noise(0.3, bass.size());
  // The silence is a whole number of blocks, so the song is cut into the same blocks each time.
  // Just the song is returned, which lines the two results up.
  const auto play = [&](int32_t silentBlocks) {
    std::vector<float> input(silentBlocks * kBlock), output = input;
    for (size_t i = 0; i < bass.size(); ++i) {
      const float hit = noise[i] * (1 + i / 12000 % 3) * std::exp(-static_cast<float>(i % 12000) / 1500);
      input.push_back(bass[i] + hit);
      output.push_back(0.02f * bass[i] + hit);
    }
    const std::vector<float> sound = Compensate(input, output, kBlock);
    return std::vector<float>(sound.end() - bass.size(), sound.end());
  };
  const std::vector<float> expected = play(200), other = play(205);
  for (size_t i = 0; i < expected.size(); ++i) ASSERT_NEAR(other[i], expected[i], 1e-5) << i;
}

// Renders give them.
TEST_F(AutomaticGainCompensation, MovesInLongBlocksAsInShortOnes) {
  // A gain that moved once per block would take coarser steps in long blocks. Blocks of 512 and of
  // 32768 samples have to give identical output.
  const auto play = [&](int32_t length) {
    agc.Setup(kRate, 1, 0);
    std::vector<float> sound(4 * 48000);
    for (size_t i = 0; i < sound.size(); ++i) {
      const bool isLoud = i / 24000 % 2;
      sound[i] = (isLoud ? 0.5f : 0.01f) * static_cast<float>(std::sin(2 * std::numbers::pi * 1000 * i / kRate));
    }
    // A multiple of both lengths, so that Relearn comes at the same sample.
    constexpr size_t kChange = 3 * 32768;
    for (size_t first = 0; first < sound.size(); first += length) {
      float* const channel = &sound[first];
      const int32_t n = std::min<int32_t>(length, static_cast<int32_t>(sound.size() - first));
      if (first == kChange) agc.Relearn();
      agc.MeasureInput(&channel, n, 1);
      // Afterwards the factor depends on the size of each sample, so loud and quiet stretches need
      // different gains and the gain has to keep moving.
      for (int32_t i = 0; i < n; ++i) channel[i] *= first < kChange ? 0.5f : std::fabs(channel[i]) > 0.01f ? 4 : 8;
      agc.ApplyToOutput(&channel, n, 1);
    }
    return sound;
  };
  const std::vector<float> expected = play(512);
  EXPECT_EQ(play(32768), expected);
}

TEST_F(AutomaticGainCompensation, ComparesWithTheInputThatTheEffectHasDelayed) {
  // The effect just delays by one block, so the right gain is 1. Compared with the input of the
  // same moment, a loud block would meet the quiet one before it and throw the gain off.
  agc.Setup(kRate, 1, kBlock);
  std::vector<float> delayed(kBlock);
  for (int32_t block = 0; block < 300; ++block) {
    // Every tenth block is loud.
    std::vector<float> input(kBlock);
    for (int32_t i = 0; i < kBlock; ++i)
      input[i] = (block % 10 ? 0.01f : 1.0f) * static_cast<float>(i % 48 < 24 ? 1 : -1);
    const float* const source = input.data();
    float* const output = delayed.data();
    agc.MeasureInput(&source, kBlock, 1);
    agc.ApplyToOutput(&output, kBlock, 1);
    // The first two seconds are left for the gain to settle.
    if (block > 201) {
      EXPECT_NEAR(agc.GetGain(), 1, 1e-3);
    }
    delayed = input;
  }
}

TEST_F(AutomaticGainCompensation, BringsAnEffectWithoutInputsToAMiddlingLevel) {
  std::vector<float> output(48000);
  for (int32_t i = 0; i < 48000; ++i)
    output[i] = static_cast<float>(0.01 * std::sin(2 * std::numbers::pi * 1000 * i / kRate));
  for (int32_t second = 0; second < 4; ++second) {
    // A fresh copy each second, because the gain is applied in place and would otherwise pile up.
    std::vector<float> copy = output;
    float* const channel = copy.data();
    agc.MeasureInput(nullptr, 48000, 0);
    agc.ApplyToOutput(&channel, 48000, 1);
  }
  // A sine of amplitude 0.01 has a mean power of 0.00005, and the target is 0.05. That makes 31.6,
  // and 29.2 after the weighting.
  EXPECT_NEAR(agc.GetGain(), std::sqrt(0.05 / 0.00005) / 1.083, 0.1);  // 1 kHz weighs 0.69 dB more
}

}  // namespace
