// Floating-point numbers to integers: x * 2^-scaleFactor, rounded as asked for, then limited to what the integer holds.
// NaN becomes 0.
//
// The rounding mode and the invalid-operation flag of the calling thread are its own again afterwards. Where that took
// a change of them, the thread is left counting subnormal numbers as what they are.
#pragma once

#include <emmintrin.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

#include "vector/convert/transform.h"

// Any number but 0 asks for the nearest integer, of two the even one.
enum SimdRoundMode : int { SimdRoundZero = 0, SimdRoundNear = 1 };

// 2^-scaleFactor, which beyond the range of floats is infinity or 0.
inline float SimdScaleMultiplier32f(int scaleFactor) { return std::ldexp(1.f, -std::clamp(scaleFactor, -200, 200)); }

// What does not fit becomes -2^31, as the processor has it.
template <bool near>
int32_t SimdToInteger(float x) {
  return near ? _mm_cvtss_si32(_mm_set_ss(x)) : _mm_cvttss_si32(_mm_set_ss(x));
}
template <bool near>
int32_t SimdToInteger(double x) {
  return near ? _mm_cvtsd_si32(_mm_set_sd(x)) : _mm_cvttsd_si32(_mm_set_sd(x));
}

// Not inlined, since the compiler would move the conversions across the change of the modes.
template <bool near, class From, class To, class Bound, class Limit>
[[gnu::noinline]] void SimdNarrowLoop(const From* src, To* dst, int len, From multiplier, Bound bound, Limit limit) {
  SimdTransform(src, dst, len, [=](From x) -> To {
    const From scaled = bound(x * multiplier);
    const int32_t integer = SimdToInteger<near>(scaled);
    return x == x ? static_cast<To>(limit(integer, scaled)) : 0;
  });
}

// `bound` keeps a number that is too large from becoming -2^31; `limit` brings the integer, made of the number that is
// given too, into the range of the result.
template <class From, class To, class Bound, class Limit>
void SimdNarrow(const From* src, To* dst, int len, int roundMode, int scaleFactor, Bound bound, Limit limit) {
  constexpr unsigned rounding = 0x6000, denormalsAreZero = 0x0040, invalid = 0x0001;
  const From multiplier = SimdScaleMultiplier32f(scaleFactor);
  const unsigned saved = _mm_getcsr();
  if (roundMode != SimdRoundZero && saved & rounding) _mm_setcsr(saved & ~(rounding | denormalsAreZero));
  if (roundMode != SimdRoundZero)
    SimdNarrowLoop<true>(src, dst, len, multiplier, bound, limit);
  else
    SimdNarrowLoop<false>(src, dst, len, multiplier, bound, limit);
  if ((_mm_getcsr() ^ saved) & (rounding | invalid)) _mm_setcsr(saved & ~denormalsAreZero);
}

template <class To>
void SimdNarrowToShort(const float* src, To* dst, int len, int roundMode, int scaleFactor) {
  using Range = std::numeric_limits<To>;
  const auto bound = [](float x) { return x < Range::max() ? x : Range::max(); };
  const auto limit = [](int32_t x, float) { return std::clamp<int32_t>(x, Range::min(), Range::max()); };
  SimdNarrow(src, dst, len, roundMode, scaleFactor, bound, limit);
}
inline constexpr auto& SimdConvert32fTo8sKernel = SimdNarrowToShort<int8_t>;
inline constexpr auto& SimdConvert32fTo8uKernel = SimdNarrowToShort<uint8_t>;
inline constexpr auto& SimdConvert32fTo16sKernel = SimdNarrowToShort<int16_t>;

inline void SimdConvert32fTo16uKernel(const float* src, uint16_t* dst, int len, int roundMode, int scaleFactor) {
  // What is too large and becomes -2^31 is the largest number again when it is taken without a sign.
  const auto bound = [](float x) { return x > 0 ? x : 0; };
  const auto limit = [](uint32_t x, float) { return std::min<uint32_t>(x, UINT16_MAX); };
  SimdNarrow(src, dst, len, roundMode, scaleFactor, bound, limit);
}

inline void SimdConvert32fTo32sKernel(const float* src, int32_t* dst, int len, int roundMode, int scaleFactor) {
  const auto bound = [](float x) { return x; };
  const auto limit = [](int32_t x, float from) { return from >= 0x1p31f ? INT32_MAX : x; };
  SimdNarrow(src, dst, len, roundMode, scaleFactor, bound, limit);
}

inline void SimdConvert64fTo32sKernel(const double* src, int32_t* dst, int len, int roundMode, int scaleFactor) {
  const auto bound = [](double x) { return x < INT32_MAX ? x : INT32_MAX; };
  const auto limit = [](int32_t x, double) { return x; };
  SimdNarrow(src, dst, len, roundMode, scaleFactor, bound, limit);
}
