// The natural and the base-10 logarithm of floats, for SimdMathRun.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

#include "vector/math/elementwise.h"
#include "vector/math/table.h"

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

// A number c and its logarithm for each 128th of the way from one power of two to the next; the c lie between 2/3 and
// 4/3. The logarithms are multiples of 2^-17, which add up with those of powers of two without rounding: the c are
// chosen so that this is as good as exact. Near 1, where the result is small and must be as exact in proportion, c
// is 1.
inline SIMD_TABLE std::array<SimdTableRow, 128> SimdLnRows = [] {
  // What the last place of a float is worth.
  constexpr auto place = [](double x) {
    return std::bit_cast<double>(std::bit_cast<uint64_t>(x) & 0x7FF0000000000000) * 0x1p-23;
  };
  std::array<SimdTableRow, 128> rows{};
  for (int j = 0; j < 128; j++) {
    const double scale = j < 43 ? 1 : 0.5, from = scale * (1 + j / 128.), to = scale * (1 + (j + 1) / 128.);
    rows[j] = {1, 0};
    if (from >= 1 - 10 / 256. && to <= 1 + 8 / 128.) continue;
    const double lnFrom = __builtin_log(from), lnTo = __builtin_log(to);
    double least = 1;
    for (int n = static_cast<int>(lnFrom * 0x1p17); n <= lnTo * 0x1p17; n++) {
      const double ln = n * 0x1p-17;
      const float c = static_cast<float>(__builtin_exp(ln));
      // The error at the ends of the row: of the logarithm, and of the quotient that the polynomial takes.
      const double off = __builtin_fabs(__builtin_log(c) - ln);
      const double error =
          std::max((off + place(1 - from / c)) / place(lnFrom), (off + place(to / c - 1)) / place(lnTo));
      if (error < least) least = error, rows[j] = {c, static_cast<float>(ln)};
    }
  }
  return rows;
}();

// ln(2^k * m) = k ln 2 + ln c + ln(1 + rest), with m between 2/3 and 4/3 and c near it. Within 0.6 units of the last
// place.
class SimdLn : public SimdPackedOperation {
 public:
  struct State {
    SimdUint4 power;  // k * 2^23
    __m128 ln, rest;
  };

  template <bool packed>
  static int Element(const SimdMathArrays& arrays, int i) {
    return SimdLogarithmElement(arrays, i, [](double x) { return std::log(x); });
  }

  [[gnu::always_inline]] static SimdInt4 Special(__m128 x) { return SimdIsNotPositiveNormal(x); }

  // The same for eight elements at once, from the upper halves of their patterns.
  [[gnu::always_inline]] static bool AnySpecial(__m128 a, __m128 b) {
    const __m128i ordinaryLow = _mm_set1_epi32(0x7F800000), highest = _mm_set1_epi32(0xFEFF7FFF);
    const __m128i most = _mm_max_epi16(_mm_add_epi16((__m128i)a, ordinaryLow), _mm_add_epi16((__m128i)b, ordinaryLow));
    return _mm_movemask_epi8(_mm_cmpgt_epi16(most, highest));
  }

  [[gnu::always_inline]] static State Begin(const float* src, __m128 x) {
    constexpr uint32_t least = 0x3F2B0000;  // The least m, where row 43 begins.
    const SimdUint4 bits = (SimdUint4)x;
    const SimdUint4 power = (bits - least) & 0xFF800000;
    const __m128 m = (__m128)(bits - power);
    const SimdTableRows rows(Row(src), Row(src + 1), Row(src + 2), Row(src + 3));
    return {power, rows.second, (m - rows.first) / rows.first};
  }

  [[gnu::always_inline]] static void Packed(const State& state, __m128* result) {
    const __m128 k = _mm_cvtepi32_ps((__m128i)state.power), r = state.rest, square = r * r;
    const __m128 polynomial = ((0.1913436f * r - 0.2502826f) * square + (0.33334517f * r - 0.49999988f)) * square;
    // ln 2 in two parts, the first a multiple of 2^-17 as well.
    result[0] = (k * (0x1.62e4p-1f * 0x1p-23f) + state.ln) + (r + (polynomial + k * (0x1.7f7d1cp-20f * 0x1p-23f)));
  }

 private:
  // Reads the element once more: to take it out of the vector register would take longer.
  [[gnu::always_inline]] static const SimdTableRow& Row(const float* src) {
    uint16_t top;
    std::memcpy(&top, reinterpret_cast<const char*>(src) + 2, sizeof top);
    return SimdLnRows[top & 0x7F];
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
class SimdLnFast : public SimdPackedOperation {
 public:
  static constexpr bool exactAmongSpecial = true;

  template <bool packed>
  static int Element(const SimdMathArrays& arrays, int i) {
    return SimdLn::Element<packed>(arrays, i);
  }

  [[gnu::always_inline]] static SimdInt4 Special(__m128 x) { return SimdIsNotPositiveNormal(x); }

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
