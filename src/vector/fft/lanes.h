// Complex numbers on vector registers, for the FFT engine of vector-inl.h.
//
// `Lanes` stands for a register width: SimdLanes4 (below) or SimdLanes8 (avx.cpp). Between the stages of a
// transform the data lies in blocks of Lanes::size numbers, first their real parts, then their imaginary parts, so that
// the arithmetic needs no shuffles. The caller's data holds interleaved pairs (re, im); what it takes to get from one
// to the other is what a width has to bring.
#pragma once

#include <emmintrin.h>

#include <cstddef>
#include <cstring>

#include "vector/fft/complex.h"

template <class Lanes>
struct SimdNumbers {
  typename Lanes::Vector re, im;
};

template <class Lanes>
SIMD_INLINE SimdNumbers<Lanes> operator+(SimdNumbers<Lanes> a, SimdNumbers<Lanes> b) {
  return {a.re + b.re, a.im + b.im};
}
template <class Lanes>
SIMD_INLINE SimdNumbers<Lanes> operator-(SimdNumbers<Lanes> a, SimdNumbers<Lanes> b) {
  return {a.re - b.re, a.im - b.im};
}

// A vector at a multiple of its size, or anywhere.
template <class Lanes, bool Aligned = false>
SIMD_INLINE typename Lanes::Vector SimdLoad(const float* p) {
  if (Aligned) return *reinterpret_cast<const typename Lanes::Vector*>(p);
  typename Lanes::Vector v;
  std::memcpy(&v, p, sizeof v);
  return v;
}
template <class Lanes, bool Aligned = false>
SIMD_INLINE void SimdStore(float* p, typename Lanes::Vector v) {
  if (Aligned) {
    *reinterpret_cast<typename Lanes::Vector*>(p) = v;
  } else {
    std::memcpy(p, &v, sizeof v);
  }
}

// A block.
template <class Lanes, bool Aligned = false>
SIMD_INLINE SimdNumbers<Lanes> SimdLoadBlock(const float* p) {
  SimdNumbers<Lanes> a = {SimdLoad<Lanes, Aligned>(p), SimdLoad<Lanes, Aligned>(p + Lanes::size)};
  // The compiler would rather load a value twice than copy a register, and loads are what runs short.
  asm("" : "+x"(a.re), "+x"(a.im));
  return a;
}
template <class Lanes, bool Aligned = false>
SIMD_INLINE void SimdStoreBlock(float* p, SimdNumbers<Lanes> a) {
  SimdStore<Lanes, Aligned>(p, a.re);
  SimdStore<Lanes, Aligned>(p + Lanes::size, a.im);
}

struct SimdLanes4 {
  using Vector = __m128;
  using Numbers = SimdNumbers<SimdLanes4>;
  static constexpr int size = 4;

  // The same four values for every four lanes.
  static SIMD_INLINE Vector LoadFour(const float* p) { return _mm_load_ps(p); }
  static SIMD_INLINE Vector UnpackLow(Vector a, Vector b) { return _mm_unpacklo_ps(a, b); }
  static SIMD_INLINE Vector UnpackHigh(Vector a, Vector b) { return _mm_unpackhi_ps(a, b); }

  // size / 2 pairs, `step` floats apart.
  static SIMD_INLINE Vector LoadPairs(const float* p, ptrdiff_t step) {
    const __m128 first = _mm_loadl_pi(_mm_setzero_ps(), reinterpret_cast<const __m64*>(p));
    return _mm_loadh_pi(first, reinterpret_cast<const __m64*>(p + step));
  }
  // Pairs times -i.
  static SIMD_INLINE Vector TurnPairs(Vector a) {
    return _mm_xor_ps(_mm_shuffle_ps(a, a, 0xB1), _mm_set_ps(-0.0f, 0, -0.0f, 0));
  }

  // Stores `count` times four numbers in blocks. Wider registers hold a second such run, stored `next` floats further.
  template <int count>
  static SIMD_INLINE void StoreRuns(float* p, ptrdiff_t, const Numbers* runs) {
#pragma GCC unroll 4
    for (int i = 0; i < count; i++) SimdStoreBlock(p + 8 * i, runs[i]);
  }
  static SIMD_INLINE void StorePairs(float* p, Numbers a) {
    SimdStore<SimdLanes4>(p, UnpackLow(a.re, a.im));
    SimdStore<SimdLanes4>(p + 4, UnpackHigh(a.re, a.im));
  }

  // Numbers that are paired with others from the far end of the data: those at `p` in the order of the split tables,
  // and those that end at `p` the other way round.
  static SIMD_INLINE Numbers LoadFront(const float* p) {
    const Vector a = SimdLoad<SimdLanes4>(p), b = SimdLoad<SimdLanes4>(p + 4);
    return {_mm_shuffle_ps(a, b, 0x88), _mm_shuffle_ps(a, b, 0xDD)};
  }
  static SIMD_INLINE void StoreFront(float* p, Numbers a) { StorePairs(p, a); }
  static SIMD_INLINE Numbers LoadBack(const float* p) {
    const Vector a = SimdLoad<SimdLanes4>(p - 4), b = SimdLoad<SimdLanes4>(p - 8);
    return {_mm_shuffle_ps(a, b, 0x22), _mm_shuffle_ps(a, b, 0x77)};
  }
  static SIMD_INLINE void StoreBack(float* p, Numbers a) {
    const Vector low = UnpackLow(a.re, a.im), high = UnpackHigh(a.re, a.im);
    SimdStore<SimdLanes4>(p - 4, _mm_shuffle_ps(low, low, 0x4E));
    SimdStore<SimdLanes4>(p - 8, _mm_shuffle_ps(high, high, 0x4E));
  }
};
