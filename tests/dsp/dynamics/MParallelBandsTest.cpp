/*
 * Plays the same random sound through the same random bands twice, once with the dispatch level
 * held at SSE4.1 and once at AVX, and compares the samples and the final curves. One generator
 * decides the settings, block lengths, sounds and edits, and it starts from the same seed in both
 * runs. The dispatch level is a global, so a run puts it back before it returns.
 */
#include <gmock/gmock.h>

#include <random>

#include "dsp/dynamics/OmbrellProcessor.h"
#include "dsp/equalizer/EqShapeGraphModel.h"
#include "support/Sound.h"
#include "support/seed.h"
#include "vector/simd.h"

namespace {

// Whatever the bands do, and however they come and go, they sound the same as one after the other.
TEST(MParallelBands, SoundTheSameAsOneByOne) {
  if (!MParallelBands::IsAvailable()) GTEST_SKIP() << "This processor runs them one by one.";
  const uint32_t seed = GetSeed();
  for (uint32_t round = 0; round < 10; ++round) {
    SCOPED_TRACE("seed " + std::to_string(seed) + ", round " + std::to_string(round));
    // The sound, and in the end some of the curve of each channel, in dB.
    const auto play = [&](int level) {
      const int best = SimdDispatchLevel;
      SimdDispatchLevel = level;
      // Nothing that draws from this generator may depend on the level, or the two runs would play
      // different sounds from there on.
      std::mt19937 random(seed + round);
      const auto pick = [&](double from, double to) {
        return from + (to - from) * static_cast<double>(random()) / std::mt19937::max();
      };
      const auto isChosen = [&](double part) { return pick(0, 1) < part; };
      OmbrellProcessor processor;
      const auto change = [&](OmbrellProcessor::BandPoint& band) {
        band.enabled = isChosen(0.9);
        band.type = isChosen(0.7) ? MBandType::Peak : isChosen(0.5) ? MBandType::LowShelf : MBandType::HighShelfHO;
        band.x = pick(1.5, 4.2);
        band.y = pick(-12, 12);
        auto& dynamics = band.dynamics;
        dynamics.depth = isChosen(0.8) ? pick(-12, 12) : 0;
        dynamics.attack = isChosen(0.5) ? 0 : std::pow(10, pick(-4, 0));
        dynamics.release = isChosen(0.5) ? 0 : std::pow(10, pick(-3, 1));
        dynamics.threshold = isChosen(0.5) ? 0 : pick(0, 0.5);
        dynamics.levelGain = isChosen(0.5) ? 0 : pick(-6, 6);
        dynamics.linkChannels = isChosen(0.9) ? 1 : pick(0, 1);
        dynamics.shape = static_cast<MDynamicBandEqShape>(random() % 3);
        // Some can only run one by one: in each round for another reason.
        const auto hasReason = [&](uint32_t reason) { return round % 5 == reason && isChosen(0.2); };
        dynamics.sideChain = hasReason(0);
        dynamics.gainShapeEnabled = hasReason(1);
        band.gainShape.Reset(pick(0, 1), pick(0, 1));
        band.left = !hasReason(2);
        band.right = !hasReason(3);
        band.harmonicsDepth = hasReason(4) ? 0.5 : 0;
      };
      processor.SetChannelCount(2);
      for (auto& band : processor.bands) change(band);
      processor.Prepare(kRate, 1);

      std::vector<float> sound;
      for (int32_t block = 0; block < 60; ++block) {
        // The lengths are seldom a multiple of a vector's width, which brings the leftover samples
        // at the end of a block into the comparison.
        const auto n = static_cast<int32_t>(pick(1, 600));
        // Never silent: there the last digits of what rings on decide.
        const double loudness = isChosen(0.2) ? 1e-4 : pick(0.01, 0.5);
        std::vector<float> samples[4];
        for (std::vector<float>& channel : samples)
          for (int32_t i = 0; i < n; ++i) channel.push_back(static_cast<float>(loudness * pick(-1, 1)));
        // The first two sounds are filtered in place and the other two serve as side-chains, so
        // the detectors can hear something else than the bands filter.
        float* const channels[] = {samples[0].data(), samples[1].data()};
        const float* const sideChains[] = {samples[2].data(), samples[3].data()};
        if (isChosen(0.1)) {
          // An edit in the middle of the sound also compares the way from the old setting to the
          // new one.
          change(processor.bands[random() % 7]);
          processor.UpdateFilters();
        }
        processor.ProcessBlock(channels, sideChains, channels, n);
        for (int32_t c = 0; c < 2; ++c) sound.insert(sound.end(), samples[c].begin(), samples[c].end());
      }
      std::vector<double> curves;
      EqShapeGraphModel shape;
      for (int32_t c = 0; c < 2; ++c) {
        processor.TakeShape(shape, c);
        for (const double f : {50, 500, 5000}) curves.push_back(shape.GetResponseDb(f));
      }
      SimdDispatchLevel = best;
      return std::pair(sound, curves);
    };
    const auto [expected, expectedCurves] = play(SimdLevelSse41);
    const auto [sound, curves] = play(SimdLevelAvx);
    ASSERT_EQ(sound.size(), expected.size());
    // The peak starts at one, so the limit is 1e-5 for quiet results and grows in proportion for
    // louder ones, where rounding errors grow too.
    double peak = 1, difference = 0;
    for (size_t i = 0; i < sound.size(); ++i) {
      peak = std::max<double>(peak, std::fabs(expected[i]));
      difference = std::max<double>(difference, std::fabs(sound[i] - expected[i]));
    }
    EXPECT_LT(difference, 1e-5 * peak) << "in the sound";
    EXPECT_THAT(curves, testing::Pointwise(testing::DoubleNear(0.001), expectedCurves)) << "the curves";
  }
}

}  // namespace
