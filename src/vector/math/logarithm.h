// The natural and the base-10 logarithm of floats, for SimdMathRun.
#pragma once

#include <array>
#include <cmath>

#include "vector/math/elementwise.h"

// An element alone: `logarithm` in double precision, rounded once, is right but for rare cases.
template <class Function>
int SimdLogarithmElement(const SimdMathArrays& arrays, int i, Function logarithm) {
  const float x = arrays.src[i];
  if (x == 0) {
    arrays.dst[i] = -SimdInfinity;
    return SimdStatusSingularity;
  }
  if (x < 0) {
    arrays.dst[i] = SimdDefaultNan;
    return SimdStatusDomain;
  }
  // The sum leaves infinity as it is and makes a NaN quiet.
  arrays.dst[i] = std::isfinite(x) ? static_cast<float>(logarithm(static_cast<double>(x))) : x + x;
  return SimdStatusOk;
}

// ln(1 + k/256) and 1 / (1 + k/256): what brings a logarithm near to that of 1.
struct alignas(16) SimdLogarithmRow {
  double ln, reciprocal;
};
inline constexpr std::array<SimdLogarithmRow, 257> SimdLogarithmRows = [] {
  std::array<SimdLogarithmRow, 257> rows{};
  for (int k = 0; k <= 256; k++) rows[k] = {__builtin_log(1 + k / 256.), 1 / (1 + k / 256.)};
  return rows;
}();

// In double precision, since with tables and corrections single precision takes as long and rounds worse.
class SimdLn : public SimdPackedOperation {
 public:
  template <bool packed>
  static int Element(const SimdMathArrays& arrays, int i) {
    return SimdLogarithmElement(arrays, i, [](double x) { return std::log(x); });
  }

  [[gnu::always_inline]] static SimdInt4 Special(__m128 x) { return SimdIsNotPositiveNormal(x); }

  [[gnu::always_inline]] static void Packed(__m128 x, __m128* result) {
    const SimdUint4 bits = (SimdUint4)x;
    const __m128i exponent = (__m128i)((bits >> 23) - 127);
    const __m128 mantissa = (__m128)((bits & 0x007FFFFF) | 0x3F800000);
    const SimdColumns columns(x);
    const __m128 low = Two(exponent, mantissa, Row(columns.low), Row(columns.low >> 32));
    const __m128 high = Two(_mm_unpackhi_epi64(exponent, exponent), _mm_movehl_ps(mantissa, mantissa),
                            Row(columns.high), Row(columns.high >> 32));
    *result = _mm_movelh_ps(low, high);
  }

 private:
  // The row nearest to the mantissa, from its top nine bits.
  static __m128d Row(uint64_t bits) { return _mm_load_pd(&SimdLogarithmRows[((bits >> 14 & 0x1FF) + 1) >> 1].ln); }

  static __m128 Two(__m128i exponent, __m128 mantissa, __m128d first, __m128d second) {
    const __m128d r = _mm_cvtps_pd(mantissa) * _mm_unpackhi_pd(first, second) - 1.;
    const __m128d polynomial = (r * 0.33333333333238757 - 0.4999999999992423) * (r * r) + r;
    return _mm_cvtpd_ps(polynomial + (_mm_cvtepi32_pd(exponent) * 0.6931471805599453 + _mm_unpacklo_pd(first, second)));
  }
};

// x = 2^exponent * (1 + rest), with 1 + rest between the square roots of 1/2 and 2.
struct SimdAroundOne {
  explicit SimdAroundOne(__m128 x) {
    const SimdUint4 bits = (SimdUint4)x;
    const SimdUint4 carry = ((bits & 0x007FFFFF) + 0x004AFB0D) & 0x00800000;
    const SimdUint4 power = ((bits + carry) >> 23) - 127;
    exponent = _mm_cvtepi32_ps((__m128i)power);
    rest = (__m128)(bits - (power << 23)) - 1.f;
  }
  __m128 exponent, rest;
};

// Within 2.5e-5, so that results near 0 can be far off in proportion.
class SimdLnFast : public SimdLn {
 public:
  static constexpr bool exactAmongSpecial = true;

  [[gnu::always_inline]] static void Packed(__m128 x, __m128* result) {
    const SimdAroundOne parts(x);
    const __m128 r = parts.rest;
    const __m128 polynomial = (((0.17787075f * r - 0.27259192f) * r + 0.33654147f) * r - 0.49936652f) * r + 0.99996203f;
    result[0] = polynomial * r + parts.exponent * 0.6931472f;
  }
};

class SimdLog10 {
 public:
  template <bool packed>
  static int Element(const SimdMathArrays& arrays, int i) {
    // The higher levels hand a NaN on untouched, a signalling one too.
    if (packed && std::isnan(arrays.src[i])) {
      arrays.dst[i] = arrays.src[i];
      return SimdStatusOk;
    }
    return SimdLogarithmElement(arrays, i, [](double x) { return std::log10(x); });
  }
};

// Within 1.3e-5.
class SimdLog10Fast : public SimdPackedOperation {
 public:
  static constexpr bool exactAmongSpecial = true;

  template <bool packed>
  static int Element(const SimdMathArrays& arrays, int i) {
    return SimdLog10::Element<false>(arrays, i);
  }

  [[gnu::always_inline]] static SimdInt4 Special(__m128 x) { return SimdIsNotPositiveNormal(x); }

  [[gnu::always_inline]] static void Packed(__m128 x, __m128* result) {
    const SimdAroundOne parts(x);
    const __m128 r = parts.rest;
    const __m128 polynomial = (((0.07724829f * r - 0.11838517f) * r + 0.14615811f) * r - 0.21687213f) * r + 0.43427798f;
    result[0] = polynomial * r + parts.exponent * 0.30103001f;
  }
};
