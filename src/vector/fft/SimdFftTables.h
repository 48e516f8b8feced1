// Builds the tables behind a real-FFT spec. Every angle is taken from one table of sines, so that no table carries more
// rounding than that of a single sine.
//
// Each builder writes at `dst` and answers where the next table goes: the first multiple of 32 behind its own. Twiddles
// are those of the forward direction, (cos a, -sin a); the inverse turns the other way.
#pragma once

#include <cstddef>
#include <cstdint>

#include "vector/fft/SimdComplex.h"

// Sines of the first quarter of a circle cut into 2^order parts, both ends included.
struct SimdFftSines {
  const float* values;
  int order;

  // e^(-2*pi*i*n/2^x) for x up to `order`.
  SimdComplex Turn(int64_t n, int x) const;
};

constexpr int kSimdFftFixedSineOrder = 10;
// The sines for all orders up to kSimdFftFixedSineOrder.
SimdFftSines SimdFftFixedSines();

std::byte* SimdFftAlign(void* address);

std::byte* SimdFftBuildSineTable(int order, void* dst);

// The bit reversal of 2^m elements as pairs of elements to exchange.
std::byte* SimdFftBuildSwapPairs(int m, void* dst);

// Level 0. One record (w, w^2, w^3) for each w of the first quarter of 2^x, its end included.
std::byte* SimdFftBuildRadix4Twiddles(int x, const SimdFftSines& sines, void* dst);
// Every w of the first quarter of 2^x.
std::byte* SimdFftBuildQuarterTable(int x, const SimdFftSines& sines, void* dst);
std::byte* SimdFftBuildForwardSplitTable(int order, const SimdFftSines& sines, void* dst);
// For 2^x elements split into 2^columnOrder rows: one factor for each element, four columns at a time.
std::byte* SimdFftBuildColumnTwiddles(int x, int columnOrder, const SimdFftSines& sines, void* dst);
