#pragma once

#include <algorithm>

#include "graphics/MColor.h"

// The second colour of a gradient: the same hue and alpha, darker by the amount if the colour is bright, and brighter
// if it is dark.
inline MColor ShiftBrightness(MColor colour, uint8_t amount) {
  const int32_t value = std::max({colour.red, colour.green, colour.blue});
  const int32_t shifted = value >= 128 ? value - amount : value + amount;
  const auto shift = [&](uint8_t part) { return static_cast<uint8_t>(value > 0 ? part * shifted / value : shifted); };
  return {shift(colour.red), shift(colour.green), shift(colour.blue), colour.alpha};
}
