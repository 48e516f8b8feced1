// Whole transforms of a few points: straight-line code without tables or work memory.
#pragma once

// Multiplies every result by `factor`; 1 changes none. All of `src` is read before `dst` is written, so they may be the
// same.
using SimdFftDirectKernel = void(const float* src, float* dst, float factor);

struct SimdFftDirectKernels {
  SimdFftDirectKernel* real[6];     // 2^m real values, to or from the packed spectrum
  SimdFftDirectKernel* complex[6];  // 2^m complex values in natural order
};

// Forward and inverse.
extern const SimdFftDirectKernels SimdFftDirectTable[2];
