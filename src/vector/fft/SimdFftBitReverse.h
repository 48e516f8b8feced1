// Puts 2^m elements into the order of their bit-reversed positions. Elements are moved, never computed on, and may lie
// at any address.
#pragma once

#include <cstdint>
#include <utility>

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
