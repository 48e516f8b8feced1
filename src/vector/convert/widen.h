// Integers to floating-point numbers. Only 32-bit integers beyond 2^24 are rounded on their way to a float.
//
// Like all kernels of this folder these check nothing, take any address, and serve every level.
#pragma once

#include <cstdint>

#include "vector/convert/transform.h"

template <class Integer, class Number>
void SimdWiden(const Integer* src, Number* dst, int len) {
  SimdTransform(src, dst, len, [](Integer x) { return static_cast<Number>(x); });
}

inline constexpr auto& SimdConvert8sTo32fKernel = SimdWiden<int8_t, float>;
inline constexpr auto& SimdConvert8uTo32fKernel = SimdWiden<uint8_t, float>;
inline constexpr auto& SimdConvert16sTo32fKernel = SimdWiden<int16_t, float>;
inline constexpr auto& SimdConvert16uTo32fKernel = SimdWiden<uint16_t, float>;
inline constexpr auto& SimdConvert32sTo32fKernel = SimdWiden<int32_t, float>;
inline constexpr auto& SimdConvert32sTo64fKernel = SimdWiden<int32_t, double>;
