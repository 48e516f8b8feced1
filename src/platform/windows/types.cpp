/*
 * Rectangle arithmetic in which an empty rectangle adds nothing to a union.
 */
#include "platform/windows/types.h"

#include <algorithm>

RECT RECT::Intersect(const RECT& other) const {
  const RECT common = {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                       std::min(bottom, other.bottom)};
  // Rectangles apart give crossed edges, such as left 20 and right 10; they become the zero
  // rectangle.
  return common.IsEmpty() ? RECT() : common;
}

RECT RECT::Unite(const RECT& other) const {
  if (IsEmpty()) return other;
  if (other.IsEmpty()) return *this;
  return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
          std::max(bottom, other.bottom)};
}

size_t FindNearest(std::span<const RECT> rects, POINT point) {
  const auto distance = [&](const RECT& rect) {
    // The last column inside is right - 1: x = 12 is 3 away from a right of 10. 64 bits keep far
    // coordinates from overflowing.
    const int64_t x = std::max({int64_t{rect.left} - point.x, int64_t{point.x} - (rect.right - 1), int64_t{0}});
    const int64_t y = std::max({int64_t{rect.top} - point.y, int64_t{point.y} - (rect.bottom - 1), int64_t{0}});
    return x + y;
  };
  return std::ranges::min_element(rects, {}, distance) - rects.begin();
}
