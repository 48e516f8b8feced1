// Half-precision numbers: a sign, five bits of exponent and ten of fraction in 16 bits.
//
// Rounding is done on the bit patterns, so the modes of the calling thread matter only to numbers below 2^-14.
#pragma once

#include <bit>
#include <cstdint>

#include "vector/convert/narrow.h"
#include "vector/convert/transform.h"

// Exact. A NaN comes out quiet.
inline void SimdConvert16fTo32fKernel(const uint16_t* src, float* dst, int len) {
  SimdTransform(src, dst, len, [](uint16_t half) {
    uint32_t bits = (half & 0x8000u) << 16 | (half & 0x7FFFu) << 13;
    if ((half & 0x7C00) == 0x7C00) bits |= 0x7F800000;
    // From the exponents of a half to those of a float.
    return std::bit_cast<float>(bits) * 0x1p112f;
  });
}

// Drops the 13 bits of a fraction that a half has no place for; the exponent is a half's already.
inline uint32_t SimdShortenFraction(uint32_t bits, int roundMode) {
  return (roundMode == SimdRoundZero ? bits : bits + 0x0FFF + (bits >> 13 & 1)) >> 13;
}

// Numbers from 65520 become infinity or, towards zero, from 65536 the largest half.
inline void SimdConvert32fTo16fKernel(const float* src, uint16_t* dst, int len, int roundMode) {
  SimdTransform(src, dst, len, [=](float x) -> uint16_t {
    const uint32_t bits = std::bit_cast<uint32_t>(x), magnitude = bits & 0x7FFFFFFF;
    const float most = roundMode == SimdRoundZero && magnitude < 0x7F800000 ? 0x1.fffffep15f : 0x1p16f;
    const float a = std::bit_cast<float>(magnitude), limited = most < a ? most : a;
    const uint32_t half = SimdShortenFraction(std::bit_cast<uint32_t>(limited * 0x1p-112f), roundMode);
    // Only a NaN leaves more than 15 bits.
    const uint32_t whole = roundMode == SimdRoundZero ? half & 0x7FFF : std::min(half, 0x7FFFu);
    return static_cast<uint16_t>(bits >> 16 & 0x8000) | whole;
  });
}

inline void SimdConvert16sTo16fKernel(const int16_t* src, uint16_t* dst, int len, int roundMode) {
  SimdTransform(src, dst, len, [=](int16_t x) -> uint16_t {
    if (x == 0) return 0;
    const uint32_t magnitude = std::bit_cast<uint32_t>(static_cast<float>(std::abs(int{x})));
    return (x < 0 ? 0x8000 : 0) | SimdShortenFraction(magnitude - 0x38000000, roundMode);
  });
}

// x * 2^-scaleFactor, limited to what 16 bits hold. NaN becomes 0. To the nearest integer means: as the calling thread
// rounds.
inline void SimdConvert16fTo16sKernel(const uint16_t* src, int16_t* dst, int len, int roundMode, int scaleFactor) {
  const int scale = std::clamp(scaleFactor, -100, 100);
  SimdTransform(src, dst, len, [=](uint16_t half) -> int16_t {
    const int sign = half & 0x8000 ? -1 : 1, exponent = half >> 10 & 31, fraction = half & 0x03FF;
    if (exponent == 31) return fraction ? 0 : sign > 0 ? INT16_MAX : INT16_MIN;
    // Nothing reaches a half any more, in whatever direction the thread rounds.
    if (scale > 16) return 0;
    const double value = exponent ? std::ldexp(1024 + fraction, exponent - 25) : std::ldexp(fraction, -24);
    const double scaled = std::clamp(std::ldexp(sign * value, -scale), -32768., 32767.);
    return static_cast<int16_t>(roundMode == SimdRoundZero ? SimdToInteger<false>(scaled)
                                                           : SimdToInteger<true>(scaled));
  });
}
