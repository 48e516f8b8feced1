// From a place in a plot to a whole pixel. A zoomed graph puts values billions of pixels away, and bad data nowhere at
// all: both are first brought to where an int holds them and lines can still be drawn.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

inline double LimitPixel(double pixel) { return std::isnan(pixel) ? 0 : std::clamp(pixel, -1e6, 1e6); }
inline int32_t TruncatePixel(double pixel) { return static_cast<int32_t>(LimitPixel(pixel)); }
// Halves go up.
inline int32_t RoundPixel(double pixel) { return static_cast<int32_t>(std::floor(LimitPixel(pixel) + 0.5)); }
