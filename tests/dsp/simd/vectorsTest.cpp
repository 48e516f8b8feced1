/*
 * Compares the vector routines with plain loops or with values worked out by hand. The lengths are
 * chosen to reach both whole vectors and the samples left over, and many calls write over their
 * own input. Most inputs are small integers or binary fractions, whose results are exact in float,
 * so the tests can ask for equality.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <limits>
#include <numeric>

#include "dsp/simd/vectors.h"

namespace {

using testing::ElementsAre;
using testing::FloatEq;
using testing::Pointwise;
using Floats = std::vector<float>;

// All lengths around a vector's width, at all offsets from an aligned address.
TEST(Vectors, ScaleAndMixEveryElement) {
  for (int offset = 0; offset < 4; ++offset) {
    for (int n = 0; n < 40; ++n) {
      // The elements before the offset and the spare one at the end keep their 2, so comparing
      // whole vectors also reveals a write outside the range.
      Floats src(n + offset), dst(n + offset + 1, 2), expected = dst;
      std::iota(src.begin(), src.end(), 1.0f);
      // The expected value rounds after the product and again after the sum, and the routine has
      // to match it to the last bit.
      for (int i = offset; i < n + offset; ++i) expected[i] = 2 + src[i] * 0.3f;
      AddScaledVector(dst.data() + offset, src.data() + offset, n, 0.3f);
      ASSERT_EQ(dst, expected) << n;
      for (int i = offset; i < n + offset; ++i) expected[i] = src[i] * 0.7f;
      ScaleVector(dst.data() + offset, src.data() + offset, n, 0.7f);
      ASSERT_EQ(dst, expected) << n;
      for (int i = offset; i < n + offset; ++i) expected[i] *= 3;
      ScaleVectorInPlace(dst.data() + offset, n, 3);
      ASSERT_EQ(dst, expected) << n;
    }
  }
}

TEST(Vectors, FadeFromOneBlockToAnother) {
  Floats to = {1, 2, 3, 4, 5};
  const Floats from = {5, 5, 5, 5, 5}, way = {0, 0.25, 0.5, 0.75, 1};
  // The way is the share of the new block: at 0.25 the result is 5 * 0.75 + 2 * 0.25 = 4.25.
  FadeVectorInPlace(to.data(), from.data(), way.data(), 5);
  EXPECT_THAT(to, ElementsAre(5, 4.25, 4, 4.25, 5));
}

TEST(Vectors, ClampKeepsNotANumberAndPrefersTheLowerBound) {
  Floats values = {-5, 0, 5, 0.5, -0.5, 2, 1, std::nanf(""), -INFINITY, INFINITY};
  ClampVectorInPlace(values.data(), 10, -1, 1);
  EXPECT_TRUE(std::isnan(values[7]));
  // Not-a-number equals nothing, itself included, so it has to go before the whole vector is
  // compared.
  values[7] = 0;
  EXPECT_THAT(values, ElementsAre(-1, 0, 1, 0.5, -0.5, 1, 1, 0, -1, 1));
  // With the bounds crossed, the lower one wins, as if it were applied last.
  ClampVectorInPlace(values.data(), 10, 3, 2);
  EXPECT_EQ(values, Floats(10, 3));
}

TEST(Vectors, RampMultipliesByPowers) {
  Floats values(1025, 8);
  ApplyGeometricRamp(values.data(), 1);
  EXPECT_EQ(values, Floats(1025, 8));
  ApplyGeometricRamp(values.data(), 0.5);
  EXPECT_EQ(values[0], 8);
  EXPECT_EQ(values[3], 1);
  // The powers begin again at index 1024, so this value is multiplied by 1 and not by a power that
  // has vanished.
  EXPECT_EQ(values[1024], 8);
}

TEST(Vectors, StretchKeepsTheEnds) {
  const struct {
    Floats from;
    int n, m;
    Floats expected;
  } cases[] = {
      {{0, 10, 0, 0, 0}, 2, 5, {0, 2.5, 5, 7.5, 10}},
      {{0, 2.5, 5, 7.5, 10}, 5, 2, {0, 10}},
      {{1, 0, 0, 0}, 1, 4, {1, 1, 1, 1}},
      {{4, 5, 6}, 0, 3, {4, 5, 6}},
      {{0, 1, 2, 3, 4, 5, 6}, 7, 4, {0, 2, 4, 6}},
      {{4, 5, 6}, 3, 1, {4, 5, 6}},
  };
  // The ends stay in place, so the step through the source is (n - 1) / (m - 1): 7 to 4 reads
  // every second value. With no source values, or a single one to write, the array stays as it
  // was. It needs room for the larger of both lengths.
  for (const auto& c : cases) {
    Floats values = c.from;
    StretchArrayLinear(values.data(), c.n, c.m);
    // What lies beyond the new length is left over from the source and not part of the result.
    values.resize(c.expected.size());
    EXPECT_THAT(values, Pointwise(FloatEq(), c.expected)) << c.n << " to " << c.m;
  }
}

TEST(Vectors, MeasureSumAndPeak) {
  const Floats values = {1, -2, 3, -4, 5, 6, -7};
  // Sums of these integers are exact in any order, so adding in lanes gives the same as this loop.
  // The last value is negative, and the peak has to count its magnitude.
  for (int32_t n = 0; n <= 7; ++n) {
    float sum = 0, magnitudes = 0, squares = 0, peak = 0;
    for (int32_t i = 0; i < n; ++i) {
      sum += values[i];
      magnitudes += std::fabs(values[i]);
      squares += values[i] * values[i];
      peak = std::max(peak, std::fabs(values[i]));
    }
    EXPECT_EQ(SumVector(values.data(), n), sum);
    EXPECT_EQ(SumOfMagnitudes(values.data(), n), magnitudes);
    EXPECT_EQ(SumOfSquares(values.data(), n), squares);
    EXPECT_EQ(FindPeakAbsolute(values.data(), n), peak);
  }
}

TEST(Vectors, MixAndRamp) {
  const Floats a = {1, 2, 3, 4, 5, 6}, b = {6, 5, 4, 3, 2, 1};
  Floats out(6);
  MixVectors(out.data(), a.data(), 2, b.data(), -1, 6);
  EXPECT_THAT(out, ElementsAre(-4, -1, 2, 5, 8, 11));
  MultiplyVectorsScaled(out.data(), a.data(), b.data(), 6, 0.5f);
  EXPECT_THAT(out, ElementsAre(3, 5, 6, 6, 5, 3));
  // The factor falls from 1 by 0.25 for each element and goes on below zero: the last is 6 * -0.25
  // = -1.5.
  MultiplyByRamp(out.data(), a.data(), 6, 1, -0.25f);
  EXPECT_THAT(out, ElementsAre(1, 1.5, 1.5, 1, 0, -1.5));
  MultiplyByRamp(out.data(), out.data(), 6, 2, 0);
  EXPECT_THAT(out, ElementsAre(2, 3, 3, 2, 0, -3));
}

TEST(Vectors, ConvertStereoInPlace) {
  const Floats left = {1, 2, 3, 4, 5}, right = {5, 3, 1, 0, 1};
  const struct {
    const char* name;
    void (*convert)(float* a, float* b, int32_t n);
    float left, right;  // of the second sample
  } cases[] = {
      {"centre", [](float* a, float* b, int32_t n) { PanStereo(a, b, a, b, n, 2, 0); }, 4, 6},
      {"right", [](float* a, float* b, int32_t n) { PanStereo(a, b, a, b, n, 2, 1); }, 0, 10},
      {"half left", [](float* a, float* b, int32_t n) { PanStereo(a, b, a, b, n, 1, -0.5f); }, 3.5, 1.5},
      {"mid and side", [](float* a, float* b, int32_t n) { LeftRightToMidSide(a, b, a, b, n); }, 2.5, -0.5},
      {"swapped", [](float* a, float* b, int32_t n) { LeftRightToMidSide(a, b, b, a, n); }, -0.5, 2.5},
      {"left and right", [](float* a, float* b, int32_t n) { MidSideToLeftRight(a, b, a, b, n); }, 5, -1},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    // The same in a vector and as a single sample.
    Floats a = left, b = right;
    c.convert(a.data(), b.data(), 5);
    Floats one = {left[1]}, other = {right[1]};
    c.convert(one.data(), other.data(), 1);
    EXPECT_THAT(a[1], c.left);
    EXPECT_THAT(b[1], c.right);
    EXPECT_EQ(one[0], c.left);
    EXPECT_EQ(other[0], c.right);
  }
}

TEST(Vectors, InterpolateBetweenSamples) {
  const Floats padded = {0, 1, 4, 9, 16, 0};  // squares, which a cubic follows
  Floats out(4);
  // The source pointer has a readable neighbour on either side, which the cubic needs at the ends.
  ReadInterpolated(out.data(), 4, &padded[1], 4, 0, 1);
  EXPECT_THAT(out, ElementsAre(1, 4, 9, 16));
  // Halfway between 4 and 9 the cubic gives (-1 + 36 + 81 - 16) / 16 = 6.25, the square of 2.5,
  // where a straight line would give 6.5.
  ReadInterpolated(out.data(), 1, &padded[1], 4, 1.5, 1);
  EXPECT_FLOAT_EQ(out[0], 6.25);

  const Floats single = {0, 8, 0};
  ReadInterpolated(out.data(), 2, &single[1], 1, 0, 0.5);
  // Half a sample past the single 8 lies 9 * 8 / 16 = 4.5. The last two values remain from the
  // first read.
  EXPECT_THAT(out, ElementsAre(8, 4.5, 9, 16));
  ReadInterpolated(out.data(), 1, nullptr, 0, 0, 1);
  EXPECT_EQ(out[0], 0);
}

}  // namespace
