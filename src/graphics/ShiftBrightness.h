#pragma once

#include <algorithm>

#include "graphics/MColor.h"

// The second colour of a gradient: the same hue and alpha, darker by the amount if the colour is bright, and brighter
// if it is dark.
inline MColor ShiftBrightness(MColor color, uint8_t amount) {
  const int32_t value = std::max({color.red, color.green, color.blue});
  const int32_t shifted = value >= 128 ? value - amount : value + amount;
  const auto shift = [&](uint8_t part) { return static_cast<uint8_t>(value > 0 ? part * shifted / value : shifted); };
  return {shift(color.red), shift(color.green), shift(color.blue), color.alpha};
}
