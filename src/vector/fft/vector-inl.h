// The engine of the vector FFT, for any register width (lanes.h).
//
// A complex transform of n values starts from bit-reversed order, so that every stage combines neighbours: the first
// pass makes transforms of 16 (or of 8, when log2 n is odd), each further stage those of four times the length. The
// twiddles of the stages follow one another in one table.
//
// Widths and data layouts change where a value stands, never how it is computed: results are the same to the bit.
//
// The short loops are unrolled because only then do the arrays that they fill become registers.
#pragma once

#include <algorithm>
#include <cstdint>
#include <type_traits>

#include "vector/fft/bitreverse.h"
#include "vector/fft/complex.h"
#include "vector/fft/lanes.h"
#include "vector/fft/level.h"

constexpr ptrdiff_t kSimdFftBlock = 2048;  // values worked on at a time while the transforms are shorter

template <bool Inverse, class Lanes>
SIMD_INLINE SimdNumbers<Lanes> SimdRotate(SimdNumbers<Lanes> a, typename Lanes::Vector re, typename Lanes::Vector im) {
  if (Inverse) return {a.re * re + a.im * im, a.im * re - a.re * im};
  return {a.re * re - a.im * im, a.im * re + a.re * im};
}

// a - i*b, for the inverse a + i*b.
template <bool Inverse, class Lanes>
SIMD_INLINE SimdNumbers<Lanes> SimdAddTurned(SimdNumbers<Lanes> a, SimdNumbers<Lanes> b) {
  if (Inverse) return {a.re - b.im, a.im + b.re};
  return {a.re + b.im, a.im - b.re};
}

// Combines four transforms, of which the second and third have changed places by the bit reversal.
template <bool Inverse, class Lanes>
SIMD_INLINE void SimdFftButterfly(SimdNumbers<Lanes>* a) {
  const SimdNumbers<Lanes> sum = a[0] + a[1], difference = a[0] - a[1];
  const SimdNumbers<Lanes> sum2 = a[2] + a[3], difference2 = a[2] - a[3];
  a[0] = sum + sum2;
  a[1] = SimdAddTurned<Inverse>(difference, difference2);
  a[2] = sum - sum2;
  a[3] = SimdAddTurned<!Inverse>(difference, difference2);
}

// The same with the twiddles in between: three vectors of w, w^2 and w^3 each, real parts first.
template <bool Inverse, class Lanes, class LoadTwiddle>
SIMD_INLINE void SimdFftTurnedButterfly(SimdNumbers<Lanes>* a, LoadTwiddle w) {
  a[1] = SimdRotate<Inverse>(a[1], w(2), w(3));
  a[2] = SimdRotate<Inverse>(a[2], w(0), w(1));
  a[3] = SimdRotate<Inverse>(a[3], w(4), w(5));
  SimdFftButterfly<Inverse>(a);
}

// Combines the transforms of `length` values at `p`, from place k on, for as many places as a register holds.
template <bool Inverse, bool Aligned, class Lanes>
SIMD_INLINE void SimdFftCombineBlocks(SimdNumbers<Lanes>* a, const float* p, ptrdiff_t length, const float* twiddles) {
#pragma GCC unroll 4
  for (int q = 0; q < 4; q++) a[q] = SimdLoadBlock<Lanes, Aligned>(p + 2 * q * length);
  SimdFftTurnedButterfly<Inverse>(a, [twiddles](int i) { return SimdLoad<Lanes, true>(twiddles + i * Lanes::size); });
}

// One stage over all of the data.
template <class Lanes, bool Inverse, bool Aligned>
void SimdFftRadix4Stage(float* data, ptrdiff_t n, ptrdiff_t length, const float* twiddles) {
  const auto combine = [length](float* p, const float* w) {
    SimdNumbers<Lanes> a[4];
    SimdFftCombineBlocks<Inverse, Aligned>(a, p, length, w);
#pragma GCC unroll 4
    for (int q = 0; q < 4; q++) SimdStoreBlock<Lanes, Aligned>(p + 2 * q * length, a[q]);
  };
  float* const end = data + 2 * n;
  // The few twiddles of a short length serve all of the data before the next are loaded.
  if (length <= 16) {
    for (float* first = data; first < data + 2 * length; first += 2 * Lanes::size, twiddles += 6 * Lanes::size) {
      for (float* p = first; p < end; p += 8 * length) combine(p, twiddles);
    }
  } else {
    for (; data < end; data += 8 * length) {
      const float* w = twiddles;
      for (float* p = data; p < data + 2 * length; p += 2 * Lanes::size, w += 6 * Lanes::size) combine(p, w);
    }
  }
}

// What is left to do when all but the last stage are done: the length of the transforms that it combines, its twiddles.
struct SimdFftLastStage {
  ptrdiff_t length;
  const float* twiddles;
};

// The stages between the first pass, which makes transforms of `points` values, and the last. `firstPass(i, count)` is
// called for each part of the data before its stages.
template <class Lanes, bool Inverse, bool Aligned, class FirstPass>
SIMD_INLINE SimdFftLastStage SimdFftMiddleStages(float* data, ptrdiff_t n, int points, const float* twiddles,
                                                 FirstPass firstPass) {
  const auto stages = [n](float* block, ptrdiff_t size, SimdFftLastStage next) {
    for (; 4 * next.length <= size && 4 * next.length < n; next.length *= 4) {
      SimdFftRadix4Stage<Lanes, Inverse, Aligned>(block, size, next.length, next.twiddles);
      next.twiddles += 6 * next.length;
    }
    return next;
  };
  const SimdFftLastStage start = {points, twiddles + (points == 16 ? 24 : 8)};
  SimdFftLastStage next = start;
  const ptrdiff_t size = std::min(n, kSimdFftBlock);
  for (ptrdiff_t i = 0; i < n; i += size) {
    firstPass(i, size);
    next = stages(data + 2 * i, size, start);
  }
  return stages(data, n, next);
}

// The last stage, from blocks at `data` to what `store` makes of the numbers from each place on.
template <class Lanes, bool Inverse, bool Aligned, class Store>
SIMD_INLINE void SimdFftFinish(const float* data, SimdFftLastStage stage, float factor, Store store) {
  const typename Lanes::Vector factors = typename Lanes::Vector{} + factor;
  const float* twiddles = stage.twiddles;
  for (ptrdiff_t k = 0; k < stage.length; k += Lanes::size, twiddles += 6 * Lanes::size) {
    SimdNumbers<Lanes> a[4];
    SimdFftCombineBlocks<Inverse, Aligned>(a, data + 2 * k, stage.length, twiddles);
#pragma GCC unroll 4
    for (int q = 0; q < 4; q++) store(k + q * stage.length, SimdNumbers<Lanes>{a[q].re * factors, a[q].im * factors});
  }
}

// Transforms of four values each, for as many sequences as a register holds: `load(i)` gives the values that stand at
// place i of the bit-reversed order. The sequences end up alternating between the two results.
template <class Lanes, bool Inverse, class Load>
SIMD_INLINE void SimdFftFirstFour(Load load, SimdNumbers<Lanes>& even, SimdNumbers<Lanes>& odd) {
  using Vector = typename Lanes::Vector;
  const Vector x0 = load(0), x1 = load(1), x2 = load(2), x3 = load(3);
  const Vector sum = x0 + x1, difference = x0 - x1, sum2 = x2 + x3, turned = Lanes::TurnPairs(x2 - x3);
  const Vector y0 = sum + sum2, y2 = sum - sum2;
  const Vector y1 = Inverse ? difference - turned : difference + turned;
  const Vector y3 = Inverse ? difference + turned : difference - turned;
  const Vector even02 = Lanes::UnpackLow(y0, y2), even13 = Lanes::UnpackLow(y1, y3);
  const Vector odd02 = Lanes::UnpackHigh(y0, y2), odd13 = Lanes::UnpackHigh(y1, y3);
  even = {Lanes::UnpackLow(even02, even13), Lanes::UnpackHigh(even02, even13)};
  odd = {Lanes::UnpackLow(odd02, odd13), Lanes::UnpackHigh(odd02, odd13)};
}

// Transforms of `points` (8 or 16) values each, for as many sequences as a register holds. The results go to `out` as
// blocks, those of the second sequence `step1` floats further, of the third `step2`, of the fourth both.
template <class Lanes, bool Inverse, int points, class Load>
SIMD_INLINE void SimdFftFirstStages(Load load, const float* twiddles, float* out, ptrdiff_t step1, ptrdiff_t step2) {
  constexpr int runs = points / 4;
  SimdNumbers<Lanes> a[2][runs];
#pragma GCC unroll 4
  for (int i = 0; i < runs; i++) {
    SimdFftFirstFour<Lanes, Inverse>([&](int j) { return load(4 * i + j); }, a[0][i], a[1][i]);
  }
  const auto w = [twiddles](int i) { return Lanes::LoadFour(twiddles + 4 * i); };
#pragma GCC unroll 4
  for (int i = 0; i < 2; i++, out += step1) {
    if (runs == 4) {
      SimdFftTurnedButterfly<Inverse>(a[i], w);
    } else {
      const SimdNumbers<Lanes> first = a[i][0], second = SimdRotate<Inverse>(a[i][1], w(0), w(1));
      a[i][0] = first + second;
      a[i][1] = first - second;
    }
    Lanes::template StoreRuns<runs>(out, step2, a[i]);
  }
}

// Calls `run` with the number of points that the first pass takes for n values.
template <class Run>
SIMD_INLINE auto SimdFftWithPoints(ptrdiff_t n, Run run) {
  return __builtin_ctzll(n) % 2 != 0 ? run(std::integral_constant<int, 8>()) : run(std::integral_constant<int, 16>());
}

// The order of four bits reversed.
constexpr int kSimdFftReversed16[] = {0, 8, 4, 12, 2, 10, 6, 14, 1, 9, 5, 13, 3, 11, 7, 15};

// The complex transform of n = 64 values or more in natural order. `load(i)` gives those from i on, `store(i, numbers)`
// takes the results from i on; all loading comes before all storing. `work` holds 2 * n floats from a multiple of 32
// bytes. `reversed` is the index table for n.
template <class Lanes, bool Inverse, class Load, class Store>
SIMD_INLINE void SimdFftGatherPasses(Load load, Store store, ptrdiff_t n, const float* twiddles,
                                     const int32_t* reversed, float* work, float factor) {
  const SimdFftLastStage last = SimdFftWithPoints(n, [&]<int points>(std::integral_constant<int, points>) {
    // What belongs together lies n / points apart.
    const ptrdiff_t row = n / points;
    for (ptrdiff_t i = 0; i < row; i += Lanes::size / 2) {
      SimdFftFirstStages<Lanes, Inverse, points>(
          [&](int place) { return load(i + kSimdFftReversed16[place] * points / 16 * row); }, twiddles,
          work + 4 * reversed[i], n, n / 2);
    }
    return SimdFftMiddleStages<Lanes, Inverse, true>(work, n, points, twiddles, [](ptrdiff_t, ptrdiff_t) {});
  });
  SimdFftFinish<Lanes, Inverse, true>(work, last, factor, store);
}

// The same for values in bit-reversed order. `load(i, step)` gives the values at i, i + step and so on. `work` may be
// where they come from, and may lie anywhere.
template <class Lanes, bool Inverse, class Load, class Store>
SIMD_INLINE void SimdFftPasses(Load load, Store store, ptrdiff_t n, const float* twiddles, float* work, float factor) {
  const SimdFftLastStage last = SimdFftWithPoints(n, [&]<int points>(std::integral_constant<int, points>) {
    const auto firstPass = [&](ptrdiff_t i, ptrdiff_t count) {
      for (const ptrdiff_t end = i + count; i < end; i += points * Lanes::size / 2) {
        SimdFftFirstStages<Lanes, Inverse, points>([&](int place) { return load(i + place, points); }, twiddles,
                                                   work + 2 * i, 2 * points, 4 * points);
      }
    };
    return SimdFftMiddleStages<Lanes, Inverse, false>(work, n, points, twiddles, firstPass);
  });
  SimdFftFinish<Lanes, Inverse, false>(work, last, factor, store);
}

// Transforms too long for that are done in rows and columns.

// Copies `width` numbers of each row, `stride` numbers apart, to `dst`, one row after the other.
SIMD_INLINE void SimdFftGatherRows(const float* src, float* dst, ptrdiff_t stride, int rows, ptrdiff_t width) {
  for (int row = 0; row < rows; row++) std::memcpy(dst + 2 * row * width, src + 2 * row * stride, 8 * width);
}
// The way back.
SIMD_INLINE void SimdFftScatterRows(float* dst, const float* src, ptrdiff_t stride, int rows, ptrdiff_t width) {
  for (int row = 0; row < rows; row++) std::memcpy(dst + 2 * row * stride, src + 2 * row * width, 8 * width);
}
// The way back from blocks to pairs.
template <class Lanes>
void SimdFftScatterRowsAsPairs(float* dst, const float* src, ptrdiff_t stride, int rows, ptrdiff_t width) {
  for (int row = 0; row < rows; row++, dst += 2 * stride) {
    for (ptrdiff_t i = 0; i < width; i += Lanes::size, src += 2 * Lanes::size) {
      Lanes::StorePairs(dst + 2 * i, SimdLoadBlock<Lanes, true>(src));
    }
  }
}

template <class Lanes, bool Inverse>
void SimdFftColumnRadix2(float* data, ptrdiff_t length, const float* twiddles) {
  for (float* p = data; p < data + 2 * length; p += 2 * Lanes::size, twiddles += 2 * Lanes::size) {
    const SimdNumbers<Lanes> a = SimdLoadBlock<Lanes, true>(p);
    const SimdNumbers<Lanes> b =
        SimdRotate<Inverse>(SimdLoadBlock<Lanes, true>(p + 2 * length), SimdLoad<Lanes, true>(twiddles),
                            SimdLoad<Lanes, true>(twiddles + Lanes::size));
    SimdStoreBlock<Lanes, true>(p, a + b);
    SimdStoreBlock<Lanes, true>(p + 2 * length, a - b);
  }
}

// The complex transform of 2^x values in bit-reversed order, in place. The bit reversal has gathered every
// 2^columnOrder-th value in one row; when the rows are transformed, the stages that are left run down the columns, of
// which as many as the caches like are worked on at a time. The result of a row that is split itself stays in blocks.
template <class Lanes, bool Inverse, int Depth = 0>
void SimdFftLarge(const SimdFftRealSpec& spec, const SimdFftLevel& level, float* data, int x, float factor,
                  float* work) {
  const int columnOrder = level.columnOrder[x], rows = 1 << columnOrder;
  const ptrdiff_t columns = ptrdiff_t{1} << (x - columnOrder);
  for (int row = 0; row < rows; row++) {
    float* const values = data + 2 * row * columns;
    if (x - columnOrder > level.directLimit) {
      // Rows of rows are short enough.
      if constexpr (Depth == 0) SimdFftLarge<Lanes, Inverse, 1>(spec, level, values, x - columnOrder, factor, work);
    } else {
      SimdFftPasses<Lanes, Inverse>(
          [values](ptrdiff_t i, int step) { return Lanes::LoadPairs(values + 2 * i, 2 * step); },
          [values](ptrdiff_t i, SimdNumbers<Lanes> a) { SimdStoreBlock<Lanes>(values + 2 * i, a); }, columns,
          spec.passTwiddles, values, factor);
    }
  }
  const ptrdiff_t width = ptrdiff_t{1} << (level.blockOrder[x] - columnOrder), n = rows * width;
  const float* twiddles = spec.columnTwiddles[Depth];
  for (ptrdiff_t first = 0; first < columns; first += width) {
    SimdFftGatherRows(data + 2 * first, work, columns, rows, width);
    ptrdiff_t length = width;
    for (; 4 * length <= n; length *= 4) {
      SimdFftRadix4Stage<Lanes, Inverse, true>(work, n, length, twiddles);
      twiddles += 6 * length;
    }
    if (length < n) {
      SimdFftColumnRadix2<Lanes, Inverse>(work, length, twiddles);
      twiddles += 2 * length;
    }
    if (Depth == 0) {
      SimdFftScatterRowsAsPairs<Lanes>(data + 2 * first, work, columns, rows, width);
    } else {
      SimdFftScatterRows(data + 2 * first, work, columns, rows, width);
    }
  }
}

// Calls join(a, b, cosine, sine) for the numbers from 1 on and those from the far end of the data on, as many at a time
// as a register holds, until they meet in the middle, which is its own partner.
template <class Lanes, class Join>
SIMD_INLINE void SimdFftJoinEnds(float* data, ptrdiff_t half, const float* table, Join join) {
  float *front = data + 2, *back = data + 2 * half;
  for (; front < data + half; front += 2 * Lanes::size, back -= 2 * Lanes::size, table += 2 * Lanes::size) {
    SimdNumbers<Lanes> a = Lanes::LoadFront(front), b = Lanes::LoadBack(back);
    join(a, b, SimdLoad<Lanes, true>(table), SimdLoad<Lanes, true>(table + Lanes::size));
    Lanes::StoreFront(front, a);
    Lanes::StoreBack(back, b);
  }
}

template <class Lanes>
void SimdFftRealPostProcess(float* data, ptrdiff_t half, const float* table) {
  using Numbers = SimdNumbers<Lanes>;
  using Vector = typename Lanes::Vector;
  SimdComplex& middle = reinterpret_cast<SimdComplex*>(data)[half / 2];
  const SimdComplex old = middle;
  SimdFftJoinEnds<Lanes>(data, half, table, [](Numbers& a, Numbers& b, Vector cosine, Vector sine) {
    const Vector re = a.re - b.re, im = a.im + b.im;
    const Vector p = cosine * im + sine * re, q = sine * im - cosine * re;
    const Numbers front = {b.re + p, q - b.im};
    b = {a.re - p, q - a.im};
    a = front;
  });
  middle = Conjugate(old);
}

template <class Lanes>
void SimdFftRealPreProcess(float* data, ptrdiff_t half, const float* table) {
  using Numbers = SimdNumbers<Lanes>;
  using Vector = typename Lanes::Vector;
  SimdComplex& middle = reinterpret_cast<SimdComplex*>(data)[half / 2];
  const SimdComplex old = middle;
  SimdFftJoinEnds<Lanes>(data, half, table, [](Numbers& a, Numbers& b, Vector cosine, Vector sine) {
    const Vector re = a.re - b.re, im = a.im + b.im, sum = a.re + b.re, difference = a.im - b.im;
    const Vector p = sine * re - cosine * im, q = sine * im + cosine * re;
    a = {sum + p, difference + q};
    b = {sum - p, q - difference};
  });
  middle = Conjugate(old) * 2;
}

template <class Lanes, bool Inverse>
void SimdFftTransform(const SimdFftRealSpec& spec, const SimdFftLevel& level, float* data, float* work, float factor) {
  const int x = spec.order - 1;
  if (x <= level.directLimit) {
    SimdFftGatherPasses<Lanes, Inverse>(
        [data](ptrdiff_t i) { return SimdLoad<Lanes>(data + 2 * i); },
        [data](ptrdiff_t i, SimdNumbers<Lanes> a) { Lanes::StorePairs(data + 2 * i, a); }, ptrdiff_t{1} << x,
        spec.passTwiddles, spec.bitReverseTable, work, factor);
  } else {
    SimdFftBitReverse(reinterpret_cast<SimdComplex*>(data), x, x > level.directLimit + 1, spec.bitReverseTable, work);
    SimdFftLarge<Lanes, Inverse>(spec, level, data, x, factor, work);
  }
}

template <class Lanes>
constexpr SimdFftEngine kSimdFftEngine = {Lanes::size, SimdFftTransform<Lanes, false>, SimdFftTransform<Lanes, true>,
                                          SimdFftRealPostProcess<Lanes>, SimdFftRealPreProcess<Lanes>};
