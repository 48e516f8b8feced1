// The square root of floats, for SimdMathRun.
#pragma once

#include <cmath>

#include "vector/math/elementwise.h"

class SimdSqrt : public SimdPackedOperation {
 public:
  template <bool packed>
  static int Element(const SimdMathArrays& arrays, int i) {
    const float x = arrays.src[i];
    arrays.dst[i] = x < 0 ? SimdDefaultNan : std::sqrt(x);
    return x < 0 ? SimdStatusDomain : SimdStatusOk;
  }

  // Numbers below 0, minus infinity too, but neither -0 nor NaN: their patterns are moved to the high end.
  [[gnu::always_inline]] static SimdInt4 Special(__m128 x) {
    return (SimdInt4)((SimdUint4)x + 0x807FFFFF) > 0x007FFFFF;
  }

  [[gnu::always_inline]] static void Packed(__m128 x, __m128* result) { result[0] = _mm_sqrt_ps(x); }
};

// As accurate as the processor's estimate of 1 / sqrt(x), within 1.5 * 2^-12 of the result.
class SimdSqrtFast : public SimdSqrt {
 public:
  template <bool packed>
  static int Element(const SimdMathArrays& arrays, int i) {
    const float x = arrays.src[i];
    if (!packed || !(x > 0 && x < 0x1p-126f)) return SimdSqrt::Element<packed>(arrays, i);
    // The estimate takes no subnormal numbers.
    __m128 result;
    Packed(_mm_set1_ps(x * 0x1p26f), &result);
    arrays.dst[i] = _mm_cvtss_f32(result) * 0x1p-13f;
    return SimdStatusOk;
  }

  [[gnu::always_inline]] static SimdInt4 Special(__m128 x) { return SimdIsNotPositiveNormal(x); }

  [[gnu::always_inline]] static void Packed(__m128 x, __m128* result) { result[0] = x * _mm_rsqrt_ps(x); }
};
