/*
 * Checks the tables that InitBuiltInShapes fills, at samples where the curve has a known value or
 * a leap. Both tests fill them first, so either can run alone.
 */
#include <gtest/gtest.h>

#include "dsp/curves/shapes.h"
#include "support/print.h"
#include "values/units.h"

namespace {

float Sample(MSignalShape shape, int32_t index) { return BuiltInShapes[static_cast<int32_t>(shape)][index]; }

TEST(BuiltInShapes, HoldOneCycleEach) {
  InitBuiltInShapes();
  EXPECT_EQ(Sample(MSignalShape::Sine, 2048), 1);
  EXPECT_EQ(Sample(MSignalShape::Sine, 6144), -1);
  EXPECT_EQ(Sample(MSignalShape::Triangle, 1024), 0.5f);
  // A quarter into the second half, and 0.25 squared is 0.0625.
  EXPECT_EQ(Sample(MSignalShape::Exponential, 5120), -0.0625f);
  EXPECT_EQ(Sample(MSignalShape::Rectangle, 4096), 1);
  EXPECT_EQ(Sample(MSignalShape::Rectangle, 4097), -1);
  EXPECT_EQ(Sample(MSignalShape::FullSaw, 4096), 0);
  EXPECT_EQ(Sample(MSignalShape::Disharmonics, 8191), 0);
  EXPECT_FLOAT_EQ(Sample(MSignalShape::Noise, 0), 38 * 2 / 32767.0f - 1);
  // The remainder is taken first: 39906 * 0.000002 - 1 is about -0.92.
  EXPECT_FLOAT_EQ(Sample(MSignalShape::Mess, 0), 0xccdd1122u % 1000000 * 0.000002f - 1);
}

TEST(StepShapes, RunFromOneEndOfTheStepToTheOther) {
  InitBuiltInShapes();
  // 1024 entries span 1023 intervals, so both ends are reached exactly. No entry lies in the very
  // middle, hence 512 / 1023 for the rising line and 511 / 1023 for its mirror.
  const struct {
    int32_t type;
    float first, middle, last;
  } cases[] = {{0, 1, 1, 1},
               {1, 0, 512 / 1023.0f, 1},
               {2, 1, 511 / 1023.0f, 0},
               {13, 1 / 256.0f, 1, 1 / 256.0f},
               {15, 0, 1, 1},
               {16, 1, 0, 0},
               {17, 0, 0.99902f, 0},
               {22, 0, 0.0000412f, 0},
               {30, 0, 0.8985f, 0}};
  for (const auto& [type, first, middle, last] : cases) {
    SCOPED_TRACE(type);
    EXPECT_NEAR(StepShapes[type][0], first, 1e-5);
    EXPECT_NEAR(StepShapes[type][512], middle, 1e-4);
    EXPECT_NEAR(StepShapes[type][1023], last, 1e-5);
  }
  EXPECT_EQ(GetStepShapeName(36), "Wobble 4 mirror");
}

}  // namespace
