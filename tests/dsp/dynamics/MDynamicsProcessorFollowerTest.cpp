/*
 * Feeds powers to an envelope follower and compares the amplitudes it leaves in the same buffer
 * with the curves its settings promise. Setup turns the settings into coefficients, InitChannel
 * prepares a channel, and ProcessBlock carries the envelope on from block to block in the
 * ChannelState. A power passes the detector first, which may hold peaks or average, and then
 * attack or release, depending on whether the level is above or below the envelope. At 1000
 * samples a second, one sample is one millisecond.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <vector>

#include "dsp/dynamics/MDynamicsProcessorFollower.h"
#include "io/xml/MXMLExchange.h"

using Settings = MDynamicsProcessorFollower::Settings;

namespace {

constexpr double kRate = 1000;

// The envelope after each sample of a signal with these amplitudes.
std::vector<double> Follow(const Settings& settings, const std::vector<double>& amplitudes, double start = 0) {
  MDynamicsProcessorFollower follower;
  MDynamicsProcessorFollower::ChannelState state;
  follower.Setup(settings);
  follower.InitChannel(state);
  // Set after InitChannel, so that the given start is what the first sample meets.
  state.envelope = start;
  std::vector<double> envelope;
  for (const double amplitude : amplitudes) {
    // The follower takes squared amplitudes and answers plain ones.
    auto value = static_cast<float>(amplitude * amplitude);
    EXPECT_EQ(follower.ProcessBlock(state, &value, 1), value);
    envelope.push_back(value);
  }
  return envelope;
}

// A time constant after which the coefficient per sample is c.
double Time(double c) { return -1 / std::log(c) / kRate; }

// The modes differ in the scale on which a step covers a tenth of the way. From 0.25 to 1 a linear
// step gives 0.25 * 0.9 + 0.1, which is 0.325. Taken on square roots it is (0.5 * 0.9 + 0.1)^2, or
// 0.3025, and on squares it is the root of 1 - 0.9375 * 0.9, or 0.395. Medium, Fastest and Extreme
// also cover more than a tenth in their logarithmic steps.
TEST(MDynamicsProcessorFollower, MovesAlongTheCurveOfItsMode) {
  // A weighted geometric mean: from 0.25 to 1 with 0.9 it is 0.25^0.9, about 0.287.
  const auto logarithmic = [](double from, double to, double c) {
    return std::exp(c * std::log(from) + (1 - c) * std::log(to));
  };
  const struct {
    MAttackReleaseMode mode;
    double rise, fall;  // from 0.25 to 1 and back, with a coefficient of 0.9
  } cases[] = {
      {MAttackReleaseMode::Slowest, logarithmic(0.25, 1, 0.9), std::sqrt(0.0625 + 0.9375 * 0.9)},
      {MAttackReleaseMode::Slow, 0.55 * 0.55, 0.25 + 0.75 * 0.9},
      {MAttackReleaseMode::Medium, logarithmic(0.25, 1, 1 - 0.165), 0.95 * 0.95},
      {MAttackReleaseMode::Fast, 0.325, logarithmic(1, 0.25, 0.9)},
      {MAttackReleaseMode::Fastest, std::sqrt(1 - 0.9375 * 0.9), logarithmic(1, 0.25, 1 - 0.165)},
      {MAttackReleaseMode::Extreme, logarithmic(0.25, 1, 1 - 0.39), logarithmic(1, 0.25, 1 - 2.275 * 2.275 * 0.1)},
      {MAttackReleaseMode::Custom, 0.325, 0.25 + 0.75 * 0.9},
      {MAttackReleaseMode::CustomLogarithmic, logarithmic(0.25, 1, 0.9), logarithmic(1, 0.25, 0.9)},
  };
  for (const auto& [mode, rise, fall] : cases) {
    SCOPED_TRACE(static_cast<int>(mode));
    Settings settings;
    settings.sampleRate = kRate;
    settings.attack = settings.release = Time(0.9);
    settings.attackMode = settings.releaseMode = mode;
    EXPECT_NEAR(Follow(settings, {1}, 0.25)[0], rise, 1e-6);
    EXPECT_NEAR(Follow(settings, {0.25}, 1)[0], fall, 1e-6);
    // Times of 0 must not divide by zero. The envelope then follows at once.
    settings.attack = settings.release = 0;
    EXPECT_NEAR(Follow(settings, {1, 0.25}, 0.25)[1], 0.25, 1e-6);
  }
}

// On a logarithmic scale silence is infinitely far away, so a release aims at most 1000 times
// below the envelope. With 0.2 seconds each sample covers about 1/200 of these three decades,
// which makes 1.5 decades after 100 samples and 3 after 200.
TEST(MDynamicsProcessorFollower, TakesItsTimeIntoSilence) {
  Settings settings;
  settings.sampleRate = kRate;
  settings.release = 0.2;
  for (const MAttackReleaseMode mode : {MAttackReleaseMode::Fast, MAttackReleaseMode::CustomLogarithmic}) {
    settings.releaseMode = mode;
    const std::vector<double> envelope = Follow(settings, std::vector<double>(200), 1);
    EXPECT_NEAR(std::log10(envelope[99]), -1.5, 0.01);
    EXPECT_NEAR(std::log10(envelope[199]), -3, 0.01);
  }
}

// In long blocks as sample by sample, through silence, leaps and ties.
TEST(MDynamicsProcessorFollower, FollowsAnythingInBlocksOfAnyLength) {
  Settings settings;
  settings.sampleRate = kRate;
  settings.attack = Time(0.7);
  settings.release = Time(0.95);
  MDynamicsProcessorFollower follower;
  follower.Setup(settings);
  std::vector<float> values(1000);
  std::minstd_rand random;
  // Each hundred samples hold 20 of silence, 20 equal ones and 60 random ones. The generator has
  // its default seed, so the signal is the same in every run.
  for (size_t i = 0; i < values.size(); ++i)
    values[i] = i % 100 < 20 ? 0 : i % 100 < 40 ? 1 : std::uniform_real_distribution<float>(0, 2)(random);
  // A plain model of the default modes, sample by sample: linear attack and logarithmic release.
  // The tiny 1e-15 keeps the logarithm finite in silence.
  std::vector<double> expected;
  double envelope = 1e-15;
  for (const float power : values) {
    const double target = std::sqrt(power) + 1e-15f, goal = std::log(std::max(target, envelope / 1000));
    envelope =
        target > envelope ? std::lerp(target, envelope, 0.7) : std::exp(std::lerp(goal, std::log(envelope), 0.95));
    expected.push_back(envelope);
  }
  MDynamicsProcessorFollower::ChannelState state;
  int32_t done = 0;
  // The lengths add up to the 1000 values. The state is carried over, so the borders of the blocks
  // must not show.
  for (const int32_t n : {1, 17, 300, 682}) {
    follower.ProcessBlock(state, &values[done], n);
    done += n;
  }
  for (size_t i = 0; i < values.size(); ++i) ASSERT_NEAR(values[i], expected[i], 1e-6) << i;
}

TEST(MDynamicsProcessorFollower, TakesTheShapeOfACustomCurve) {
  MDynamicsProcessorFollower follower;
  // Set before Setup. The step of 0.1 is multiplied by 2 * 2 to 0.4 for the attack and by 1.5 *
  // 1.5 to 0.225 for the release.
  follower.attackCurve.Reset(2, 2);
  follower.releaseCurve.Reset(1.5, 1.5);
  Settings settings;
  settings.sampleRate = kRate;
  settings.attack = settings.release = Time(0.9);
  settings.attackMode = settings.releaseMode = MAttackReleaseMode::Custom;
  follower.Setup(settings);
  MDynamicsProcessorFollower::ChannelState state;
  float values[] = {1, 0};
  follower.ProcessBlock(state, values, 2);
  EXPECT_NEAR(values[0], 0.4, 1e-6);
  EXPECT_NEAR(values[1], 0.4 * (1 - 0.225), 1e-6);
}

TEST(MDynamicsProcessorFollower, DetectsPeaksAndMeans) {
  Settings settings;
  settings.sampleRate = kRate;
  // Without attack and release the envelope shows the detector alone.
  settings.attack = settings.release = 0;
  EXPECT_EQ(Follow(settings, {1, 0.5}), (std::vector<double>{1, 0.5}));

  // The hold decays in power: 0.81 of the peak is an amplitude of 0.9, which still exceeds the 0.5
  // that comes in.
  settings.peakHold = Time(0.81);
  EXPECT_NEAR(Follow(settings, {1, 0.5})[1], 0.9, 1e-6);

  settings.peakHold = 0;
  // A window of four samples. One full sample in it has a mean power of 0.25 and so an amplitude
  // of 0.5, both while it fills and while it empties.
  settings.rmsLength = 0.004;
  const std::vector<double> mean = Follow(settings, {1, 1, 1, 1, 0, 0, 0, 0});
  EXPECT_NEAR(mean[0], 0.5, 1e-6);
  EXPECT_NEAR(mean[3], 1, 1e-6);
  EXPECT_NEAR(mean[6], 0.5, 1e-6);
  // The wider tolerance allows for what rounding leaves, as the root enlarges a tiny power.
  EXPECT_NEAR(mean[7], 0, 0.001);

  // Averages by a decaying mean instead of a window: a quarter of the first power gets through,
  // and its root is 0.5.
  settings.trueRMS = false;
  settings.rmsLength = Time(0.75);
  EXPECT_NEAR(Follow(settings, {1})[0], 0.5, 1e-6);
}

TEST(MDynamicsProcessorFollower, AdaptsTheReleaseToTheLevel) {
  // What remains of the level 0.5 after 32 samples below it, with the release time that the mode has at 0.5.
  const struct {
    MReleaseTimeMode mode;
    double threshold;
    double seconds;
  } cases[] = {
      {MReleaseTimeMode::Manual, 0.2, 0.5},      {MReleaseTimeMode::Linear1, 0.2, 0.01 + 0.49 * std::sqrt(0.3 / 0.8)},
      {MReleaseTimeMode::Linear2, 0.2, 0.19375}, {MReleaseTimeMode::Linear2, 0, 0.255},
      {MReleaseTimeMode::Linear2, 0.9, 0.01},    {MReleaseTimeMode::Opto, 0, 0.255},
      {MReleaseTimeMode::Opto, 0.9, 0.5},
  };
  for (const auto& [mode, threshold, seconds] : cases) {
    SCOPED_TRACE(testing::Message() << static_cast<int>(mode) << " above " << threshold);
    Settings settings;
    settings.sampleRate = kRate;
    settings.attack = 0.01;
    settings.release = 0.5;
    settings.releaseMode = MAttackReleaseMode::Slow;  // linear
    settings.releaseTimeMode = mode;
    settings.threshold = threshold;
    // Sixteen samples keep the envelope at 0.5, and the last one is silent. The result thus shows
    // a single step of the release.
    std::vector<double> amplitudes(17, 0.5);
    amplitudes.back() = 0;
    EXPECT_NEAR(Follow(settings, amplitudes, 0.5).back(), 0.5 * std::exp(-1 / (seconds * kRate)), 1e-6);
  }
}

// Setup and InitChannel run again before each short block, as when a control is turned. They must
// not clear a channel that is sounding: the envelope of about 0.1 would be gone before the silent
// last block.
TEST(MDynamicsProcessorFollower, AdaptsTheReleaseWhileSettingsMove) {
  MDynamicsProcessorFollower follower;
  MDynamicsProcessorFollower::ChannelState state;
  Settings settings;
  settings.sampleRate = kRate;
  settings.releaseTimeMode = MReleaseTimeMode::Opto;
  for (int32_t i = 0; i < 10; ++i) {
    settings.release = 0.5 + 0.01 * i;
    follower.Setup(settings);
    follower.InitChannel(state);
    float block[8];
    std::fill_n(block, 8, i < 9 ? 0.01f : 0.0f);
    follower.ProcessBlock(state, block, 8);
  }
  EXPECT_GT(state.envelope, 0.05);
}

TEST(MDynamicsProcessorFollower, LengthensTheAutomaticReleaseWhileItIsLoud) {
  for (const MReleaseTimeMode mode : {MReleaseTimeMode::Automatic, MReleaseTimeMode::AutomaticFast}) {
    SCOPED_TRACE(static_cast<int>(mode));
    Settings settings;
    settings.sampleRate = kRate;
    settings.attack = 0.001;
    settings.release = 0.1;
    settings.releaseTimeMode = mode;
    settings.releaseMode = MAttackReleaseMode::Slow;
    // Gives the envelope one silent sample after a loud stretch. A smaller result means a shorter
    // release.
    const auto afterLoud = [&](int32_t samples) {
      std::vector<double> amplitudes(samples, 1);
      amplitudes.push_back(0);
      return Follow(settings, amplitudes, 1).back();
    };
    EXPECT_LT(afterLoud(160), afterLoud(800));
    // After 8 seconds the full 0.1 seconds apply, which is exp(-1 / 100) for a sample.
    EXPECT_NEAR(afterLoud(8000), std::exp(-0.01), 1e-6);
  }
}

TEST(MDynamicsProcessorFollower, StoresItsSettings) {
  Settings settings;
  settings.attack = 0.25;
  settings.trueRMS = false;
  settings.releaseMode = MAttackReleaseMode::CustomLogarithmic;
  settings.releaseTimeMode = MReleaseTimeMode::Opto;
  MXMLItem item;
  // The same function saves and loads, as its first value says, and modes are written by name.
  settings.Store({true, &item});
  EXPECT_EQ(item.GetAttributeDefault("ReleaseMode", {}), MString("Custom (logarithmic)"));

  Settings loaded;
  loaded.Store({false, &item});
  EXPECT_EQ(loaded.attack, 0.25);
  EXPECT_FALSE(loaded.trueRMS);
  EXPECT_EQ(loaded.releaseMode, MAttackReleaseMode::CustomLogarithmic);
  EXPECT_EQ(loaded.releaseTimeMode, MReleaseTimeMode::Opto);

  // A name is read without regard to case, an unknown one falls back to Fast, and a missing
  // attribute leaves the field as it was.
  MXMLItem partial;
  partial.SetAttribute("AttackMode", "fastest");
  partial.SetAttribute("ReleaseMode", "Sleepy");
  loaded.Store({false, &partial});
  EXPECT_EQ(loaded.attackMode, MAttackReleaseMode::Fastest);
  EXPECT_EQ(loaded.releaseMode, MAttackReleaseMode::Fast);
  EXPECT_EQ(loaded.attack, 0.25);
}

}  // namespace
