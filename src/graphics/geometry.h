// Sizes and directions, for those who lay out and drag.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "graphics/MRect.h"

struct MSize {
  int32_t width = 0;
  int32_t height = 0;

  bool operator==(const MSize&) const = default;
};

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
