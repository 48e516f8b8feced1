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
      Floats src(n + offset), dst(n + offset + 1, 2), expected = dst;
      std::iota(src.begin(), src.end(), 1.0f);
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

TEST(Vectors, ClampKeepsNotANumberAndPrefersTheLowerBound) {
  Floats values = {-5, 0, 5, 0.5, -0.5, 2, 1, std::nanf(""), -INFINITY, INFINITY};
  ClampVectorInPlace(values.data(), 10, -1, 1);
  EXPECT_TRUE(std::isnan(values[7]));
  values[7] = 0;
  EXPECT_THAT(values, ElementsAre(-1, 0, 1, 0.5, -0.5, 1, 1, 0, -1, 1));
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
  for (const auto& c : cases) {
    Floats values = c.from;
    StretchArrayLinear(values.data(), c.n, c.m);
    values.resize(c.expected.size());
    EXPECT_THAT(values, Pointwise(FloatEq(), c.expected)) << c.n << " to " << c.m;
  }
}

}  // namespace
