// The exponential of floats, for SimdMathRun.
#pragma once

#include <array>
#include <cmath>

#include "vector/math/elementwise.h"
#include "vector/math/table.h"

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

// 2^(j/256) as a float, and what that lacks, in proportion. The pattern of the float is held less j * 2^15, so that
// n * 2^15 makes it 2^(n/256) for every n whose low byte is j.
inline SIMD_TABLE std::array<SimdTableRow, 256> SimdExpRows = [] {
  std::array<SimdTableRow, 256> rows{};
  for (uint32_t j = 0; j < 256; j++) {
    const double exact = __builtin_exp2(j / 256.);
    const float power = static_cast<float>(exact);
    rows[j] = {std::bit_cast<float>(std::bit_cast<uint32_t>(power) - (j << 15)),
               static_cast<float>((exact - power) / power)};
  }
  return rows;
}();

// e^x = 2^(n/256) * e^r, with n the nearest integer. Within 0.54 units of the last place.
class SimdExp : public SimdPackedOperation {
 public:
  struct State {
    __m128 power, rest;  // 2^(n/256) and e^r - 1
  };

  template <bool packed>
  static int Element(const SimdMathArrays& arrays, int i) {
    // The higher levels never give the smallest subnormal number.
    return SimdExpElement(arrays, i, !packed ? -SimdInfinity : -103.27894f);
  }

  // Well before the result does, the product in Packed becomes a subnormal number and loses places.
  [[gnu::always_inline]] static SimdInt4 Special(__m128 x) {
    return ((SimdInt4)x & 0x7FFFFFFF) > std::bit_cast<int32_t>(84.f);
  }

  [[gnu::always_inline]] static State Begin(const float* /*src*/, __m128 x) {
    constexpr float rounder = 0x1.8p23f;  // Leaves n in the low bits.
    const __m128 rounded = x * 369.33f + rounder, n = rounded - rounder;
    const auto low = static_cast<uint64_t>(_mm_cvtsi128_si64((__m128i)rounded));
    const auto high = static_cast<uint64_t>(_mm_cvtsi128_si64((__m128i)_mm_movehl_ps(rounded, rounded)));
    const SimdTableRows rows(SimdExpRows[low & 0xFF], SimdExpRows[low >> 32 & 0xFF], SimdExpRows[high & 0xFF],
                             SimdExpRows[high >> 32 & 0xFF]);
    const __m128 r = (x - n * 0x1.63p-9f) - n * -0x1.bd0106p-21f;
    return {(__m128)((SimdUint4)rows.first + ((SimdUint4)rounded << 15)), rows.second + (0.5f * r + 1.f) * r};
  }

  [[gnu::always_inline]] static void Packed(const State& state, __m128* result) {
    result[0] = state.power + state.power * state.rest;
  }
};

// Within 2.6e-4 of the result.
class SimdExpFast : public SimdPackedOperation {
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
