/*
 * Checks designed filters against fixed coefficients and against their gain at chosen frequencies.
 * Setup designs a filter, ResponseDb turns its complex response into decibels, and the tests
 * compare these with a table or a second filter. The last test covers the names of filter types.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "dsp/filters/Filter.h"
#include "support/throws.h"

using MAudioFilters::Filter;
using MAudioFilters::FilterType;

namespace {

// The norm of a complex number is its squared magnitude, hence 10 and not 20 before the logarithm.
// GetResponse takes radians per sample: 1000 Hz at 48000 gives about 0.131.
double ResponseDb(const Filter& filter, double frequency) {
  return 10 * std::log10(std::norm(filter.GetResponse(2 * std::numbers::pi * frequency / filter.sampleRate)));
}

TEST(Filter, HasTheCoefficientsOfItsDesign) {
  Filter filter;
  filter.Setup(FilterType::Peak, 12, 1000, 48000, 0.7071067811865476);
  EXPECT_NEAR(filter.b0, 1.131800326617, 1e-12);
  EXPECT_NEAR(filter.b1, -1.895221414529, 1e-12);
  EXPECT_NEAR(filter.b2, 0.779774878789, 1e-12);
  EXPECT_NEAR(filter.c1, 1.895221414529, 1e-12);
  EXPECT_NEAR(filter.c2, -0.911575205406, 1e-12);
}

TEST(Filter, ShapesTheSpectrumByItsType) {
  constexpr double kNone = -100;  // or less
  const struct {
    FilterType type;
    double low, centre, high;  // dB at 1 Hz, 1 kHz and 23.9 kHz
  } cases[] = {
      {FilterType::Peak, 0, 12, 0},
      {FilterType::LowShelf, 12, 6, 0},
      {FilterType::HighShelf, 0, 6, 12},
      {FilterType::LowPass, 0, -3.01, kNone},
      {FilterType::HighPass, kNone, -3.01, 0},
      {FilterType::LowPass6, 0, -3.01, -23.8},
      {FilterType::HighPass6, -60, -3.28, 0},
      {FilterType::BandPass, -57, 0, -64.3},
      {FilterType::Notch, 0, kNone, 0},
      {FilterType::AllPass, 0, 0, 0},
      {FilterType::AllPass6, 0, 0, 0},
  };
  // The bound at kNone lets a zero of the response, minus infinity in decibels, match -100. For
  // HighPass6, 1 Hz lies three decades below the cutoff at 20 dB each, hence -60.
  for (const auto& [type, low, centre, high] : cases) {
    SCOPED_TRACE(static_cast<int>(type));
    Filter filter;
    filter.Setup(type, 12, 1000, 48000, std::numbers::sqrt2 / 2);
    EXPECT_NEAR(std::max(ResponseDb(filter, 1), kNone), low, 0.3);
    EXPECT_NEAR(std::max(ResponseDb(filter, 1000), kNone), centre, 0.3);
    EXPECT_NEAR(std::max(ResponseDb(filter, 23900), kNone), high, 0.3);
  }
}

TEST(Filter, TakesAnotherGainWithoutANewDesign) {
  for (const FilterType type : {FilterType::Peak, FilterType::LowShelf, FilterType::HighShelf}) {
    Filter designed, moved;
    designed.Setup(type, -7, 300, 44100, 2);
    moved.Setup(type, 12, 300, 44100, 2);
    // Compute takes the square root of the linear gain, so -7 dB becomes about 0.668. Measuring at
    // 310 Hz, beside the centre, would show a wrong width too.
    moved.Compute(std::pow(10, -7.0 / 40));
    EXPECT_NEAR(ResponseDb(moved, 310), ResponseDb(designed, 310), 1e-9);
  }
  Filter firstOrder;
  firstOrder.Setup(FilterType::LowPass6, 0, 300, 44100, 2);
  EXPECT_THROWS(firstOrder.Compute(1), "Invalid filter type.", MExceptionBadArgument);
}

TEST(FilterType, IsNamedWithWhatTellsItFromOthers) {
  // Each order adds 12 dB per octave where a slope is named, so 3 gives 36.
  const auto name = [](auto type, int32_t orderCount) {
    return FormatFilterTypeName(GetFilterTypeInfo(type), orderCount, " ");
  };
  EXPECT_EQ(name(FilterType::HighPass, 3), "High-pass (36 dB/oct)");
  EXPECT_EQ(name(FilterType::BandPass, 3), "Band-pass");
  EXPECT_EQ(name(BandTypeToFilterType(MBandType::LowPass), 2), "Low-pass (resonant, 24 dB/oct)");
  EXPECT_EQ(name(BandTypeToFilterType(MBandType::LowShelf), 1), "Low-shelf (resonant)");
  EXPECT_EQ(name(BandTypeToFilterType(MBandType::BandShelfOrderHO), 6), "Band-shelf B (72 dB/oct)");
  EXPECT_EQ(name(BandTypeToFilterType(MBandType::HighSlope), 1), "High-slope");
}

}  // namespace
