// How well things can be told apart and texts be read, as the guidelines for accessible content define it.
#pragma once

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

#include "graphics/MBitmap.h"

inline constexpr double kReadable = 4.5, kVisible = 3;

inline double Luminance(MColor colour) {
  const auto linear = [](double c) { return c <= 10 ? c / 3294 : std::pow((c / 255 + 0.055) / 1.055, 2.4); };
  return 0.2126 * linear(colour.red) + 0.7152 * linear(colour.green) + 0.0722 * linear(colour.blue);
}

inline double Contrast(MColor a, MColor b) {
  const double ratio = (Luminance(a) + 0.05) / (Luminance(b) + 0.05);
  return std::max(ratio, 1 / ratio);
}

// The least contrast that the ink in a part of a picture has with any colour that covers an eighth of it.
inline double InkContrast(const MBitmap& picture, const MRect& part) {
  std::map<std::tuple<uint8_t, uint8_t, uint8_t>, int> counts;
  int total = 0;
  for (int32_t y = part.top; y <= part.bottom; ++y) {
    for (int32_t x = part.left; x <= part.right; ++x, ++total) {
      const MColor pixel = picture.GetPixel(x, y);
      ++counts[{pixel.red, pixel.green, pixel.blue}];
    }
  }
  double least = 0;
  for (const auto& [ground, count] : counts) {
    if (count < total / 8) continue;
    double best = 1;
    for (const auto& [ink, ignored] : counts) {
      best = std::max(best, Contrast(std::make_from_tuple<MColor>(ground), std::make_from_tuple<MColor>(ink)));
    }
    least = least == 0 ? best : std::min(least, best);
  }
  return least;
}
