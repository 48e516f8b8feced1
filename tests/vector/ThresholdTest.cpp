/*
 * Checks the kernels that limit or replace values beyond a level, for real numbers first and for
 * the magnitudes of complex ones after. Most real-valued cases go through Apply, which runs a
 * kernel out of place and in place and wants the same bits from both. The expected values pin down
 * the edges: what equals the level, NaN, negative zero, the lowest integers and the meaning of
 * cutAbove, which differs between types.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <cstring>
#include <limits>
#include <vector>

#include "vector/convert/complexthreshold.h"
#include "vector/convert/threshold.h"

namespace {

using testing::ElementsAre;

template <class Number>
constexpr Number nan = std::numeric_limits<Number>::quiet_NaN();

// The results for one vector, first into another one, then in its own place; the two must agree.
template <class Number, class Kernel>
std::vector<Number> Apply(std::vector<Number> x, Kernel kernel) {
  std::vector<Number> dst(x.size());
  const int len = static_cast<int>(x.size());
  // Has to come before the call in place, which overwrites the input.
  kernel(x.data(), dst.data(), len);
  kernel(x.data(), x.data(), len);
  // Comparing bytes lets equal NaNs match, which == would not, and tells -0 from 0.
  EXPECT_EQ(std::memcmp(x.data(), dst.data(), len * sizeof(Number)), 0);
  return dst;
}

TEST(SimdThreshold, LimitsAndLetsTheLevelWin) {
  const auto limited = [](float level, int cutAbove) {
    return Apply<float>({-3, 1, 2, 7, nan<float>, -0.f}, [=](const float* src, float* dst, int len) {
      SimdThreshold32fKernel(level, src, dst, len, cutAbove);
    });
  };
  // A NaN gives way to the level whichever side is cut. The -0 passes as 0 here, since the two
  // compare equal.
  EXPECT_THAT(limited(2, 1), ElementsAre(-3, 1, 2, 2, 2, 0));
  EXPECT_THAT(limited(2, 0), ElementsAre(2, 2, 2, 7, 2, 2));
  EXPECT_THAT(limited(2, 2), ElementsAre(2, 2, 2, 7, 2, 2));  // Only 1 cuts.
  // Where -0 meets a level of 0, the level's positive zero is the result.
  EXPECT_FALSE(std::signbit(limited(0, 1)[5]));
  EXPECT_TRUE(std::isnan(limited(nan<float>, 0)[0]));

  const auto limitedDoubles = [](double level, int cutAbove) {
    return Apply<double>({1, 3.5, nan<double>}, [=](const double* src, double* dst, int len) {
      // Apply passes the same pointer twice on its second run, which is what selects the kernel
      // that works in place.
      if (src == dst)
        SimdThresholdInPlace64fKernel(level, dst, len, cutAbove);
      else
        SimdThreshold64fKernel(level, src, dst, len, cutAbove);
    });
  };
  // Here 2 cuts above the level, while the float kernel treats 2 like 0.
  EXPECT_THAT(limitedDoubles(2, 2), ElementsAre(1, 2, 2));
  EXPECT_THAT(limitedDoubles(2, 0), ElementsAre(2, 3.5, 2));

  const int16_t shorts[] = {-32768, 0x1234, 32767};
  int16_t limitedShorts[3];
  SimdThreshold16sKernel(0x1234, shorts, limitedShorts, 3, 2);
  EXPECT_THAT(limitedShorts, ElementsAre(-32768, 0x1234, 0x1234));

  int32_t integers[] = {-6, -5, 11}, copy[3];
  SimdThresholdBelow32sKernel(integers, copy, 3, -5);
  EXPECT_THAT(copy, ElementsAre(-5, -5, 11));
  SimdThresholdAbove32sKernel(integers, copy, 3, 10);
  EXPECT_THAT(copy, ElementsAre(-6, -5, 10));
  // The two calls build on each other: the first turns -6 into -5, the second 11 into 10. The
  // copies above left integers as it was.
  SimdThresholdBelowInPlace32sKernel(integers, 3, -5);
  SimdThresholdAboveInPlace32sKernel(integers, 3, 10);
  EXPECT_THAT(integers, ElementsAre(-5, -5, 10));
}

template <class Number>
class SimdThresholdOf : public testing::Test {};
using Numbers = testing::Types<float, double, int16_t, int32_t>;
TYPED_TEST_SUITE(SimdThresholdOf, Numbers);

TYPED_TEST(SimdThresholdOf, Substitutes) {
  const std::vector<TypeParam> x = {-7, -5, 0, 5, 7};
  const auto apply = [&](auto kernel, auto... levels) {
    return Apply<TypeParam>(x, [=](const TypeParam* src, TypeParam* dst, int len) {
      // The levels arrive as plain ints and are converted here, so the same numbers serve all four
      // types.
      kernel(src, dst, len, static_cast<TypeParam>(levels)...);
    });
  };
  // Each level is followed by its substitute. The comparison is strict: -5 at a level of -5 stays,
  // and only -7 becomes 9.
  EXPECT_THAT(apply(SimdReplaceBelow<TypeParam>, -5, 9), ElementsAre(9, -5, 0, 5, 7));
  EXPECT_THAT(apply(SimdReplaceAbove<TypeParam>, 5, -9), ElementsAre(-7, -5, 0, 5, -9));
  EXPECT_THAT(apply(SimdReplaceOutside<TypeParam>, -5, 50, 5, 60), ElementsAre(50, -5, 0, 5, 60));
}

TYPED_TEST(SimdThresholdOf, LimitsMagnitudes) {
  const std::vector<TypeParam> x = {-7, -3, 0, 3, 7};
  const auto apply = [&](auto kernel) {
    return Apply<TypeParam>(x, [=](const TypeParam* src, TypeParam* dst, int len) { kernel(src, dst, len, 5); });
  };
  EXPECT_THAT(apply(SimdLimitMagnitudeAbove<TypeParam>), ElementsAre(-5, -3, 0, 3, 5));
  // Values short of the magnitude are pushed out to it on their own side, so -3 becomes -5; 0 goes
  // to the positive side.
  EXPECT_THAT(apply(SimdLimitMagnitudeBelow<TypeParam>), ElementsAre(-7, -5, 5, 5, 7));
}

TEST(SimdThreshold, NanIsBelowEveryLevel) {
  const float x[] = {nan<float>, -0.f}, level = 1;
  float y[2];
  // NaN counts as below 0 and is replaced, while -0 is not below 0 and keeps its sign.
  SimdThresholdBelowVal32fKernel(x, y, 2, 0, 5);
  EXPECT_THAT(y, ElementsAre(5, 0));
  EXPECT_TRUE(std::signbit(y[1]));
  // NaN is not above anything and stays; -0 is above -1 and becomes 5.
  SimdThresholdAboveVal32fKernel(x, y, 2, -1, 5);
  EXPECT_TRUE(std::isnan(y[0]));
  EXPECT_EQ(y[1], 5);
  // With NaN as the level, every value counts as below it.
  SimdThresholdBelowVal32fKernel(x, y, 2, nan<float>, 5);
  EXPECT_THAT(y, ElementsAre(5, 5));
  // The NaN falls to the lower level and becomes 5. Nothing is above the NaN given as upper level,
  // so -0 stays.
  SimdThresholdBelowValAboveVal32fKernel(x, y, 2, -1, 5, nan<float>, 6);
  EXPECT_THAT(y, ElementsAre(5, 0));
  SimdThresholdAboveAbs32fKernel(x, y, 2, &level);
  EXPECT_THAT(y, ElementsAre(1, 0));
  // The sign bit decides the side, so -0 goes to -1, whereas the NaN becomes the positive level.
  SimdThresholdBelowAbs32fKernel(x, y, 2, &level);
  EXPECT_THAT(y, ElementsAre(1, -1));
}

template <class Number>
using Complex = SimdComplexOf<Number>;

template <class Number>
bool operator==(const Complex<Number>& a, const Complex<Number>& b) {
  // Compares numbers and not bits, so a value holding a NaN is not even equal to itself.
  return a.re == b.re && a.im == b.im;
}

// Rounding follows the limit. Cutting rounds toward zero, so 32767 / sqrt(2) = 23169.77 gives
// 23169; raising rounds away from it, so {1, 1} at level 10 goes from 7.07 to 8, as {7, 7} would
// still be shorter than 10.
TEST(SimdComplexThreshold, LimitsIntegersAndKeepsTheirPhase) {
  const auto limited = [](int16_t level, int cutAbove, Complex<int16_t> x) {
    Complex<int16_t> y;
    SimdThreshold16scKernel(level, &x, &y, 1, cutAbove);
    return y;
  };
  // Zero has no phase, so raising it puts the level, sign included, into the real part. Other
  // values use the level's magnitude: -32768 would scale {1, 0} to 32768, which is held at 32767.
  const struct {
    int16_t level;
    int cutAbove;
    Complex<int16_t> x, result;
  } cases[] = {
      {5, 1, {6, 8}, {3, 4}},
      {5, 2, {-6, 8}, {-3, 4}},
      {5, 1, {3, 4}, {3, 4}},
      {0, 1, {3, 4}, {0, 0}},
      {32767, 1, {-32768, -32768}, {-23169, -23169}},
      {10, 0, {3, 4}, {6, 8}},
      {10, 0, {1, 1}, {8, 8}},
      {10, 0, {0, 0}, {10, 0}},
      {-10, 0, {0, 0}, {-10, 0}},
      {0, 0, {-32768, -32768}, {-32768, -32768}},
      {-32768, 0, {1, 0}, {32767, 0}},
  };
  for (const auto& c : cases)
    EXPECT_TRUE(limited(c.level, c.cutAbove, c.x) == c.result) << c.level << " " << c.x.re << " " << c.x.im;
}

TEST(SimdComplexThreshold, LimitsFloats) {
  Complex<float> floats[] = {{3, 4}, {0, -0.f}, {0, 0.5f}, {nan<float>, 0}};
  SimdThresholdInPlace32fcKernel(1, floats, 4, 1);
  EXPECT_FLOAT_EQ(floats[0].re, 0.6f);
  EXPECT_FLOAT_EQ(floats[0].im, 0.8f);
  EXPECT_EQ(floats[3].im, 0);
  // Works on what the first call left, and 2 raises here: {0.6, 0.8} has length 1 and doubles to
  // {1.2, 1.6}. The NaN now spreads to the imaginary part, which the cut had left at 0.
  SimdThresholdInPlace32fcKernel(2, floats, 4, 2);
  EXPECT_FLOAT_EQ(floats[0].re, 1.2f);
  EXPECT_EQ(floats[1].re, 2);
  EXPECT_TRUE(std::signbit(floats[1].im));
  EXPECT_EQ(floats[2].im, 2);
  EXPECT_TRUE(std::isnan(floats[3].im));

  const Complex<double> doubles[] = {{3, 4}, {1, 0}};
  Complex<double> limited[2];
  // For doubles 7 cuts as well: {3, 4} has length 5 and shrinks by 2 / 5, while {1, 0} is short
  // enough to stay.
  SimdThreshold64fcKernel(2, doubles, limited, 2, 7);
  EXPECT_DOUBLE_EQ(limited[0].re, 1.2);
  EXPECT_TRUE(limited[1] == doubles[1]);
}

TEST(SimdComplexThreshold, Substitutes) {
  const Complex<int16_t> value = {1, 2}, src[] = {{2, 2}, {3, 0}, {-32768, -32768}};
  Complex<int16_t> dst[3];
  // The sign of the level does not matter: {2, 2} has length 2.83, below 3, and {3, 0} lies
  // exactly on it and stays. The squares of the last one add up to 2^31, one more than a signed
  // 32-bit integer holds, yet it must count as large.
  SimdThresholdBelowVal16scKernel(src, dst, 3, -3, value);
  EXPECT_TRUE(dst[0] == value && dst[1] == src[1] && dst[2] == src[2]);
  SimdThresholdAboveVal16scKernel(src, dst, 3, 32767, value);
  EXPECT_TRUE(dst[0] == src[0] && dst[1] == src[1] && dst[2] == value);
}

// The one place where the levels above the generic one disagree.
TEST(SimdComplexThreshold, NanSubstitutesByLevel) {
  const Complex<double> value = {1, 2}, invalid = {nan<double>, 0};
  const auto replaced = [&](auto kernel) {
    // A fresh copy for each kernel, since they work in place.
    Complex<double> x = invalid;
    kernel(&x, 1, 2., value);
    return x == value;
  };
  // At the SSE3 level a NaN counts as above the limit, at the SSE2 level as below it.
  EXPECT_FALSE(replaced(SimdThresholdBelowValInPlace64fcKernel<SimdLevelSse3>));
  EXPECT_TRUE(replaced(SimdThresholdBelowValInPlace64fcKernel<SimdLevelSse2>));
  EXPECT_TRUE(replaced(SimdThresholdAboveValInPlace64fcKernel<SimdLevelSse3>));
  EXPECT_FALSE(replaced(SimdThresholdAboveValInPlace64fcKernel<SimdLevelSse2>));
}

}  // namespace
