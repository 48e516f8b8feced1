#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <numbers>

#include "dsp/dynamics/OmbrellProcessor.h"
#include "dsp/equalizer/EqShapeGraphModel.h"
#include "support/print.h"

namespace {

constexpr double kRate = 48000;

// An equalizer with all bands off, and two channels of sound for it.
struct Equalizer : testing::Test {
  Equalizer() {
    processor.lock = &lock;
    processor.SetChannelCount(2);
    for (auto& band : processor.bands) band.enabled = false;
    processor.Prepare(kRate, 1);
  }

  // One band, on at 1 kHz.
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
    const MLockGuard guard(&lock);
    for (size_t done = 0; done < left.size(); done += 700) {
      float* const channels[] = {left.data() + done, right.data() + done};
      processor.ProcessBlock(channels, silence, channels,
                             static_cast<int32_t>(std::min<size_t>(left.size() - done, 700)));
    }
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
  const float* silence[2] = {};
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
    processor.UpdateFilters();
    processor.TakeShape(0, shape);
    const std::vector<float> impulse = Impulse();
    // Below the noise of the sound's own numbers there is nothing to compare.
    for (const double f : {30.0, 300.0, 900.0, 2500.0, 15000.0})
      EXPECT_NEAR(std::max(MeasureDb(impulse, f), -90.0), std::max(shape.GetResponseDb(f), -90.0), 0.01) << f;
  }
}

}  // namespace
