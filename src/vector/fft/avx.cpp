// The FFT on registers of 8 floats. From the pragma on everything is compiled for AVX, so whatever other sources use as
// well has to be included before it.
#include <immintrin.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <type_traits>

#include "vector/fft/bitreverse.h"
#include "vector/fft/complex.h"
#include "vector/fft/level.h"

#pragma GCC target("avx")
#include "vector/fft/vector-inl.h"

// Gives the engine registers of eight floats and the shuffles between its two layouts: pairs of
// real and imaginary part, and Numbers, which keep eight real and eight imaginary parts in
// separate registers. AVX unpacks and shuffles within each half, which leaves halves out of order.
// StorePairs mends that by exchanging halves; LoadFront and LoadBack let it stand, because their
// stores undo it.
struct SimdLanes8 {
  using Vector = __m256;
  using Numbers = SimdNumbers<SimdLanes8>;
  static constexpr int size = 8;

  static SIMD_INLINE Vector LoadFour(const float* p) { return _mm256_broadcast_ps(reinterpret_cast<const __m128*>(p)); }
  // Both work in each half of a register on its own.
  static SIMD_INLINE Vector UnpackLow(Vector a, Vector b) { return _mm256_unpacklo_ps(a, b); }
  static SIMD_INLINE Vector UnpackHigh(Vector a, Vector b) { return _mm256_unpackhi_ps(a, b); }
  static SIMD_INLINE Vector LowHalves(Vector a, Vector b) {
    return _mm256_insertf128_ps(a, _mm256_castps256_ps128(b), 1);
  }
  static SIMD_INLINE Vector HighHalves(Vector a, Vector b) { return _mm256_permute2f128_ps(a, b, 0x31); }
  static SIMD_INLINE Vector LoadHalves(const float* low, const float* high) {
    return _mm256_insertf128_ps(_mm256_castps128_ps256(_mm_loadu_ps(low)), _mm_loadu_ps(high), 1);
  }
  static SIMD_INLINE void StoreHalves(float* low, float* high, Vector a) {
    _mm_storeu_ps(low, _mm256_castps256_ps128(a));
    _mm_storeu_ps(high, _mm256_extractf128_ps(a, 1));
  }

  static SIMD_INLINE Vector LoadPairs(const float* p, ptrdiff_t step) {
    const __m128 low = SimdLanes4::LoadPairs(p, step), high = SimdLanes4::LoadPairs(p + 2 * step, step);
    return _mm256_insertf128_ps(_mm256_castps128_ps256(low), high, 1);
  }
  // Makes (im, -re) of each (re, im), a quarter turn forward: 0xB1 exchanges neighbours and the
  // xor flips the sign bit at odd places.
  static SIMD_INLINE Vector TurnPairs(Vector a) {
    return _mm256_xor_ps(_mm256_permute_ps(a, 0xB1), _mm256_set_ps(-0.0f, 0, -0.0f, 0, -0.0f, 0, -0.0f, 0));
  }

  // The halves of a register belong to different sequences, the low ones going to `p`, the high
  // ones to `p + next`. Two runs fill a block, so `count` must be even.
  template <int count>
  static SIMD_INLINE void StoreRuns(float* p, ptrdiff_t next, const Numbers* runs) {
#pragma GCC unroll 4
    for (int i = 0; i < count; i += 2, p += 16) {
      const Numbers a = runs[i], b = runs[i + 1];
      SimdStoreBlock<SimdLanes8>(p, {LowHalves(a.re, b.re), LowHalves(a.im, b.im)});
      SimdStoreBlock<SimdLanes8>(p + next, {HighHalves(a.re, b.re), HighHalves(a.im, b.im)});
    }
  }
  static SIMD_INLINE void StorePairs(float* p, Numbers a) {
    const Vector low = UnpackLow(a.re, a.im), high = UnpackHigh(a.re, a.im);
    SimdStore<SimdLanes8>(p, LowHalves(low, high));
    SimdStore<SimdLanes8>(p + 8, HighHalves(low, high));
  }

  // The lanes hold numbers 0 1 4 5 2 3 6 7, an order that StoreFront turns back but StorePairs
  // would not.
  static SIMD_INLINE Numbers LoadFront(const float* p) {
    const Vector a = SimdLoad<SimdLanes8>(p), b = SimdLoad<SimdLanes8>(p + 8);
    return {_mm256_shuffle_ps(a, b, 0x88), _mm256_shuffle_ps(a, b, 0xDD)};
  }
  static SIMD_INLINE void StoreFront(float* p, Numbers a) {
    SimdStore<SimdLanes8>(p, UnpackLow(a.re, a.im));
    SimdStore<SimdLanes8>(p + 8, UnpackHigh(a.re, a.im));
  }
  // Takes the eight numbers before `p` backwards in LoadFront's lane order: where that has number
  // 2, this has the third from the end.
  static SIMD_INLINE Numbers LoadBack(const float* p) {
    const Vector a = LoadHalves(p - 4, p - 8), b = LoadHalves(p - 12, p - 16);
    return {_mm256_shuffle_ps(a, b, 0x22), _mm256_shuffle_ps(a, b, 0x77)};
  }
  // Unpacking yields descending numbers; 0x4E exchanges the two in each half so that memory
  // ascends again.
  static SIMD_INLINE void StoreBack(float* p, Numbers a) {
    StoreHalves(p - 4, p - 8, _mm256_permute_ps(UnpackLow(a.re, a.im), 0x4E));
    StoreHalves(p - 12, p - 16, _mm256_permute_ps(UnpackHigh(a.re, a.im), 0x4E));
  }
};

const SimdFftEngine kSimdFftAvx = kSimdFftEngine<SimdLanes8>;
