#include "platform/windows/types.h"

#include <algorithm>

RECT RECT::Intersect(const RECT& other) const {
  const RECT common = {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                       std::min(bottom, other.bottom)};
  return common.IsEmpty() ? RECT() : common;
}

RECT RECT::Unite(const RECT& other) const {
  if (IsEmpty()) return other;
  if (other.IsEmpty()) return *this;
  return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
          std::max(bottom, other.bottom)};
}
