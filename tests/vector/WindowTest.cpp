/*
 * Runs each window routine at every SIMD level and compares it with a plain double-precision
 * formula, then probes the edges: lengths from the shortest up, non-finite input, the error codes
 * and the copying variants. The level is the test parameter and picks the routine out of a table,
 * so each expectation has to hold at every level unless it asks which level is running.
 */
#include <gmock/gmock.h>

#include <bit>
#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

#include "SimdLevelTest.h"
#include "vector/math/window.h"

namespace {

using testing::ElementsAre;

double Bartlett(double x) { return x <= 0.5 ? 2 * x : 2 - 2 * x; }
double Hann(double x) { return 0.5 - 0.5 * std::cos(2 * std::numbers::pi * x); }
double Blackman(double x) {
  return 0.42 - 0.5 * std::cos(2 * std::numbers::pi * x) + 0.08 * std::cos(4 * std::numbers::pi * x);
}

class SimdWindowTest : public SimdLevelTest {
 protected:
  // GetParam() picks the level's entry from each table, and the reference formula takes a position
  // from 0 to 1.
  const struct Window {
    const char* name;
    int (*apply)(float*, int);
    double (*weight)(double);
  } windows[3] = {
      {"Bartlett", SimdWindowBartlett32fTable[GetParam()], Bartlett},
      {"Hann", SimdWindowHann32fTable[GetParam()], Hann},
      {"Blackman", SimdWindowBlackman32fTable[GetParam()], Blackman},
  };
};
SIMD_EVERY_LEVEL(SimdWindowTest);

TEST_P(SimdWindowTest, WeighsEachElementOnce) {
  for (const auto& window : windows) {
    // The decimal point in len - 1. makes the position a double, since integer division would give
    // 0 for all but the last element.
    for (const int len : {4, 5, 6, 7, 8, 9, 1024, 1281, 1282, 100001}) {
      std::vector<float> x(len, 3);
      ASSERT_EQ(window.apply(x.data(), len), 0);
      for (int i = 0; i < len; i++)
        ASSERT_NEAR(x[i], 3 * window.weight(i / (len - 1.)), 3e-7) << window.name << " " << i << " of " << len;
    }
  }
}

TEST_P(SimdWindowTest, LeavesTheMiddleAlone) {
  for (const auto& window : windows) {
    // A signalling NaN: even a multiplication by 1 would set its quiet bit, so equal bits prove
    // that the middle was not touched.
    const float nan = std::bit_cast<float>(0x7F812345);
    float five[] = {1, 1, nan, 1, 1};
    EXPECT_EQ(window.apply(five, 5), 0);
    EXPECT_EQ(std::bit_cast<uint32_t>(five[2]), 0x7F812345u) << window.name;

    constexpr float infinity = std::numeric_limits<float>::infinity();
    // Infinity times 0 is NaN, so the ends have to be written as 0 rather than multiplied.
    float three[] = {-infinity, 7, infinity};
    EXPECT_EQ(window.apply(three, 3), 0);
    EXPECT_THAT(three, ElementsAre(0, 7, 0)) << window.name;
  }
}

// Only ends that are not finite show the difference.
TEST_P(SimdWindowTest, ReplacesOrMultipliesTheEnds) {
  const bool generic = GetParam() == SimdLevelGeneric;
  // In the order of windows: Bartlett replaces at the generic level, Hann at none, Blackman at the
  // others. Multiplying shows as NaN from infinity and as -0 from -1.
  const bool replaces[] = {generic, false, !generic};
  for (int i = 0; i < 3; i++) {
    float x[] = {std::numeric_limits<float>::infinity(), 1, 1, -1};
    EXPECT_EQ(windows[i].apply(x, 4), 0);
    EXPECT_EQ(x[0] == 0, replaces[i]) << windows[i].name;
    EXPECT_EQ(std::signbit(x[3]), !replaces[i]) << windows[i].name;
  }
}

TEST_P(SimdWindowTest, ChecksThePointerFirst) {
  for (const auto& window : windows) {
    float x[] = {1, 1};
    // Pointer and length are both bad here, and the pointer decides the status.
    EXPECT_EQ(window.apply(nullptr, 0), SimdStatusNullPointer);
    EXPECT_EQ(window.apply(x, 2), SimdStatusSizeError);
    EXPECT_THAT(x, ElementsAre(1, 1));
  }
}

TEST_P(SimdWindowTest, BlackmanTakesAnyAlpha) {
  float x[] = {1, 1, 1, 1, 1};
  // With alpha 0 the cosine of the double angle drops out, which leaves the Hann weights 0, 0.5,
  // 1, 0.5, 0.
  EXPECT_EQ(SimdWindowBlackmanAlpha32fTable[GetParam()](x, 5, 0), 0);
  EXPECT_THAT(x, ElementsAre(0, testing::FloatEq(0.5f), 1, testing::FloatEq(0.5f), 0));
}

TEST(SimdWindowCopy, SuitsComplexVectors) {
  const float src[] = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
  float dst[10];
  SimdWindowBartlettComplexCopy(src, dst, 5);
  EXPECT_THAT(dst, ElementsAre(0, 0, 1.5f, 2, 5, 6, 3.5f, 4, 0, 0));
  SimdWindowHannComplexCopy(src, dst, 5);
  EXPECT_THAT(dst, ElementsAre(0, 0, testing::FloatEq(1.5f), testing::FloatEq(2), 5, 6, testing::FloatEq(3.5f),
                               testing::FloatEq(4), 0, 0));
  // Both floats of a pair get one weight: at a quarter of the way it is 0.42 - 0.08 = 0.34, so 3
  // and 4 become 1.02 and 1.36.
  SimdWindowBlackmanComplexCopy(src, dst, 5, -0.16f);
  EXPECT_THAT(dst, ElementsAre(0, 0, testing::FloatEq(1.02f), testing::FloatEq(1.36f), 5, 6, testing::FloatEq(2.38f),
                               testing::FloatEq(2.72f), 0, 0));
}

}  // namespace
