// A part of a block, as a modulator hears it.
#pragma once

#include <cstdint>

struct MLFOInput {
  const float* const* channels;
  int32_t channelCount;  // 1 or more
  int32_t length;        // in samples
};
