// Builds the tables behind a real-FFT spec. Every angle is taken from one table of sines, so that no table carries more
// rounding than that of a single sine.
//
// Each builder writes at `dst` and answers where the next table goes: the first multiple of 32 behind its own. Twiddles
// are those of the forward direction, (cos a, -sin a); the inverse turns the other way.
#pragma once

#include <cstddef>
#include <cstdint>

#include "vector/fft/complex.h"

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

// For the split between the complex transform and the real spectrum of 2^order values, from place 1 to the middle. An
// entry stands for `lanes` places, as many as a register holds.
std::byte* SimdFftBuildForwardSplitTable(int order, int lanes, const SimdFftSines& sines, void* dst);
std::byte* SimdFftBuildInverseSplitTable(int order, int lanes, const SimdFftSines& sines, void* dst);

// The bit reversal of 2^m elements as pairs of elements to exchange.
std::byte* SimdFftBuildSwapPairs(int m, void* dst);

// Level 0. One record (w, w^2, w^3) for each w of the first quarter of 2^x, its end included.
std::byte* SimdFftBuildRadix4Twiddles(int x, const SimdFftSines& sines, void* dst);
// Every w of the first quarter of 2^x.
std::byte* SimdFftBuildQuarterTable(int x, const SimdFftSines& sines, void* dst);
// For 2^x elements split into 2^columnOrder rows: one factor for each element, four columns at a time.
std::byte* SimdFftBuildColumnTwiddles(int x, int columnOrder, const SimdFftSines& sines, void* dst);

// Levels 1 to 5. Twiddles stand in groups of `lanes`, as many as a register holds: the real parts, then the imaginary.

// Entry k, for every k of the first quarter of 2^m, is the place of k with its m - 2 bits reversed, counted in floats.
std::byte* SimdFftBuildIndexTable(int m, void* dst);
// The partner of each tile of 64 times 64, then the swap pairs for what is inside a tile.
std::byte* SimdFftBuildTileTable(int m, void* dst);
// For each stage of a transform of 2^x values in turn.
std::byte* SimdFftBuildStageTwiddles(int x, int lanes, const SimdFftSines& sines, void* dst);
// For the stages that join the rows of a split transform, block of columns by block of columns.
std::byte* SimdFftBuildBlockedColumns(int x, int columnOrder, int blockOrder, int lanes, const SimdFftSines& sines,
                                      void* dst);
