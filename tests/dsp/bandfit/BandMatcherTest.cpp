/*
 * Fits bands to curves in dB and checks type, frequency, gain and q of what comes back.
 * ComputeCurve makes the input from a real filter, so the tests know which bands a curve consists
 * of; two tests build theirs by hand to reach a limit or an invalid value.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "dsp/bandfit/BandMatcher.h"
#include "support/throws.h"

namespace {

constexpr double kRate = 48000;

MSpectrum ComputeCurve(MBandType type, double gain, double frequency, double q) {
  MAudioFilters::Filter filter;
  // The cast relies on both enumerations giving the types used here the same number.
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
  // The tolerances are far tighter than the fit is exact: the curve was made with 2000 Hz, -9 dB
  // and q 1. They pin down the result of the algorithm, so any change to it shows here.
  EXPECT_NEAR(bands[0].frequency, 1997.75, 0.01);
  EXPECT_NEAR(bands[0].gain, -10.07, 0.005);
  EXPECT_NEAR(bands[0].q, 1.3110, 0.00005);
}

TEST(BandMatcher, TakesOneBandAfterTheOther) {
  BandMatcher matcher;
  MSpectrum curve = ComputeCurve(MBandType::Peak, 12, 100, 2);
  const MSpectrum second = ComputeCurve(MBandType::Peak, -6, 5000, 2);
  // Adding decibels is the same as running the two filters one after the other.
  for (int32_t i = 0; i < kSpectrumPoints; ++i) curve[i] += second[i];
  for (const ZeltAlgorithm algorithm : {ZeltAlgorithm::Default, ZeltAlgorithm::Optimized}) {
    SCOPED_TRACE(static_cast<int32_t>(algorithm));
    const auto bands = matcher.Fit(curve, {kRate, 2, false, algorithm});
    ASSERT_EQ(bands.size(), 2u);
    // The larger deviation comes first. 0.1 octaves allow 93 to 107 Hz.
    EXPECT_NEAR(std::log2(bands[0].frequency / 100), 0, 0.1);
    EXPECT_NEAR(bands[0].gain, 12, 2);
    EXPECT_NEAR(std::log2(bands[1].frequency / 5000), 0, 0.1);
    EXPECT_NEAR(bands[1].gain, -6, 2);
  }
}

TEST(BandMatcher, StaysBelowHalfTheSampleRate) {
  BandMatcher matcher;
  MSpectrum curve = {};
  // The step lies right at half the sample rate, where a band would fit best but isn't allowed.
  for (int32_t i = 0; i < kSpectrumPoints; ++i) curve[i] = GetSpectrumFrequencies()[i] < 11025 ? -6 : 0;
  for (const auto& band : matcher.Fit(curve, {22050, 7, true, ZeltAlgorithm::Default}))
    EXPECT_LT(band.frequency, 11025);
}

TEST(BandMatcher, KnowsWhatItCantDo) {
  BandMatcher matcher;
  MSpectrum curve = {};
  const auto bands = matcher.Fit(curve, {kRate, 1, true, ZeltAlgorithm::Default});
  // A flat curve still yields a band, a peak that does nothing.
  EXPECT_EQ(bands[0].type, MBandType::Peak);
  EXPECT_EQ(bands[0].gain, 0);
  // A single NAN among the points is enough to refuse the curve.
  curve[3] = NAN;
  EXPECT_THROWS(matcher.Fit(curve, {kRate, 1, true, ZeltAlgorithm::Default}),
                "Invalid source data. Please perform analyzation.", MExceptionGeneral);
}

}  // namespace
