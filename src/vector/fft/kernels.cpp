/*
 * Binds the engine for registers of four floats to data whose real and imaginary parts may lie in
 * separate arrays. The exported templates wrap their pointers in small load and store functions,
 * and the shared code reaches the caller's data through those. A transform can run whole, or by
 * quarters: a pair call transforms two interleaved sequences of m numbers, and a combine call
 * joins four such results that lie one after another.
 */
#include "vector/fft/kernels.h"

#include "vector/fft/vector-inl.h"

namespace {

using Lanes = SimdLanes4;
using Numbers = Lanes::Numbers;

// Reads just eight bytes, so the last two floats of an array can be fetched without touching what
// follows.
__m128 LoadTwo(const float* p) { return _mm_castpd_ps(_mm_load_sd(reinterpret_cast<const double*>(p))); }

// Gives two numbers as pairs.
auto LoadSplit(const float* re, const float* im) {
  return [re, im](ptrdiff_t i) { return Lanes::UnpackLow(LoadTwo(re + i), LoadTwo(im + i)); };
}

// The pointers are captured by value, since the function returned outlives this call.
auto StoreSplit(float* re, float* im) {
  return [re, im](ptrdiff_t i, Numbers a) {
    SimdStore<Lanes>(re + i, a.re);
    SimdStore<Lanes>(im + i, a.im);
  };
}

// A transform that the first pass completes: of one sequence, where the pass could do two.
template <bool Inverse, int points, class Load, class Store>
void TransformFew(Load load, Store store, const float* twiddles) {
  // The pass fills both rows, but only the first is wanted. As it writes here and not to the
  // destination, `store` may overwrite the source.
  alignas(32) float result[2][2 * points];
  const auto place = [load](int j) {
    // Loads come in twos from an even place, which keeps the last one inside the source. With 8
    // points a table value of 2 gives i = 1: numbers 0 and 1 are loaded and number 1 is moved down
    // to where the first sequence is read.
    const int i = kSimdFftReversed16[j] * points / 16;
    const __m128 pair = load(i & ~1);
    return i % 2 != 0 ? _mm_movehl_ps(pair, pair) : pair;
  };
  SimdFftFirstStages<Lanes, Inverse, points>(place, twiddles, result[0], 2 * points, 0);
  for (int i = 0; i < points; i += 4) store(i, SimdLoadBlock<Lanes>(result[0] + 2 * i));
}

// The powers of e^(-2*pi*i/8). The root of a half is one unit above the nearest float here, as it has always been.
alignas(16) constexpr float kEighths[] = {1, 0.70710683f, 0, -0.70710683f, 0, -0.70710683f, -1, -0.70710683f};

// The two sequences that `load` gives side by side are done side by side in the first pass, which leaves them in
// `stages` one after the other.
template <bool Inverse, class Load>
void QuarterPair(Load load, float* stages, float* dst, ptrdiff_t m, const float* twiddles, const int32_t* table) {
  SimdFftWithPoints(m, [&]<int points>(std::integral_constant<int, points>) {
    const ptrdiff_t row = m / points;
    for (ptrdiff_t i = 0; i < row; i++) {
      // Column i takes every row-th number of both sequences. With m = 64, 16 points and i = 1, a
      // table value of 8 gives 4 * (1 + 32) = 132, so elements 132 and 133 are loaded, one for
      // each sequence. `table[i]` counts in units of 4 floats: an entry of 8 means 16 complex
      // numbers further on.
      SimdFftFirstStages<Lanes, Inverse, points>(
          [&](int place) { return load(4 * (i + kSimdFftReversed16[place] * points / 16 * row)); }, twiddles,
          stages + 4 * table[i], 2 * m, 0);
    }
    // Both sequences have had their first pass by now, so the source is no longer read and each
    // can be finished alone.
    for (int i = 0; i < 2; i++, stages += 2 * m, dst += 2 * m) {
      const SimdFftLastStage last =
          SimdFftMiddleStages<Lanes, Inverse, false>(stages, m, points, twiddles, [](ptrdiff_t, ptrdiff_t) {});
      SimdFftFinish<Lanes, Inverse, false>(stages, last, 1,
                                           [dst](ptrdiff_t k, Numbers a) { SimdStoreBlock<Lanes>(dst + 2 * k, a); });
    }
  });
}

// Number k of each of the four results gives numbers k, k + m, k + 2m and k + 3m of the whole.
// Four values of k are done at once with 24 floats of twiddles, so a `count` of 5 is worked, and
// stored, as 8.
template <bool Inverse, class Store>
void QuarterCombine(const float* src, ptrdiff_t m, int count, const float* twiddles, Store store) {
  for (ptrdiff_t k = 0; k < count; k += Lanes::size, twiddles += 6 * Lanes::size) {
    // The butterfly wants the second and third exchanged.
    Numbers a[] = {SimdLoadBlock<Lanes>(src + 2 * k), SimdLoadBlock<Lanes>(src + 2 * (k + 2 * m)),
                   SimdLoadBlock<Lanes>(src + 2 * (k + m)), SimdLoadBlock<Lanes>(src + 2 * (k + 3 * m))};
    SimdFftTurnedButterfly<Inverse>(a, [twiddles](int i) { return SimdLoad<Lanes>(twiddles + i * Lanes::size); });
    for (int q = 0; q < 4; q++) store(k + q * m, a[q]);
  }
}

}  // namespace

template <bool Inverse>
void SimdFftGatherPassesSplit(const float* srcRe, const float* srcIm, float* dstRe, float* dstIm, int n,
                              const float* stageTwiddles, const int32_t* indexTable, float* work) {
  const auto load = LoadSplit(srcRe, srcIm);
  const auto store = StoreSplit(dstRe, dstIm);
  // The first pass alone completes 8 or 16 points, so neither `indexTable` nor `work` is used for
  // them; 8 points do not read `stageTwiddles` either.
  if (n == 8) {
    TransformFew<Inverse, 8>(load, store, kEighths);
  } else if (n == 16) {
    TransformFew<Inverse, 16>(load, store, stageTwiddles);
  } else {
    SimdFftGatherPasses<Lanes, Inverse>(load, store, n, stageTwiddles, indexTable, work, 1);
  }
}

template <bool Inverse>
void SimdFftPassesSplit(float* re, float* im, int n, const float* stageTwiddles, float* work) {
  // Builds the same two pairs as LoadSplit, but from numbers `step` apart.
  const auto load = [re, im](ptrdiff_t i, int step) { return _mm_setr_ps(re[i], im[i], re[i + step], im[i + step]); };
  SimdFftPasses<Lanes, Inverse>(load, StoreSplit(re, im), n, stageTwiddles, work, 1);
}

template <bool Inverse>
void SimdFftQuarterPair(const float* src, float* dst, int m, const float* stageTwiddles, const int32_t* indexTable,
                        float* work) {
  const auto load = [src](ptrdiff_t i) { return SimdLoad<Lanes>(src + 2 * i); };
  // The first pass scatters its results while later columns are still unread, so in place it must
  // write to `work`, which then holds 4 * m floats. A `dst` that only partly overlaps `src` is not
  // caught by this test.
  QuarterPair<Inverse>(load, dst == src ? work : dst, dst, m, stageTwiddles, indexTable);
}

// The stages run directly in `dst`, which therefore must not overlap either source array.
template <bool Inverse>
void SimdFftQuarterPairSplit(const float* srcRe, const float* srcIm, float* dst, int m, const float* stageTwiddles,
                             const int32_t* indexTable) {
  QuarterPair<Inverse>(LoadSplit(srcRe, srcIm), dst, dst, m, stageTwiddles, indexTable);
}

// Each step stores to the very places it has just loaded, so `dst` may equal `src`.
template <bool Inverse>
void SimdFftQuarterCombine(const float* src, float* dst, int m, int count, const float* twiddles) {
  QuarterCombine<Inverse>(src, m, count, twiddles,
                          [dst](ptrdiff_t i, Numbers a) { Lanes::StorePairs(dst + 2 * i, a); });
}

template <bool Inverse>
void SimdFftQuarterCombineSplit(const float* src, float* dstRe, float* dstIm, int m, int count, const float* twiddles) {
  QuarterCombine<Inverse>(src, m, count, twiddles, StoreSplit(dstRe, dstIm));
}

// The template bodies are visible in this source alone, so callers elsewhere can link only to what
// is instantiated here. A new exported template needs its line in this list.
#define INSTANCES(inverse)                                                                                       \
  template void SimdFftGatherPassesSplit<inverse>(const float*, const float*, float*, float*, int, const float*, \
                                                  const int32_t*, float*);                                       \
  template void SimdFftPassesSplit<inverse>(float*, float*, int, const float*, float*);                          \
  template void SimdFftQuarterPair<inverse>(const float*, float*, int, const float*, const int32_t*, float*);    \
  template void SimdFftQuarterPairSplit<inverse>(const float*, const float*, float*, int, const float*,          \
                                                 const int32_t*);                                                \
  template void SimdFftQuarterCombine<inverse>(const float*, float*, int, int, const float*);                    \
  template void SimdFftQuarterCombineSplit<inverse>(const float*, float*, float*, int, int, const float*);
INSTANCES(false)
INSTANCES(true)
#undef INSTANCES
