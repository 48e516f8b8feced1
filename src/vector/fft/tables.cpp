/*
 * Fills the tables that the FFT passes read: bit reversals, twiddle factors and split factors.
 * Every factor comes from SimdFftSines::Turn, which looks it up in a sine table of a quarter
 * circle, so that table has to exist first. The builders write from `dst` on and return the next
 * multiple of 32 behind their data, where the following table can begin.
 */
#include "vector/fft/tables.h"

#include <array>
#include <cmath>
#include <numbers>

namespace {

// Steps through 0, 1, 2 .. 2^bits - 1 with the bits of each reversed.
class ReversedCounter {
 public:
  // With 0 bits the top bit is 0 too, and the counter stays at 0.
  explicit ReversedCounter(int bits) : top_(int64_t{1} << bits >> 1) {}
  int64_t operator*() const { return value_; }
  void operator++() {
    // Adds one at the top bit and carries downwards. With 3 bits, 6 loses 4 and 2 and gains 1, so
    // the values run 0, 4, 2, 6, 1, 5, 3, 7 and then 0 again.
    int64_t bit = top_;
    for (; value_ & bit; bit >>= 1) value_ -= bit;
    value_ += bit;
  }

 private:
  int64_t top_, value_ = 0;
};

// Writes turn(0) .. turn(lanes - 1), real parts first, and moves on behind them.
template <class Turn>
void WriteGroup(float*& dst, int lanes, Turn turn) {
  for (int i = 0; i < lanes; i++) {
    const SimdComplex w = turn(i);
    dst[i] = w.re;
    dst[lanes + i] = w.im;
  }
  dst += 2 * lanes;
}

// The groups for the factors w^n, w^2n and w^3n at places n, n + 1 ... of a circle cut into 2^x parts.
void WriteRadix4Group(float*& dst, int lanes, int64_t n, int x, const SimdFftSines& sines) {
  for (int power = 1; power <= 3; power++) {
    WriteGroup(dst, lanes, [&](int i) { return sines.Turn(power * (n + i), x); });
  }
}

// Entries for k = 1 .. 2^order / 4. With 8 lanes the registers' halves are filled in turn, two numbers at a time.
template <class Entry>
std::byte* BuildSplitTable(int order, int lanes, void* dst, Entry entry) {
  float* next = static_cast<float*>(dst);
  // The number of entries has to be a multiple of `lanes`, or the last group would run past it.
  for (int k = 1; k <= 1 << order >> 2; k += lanes) {
    // With 8 lanes the offsets from k are 0, 1, 4, 5, 2, 3, 6, 7.
    WriteGroup(next, lanes, [&](int i) { return entry(k + (lanes == 8 ? (i & 1) | (i & 2) << 1 | (i & 4) >> 1 : i)); });
  }
  return SimdFftAlign(next);
}

}  // namespace

std::byte* SimdFftAlign(void* address) {
  return reinterpret_cast<std::byte*>((reinterpret_cast<uintptr_t>(address) + 31) & ~uintptr_t{31});
}

SimdComplex SimdFftSines::Turn(int64_t n, int x) const {
  // Gives cos - i sin of the angle n / 2^x of a circle, for n from 0 on and x up to the table's
  // order. Whole turns drop out. With order 5 a quarter is 8 steps: Turn(3, 3) is step 12, so
  // quarter 1 and remainder 4, which gives (-sin 45°, -cos 45°).
  const int64_t quarter = int64_t{1} << (order - 2);
  const int64_t angle = n << (order - x);
  const float sine = values[angle & (quarter - 1)], cosine = values[quarter - (angle & (quarter - 1))];
  switch (angle / quarter & 3) {
    case 0: return {cosine, -sine};
    case 1: return {-sine, -cosine};
    case 2: return {-cosine, sine};
    default: return {sine, cosine};
  }
}

std::byte* SimdFftBuildSineTable(int order, void* dst) {
  float* const sines = static_cast<float*>(dst);
  const int quarter = 1 << (order - 2);
  const double step = 2 * std::numbers::pi / (1 << order);
  for (int i = 0; i <= quarter; i++) {
    // Past the middle the cosine of the remaining angle is taken, so the last entry is exactly 1.
    // That entry is needed as the cosine of angle 0.
    sines[i] = static_cast<float>(i <= quarter / 2 ? std::sin(i * step) : std::cos((quarter - i) * step));
  }
  return SimdFftAlign(sines + quarter + 1);
}

SimdFftSines SimdFftFixedSines() {
  // Built at the first call; the language makes threads that arrive meanwhile wait for it.
  static const auto sines = [] {
    std::array<float, (1 << kSimdFftFixedSineOrder) / 4 + 1> table;
    SimdFftBuildSineTable(kSimdFftFixedSineOrder, table.data());
    return table;
  }();
  return {sines.data(), kSimdFftFixedSineOrder};
}

std::byte* SimdFftBuildForwardSplitTable(int order, int lanes, const SimdFftSines& sines, void* dst) {
  return BuildSplitTable(order, lanes, dst, [&](int k) {
    const SimdComplex w = sines.Turn(k, order);
    // The sum is formed in double and rounded once. At an eighth of the circle the entry is about
    // (0.354, 0.146).
    return SimdComplex{0.5f * w.re, static_cast<float>(0.5 + 0.5 * w.im)};
  });
}

std::byte* SimdFftBuildInverseSplitTable(int order, int lanes, const SimdFftSines& sines, void* dst) {
  return BuildSplitTable(order, lanes, dst, [&](int k) { return sines.Turn(k, order); });
}

std::byte* SimdFftBuildSwapPairs(int m, void* dst) {
  if (m < 2) return static_cast<std::byte*>(dst);
  // Pairs to swap grow from the front and places that map to themselves from the back, each list
  // ended by a 0; place 0 is left out, so the 0 is unambiguous. For m = 5 the words are 4, 16, 12,
  // 24, 0, 28, 20, 8, 0, which fill quarter + 1 exactly.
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
  // The end is included, so there are 2^x / 4 + 1 triples.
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

std::byte* SimdFftBuildColumnTwiddles(int x, int columnOrder, const SimdFftSines& sines, void* dst) {
  SimdComplex* w = static_cast<SimdComplex*>(dst);
  for (int column = 0; column < 1 << (x - columnOrder); column += 4) {
    // Rows are taken in bit-reversed order for each four columns. With 64 rows the second one
    // written is row 32, where column 3 gets the factor 96.
    ReversedCounter row(columnOrder);
    for (int j = 0; j < 1 << columnOrder; j++, ++row) {
      for (int i = 0; i < 4; i++) *w++ = sines.Turn((column + i) * *row, x);
    }
  }
  return SimdFftAlign(w);
}

std::byte* SimdFftBuildIndexTable(int m, void* dst) {
  int32_t* table = static_cast<int32_t*>(dst);
  ReversedCounter reversed(m - 2);
  // For m = 5 this gives 0, 8, 4, 12, 2, 10, 6, 14.
  for (int k = 0; k < 1 << (m - 2); k++, ++reversed) *table++ = static_cast<int32_t>(2 * *reversed);
  *table++ = 0;
  return SimdFftAlign(table);
}

std::byte* SimdFftBuildTileTable(int m, void* dst) {
  int32_t* table = static_cast<int32_t*>(dst);
  ReversedCounter reversed(m - 12);
  for (int tile = 0; tile < 1 << (m - 12); tile++, ++reversed) *table++ = static_cast<int32_t>(64 * *reversed);
  // The pairs within a tile follow at once, unaligned, 2^(m - 12) words from the start of the
  // table.
  return SimdFftBuildSwapPairs(12, table);
}

std::byte* SimdFftBuildStageTwiddles(int x, int lanes, const SimdFftSines& sines, void* dst) {
  float* next = static_cast<float*>(dst);
  // The first pass works on four numbers of a sequence at a time, whatever the register holds.
  int length = x % 2 != 0 ? 3 : 4;
  if (length == 3) {
    WriteGroup(next, 4, [&](int i) { return sines.Turn(i, 3); });
  } else {
    WriteRadix4Group(next, 4, 0, 4, sines);
  }
  // Each pass joins four sequences, adding 2 to the length, so a start at 3 or 4 by parity ends
  // exactly at x. For x = 6 the table has 96 + 384 = 480 bytes.
  for (length += 2; length <= x; length += 2) {
    for (int k = 0; k < 1 << length >> 2; k += lanes) WriteRadix4Group(next, lanes, k, length, sines);
  }
  return SimdFftAlign(next);
}

std::byte* SimdFftBuildBlockedColumns(int x, int columnOrder, int blockOrder, int lanes, const SimdFftSines& sines,
                                      void* dst) {
  float* next = static_cast<float*>(dst);
  // Factors lie in the order of block, stage, row, column. For x = 16 with orders 4 and 9 there
  // are 4096 columns in 128 blocks of 32, and the two stages use circles of 2^14 and 2^16 parts.
  const int64_t columns = int64_t{1} << (x - columnOrder), width = int64_t{1} << (blockOrder - columnOrder);
  for (int64_t first = 0; first < columns; first += width) {
    int joined = 0;  // log2 of the rows that the stages so far have joined
    for (; joined + 2 <= columnOrder; joined += 2) {
      for (int64_t row = 0; row < 1 << joined; row++) {
        for (int64_t k = first; k < first + width; k += lanes) {
          WriteRadix4Group(next, lanes, row * columns + k, x - columnOrder + joined + 2, sines);
        }
      }
    }
    // An odd columnOrder leaves one stage that joins two halves and needs a single factor for each
    // number.
    if (joined == columnOrder) continue;
    for (int64_t row = 0; row < 1 << joined; row++) {
      for (int64_t k = first; k < first + width; k += lanes) {
        WriteGroup(next, lanes, [&](int i) { return sines.Turn(row * columns + k + i, x); });
      }
    }
  }
  return SimdFftAlign(next);
}
