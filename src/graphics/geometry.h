// Sizes and directions, for those who lay out and drag.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "graphics/MRect.h"
#include "values/Enumerations.h"

struct MSize {
  int32_t width = 0;
  int32_t height = 0;

  bool operator==(const MSize&) const = default;
};

// Where a content stands in its area. Bit 0 of a member means left, bit 1 right, bit 2 top, bit 3 bottom.
enum class MAlignment : int32_t {
  CenterCenter,
  LeftCenter,
  RightCenter,
  Unused3,
  CenterTop,
  LeftTop,
  RightTop,
  Unused7,
  CenterBottom,
  LeftBottom,
  RightBottom,
};
MEMBER_NAMES(MAlignment, "center,center", "left,center", "right,center", "yyy", "center,top", "left,top", "right,top",
             "xxx", "center,bottom", "left,bottom", "right,bottom");

// The largest size of the same shape that fits the box; it may also grow. Without a size or a box nothing changes.
inline MSize FitSizeIntoBox(MSize size, int32_t boxWidth, int32_t boxHeight) {
  if (boxWidth <= 0 || boxHeight <= 0 || size.width == 0 || size.height == 0) return size;
  const double scale =
      1 / std::max(static_cast<double>(size.width) / boxWidth, static_cast<double>(size.height) / boxHeight);
  return {static_cast<int32_t>(size.width * scale), static_cast<int32_t>(size.height * scale)};
}

// The same direction with length 1; no direction stays none.
inline MPointD NormalizeComplex(MPointD z) {
  const double length = std::sqrt(z.x * z.x + z.y * z.y);
  return length == 0 ? z : MPointD{z.x * (1 / length), z.y * (1 / length)};
}
