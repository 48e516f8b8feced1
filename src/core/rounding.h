// The system's rule for rounding to an integer.
#pragma once

#include <cmath>
#include <cstdint>

// To the nearest integer, halves up: 2.5 gives 3 and -2.5 gives -2. What no 64-bit integer can hold gives the nearest
// one that can, and not-a-number the lowest.
inline int64_t RoundHalfUp(double x) {
  const double below = std::floor(x);
  const double rounded = x - below >= 0.5 ? below + 1 : below;
  constexpr double kLimit = 0x1p63;
  return rounded >= kLimit ? INT64_MAX : static_cast<int64_t>(std::fmax(rounded, -kLimit));
}
