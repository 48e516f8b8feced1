/*
 * Compares the symmetric FIR filters with sums computed directly from their taps. A filter gets
 * its taps from SetTaps, SetRadius or Design, and then runs over a block whose ends are either
 * padded or joined into a period. The kernel and the low-pass are also checked for their scale,
 * length and frequency response.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <numbers>
#include <vector>

#include "dsp/filters/MGaussianKernel.h"
#include "dsp/filters/MSincLowPass.h"

using Floats = std::vector<float>;

namespace {

// The rising term makes the two ends differ, so padding with the end value and wrapping around
// give different results.
Floats Curve(int32_t n) {
  Floats curve(n);
  for (int32_t i = 0; i < n; ++i) curve[i] = static_cast<float>(std::sin(i * i * 0.01) + i * 0.01);
  return curve;
}

// Both ways to compute it, for filters shorter and longer than the block.
TEST(MFIRFilter, FiltersInPlaceAndAroundTheEnds) {
  for (const int32_t halfLength : {0, 3, 30, 31, 100})
    for (const int32_t n : {1, 10, 64, 300}) {
      SCOPED_TRACE(testing::Message() << halfLength << " around " << n);
      Floats taps(2 * halfLength + 1);
      for (int32_t k = 0; k <= halfLength; ++k)
        taps[halfLength + k] = taps[halfLength - k] = 1.0f / static_cast<float>((k + 1) * (halfLength + 1));
      MFIRFilter filter;
      filter.SetTaps(taps.data(), halfLength);
      const Floats curve = Curve(n);
      Floats padded(n), periodic(n);
      for (int32_t i = 0; i < n; ++i)
        for (int32_t k = -halfLength; k <= halfLength; ++k) {
          // Beyond the ends the nearest sample repeats: i = 0 and k = -3 read curve[0].
          padded[i] += taps[halfLength + k] * curve[std::clamp(i + k, 0, n - 1)];
          // The remainder of a negative number is negative, hence the second step: -100 with n =
          // 64 gives -36, then 28.
          periodic[i] += taps[halfLength + k] * curve[((i + k) % n + n) % n];
        }
      for (const bool allowFFT : {false, true}) {
        Floats result = curve;
        filter.ProcessBlockPadded(result.data(), result.data(), n, allowFFT);
        EXPECT_THAT(result, testing::Pointwise(testing::FloatNear(1e-5f), padded));
        filter.ProcessBlock(result.data(), curve.data(), n, allowFFT);
        EXPECT_THAT(result, testing::Pointwise(testing::FloatNear(1e-5f), periodic));
      }
      // The transform has to be as long as the period, and 64 is the one power of two above 1
      // among these lengths.
      if (n != 64) continue;
      MRealFFT fft;
      fft.SetSize(n);
      Floats result = curve, work(n);
      filter.ProcessPeriod(result.data(), fft, work.data());
      EXPECT_THAT(result, testing::Pointwise(testing::FloatNear(1e-5f), periodic));
    }
}

TEST(MFIRFilter, TakesNewTapsForTheSameBlockSize) {
  MGaussianKernel kernel;
  Floats once(256, 0), twice(256, 0);
  once[128] = twice[128] = 1;
  kernel.SetRadius(40);
  kernel.ProcessBlockPadded(once.data(), once.data(), 256, true);
  // The taps keep their sum, so twice the radius halves the peak. A spectrum kept from the former
  // taps, because the block size is the same, would leave it unchanged.
  kernel.SetRadius(80);
  kernel.ProcessBlockPadded(twice.data(), twice.data(), 256, true);
  EXPECT_NEAR(twice[128], once[128] / 2, 1e-3);
}

TEST(MGaussianKernel, KeepsTheSumOrThePeak) {
  MGaussianKernel kernel;
  kernel.SetRadius(2.5);
  EXPECT_EQ(kernel.GetHalfLength(), 3);
  Floats mean = {5, 5, 5, 5, 5};
  kernel.ProcessBlockPadded(mean.data(), mean.data(), 5, false);
  EXPECT_THAT(mean, testing::Each(testing::FloatEq(5)));

  // Here the peak keeps its 8 instead of the taps keeping their sum. One sample away remains 8 *
  // exp(-0.64), about 4.22, and the first value, four away, lies beyond the half length of 3.
  Floats peak = {0, 0, 0, 0, 8, 0};
  kernel.ProcessBlockPaddedMaximum(peak.data(), peak.data(), 6);
  const auto at = [](double distance) { return static_cast<float>(8 * std::exp(-std::pow(2 * distance / 2.5, 2))); };
  EXPECT_THAT(peak, testing::Pointwise(testing::FloatNear(1e-5f), Floats{0, at(3), at(2), at(1), 8, at(1)}));
}

TEST(MSincLowPass, StopsWhatLiesAboveTheCutoff) {
  MSincLowPass lowPass;
  // An even length of 512 gives 513 taps, so that there is a middle one.
  lowPass.Design({0.49 * 44100, 88200, 512});
  ASSERT_EQ(lowPass.taps.Count(), 513);
  const auto gainDb = [&](double frequency) {
    double re = 0, im = 0;
    for (int32_t i = 0; i < 513; ++i) {
      const double phase = 2 * std::numbers::pi * i * frequency / 88200;
      re += lowPass.taps[i] * std::cos(phase);
      im += lowPass.taps[i] * std::sin(phase);
    }
    return 20 * std::log10(std::hypot(re, im));
  };
  EXPECT_NEAR(gainDb(1000), 0, 0.01);
  EXPECT_NEAR(gainDb(20000), 0, 0.01);
  EXPECT_LT(gainDb(24000), -100);

  // This transition needs fewer taps than there is room for: they reach 138 to either side of the
  // middle, and the rest are zero.
  lowPass.Design({.cutoff = 0.49 * 44100, .sampleRate = 88200, .length = 513, .transitionWidth = 4000});
  EXPECT_EQ(lowPass.taps[256 - 139], 0);
  EXPECT_NE(lowPass.taps[256 - 138], 0);

  lowPass.Design({.cutoff = 0.49 * 44100, .sampleRate = 88200, .length = 513, .isWindowed = false});
  // Without a window the taps are the plain sinc, whose middle is twice the cutoff over the rate:
  // 2 * 21609 / 88200 = 0.49.
  EXPECT_FLOAT_EQ(lowPass.taps[256], 0.49f);
  EXPECT_FLOAT_EQ(lowPass.taps[255], static_cast<float>(std::sin(0.49 * std::numbers::pi) / std::numbers::pi));
}

}  // namespace
