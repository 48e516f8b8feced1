// Puts 2^m elements where the reversed bits of their positions say. Elements are moved, never computed on; a packed
// type lets them lie at any address.
#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

#include "vector/fft/complex.h"

// With the index table of SimdFftBuildIndexTable, for n = 8 or at least 16.
//
// A position is seen as its top two bits, its middle bits and its lowest two. So the sixteen elements that share their
// middle bits, a tile of four rows, all go to one other tile, rows and columns exchanged.
template <class Element>
struct SimdFftTile {
  SimdFftTile(const Element* first, ptrdiff_t quarter) {
    for (int i = 0; i < 4; i++) {
      for (int j = 0; j < 4; j++) values[i][j] = first[i * quarter + j];
    }
  }
  void Store(Element* first, ptrdiff_t quarter) const {
    constexpr int reversed[] = {0, 2, 1, 3};
    for (int i = 0; i < 4; i++) {
      for (int j = 0; j < 4; j++) first[i * quarter + j] = values[reversed[j]][reversed[i]];
    }
  }
  Element values[4][4];
};

template <class Element>
void SimdFftBitReverseInPlace(Element* data, int n, const int32_t* table) {
  if (n == 8) {
    std::swap(data[1], data[4]);
    std::swap(data[3], data[6]);
    return;
  }
  for (int i = n / 16 - 1; i >= 0; i--) {
    const int partner = table[i] / 8;
    if (partner < i) continue;
    const SimdFftTile<Element> tile(data + 4 * i, n / 4), other(data + 4 * partner, n / 4);
    tile.Store(data + 4 * partner, n / 4);
    if (partner > i) other.Store(data + 4 * i, n / 4);
  }
}

template <class Element>
void SimdFftBitReverseCopy(const Element* src, Element* dst, int n, const int32_t* table) {
  if (n == 8) {
    const int order[] = {0, 4, 2, 6, 1, 5, 3, 7};
    for (int i = 0; i < 8; i++) dst[i] = src[order[i]];
    return;
  }
  // What no longer fits the caches is best written in order, the rest read in order.
  const bool inOrder = n * sizeof(Element) > 256 * 1024;
  for (int i = n / 16 - 1; i >= 0; i--) {
    const int tile = inOrder ? n / 16 - 1 - i : i, partner = table[tile] / 8;
    SimdFftTile<Element>(src + 4 * (inOrder ? partner : tile), n / 4)
        .Store(dst + 4 * (inOrder ? tile : partner), n / 4);
  }
}

// With the table of SimdFftBuildSwapPairs, for any n. Here a position is its top bit, its middle bits and its lowest
// bit; an entry 4k stands for the middle bits k, and so for the elements 2k and 2k + 1 of both halves.
template <class Element>
void SimdFftBitReverseSwapPairs(Element* data, int n, const int32_t* table) {
  if (n < 4) return;
  Element* const high = data + n / 2;
  for (; *table != 0; table += 2) {
    const int k = table[0] / 2, j = table[1] / 2;
    std::swap(data[k], data[j]);
    std::swap(data[k + 1], high[j]);
    std::swap(high[k], data[j + 1]);
    std::swap(high[k + 1], high[j + 1]);
  }
  // The middle bits that are their own reversal, of which the 0 that ended the pairs is the first.
  do {
    const int k = *table++ / 2;
    std::swap(data[k + 1], high[k]);
  } while (*table != 0);
}

template <class Element>
void SimdFftBitReverseSwapPairsCopy(const Element* src, Element* dst, int n, const int32_t* table) {
  if (n < 4) {
    for (int i = 0; i < n; i++) dst[i] = src[i];
    return;
  }
  const ptrdiff_t half = n / 2;
  const auto move = [=](int from, int to) {
    dst[to] = src[from];
    dst[to + 1] = src[half + from];
    dst[half + to] = src[from + 1];
    dst[half + to + 1] = src[half + from + 1];
  };
  for (; *table != 0; table += 2) {
    move(table[0] / 2, table[1] / 2);
    move(table[1] / 2, table[0] / 2);
  }
  do {
    const int k = *table++ / 2;
    move(k, k);
  } while (*table != 0);
}

// Both ways for complex numbers. Tiled, which suits more of them than the caches hold, they are exchanged in squares of
// 64 by 64 and put in order while a square is in `work`, which holds two. The table is that of SimdFftBuildTileTable.
void SimdFftBitReverse(SimdComplex* data, int m, bool tiled, const int32_t* table, float* work);
