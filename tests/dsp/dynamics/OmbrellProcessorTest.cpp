#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <numbers>

#include "dsp/dynamics/OmbrellProcessor.h"
#include "dsp/equalizer/EqShapeGraphModel.h"
#include "support/print.h"

namespace {

constexpr double kRate = 48000;

std::vector<float> Sine(double frequency, double amplitude, size_t n) {
  std::vector<float> samples(n);
  for (size_t i = 0; i < n; ++i)
    samples[i] = static_cast<float>(amplitude * std::sin(2 * std::numbers::pi * frequency * i / kRate));
  return samples;
}

// The largest magnitude of the second half, where the sound has settled.
double Peak(const std::vector<float>& samples) {
  double peak = 0;
  for (size_t i = samples.size() / 2; i < samples.size(); ++i) peak = std::max(peak, std::fabs<double>(samples[i]));
  return peak;
}

// An equalizer with all bands off, and two channels of sound for it.
struct Equalizer : testing::Test {
  Equalizer() {
    processor.lock = &lock;
    processor.SetChannelCount(2);
    for (auto& band : processor.bands) band.enabled = false;
    processor.Prepare(kRate, 1);
  }

  // Switches a band on, at 1 kHz.
  OmbrellProcessor::BandPoint& Band(MBandType type, double gain, int32_t index = 0) {
    auto& band = processor.bands[index];
    band.type = type;
    band.x = 3;
    band.y = gain;
    band.enabled = true;
    return band;
  }

  // Filters both channels in place, in blocks that the equalizer has to divide.
  void Process(std::vector<float>& left, std::vector<float>& right) {
    processor.UpdateFilters();
    const MLockGuard guard(&lock);
    const std::vector<float> level(left.size(), sideChain);
    for (size_t done = 0; done < left.size(); done += 700) {
      float* const channels[] = {left.data() + done, right.data() + done};
      const float* const sideChains[] = {level.data() + done, level.data() + done};
      processor.ProcessBlock(channels, sideChains, channels,
                             static_cast<int32_t>(std::min<size_t>(left.size() - done, 700)));
    }
  }
  std::vector<float> Process(std::vector<float> left) {
    std::vector<float> right = left;
    Process(left, right);
    return left;
  }

  // The response to an impulse on the left.
  std::vector<float> Impulse() {
    std::vector<float> left(1 << 16), right(1 << 16);
    left[0] = 1;
    Process(left, right);
    return left;
  }

  MLock lock;
  OmbrellProcessor processor;
  float sideChain = 0;
};

double MeasureDb(const std::vector<float>& impulse, double frequency) {
  std::complex<double> sum, turn = std::polar(1.0, -2 * std::numbers::pi * frequency / kRate), z = 1;
  for (const float x : impulse) {
    sum += static_cast<double>(x) * z;
    z *= turn;
  }
  return 20 * std::log10(std::abs(sum));
}

TEST_F(Equalizer, FiltersAsItsCurveShows) {
  EqShapeGraphModel shape;
  for (int32_t type = 0; type <= static_cast<int32_t>(MBandType::AllPass); ++type) {
    SCOPED_TRACE(Utf8(EnumToString(static_cast<MBandType>(type))));
    Band(static_cast<MBandType>(type), 9).harmonicsDepth = 0.3;
    const std::vector<float> impulse = Impulse();
    processor.TakeShape(0, shape);
    // Below the noise of the sound's own numbers there is nothing to compare.
    for (const double f : {30.0, 300.0, 900.0, 2500.0, 15000.0})
      EXPECT_NEAR(std::max(MeasureDb(impulse, f), -90.0), std::max(shape.GetResponseDb(f), -90.0), 0.01) << f;
  }
}

TEST_F(Equalizer, MovesItsGainWithTheLevel) {
  auto& band = Band(MBandType::Peak, 0);
  band.dynamics.depth = 12;
  band.dynamics.mode = MDynamicBandEqMode::EntireSpectrum;
  band.dynamics.sideChain = true;
  const auto measure = [&] { return 20 * std::log10(Peak(Process(Sine(1000, 0.1, 24000))) / 0.1); };

  // A power of twice the squared level, and its root.
  sideChain = 0.25;
  band.dynamics.shape = MDynamicBandEqShape::Linear;
  EXPECT_NEAR(measure(), 12 * 0.25 * std::sqrt(2), 0.001);
  band.dynamics.shape = MDynamicBandEqShape::Squared;
  EXPECT_NEAR(measure(), 7.1352, 0.001);
  band.dynamics.shape = MDynamicBandEqShape::Logarithmic;
  band.dynamics.threshold = std::sqrt(0.01);
  EXPECT_NEAR(measure(), 12 * (1 - std::log(0.25 * std::sqrt(2)) / std::log(0.01)), 0.001);

  band.dynamics.shape = MDynamicBandEqShape::Linear;
  band.dynamics.threshold = 0.5;
  EXPECT_NEAR(measure(), 12 * (0.25 * std::sqrt(2) - 0.25), 0.001);
  band.dynamics.levelGain = 6.0206;
  EXPECT_NEAR(measure(), 12 * (0.5 * std::sqrt(2) - 0.25), 0.001);
  band.dynamics.gainShapeEnabled = true;
  band.gainShape.Reset(1, 0);
  EXPECT_NEAR(measure(), 12 * (1 - (0.5 * std::sqrt(2) - 0.25)), 0.001);
  band.dynamics.gainShapeEnabled = false;

  // Never farther than the depth, in both directions.
  sideChain = 4;
  EXPECT_NEAR(measure(), 12, 0.001);
  band.dynamics.depth = -6;
  band.y = 10;
  EXPECT_NEAR(measure(), 4, 0.001);
  EqShapeGraphModel shape;
  processor.TakeShape(0, shape);
  EXPECT_NEAR(shape.GetResponseDb(1000), 4, 0.001);

  // A side-chain that isn't there is silent.
  sideChain = 0;
  EXPECT_NEAR(measure(), 10, 0.001);
}

TEST_F(Equalizer, MeasuresOnlyWhatTheBandIsAbout) {
  auto& band = Band(MBandType::Peak, 0);
  band.dynamics.depth = 12;
  band.dynamics.mode = MDynamicBandEqMode::Filtered;
  band.dynamics.shape = MDynamicBandEqShape::Linear;
  const auto measure = [&](double frequency) {
    return 20 * std::log10(Peak(Process(Sine(frequency, 0.25, 24000))) / 0.25);
  };
  EXPECT_GT(measure(1000), 2);
  EXPECT_LT(measure(100), 0.2);
  band.dynamics.bandPassEnabled = true;
  band.dynamics.highPass = 3.5;
  EXPECT_LT(measure(1000), 1);
}

TEST_F(Equalizer, KeepsBandsApart) {
  auto& second = Band(MBandType::Peak, 0, 4);
  second.dynamics.depth = 12;
  second.dynamics.bandPassEnabled = true;
  second.dynamics.highPass = 2.5;
  const std::vector<float> sound = Sine(1000, 0.25, 24000), alone = Process(sound);
  EXPECT_GT(Peak(alone), 0.4);

  processor.SetChannelCount(2);
  auto& first = Band(MBandType::Peak, 0, 1);
  first.dynamics = second.dynamics;
  first.dynamics.highPass = 1.5;
  first.dynamics.lowPass = 2;
  first.dynamics.threshold = 1;
  const std::vector<float> together = Process(sound);
  for (size_t i = 0; i < sound.size(); ++i) ASSERT_NEAR(together[i], alone[i], 1e-6) << i;
}

TEST_F(Equalizer, LinksTheLevelsOfItsChannels) {
  auto& band = Band(MBandType::Peak, 0);
  band.dynamics.depth = 12;
  band.dynamics.mode = MDynamicBandEqMode::EntireSpectrum;
  band.dynamics.shape = MDynamicBandEqShape::Linear;
  band.dynamics.attack = band.dynamics.release = 1e-9;
  const struct {
    double link;
    double left, right;  // powers, for 0.5 on the left and 0.25 on the right
  } cases[] = {{1, 0.3125, 0.3125}, {0, 0.5, 0.125}, {0.5, 0.40625, 0.21875}};
  for (const auto& [link, left, right] : cases) {
    band.dynamics.linkChannels = link;
    std::vector<float> sounds[] = {std::vector<float>(9600, 0.5f), std::vector<float>(9600, 0.25f)};
    Process(sounds[0], sounds[1]);
    for (const int32_t channel : {0, 1}) {
      EqShapeGraphModel shape;
      processor.TakeShape(channel, shape);
      EXPECT_NEAR(shape.GetResponseDb(1000), 12 * std::sqrt(channel ? right : left), 0.001) << link;
    }
  }
}

}  // namespace
