/*
 * Checks the filters that a cascade designs for a band, mostly through its response in dB and
 * their number. Design makes the filters that change the sound, DesignDetector those that pick out
 * the band's own range. Both replace what the cascade held, so one object serves many designs.
 * Weights say how much of the band's gain each filter carries, which lets the gain move later
 * without a new design.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "dsp/filters/Cascade.h"

using OmbrellProcessorFilters::Cascade;
using OmbrellProcessorFilters::FilterType;

namespace {

constexpr double kRate = 48000;

// The last three values are the q, the width and the order; which of them matters depends on the
// type.
Cascade::Parameters Band(FilterType type, double gain, double frequency = 1000) {
  return {type, gain, frequency, kRate, 0.7071067811865476, 0.5, 3};
}

TEST(Cascade, ReachesTheGainOfTheBand) {
  // Where in the band the whole gain is to be found, and where nothing of it.
  const struct {
    FilterType type;
    double in, out;
  } cases[] = {
      {FilterType::Peak, 1000, 20},
      {FilterType::BandShelfHO, 1000, 20},
      {FilterType::BandShelfOrderHO, 1000, 20},
      {FilterType::LowShelfHO, 20, 20000},
      {FilterType::HighShelfHO, 20000, 20},
      {FilterType::LowShelf, 20, 20000},
      {FilterType::HighShelf, 20000, 20},
      {FilterType::LowSlope, 20, 20000},
      {FilterType::HighSlope, 20000, 20},
  };
  for (const auto& [type, in, out] : cases) {
    SCOPED_TRACE(static_cast<int>(type));
    Cascade cascade;
    cascade.Design(Band(type, 10));
    EXPECT_NEAR(cascade.GetResponseDb(in, kRate), 10, 0.7);
    EXPECT_NEAR(cascade.GetResponseDb(out, kRate), 0, 0.1);

    // The dynamics move each filter by its weight.
    Cascade moved;
    moved.Design(Band(type, -3));
    // Each filter takes its share of 10 dB as an amplitude with 40 in the divisor: a weight of 0.5
    // gives 10^(5 / 40) = 1.334. The match with a direct design holds only if the weights do not
    // depend on the gain, here -3 dB at first.
    for (int32_t i = 0; i < moved.Count(); ++i) moved[i].Compute(std::pow(10, 10 * moved.GetWeight(i) / 40));
    for (const double f : {50.0, 900.0, 1500.0})
      EXPECT_NEAR(moved.GetResponseDb(f, kRate), cascade.GetResponseDb(f, kRate), 1e-6);
  }
}

TEST(Cascade, ReachesTheGainOfASlopeAtTheEndOfTheAudibleRange) {
  Cascade cascade;
  for (const double gain : {-12.0, 0.5, 12.0}) {
    // Only a little room is left between 30 Hz and 20 Hz, yet the slope must reach its whole gain
    // there.
    cascade.Design(Band(FilterType::LowSlope, gain, 30));
    EXPECT_NEAR(cascade.GetResponseDb(20, kRate), gain, 0.3);
    cascade.Design(Band(FilterType::HighSlope, gain, 11000));
    EXPECT_NEAR(cascade.GetResponseDb(20000, kRate), gain, 0.3);
  }
  cascade.Design(Band(FilterType::LowSlope, 0, 100));
  // A gain of 0 dB still gets its filters, so there is something to move by weight afterwards.
  EXPECT_EQ(cascade.Count(), 5);
}

TEST(Cascade, AddsLittleOfASlopeWhereNobodyHearsIt) {
  Cascade cascade;
  for (const double rate : {44100.0, 96000.0})
    for (const double frequency : {20.0, 21.0, 41.0, 81.0, 99.0, 5499.0, 9999.0, 11000.0, 15000.0, 20000.0}) {
      const bool isLow = frequency < 100;
      cascade.Design({isLow ? FilterType::LowSlope : FilterType::HighSlope, 12, frequency, rate, 0.7, 0.5, 1});
      // Measured close to 0 Hz and just below half the rate. A slope of 12 dB may overshoot by 9.5
      // dB at the low end and by 6.5 dB at the high end.
      EXPECT_LT(cascade.GetResponseDb(isLow ? 0.01 : rate / 2 - 1, rate), isLow ? 21.5 : 18.5) << frequency;
    }
}

TEST(Cascade, FadesBetweenTheOrdersOfAShelf) {
  const auto design = [](double order) {
    Cascade::Parameters band = Band(FilterType::LowShelfHO, 12);
    // Turns the relation order = 10 * (1 - width)^2 around: an order of 2.5 needs a width of 0.5.
    band.width = 1 - std::sqrt(order / 10);
    Cascade cascade;
    cascade.Design(band);
    return cascade;
  };
  // This close to a whole order there is no fade, which would take filters of two orders at once.
  EXPECT_EQ(design(3.000004).Count(), 3);
  EXPECT_EQ(design(2.999996).Count(), 3);
  const Cascade between = design(2.5);
  // Two filters of order 2 and three of order 3, each group with half of the 12 dB: 6 / 2 = 3 dB
  // in the first and 6 / 3 = 2 dB in the last.
  ASSERT_EQ(between.Count(), 5);
  EXPECT_NEAR(between[0].gain, 3, 1e-6);
  EXPECT_NEAR(between[4].gain, 2, 1e-6);
  // Below order 1 the q fades instead, here halfway between 0.38 and 0.7071.
  EXPECT_NEAR(design(0.5)[0].q, (0.38 + 0.7071) / 2, 1e-4);
}

TEST(Cascade, CutsWithTheOrderAndTheResonanceOfTheBand) {
  Cascade::Parameters band = Band(FilterType::LowPass, 0);
  band.order = 1;
  Cascade cascade;
  cascade.Design(band);
  EXPECT_EQ(cascade.Count(), 2);
  // The two filters share one fourth-order Butterworth curve, so the cut-off is 3.01 dB down in
  // total, not for each filter.
  EXPECT_NEAR(cascade.GetResponseDb(1000, kRate), -3.010, 1e-3);
  EXPECT_NEAR(cascade.GetResponseDb(2000, kRate), -24.248, 1e-3);
  band.q *= 2;
  cascade.Design(band);
  // Doubling the q lifts the cut-off by one factor of 2, or 6.021 dB, not by one for each filter.
  EXPECT_NEAR(cascade.GetResponseDb(1000, kRate), -3.010 + 6.021, 1e-3);
  band.order = 1e6;
  cascade.Design(band);
  // An enormous order is limited to ten filters.
  EXPECT_EQ(cascade.Count(), 10);
}

TEST(Cascade, IsolatesTheBandForItsDetector) {
  const struct {
    FilterType type;
    double in, out;
  } cases[] = {
      {FilterType::Peak, 1000, 10},
      {FilterType::BandShelfHO, 1000, 20},
      {FilterType::BandShelfOrderHO, 1000, 20},
      {FilterType::LowShelfHO, 20, 10000},
      {FilterType::HighShelfHO, 20000, 50},
      {FilterType::LowShelf, 20, 20000},
      {FilterType::HighShelf, 20000, 20},
      {FilterType::LowSlope, 20, 20000},
      {FilterType::HighSlope, 20000, 20},
      {FilterType::BandPass, 1000, 10},
  };
  for (const auto& [type, in, out] : cases) {
    SCOPED_TRACE(static_cast<int>(type));
    Cascade cascade;
    // The band has no gain, but its detector must still pass the inside at about 0 dB and hold
    // back the outside.
    cascade.DesignDetector(Band(type, 0));
    EXPECT_NEAR(cascade.GetResponseDb(in, kRate), 0, 0.7);
    EXPECT_LT(cascade.GetResponseDb(out, kRate), -30);
  }
}

TEST(Cascade, StaysWithinItsBoundsWhateverTheBandAsks) {
  Cascade cascade;
  for (int32_t type = 0; type <= static_cast<int32_t>(FilterType::AllPass); ++type)
    for (const double frequency : {0.0, 5.0, 20.0, 15000.0, 23999.0, 24000.0, 1e9, std::nan("")})
      for (const double width : {0.0, 0.05, 1.0, -1.0, std::nan("")}) {
        SCOPED_TRACE(testing::Message() << type << " at " << frequency << " Hz, width " << width);
        Cascade::Parameters band = Band(static_cast<FilterType>(type), 12, frequency);
        band.width = width;
        band.order = 9.5;
        cascade.Design(band);
        EXPECT_LE(cascade.Count(), Cascade::kCapacity);
        // From half the rate upwards there must be no filters. A frequency that is not a number
        // fails the comparison too, so it also needs an empty cascade.
        EXPECT_TRUE(cascade.Count() == 0 || frequency < kRate / 2);
        cascade.DesignDetector(band);
        EXPECT_LE(cascade.Count(), Cascade::kCapacity);
      }
}

TEST(Cascade, RunsTheShelvesOfALowSlopeUpwards) {
  Cascade slope;
  slope.Design({FilterType::LowSlope, 12, 640, 48000, 0.7, 0.5, 1});
  ASSERT_EQ(slope.Count(), 7);
  for (int32_t i = 0; i < slope.Count(); ++i) {
    MFilterCascade shelf;
    // The shelves double in frequency, 10, 20, 40 up to 640 Hz, which makes seven. A new cascade
    // for each one keeps the shelf to compare at index 0.
    shelf.Add(MAudioFilters::FilterType::LowShelf, 12 * slope.GetWeight(i), 10 << i, 48000, std::sqrt(0.5));
    EXPECT_NEAR(slope[i].c1, shelf[0].c1, 1e-12) << i;
  }
}

}  // namespace
