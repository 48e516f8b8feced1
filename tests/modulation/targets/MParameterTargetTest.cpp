/*
 * Checks how a position from -1 to 1 becomes a parameter value: a curve and an inversion may
 * change the position before the range mode maps it.
 */
#include <gtest/gtest.h>

#include "modulation/targets/MParameterTarget.h"

// UpAndDown reaches equally far both ways, so 0.1 gives 0 to 0.2. FullRange shifts its window
// inside the borders instead: 0 to 0.5.
TEST(MParameterTarget, GoesThroughItsPartOfTheRange) {
  using enum MRangeMode;
  struct Case {
    MRangeMode mode;
    double x, value, maxValue, range;
    bool invert;
    double result;
  } const cases[] = {
      {UpAndDown, 0, 0.1, 0, 1, false, 0.0},       {UpAndDown, 1, 0.1, 0, 1, false, 0.2},
      {FullRange, 0, 0.1, 0, 0.5, false, 0.0},     {FullRange, 1, 0.1, 0, 0.5, false, 0.5},
      {FullRange, 0, 0.5, 0, 0.5, false, 0.25},    {FullRange, 1, 0.5, 0, 0.5, false, 0.75},
      {UpOnly, 0, 0.1, 0, 0.5, false, 0.1},        {UpOnly, 1, 0.1, 0, 0.5, false, 0.6},
      {DownOnly, 0.25, 0.8, 0, 0.5, false, 0.675}, {Interval, 0.25, 0.2, 0.6, 0, true, 0.5},
      {UpOnly, 1, 0.1, 0, 0.5, true, 0.1},
  };
  for (const Case& c : cases) {
    EXPECT_NEAR(MapToTargetRange(2 * c.x - 1, c.value, c.maxValue, c.range, c.mode, c.invert), c.result, 1e-12)
        << static_cast<int32_t>(c.mode) << " at " << c.x;
  }
  // An unknown mode leaves the parameter at its own value.
  EXPECT_EQ(MapToTargetRange(1, 0.3, 1, 1, static_cast<MRangeMode>(99), false), 0.3);
}

TEST(MParameterTarget, FollowsItsCurveAndTheFirstRange) {
  MParameterTarget first, second;
  first.rangeMode = MRangeMode::Interval;
  first.value.continuous.value = 0.2;
  first.maxValue.continuous.value = 0.4;
  second.useFirstRange = true;
  second.invert = true;
  EXPECT_NEAR(second.Compute(1, first), 0.2, 1e-12);
  second.shape.Reset(1, 1);
  second.shapeEnabled = true;
  second.UpdateShape();
  // The curve is 1 everywhere, and inverted that is the lower end, 0.2. Without the curve, -1
  // would give 0.4.
  EXPECT_NEAR(second.Compute(-1, first), 0.2, 1e-12);
}
