/*
 * Hands short data to the in-place template, and moves long data through `work` in squares
 * gathered from 64 runs of 64 neighbours each.
 */
#include "vector/fft/bitreverse.h"

#include <cstring>

void SimdFftBitReverse(SimdComplex* data, int m, bool tiled, const int32_t* table, float* work) {
  if (!tiled) return SimdFftBitReverseInPlace(data, 1 << m, table);

  constexpr int side = 64, size = side * side;
  SimdComplex* const first = reinterpret_cast<SimdComplex*>(work);
  SimdComplex* const second = first + size;
  const ptrdiff_t stride = ptrdiff_t{1} << (m - 6);
  const int tiles = 1 << (m - 12);
  const auto take = [&](ptrdiff_t column, SimdComplex* tile) {
    for (int row = 0; row < side; row++) {
      std::memcpy(tile + row * side, data + row * stride + column, side * sizeof *tile);
    }
    SimdFftBitReverseSwapPairs(tile, size, table + tiles);
  };
  const auto put = [&](const SimdComplex* tile, ptrdiff_t column) {
    for (int row = 0; row < side; row++) {
      std::memcpy(data + row * stride + column, tile + row * side, side * sizeof *tile);
    }
  };
  // With m = 14 there are 4 squares, their rows 256 apart. Square 1 exchanges with column 128;
  // square 2 then finds its partner before itself and is skipped.
  for (int i = 0; i < tiles; i++) {
    const ptrdiff_t column = ptrdiff_t{side} * i, partner = table[i];
    if (partner < column) continue;
    take(column, first);
    if (partner > column) {
      // The partner must be read before `first` overwrites it.
      take(partner, second);
      put(second, column);
    }
    put(first, partner);
  }
}
