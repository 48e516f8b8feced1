/*
 * Checks that a size is fitted into a box with one scale for both sides, and that vectors are
 * brought to length one.
 */
#include <gtest/gtest.h>

#include "graphics/geometry.h"

namespace {

TEST(Geometry, SizesFitTheirBoxAndKeepTheirShape) {
  // A box or size with a zero side leaves the size as it is.
  const struct {
    MSize size;
    int32_t boxWidth, boxHeight;
    MSize fitted;
  } cases[] = {
      {{200, 100}, 100, 100, {100, 50}}, {{50, 25}, 100, 100, {100, 50}}, {{30, 90}, 100, 45, {15, 45}},
      {{200, 100}, 0, 100, {200, 100}},  {{0, 5}, 10, 10, {0, 5}},
  };
  for (const auto& c : cases) EXPECT_EQ(FitSizeIntoBox(c.size, c.boxWidth, c.boxHeight), c.fitted) << c.size.width;
}

TEST(Geometry, DirectionsGetLengthOne) {
  const MPointD direction = NormalizeComplex({3, 4});
  EXPECT_DOUBLE_EQ(direction.x, 0.6);
  EXPECT_DOUBLE_EQ(direction.y, 0.8);
  // A vector without length has no direction and stays zero.
  EXPECT_EQ(NormalizeComplex({0, 0}).x, 0);
}

}  // namespace
