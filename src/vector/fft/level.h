// How a processor level goes about a real FFT: its engine, and where it changes its way.
#pragma once

#include <cstddef>
#include <cstdint>

#include "vector/fft/spec.h"

struct SimdFftLevel;

struct SimdFftEngine {
  // The complex transform of the 2^(order - 1) pairs at `data`, in place, for the orders above those of the direct
  // kernels. `work` holds spec.workSize bytes from a multiple of 32.
  using Transform = void(const SimdFftRealSpec& spec, const SimdFftLevel& level, float* data, float* work,
                         float factor);
  // Goes between that and the packed spectrum, but for elements 0 and 1, with a table of the spec. `half` counts pairs.
  using Split = void(float* data, ptrdiff_t half, const float* table);

  int lanes;  // floats that a register holds
  Transform *forward, *inverse;
  Split *postProcess, *preProcess;
};
extern const SimdFftEngine kSimdFftGeneric, kSimdFftSse2, kSimdFftAvx;

// A number for each complex order from 11 on.
struct SimdFftOrders {
  uint8_t values[16];
  constexpr int operator[](int x) const { return x < 11 ? 0 : values[x - 11]; }
};

struct SimdFftLevel {
  const SimdFftEngine& engine;
  int directReal;   // highest order done by one direct kernel
  int directLimit;  // highest complex order done without splitting it into rows and columns
  // For a complex transform of 2^x values that is split, log2 of its number of rows, and of the number of values in the
  // block of columns that is worked on at a time. Level 0 leaves some above the limit in one piece, with 0 here.
  SimdFftOrders columnOrder;
  SimdFftOrders blockOrder;
};

extern const SimdFftLevel kSimdFftLevels[SimdLevelCount];
