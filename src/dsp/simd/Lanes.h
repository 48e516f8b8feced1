// Four or eight numbers that go through the same steps side by side, for functions marked SIMD_FMA:
//
//   Lanes<8> x = Lanes<8>::Load(numbers);
//   x = Choose(x > 1, Log2(x), x * 0.5);
#pragma once

#include <cstdint>

#include "vector/dispatch/fma.h"

template <int32_t count>
struct Lanes {
  static constexpr int32_t kParts = count / 4;
  __m256d parts[kParts];

  Lanes() = default;
  SIMD_FMA_INLINE Lanes(double x) {
    for (__m256d& part : parts) part = _mm256_set1_pd(x);
  }
  // Part by part: a plain copy goes through memory.
  SIMD_FMA_INLINE Lanes(const Lanes& other) { *this = other; }
  SIMD_FMA_INLINE Lanes& operator=(const Lanes& other) {
    for (int32_t i = 0; i < kParts; ++i) parts[i] = other.parts[i];
    return *this;
  }
  SIMD_FMA_INLINE static Lanes Load(const double* from) {
    Lanes result;
    for (int32_t i = 0; i < kParts; ++i) result.parts[i] = _mm256_loadu_pd(from + 4 * i);
    return result;
  }
  SIMD_FMA_INLINE void Store(double* to) const {
    for (int32_t i = 0; i < kParts; ++i) _mm256_storeu_pd(to + 4 * i, parts[i]);
  }
  double& operator[](int32_t i) { return reinterpret_cast<double*>(parts)[i]; }

  SIMD_FMA_INLINE friend Lanes operator+(Lanes a, Lanes b) {
    for (int32_t i = 0; i < kParts; ++i) a.parts[i] = _mm256_add_pd(a.parts[i], b.parts[i]);
    return a;
  }
  SIMD_FMA_INLINE friend Lanes operator-(Lanes a, Lanes b) {
    for (int32_t i = 0; i < kParts; ++i) a.parts[i] = _mm256_sub_pd(a.parts[i], b.parts[i]);
    return a;
  }
  SIMD_FMA_INLINE friend Lanes operator*(Lanes a, Lanes b) {
    for (int32_t i = 0; i < kParts; ++i) a.parts[i] = _mm256_mul_pd(a.parts[i], b.parts[i]);
    return a;
  }
  SIMD_FMA_INLINE friend Lanes operator/(Lanes a, Lanes b) {
    for (int32_t i = 0; i < kParts; ++i) a.parts[i] = _mm256_div_pd(a.parts[i], b.parts[i]);
    return a;
  }
  // a b + c
  SIMD_FMA_INLINE friend Lanes MultiplyAdd(Lanes a, Lanes b, Lanes c) {
    for (int32_t i = 0; i < kParts; ++i) a.parts[i] = _mm256_fmadd_pd(a.parts[i], b.parts[i], c.parts[i]);
    return a;
  }
  SIMD_FMA_INLINE friend Lanes Min(Lanes a, Lanes b) {
    for (int32_t i = 0; i < kParts; ++i) a.parts[i] = _mm256_min_pd(a.parts[i], b.parts[i]);
    return a;
  }
  SIMD_FMA_INLINE friend Lanes Max(Lanes a, Lanes b) {
    for (int32_t i = 0; i < kParts; ++i) a.parts[i] = _mm256_max_pd(a.parts[i], b.parts[i]);
    return a;
  }

  // Comparisons answer masks; a number below 0 is one too.
  SIMD_FMA_INLINE friend Lanes operator>(Lanes a, Lanes b) {
    for (int32_t i = 0; i < kParts; ++i) a.parts[i] = _mm256_cmp_pd(a.parts[i], b.parts[i], _CMP_GT_OQ);
    return a;
  }
  SIMD_FMA_INLINE friend Lanes Choose(Lanes mask, Lanes a, Lanes b) {
    for (int32_t i = 0; i < kParts; ++i) a.parts[i] = _mm256_blendv_pd(b.parts[i], a.parts[i], mask.parts[i]);
    return a;
  }
  SIMD_FMA_INLINE friend bool IsAny(Lanes mask) {
    __m256d any = mask.parts[0];
    for (int32_t i = 1; i < kParts; ++i) any = _mm256_or_pd(any, mask.parts[i]);
    return _mm256_movemask_pd(any) != 0;
  }

  SIMD_FMA_INLINE friend Lanes RoundToFloat(Lanes a) {
    for (__m256d& part : a.parts) part = _mm256_cvtps_pd(_mm256_cvtpd_ps(part));
    return a;
  }
  // As exact as a float.
  SIMD_FMA_INLINE friend Lanes SqrtAsFloat(Lanes a) {
    for (__m256d& part : a.parts) part = _mm256_cvtps_pd(_mm_sqrt_ps(_mm256_cvtpd_ps(part)));
    return a;
  }

  // Of normal numbers above 0, right to 1e-9.
  SIMD_FMA_INLINE friend Lanes Log2(Lanes a) {
    constexpr int64_t one = 0x3FF0000000000000, rootOfHalf = 0x3FE6A09E667F3BCD;
    Lanes power, mantissa;  // from the root of 1/2 to that of 2
    for (int32_t i = 0; i < kParts; ++i) {
      const __m256i bits = _mm256_castpd_si256(a.parts[i]);
      const __m256i shifted = _mm256_add_epi64(bits, _mm256_set1_epi64x(one - rootOfHalf));
      // In the low bits of 2^52.
      power.parts[i] =
          _mm256_castsi256_pd(_mm256_or_si256(_mm256_srli_epi64(shifted, 52), _mm256_set1_epi64x(0x4330000000000000)));
      const __m256i whole = _mm256_and_si256(shifted, _mm256_set1_epi64x(static_cast<int64_t>(0xFFF0000000000000)));
      mantissa.parts[i] = _mm256_castsi256_pd(_mm256_add_epi64(_mm256_sub_epi64(bits, whole), _mm256_set1_epi64x(one)));
    }
    const Lanes s = (mantissa - 1) / (mantissa + 1);
    return MultiplyAdd(
        Polynomial(s * s, 2.8853900797912004, 0.961798846249603, 0.5767145101647911, 0.43173301977997197), s,
        power - (0x1p52 + 1023));
  }

  // Of numbers between -1000 and 1000, right to 1e-8 of the result.
  SIMD_FMA_INLINE friend Lanes Exp2(Lanes a) {
    constexpr double rounder = 0x1.8p52 + 1023;  // leaves the nearest integer in the low bits, as an exponent
    const Lanes rounded = a + rounder;
    Lanes power;
    for (int32_t i = 0; i < kParts; ++i)
      power.parts[i] = _mm256_castsi256_pd(_mm256_slli_epi64(_mm256_castpd_si256(rounded.parts[i]), 52));
    return power * Polynomial(a - (rounded - rounder), 1, 0.693147188029342, 0.2402265092234269, 0.055503571042538634,
                              0.00961805666987683, 0.0013390867351063208, 0.00015461447466577738);
  }

  // c0 + c1 x + c2 x² ..., the odd powers beside the even ones.
  template <class... Others>
  SIMD_FMA_INLINE friend Lanes Polynomial(Lanes x, double c0, Others... others) {
    const Lanes square = x * x;
    return MultiplyAdd(EverySecond(square, others...), x, EverySecond(square, c0, others...));
  }

 private:
  SIMD_FMA_INLINE static Lanes EverySecond(Lanes, double c0) { return c0; }
  template <class... Others>
  SIMD_FMA_INLINE static Lanes EverySecond(Lanes x, double c0, double, Others... others) {
    if constexpr (sizeof...(others) == 0) {
      return c0;
    } else {
      return MultiplyAdd(EverySecond(x, others...), x, c0);
    }
  }
};
