// Puts 2^m elements into the order of their bit-reversed positions. Elements are moved, never computed on, and may lie
// at any address.
#pragma once

#include <cstddef>
#include <cstdint>

#include "vector/fft/SimdComplex.h"

// With the index table of SimdFftBuildIndexTable, for n = 8 or at least 16. An index is seen as its top two bits, its
// middle bits and its lowest two. So sixteen elements at a time change places with sixteen others, or among themselves.
template <class Element>
void SimdFftBitReverseInPlace(Element* data, int n, const int32_t* table) {
  constexpr int reversed[] = {0, 2, 1, 3};
  const auto swap = [data](int i, int j) {
    const Element old = data[i];
    data[i] = data[j];
    data[j] = old;
  };
  if (n == 8) {
    swap(1, 4);
    swap(3, 6);
    return;
  }
  const ptrdiff_t quarter = n / 4;
  const auto load = [=](Element(*tile)[4], const Element* from) {
    for (int i = 0; i < 4; i++) {
      for (int j = 0; j < 4; j++) tile[i][j] = from[i * quarter + j];
    }
  };
  const auto store = [=](const Element(*tile)[4], Element* to) {
    for (int i = 0; i < 4; i++) {
      for (int j = 0; j < 4; j++) to[i * quarter + j] = tile[reversed[j]][reversed[i]];
    }
  };
  for (int i = n / 16 - 1; i >= 0; i--) {
    const int partner = table[i] / 8;
    if (partner < i) continue;
    Element tile[4][4], other[4][4];
    load(tile, data + 4 * i);
    load(other, data + 4 * partner);
    store(tile, data + 4 * partner);
    if (partner > i) store(other, data + 4 * i);
  }
}

// With the table of SimdFftBuildSwapPairs. An index is seen as its top bit, its middle bits and its lowest bit; an
// entry 4k of the table stands for the middle bits k and so for the elements 2k and 2k + 1 of both halves.
template <class Element>
void SimdFftBitReverseSwapPairs(Element* data, int n, const int32_t* table) {
  if (n < 4) return;
  Element* const high = data + n / 2;
  const auto swap = [](Element& a, Element& b) {
    const Element old = a;
    a = b;
    b = old;
  };
  for (; *table != 0; table += 2) {
    const int k = table[0] / 2, j = table[1] / 2;
    swap(data[k], data[j]);
    swap(data[k + 1], high[j]);
    swap(high[k], data[j + 1]);
    swap(high[k + 1], high[j + 1]);
  }
  // The middle bits that are their own reversal, of which the 0 that ended the pairs is the first.
  do {
    const int k = *table++ / 2;
    swap(data[k + 1], high[k]);
  } while (*table != 0);
}

// Both for complex numbers. Tiled, which suits more of them than the caches hold, they are exchanged in squares of 64
// by 64 and put in order while a square is in `work`, which holds two. The tables are those of SimdFftBuildIndexTable
// and SimdFftBuildTileTable.
void SimdFftBitReverse(SimdComplex* data, int m, bool tiled, const int32_t* table, float* work);
