// Places on a bitmap, in pixels from its top left corner.
#pragma once

#include <algorithm>
#include <cstdint>

struct MPoint {
  int32_t x = 0;
  int32_t y = 0;

  bool operator==(const MPoint&) const = default;
};

// Whole numbers are the centres of pixels.
struct MPointD {
  double x = 0;
  double y = 0;
};

// All four edges belong to the rectangle: one with right = left is one pixel wide.
struct MRect {
  int32_t left = 0;
  int32_t top = 0;
  int32_t right = -1;
  int32_t bottom = -1;

  int32_t Width() const { return right - left + 1; }
  int32_t Height() const { return bottom - top + 1; }
  bool IsEmpty() const { return right < left || bottom < top; }
  bool Contains(int64_t x, int64_t y) const { return left <= x && x <= right && top <= y && y <= bottom; }
  // What both have in common, which may be empty.
  MRect Intersect(const MRect& other) const {
    return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
            std::min(bottom, other.bottom)};
  }

  // The smallest one that holds both; an empty one adds nothing.
  MRect Unite(const MRect& other) const {
    if (IsEmpty() || other.IsEmpty()) return IsEmpty() ? other : *this;
    return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
            std::max(bottom, other.bottom)};
  }
  MRect MovedBy(MPoint offset) const { return {left + offset.x, top + offset.y, right + offset.x, bottom + offset.y}; }

  bool operator==(const MRect&) const = default;
};
