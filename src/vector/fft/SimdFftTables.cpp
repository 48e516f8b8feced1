/*
 * Fills the tables that the FFT reads: sines, twiddle factors and the index pairs of the bit
 * reversal. The sines come first, because the twiddle builders take their values from them through
 * SimdFftSines::Turn. Builders return the aligned address behind their data, so that tables can
 * follow each other in one block, which needs room for the padding.
 */
#include "vector/fft/SimdFftTables.h"

#include <array>
#include <cmath>
#include <numbers>

namespace {

// Steps through 0, 1, 2 .. 2^bits - 1 with the bits of each reversed.
class ReversedCounter {
 public:
  // With 0 bits top_ is 0 and the counter stays at 0.
  explicit ReversedCounter(int bits) : top_(int64_t{1} << bits >> 1) {}
  int64_t operator*() const { return value_; }
  // Adds one with the carry running from the top bit down: for 3 bits 0, 4, 2, 6, 1, 5, 3, 7, then
  // 0 again.
  void operator++() {
    int64_t bit = top_;
    for (; value_ & bit; bit >>= 1) value_ -= bit;
    value_ += bit;
  }

 private:
  int64_t top_, value_ = 0;
};

}  // namespace

std::byte* SimdFftAlign(void* address) {
  return reinterpret_cast<std::byte*>((reinterpret_cast<uintptr_t>(address) + 31) & ~uintptr_t{31});
}

// Gives cos - i sin of n / 2^x of a full turn; x must not exceed order. With order 4, x = 3 and n
// = 3, angle is 6: quadrant 1, remainder 2, hence (-0.707, -0.707).
SimdComplex SimdFftSines::Turn(int64_t n, int x) const {
  const int64_t quarter = int64_t{1} << (order - 2);
  const int64_t angle = n << (order - x);
  const float sine = values[angle & (quarter - 1)], cosine = values[quarter - (angle & (quarter - 1))];
  switch (angle / quarter & 3) {
    case 0:
      return {cosine, -sine};
    case 1:
      return {-sine, -cosine};
    case 2:
      return {-cosine, sine};
    default:
      return {sine, cosine};
  }
}

std::byte* SimdFftBuildSineTable(int order, void* dst) {
  float* const sines = static_cast<float*>(dst);
  const int quarter = 1 << (order - 2);
  const double step = 2 * std::numbers::pi / (1 << order);
  for (int i = 0; i <= quarter; i++) {
    // Above an eighth of a turn the cosine of the complement is used, so arguments stay small and
    // the last entry is exactly 1. Turn reads that entry as the cosine of 0.
    sines[i] = static_cast<float>(i <= quarter / 2 ? std::sin(i * step) : std::cos((quarter - i) * step));
  }
  return SimdFftAlign(sines + quarter + 1);
}

SimdFftSines SimdFftFixedSines() {
  static const auto sines = [] {
    std::array<float, (1 << kSimdFftFixedSineOrder) / 4 + 1> table;
    SimdFftBuildSineTable(kSimdFftFixedSineOrder, table.data());
    return table;
  }();
  return {sines.data(), kSimdFftFixedSineOrder};
}

// Pairs grow from the front and self-reversed entries from the back, meeting at a shared 0. For m
// = 5 the table is 4, 16, 12, 24, 0, 28, 20, 8, 0: always 2^(m-2) + 1 entries.
std::byte* SimdFftBuildSwapPairs(int m, void* dst) {
  if (m < 2) return static_cast<std::byte*>(dst);
  int32_t* const table = static_cast<int32_t*>(dst);
  const int quarter = 1 << (m - 2);
  int32_t* pair = table;
  int32_t* fixed = table + quarter;
  *fixed = 0;
  ReversedCounter reversed(m - 2);
  for (int k = 1; k < quarter; k++) {
    ++reversed;
    if (k < *reversed) {
      *pair++ = 4 * k;
      *pair++ = static_cast<int32_t>(4 * *reversed);
    } else if (k == *reversed) {
      *--fixed = 4 * k;
    }
  }
  *pair = 0;
  return SimdFftAlign(table + quarter + 1);
}

std::byte* SimdFftBuildRadix4Twiddles(int x, const SimdFftSines& sines, void* dst) {
  SimdComplex* w = static_cast<SimdComplex*>(dst);
  // The upper bound is included, giving 2^x / 4 + 1 groups of three powers.
  for (int i = 0; i <= 1 << x >> 2; i++) {
    for (int power = 1; power <= 3; power++) *w++ = sines.Turn(int64_t{i} * power, x);
  }
  return SimdFftAlign(w);
}

std::byte* SimdFftBuildQuarterTable(int x, const SimdFftSines& sines, void* dst) {
  SimdComplex* w = static_cast<SimdComplex*>(dst);
  for (int k = 0; k < 1 << x >> 2; k++) *w++ = sines.Turn(k, x);
  return SimdFftAlign(w);
}

std::byte* SimdFftBuildForwardSplitTable(int order, const SimdFftSines& sines, void* dst) {
  SimdComplex* entry = static_cast<SimdComplex*>(dst);
  for (int k = 0; k < 1 << order >> 2; k++) {
    const SimdComplex w = sines.Turn(k, order);
    *entry++ = {0.5f * w.re, static_cast<float>(0.5 + 0.5 * w.im)};
  }
  return SimdFftAlign(entry);
}

std::byte* SimdFftBuildColumnTwiddles(int x, int columnOrder, const SimdFftSines& sines, void* dst) {
  SimdComplex* w = static_cast<SimdComplex*>(dst);
  for (int column = 0; column < 1 << (x - columnOrder); column += 4) {
    ReversedCounter row(columnOrder);
    // Rows come in bit-reversed order, four columns side by side. For x = 5 and columnOrder = 2,
    // the second row holds turns 0, 2, 4 and 6 of 32.
    for (int j = 0; j < 1 << columnOrder; j++, ++row) {
      for (int i = 0; i < 4; i++) *w++ = sines.Turn((column + i) * *row, x);
    }
  }
  return SimdFftAlign(w);
}
