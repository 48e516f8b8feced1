// Thresholds of the magnitudes of complex numbers. Squares are compared, so a negative level counts like a positive
// one; a number whose magnitude is the level stays as it is. src may be dst.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <type_traits>

#include "vector/convert/transform.h"
#include "vector/simd.h"

template <class Number>
struct SimdComplexOf {
  Number re, im;
};

// The square of a magnitude: exact for integers, else rounded as the number type does.
template <class Number>
auto SimdSquaredMagnitude(Number re, Number im) {
  using Square = std::conditional_t<std::is_integral_v<Number>, int64_t, Number>;
  return static_cast<Square>(re) * re + static_cast<Square>(im) * im;
}

// Limits that keep the phase. Raised from 0, which has none, a number becomes the level itself. Where `scale`
// multiplies a part by a factor, it says how the result is rounded.
template <class Number, class Scale>
void SimdLimitMagnitude(Number level, const SimdComplexOf<Number>* src, SimdComplexOf<Number>* dst, int len,
                        bool cutAbove, Scale scale) {
  const auto limit = SimdSquaredMagnitude<Number>(level, 0);
  SimdTransform(src, dst, len, [=](SimdComplexOf<Number> x) {
    const auto square = SimdSquaredMagnitude(x.re, x.im);
    // NaN is never cut and always raised.
    if (cutAbove ? !(limit < square) : limit <= square) return x;
    if (square == 0) return SimdComplexOf<Number>{level, x.im};
    using Factor = std::conditional_t<std::is_same_v<Number, float>, float, double>;
    const Factor factor = std::sqrt(static_cast<Factor>(limit) / static_cast<Factor>(square));
    return SimdComplexOf<Number>{scale(x.re, factor), scale(x.im, factor)};
  });
}

inline void SimdThreshold64fcKernel(double level, const SimdComplexOf<double>* src, SimdComplexOf<double>* dst, int len,
                                    int cutAbove) {
  SimdLimitMagnitude(level, src, dst, len, cutAbove != 0, [](double x, double factor) { return x * factor; });
}
inline void SimdThreshold32fcKernel(float level, const SimdComplexOf<float>* src, SimdComplexOf<float>* dst, int len,
                                    int cutAbove) {
  SimdLimitMagnitude(level, src, dst, len, cutAbove == 1, [](float x, float factor) { return x * factor; });
}
inline void SimdThresholdInPlace32fcKernel(float level, SimdComplexOf<float>* srcDst, int len, int cutAbove) {
  SimdThreshold32fcKernel(level, srcDst, srcDst, len, cutAbove);
}
// Cut numbers are rounded towards 0, raised ones away from it, with a little room for the error of the product.
inline void SimdThreshold16scKernel(int16_t level, const SimdComplexOf<int16_t>* src, SimdComplexOf<int16_t>* dst,
                                    int len, int cutAbove) {
  const double offset = cutAbove ? 1.25e-11 : 0.9999999999582077;
  SimdLimitMagnitude(level, src, dst, len, cutAbove != 0, [=](int16_t x, double factor) {
    const auto part = static_cast<int16_t>(std::min(std::abs(x) * factor + offset, 32767.));
    return static_cast<int16_t>(x < 0 ? -part : part);
  });
}

// Substitutes. Below or above the level, `value` takes the place of a number. What becomes of a NaN differs by
// `processor`: SSE2 replaces it below and keeps it above, the higher ones do the reverse.
template <class Number, SimdLevel processor = SimdLevelAvx>
void SimdReplaceMagnitudeBelow(const SimdComplexOf<Number>* src, SimdComplexOf<Number>* dst, int len, Number level,
                               SimdComplexOf<Number> value) {
  const auto limit = SimdSquaredMagnitude<Number>(level, 0);
  SimdTransform(src, dst, len, [=](SimdComplexOf<Number> x) {
    const auto square = SimdSquaredMagnitude(x.re, x.im);
    return (processor == SimdLevelSse2 ? !(square >= limit) : square < limit) ? value : x;
  });
}
template <class Number, SimdLevel processor = SimdLevelAvx>
void SimdReplaceMagnitudeAbove(const SimdComplexOf<Number>* src, SimdComplexOf<Number>* dst, int len, Number level,
                               SimdComplexOf<Number> value) {
  const auto limit = SimdSquaredMagnitude<Number>(level, 0);
  SimdTransform(src, dst, len, [=](SimdComplexOf<Number> x) {
    const auto square = SimdSquaredMagnitude(x.re, x.im);
    return (processor == SimdLevelSse2 ? square > limit : !(square <= limit)) ? value : x;
  });
}

inline constexpr auto& SimdThresholdBelowVal16scKernel = SimdReplaceMagnitudeBelow<int16_t>;
inline constexpr auto& SimdThresholdAboveVal16scKernel = SimdReplaceMagnitudeAbove<int16_t>;
inline constexpr auto& SimdThresholdBelowVal32fcKernel = SimdReplaceMagnitudeBelow<float>;
inline constexpr auto& SimdThresholdAboveVal32fcKernel = SimdReplaceMagnitudeAbove<float>;
template <SimdLevel processor>
inline constexpr auto& SimdThresholdBelowVal64fcKernel = SimdReplaceMagnitudeBelow<double, processor>;
template <SimdLevel processor>
inline constexpr auto& SimdThresholdAboveVal64fcKernel = SimdReplaceMagnitudeAbove<double, processor>;
template <SimdLevel processor>
void SimdThresholdBelowValInPlace64fcKernel(SimdComplexOf<double>* srcDst, int len, double level,
                                            SimdComplexOf<double> value) {
  SimdReplaceMagnitudeBelow<double, processor>(srcDst, srcDst, len, level, value);
}
template <SimdLevel processor>
void SimdThresholdAboveValInPlace64fcKernel(SimdComplexOf<double>* srcDst, int len, double level,
                                            SimdComplexOf<double> value) {
  SimdReplaceMagnitudeAbove<double, processor>(srcDst, srcDst, len, level, value);
}
