#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "dsp/bandfit/BandMatcher.h"

namespace {

constexpr double kRate = 48000;

MSpectrum ComputeCurve(MBandType type, double gain, double frequency, double q) {
  MAudioFilters::Filter filter;
  filter.Setup(static_cast<MAudioFilters::FilterType>(type), gain, frequency, kRate, q);
  MSpectrum curve;
  for (int32_t i = 0; i < kSpectrumPoints; ++i)
    curve[i] = static_cast<float>(
        10 * std::log10(std::norm(filter.GetResponse(2 * std::numbers::pi * GetSpectrumFrequencies()[i] / kRate))));
  return curve;
}

TEST(BandMatcher, FindsAPeak) {
  BandMatcher matcher;
  const auto bands = matcher.Fit(ComputeCurve(MBandType::Peak, -9, 2000, 1), {kRate, 1, false, ZeltAlgorithm::Default});
  ASSERT_EQ(bands.size(), 1u);
  EXPECT_EQ(bands[0].type, MBandType::Peak);
  EXPECT_NEAR(bands[0].frequency, 1997.75, 0.01);
  EXPECT_NEAR(bands[0].gain, -10.07, 0.005);
  EXPECT_NEAR(bands[0].q, 1.3110, 0.00005);
}

}  // namespace
