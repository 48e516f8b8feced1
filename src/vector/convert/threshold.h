// Thresholds of every type of number. The two that entry points lead to are in vector/arithmetic.
//
// src may be dst; the forms in place are there for callers that have one vector. Numbers that equal a level keep their
// side. `cutAbove` chooses between cutting what is above the level and raising what is below it: in the kernels of
// single precision only 1 cuts, in all others anything but 0.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <type_traits>

#include "vector/convert/transform.h"

// Limits. NaN, in a vector or as the level, gives the level.

template <class Number>
void SimdLimit(Number level, const Number* src, Number* dst, int len, bool cutAbove) {
  // The level is the answer of the failed comparison, so NaN on either side ends in it, where
  // std::min(x, level) would let a NaN element through. An element equal to the level takes the
  // level too, which shows only in zeros: -0.0 against a level of 0.0 comes out as 0.0.
  if (cutAbove)
    SimdTransform(src, dst, len, [=](Number x) { return x < level ? x : level; });
  else
    SimdTransform(src, dst, len, [=](Number x) { return x > level ? x : level; });
}

// A cutAbove of 2 raises here but cuts in the double and 16-bit forms, so the conditions cannot be
// merged without changing results for such values.
inline void SimdThreshold32fKernel(float level, const float* src, float* dst, int len, int cutAbove) {
  SimdLimit(level, src, dst, len, cutAbove == 1);
}
inline void SimdThreshold64fKernel(double level, const double* src, double* dst, int len, int cutAbove) {
  SimdLimit(level, src, dst, len, cutAbove != 0);
}
inline void SimdThresholdInPlace64fKernel(double level, double* srcDst, int len, int cutAbove) {
  SimdLimit(level, srcDst, srcDst, len, cutAbove != 0);
}
inline void SimdThreshold16sKernel(int16_t level, const int16_t* src, int16_t* dst, int len, int cutAbove) {
  SimdLimit(level, src, dst, len, cutAbove != 0);
}
// Below names the side that changes: with level 10 a 3 becomes 10 and a 12 stays. The level comes
// last here, not first as in the kernels above.
inline void SimdThresholdBelow32sKernel(const int32_t* src, int32_t* dst, int len, int32_t level) {
  SimdLimit(level, src, dst, len, false);
}
// The other side: with level 10 a 12 becomes 10 and a 3 stays.
inline void SimdThresholdAbove32sKernel(const int32_t* src, int32_t* dst, int len, int32_t level) {
  SimdLimit(level, src, dst, len, true);
}
inline void SimdThresholdBelowInPlace32sKernel(int32_t* srcDst, int len, int32_t level) {
  SimdLimit(level, srcDst, srcDst, len, false);
}
inline void SimdThresholdAboveInPlace32sKernel(int32_t* srcDst, int len, int32_t level) {
  SimdLimit(level, srcDst, srcDst, len, true);
}

// Substitutes. NaN counts as below every level, and every number as below NaN.

template <class Number>
void SimdReplaceBelow(const Number* src, Number* dst, int len, Number level, Number value) {
  // With level 0 and value -1, a 0 stays and -0.5 becomes -1. NaN fails the comparison and gets
  // the value; written as x < level ? value : x, it would stay NaN.
  SimdTransform(src, dst, len, [=](Number x) { return level <= x ? x : value; });
}
template <class Number>
void SimdReplaceAbove(const Number* src, Number* dst, int len, Number level, Number value) {
  // NaN fails this comparison too, but here failing means staying: a NaN element remains NaN, and
  // a NaN level replaces nothing.
  SimdTransform(src, dst, len, [=](Number x) { return level < x ? value : x; });
}
template <class Number>
void SimdReplaceOutside(const Number* src, Number* dst, int len, Number levelBelow, Number valueBelow,
                        Number levelAbove, Number valueAbove) {
  // Each element is judged once, by its old value. With levels 0 and 10 and valueBelow 20, a -1
  // becomes 20 and stays so, while SimdReplaceBelow followed by SimdReplaceAbove would replace
  // that 20 again.
  SimdTransform(src, dst, len, [=](Number x) {
    // The negated comparison sends NaN to valueBelow. The lower level is tested first and so wins
    // if the levels cross: with levelBelow 5 and levelAbove 3, a 4 gets valueBelow.
    return !(levelBelow <= x) ? valueBelow : levelAbove < x ? valueAbove : x;
  });
}
template <class Number>
void SimdReplaceOutsideInPlace(Number* srcDst, int len, Number levelBelow, Number valueBelow, Number levelAbove,
                               Number valueAbove) {
  SimdReplaceOutside(srcDst, srcDst, len, levelBelow, valueBelow, levelAbove, valueAbove);
}

// These names are references to template instances, so they take the template's order of
// arguments: the vectors, len, the level, then the value.
inline constexpr auto& SimdThresholdBelowVal32fKernel = SimdReplaceBelow<float>;
inline constexpr auto& SimdThresholdAboveVal32fKernel = SimdReplaceAbove<float>;
inline constexpr auto& SimdThresholdBelowVal64fKernel = SimdReplaceBelow<double>;
inline constexpr auto& SimdThresholdAboveVal64fKernel = SimdReplaceAbove<double>;
inline constexpr auto& SimdThresholdBelowVal16sKernel = SimdReplaceBelow<int16_t>;
inline constexpr auto& SimdThresholdAboveVal16sKernel = SimdReplaceAbove<int16_t>;
inline void SimdThresholdBelowValInPlace64fKernel(double* srcDst, int len, double level, double value) {
  SimdReplaceBelow(srcDst, srcDst, len, level, value);
}
inline void SimdThresholdAboveValInPlace64fKernel(double* srcDst, int len, double level, double value) {
  SimdReplaceAbove(srcDst, srcDst, len, level, value);
}

// The last four arguments share one type, so the compiler accepts them in any order. Each level is
// followed directly by its own value.
inline constexpr auto& SimdThresholdBelowValAboveVal32fKernel = SimdReplaceOutside<float>;
inline constexpr auto& SimdThresholdBelowValAboveVal64fKernel = SimdReplaceOutside<double>;
inline constexpr auto& SimdThresholdBelowValAboveVal16sKernel = SimdReplaceOutside<int16_t>;
inline constexpr auto& SimdThresholdBelowValAboveVal32sKernel = SimdReplaceOutside<int32_t>;
inline constexpr auto& SimdThresholdBelowValAboveValInPlace32fKernel = SimdReplaceOutsideInPlace<float>;
inline constexpr auto& SimdThresholdBelowValAboveValInPlace64fKernel = SimdReplaceOutsideInPlace<double>;
inline constexpr auto& SimdThresholdBelowValAboveValInPlace16sKernel = SimdReplaceOutsideInPlace<int16_t>;
inline constexpr auto& SimdThresholdBelowValAboveValInPlace32sKernel = SimdReplaceOutsideInPlace<int32_t>;

// Magnitudes, the signs being kept. NaN gives the level. The level is not negative; floating-point kernels take
// it by address.

template <class Number>
void SimdLimitMagnitudeAbove(const Number* src, Number* dst, int len, Number level) {
  // 0 - level gives +0.0 for a level of 0, where -level would give -0.0. The cast brings the int
  // that 16-bit arithmetic yields back to Number. A negative level breaks the clamp: -5 would turn
  // every element into 5.
  const auto negative = static_cast<Number>(0 - level);
  SimdTransform(src, dst, len, [=](Number x) {
    // With level 5, 8 is cut to 5 here, -8 passes and is raised to -5 in the next step, and 3
    // passes both. NaN becomes the level here, before the second comparison could turn it into the
    // negative one.
    const Number cut = x < level ? x : level;
    return cut > negative ? cut : negative;
  });
}
template <class Number>
void SimdLimitMagnitudeBelow(const Number* src, Number* dst, int len, Number level) {
  SimdTransform(src, dst, len, [=](Number x) {
    // Integers branch on the sign because the magnitude of the smallest one does not fit its type.
    // With level 5, 3 becomes 5, -3 becomes -5, and 0 counts as positive and becomes 5. In
    // floating point copysign restores the sign bit, so -0.0 becomes -5.
    if constexpr (std::is_integral_v<Number>)
      return x >= 0 ? std::max(x, level) : std::min(x, static_cast<Number>(-level));
    else
      return std::copysign(std::abs(x) > level ? std::abs(x) : level, x);
  });
}

// The level is read once, before the loop, so writing to dst cannot change it halfway. Unlike the
// vectors it is read through a plain pointer and must be aligned.
inline void SimdThresholdAboveAbs32fKernel(const float* src, float* dst, int len, const float* level) {
  SimdLimitMagnitudeAbove(src, dst, len, *level);
}
inline void SimdThresholdBelowAbs32fKernel(const float* src, float* dst, int len, const float* level) {
  SimdLimitMagnitudeBelow(src, dst, len, *level);
}
inline void SimdThresholdAboveAbs64fKernel(const double* src, double* dst, int len, const double* level) {
  SimdLimitMagnitudeAbove(src, dst, len, *level);
}
inline void SimdThresholdBelowAbs64fKernel(const double* src, double* dst, int len, const double* level) {
  SimdLimitMagnitudeBelow(src, dst, len, *level);
}
inline constexpr auto& SimdThresholdAboveAbs16sKernel = SimdLimitMagnitudeAbove<int16_t>;
inline constexpr auto& SimdThresholdBelowAbs16sKernel = SimdLimitMagnitudeBelow<int16_t>;
inline constexpr auto& SimdThresholdAboveAbs32sKernel = SimdLimitMagnitudeAbove<int32_t>;
inline constexpr auto& SimdThresholdBelowAbs32sKernel = SimdLimitMagnitudeBelow<int32_t>;
