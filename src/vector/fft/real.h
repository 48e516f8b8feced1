// The real FFT behind its entry points: of any level, and from one vector to another.
#pragma once

#include "vector/fft/spec.h"

// `dst` is `src` or apart from it. `spec` must be of this level. `buffer` may be null and lie at any address.
int SimdFftRealForwardTo32f(int level, const float* src, float* dst, const SimdFftRealSpec* spec, uint8_t* buffer);
int SimdFftRealInverseTo32f(int level, const float* src, float* dst, const SimdFftRealSpec* spec, uint8_t* buffer);
