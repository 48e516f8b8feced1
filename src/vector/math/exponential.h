// The exponential of floats, for SimdMathRun.
#pragma once

#include <array>
#include <cmath>

#include "vector/math/elementwise.h"

// An element alone. Below the last normal result there is a warning; results below `flushBelow` count as 0.
inline int SimdExpElement(const SimdMathArrays& arrays, int i, float flushBelow) {
  constexpr float overflowFrom = 88.72284f, underflowTo = -87.33655f;
  const float x = arrays.src[i];
  if (!std::isfinite(x)) {
    arrays.dst[i] = x < 0 ? 0 : x + x;
    return SimdStatusOk;
  }
  if (x >= overflowFrom) {
    arrays.dst[i] = SimdInfinity;
    return SimdStatusOverflow;
  }
  arrays.dst[i] = x <= flushBelow ? 0 : static_cast<float>(std::exp(static_cast<double>(x)));
  return x <= underflowTo ? SimdStatusUnderflow : SimdStatusOk;
}

// e^x = 2^(n/128) * e^r, with n the nearest integer: the fraction of n/128 picks a power of two from a table, the rest
// is a small polynomial.
class SimdExp : public SimdPackedOperation {
 public:
  template <bool packed>
  static int Element(const SimdMathArrays& arrays, int i) {
    // The higher levels never give the smallest subnormal number.
    return SimdExpElement(arrays, i, !packed ? -SimdInfinity : -103.27894f);
  }

  [[gnu::always_inline]] static SimdInt4 Special(__m128 x) {
    return ((SimdInt4)x & 0x7FFFFFFF) >= std::bit_cast<int32_t>(87.33655f);
  }

  [[gnu::always_inline]] static void Packed(__m128 x, __m128* result) {
    constexpr float rounder = 0x1.6p23f;  // Leaves n in the low bits.
    const __m128 rounded = x * 184.66496f + rounder;
    const __m128 n = rounded - rounder;
    const SimdUint4 bits = (SimdUint4)rounded;

    const SimdColumns columns(rounded);
    const __m128 first = Rows(columns.low), second = Rows(columns.high);
    const __m128 power = _mm_shuffle_ps(first, second, _MM_SHUFFLE(2, 0, 2, 0));
    const __m128 correction = _mm_shuffle_ps(first, second, _MM_SHUFFLE(3, 1, 3, 1));
    const __m128 scale = (__m128)(((bits >> 7) + 127) << 23);

    const __m128 r = (x - n * 0x1.63p-8f) - n * -0x1.bd0106p-20f;
    const __m128 polynomial = r * r * 0.5f + (correction + r);
    result[0] = (polynomial * power + power) * scale;
  }

 private:
  struct Row {
    float power;       // 2^(j/128), rounded down,
    float correction;  // and what is missing, in proportion.
  };
  static constexpr std::array<Row, 128> rows = [] {
    std::array<Row, 128> rows{};
    for (int j = 0; j < 128; j++) {
      const long double exact = __builtin_exp2l(j / 128.L);
      float power = static_cast<float>(exact);
      if (power > exact) power = std::bit_cast<float>(std::bit_cast<uint32_t>(power) - 1);
      rows[j] = {power, static_cast<float>((exact - power) / power)};
    }
    return rows;
  }();

  // The rows of two columns, one after the other.
  static __m128 Rows(uint64_t columns) {
    const __m128 low = _mm_loadl_pi(_mm_setzero_ps(), reinterpret_cast<const __m64*>(&rows[columns & 127]));
    return _mm_loadh_pi(low, reinterpret_cast<const __m64*>(&rows[columns >> 32 & 127]));
  }
};

// Within 2.6e-4 of the result.
class SimdExpFast : public SimdExp {
 public:
  template <bool packed>
  static int Element(const SimdMathArrays& arrays, int i) {
    if (packed && std::isnan(arrays.src[i])) {
      arrays.dst[i] = arrays.src[i];
      return SimdStatusOk;
    }
    return SimdExpElement(arrays, i, -SimdInfinity);
  }

  [[gnu::always_inline]] static SimdInt4 Special(__m128 x) {
    return ((SimdInt4)x & 0x7FFFFFFF) >= std::bit_cast<int32_t>(87.25f);
  }

  [[gnu::always_inline]] static void Packed(__m128 x, __m128* result) {
    constexpr float rounder = 0x1.8p23f;
    const __m128 rounded = x * 1.442695f + rounder;
    const __m128 r = x - (rounded - rounder) * 0.6931472f;
    const __m128 scale = (__m128)(((SimdUint4)rounded + 127) << 23);
    result[0] = (((0.16666622f * r + 0.50375885f) * r + 1.00004506f) * r + 1.f) * scale;
  }
};
