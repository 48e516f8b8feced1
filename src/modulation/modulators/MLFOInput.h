// A part of a block, as a modulator hears it.
#pragma once

#include <algorithm>
#include <cstdint>

#include "dsp/simd/vectors.h"

struct MLFOInput {
  const float* const* channels;
  int32_t channelCount;  // 1 or more
  int32_t length;        // in samples

  // Not with samples that are no numbers or whose squares would be none: they would stay in a detector for good.
  bool IsSound() const {
    return std::all_of(channels, channels + channelCount,
                       [&](const float* samples) { return SumOfMagnitudes(samples, length) < 1e10f; });
  }
};
