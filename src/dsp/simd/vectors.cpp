#include "dsp/simd/vectors.h"

#include <algorithm>
#include <cmath>

#include "vector/dispatch/loop.h"

void ScaleVectorInPlace(float* data, int32_t n, float k) { ScaleVector(data, data, n, k); }

void ScaleVector(float* dst, const float* src, int32_t n, float k) {
  const __m128 factor = _mm_set1_ps(k);
  SimdMap(
      dst, n, [=](__m128 x) { return _mm_mul_ps(x, factor); }, src);
}

void AddScaledVector(float* dst, const float* src, int32_t n, float k) {
  const __m128 factor = _mm_set1_ps(k);
  SimdMap(
      dst, n, [=](__m128 sum, __m128 x) { return _mm_add_ps(sum, _mm_mul_ps(x, factor)); }, dst, src);
}

void ClampVectorInPlace(float* data, int32_t n, float low, float high) {
  const __m128 lowest = _mm_set1_ps(low), highest = _mm_set1_ps(high);
  // Both answer their second argument when one is not a number.
  SimdMap(
      data, n, [=](__m128 x) { return _mm_max_ps(lowest, _mm_min_ps(highest, x)); }, data);
}

float FindPeakAbsolute(const float* data, int32_t n) {
  float lowest = 0, highest = 0;
  SimdMinMax32f(data, n, &lowest, &highest);
  return std::max(-lowest, highest);
}

void ApplyGeometricRamp(float* values, double r) {
  if (std::fabs(r - 1) < 1e-50) return;
  double factor = 1;
  for (int32_t i = 0; i < 1024; ++i) {
    values[i] = static_cast<float>(values[i] * factor);
    factor *= r;
  }
}

void StretchArrayLinear(float* values, int32_t n, int32_t m) {
  if (n < 1 || m < 2 || n == m) return;
  if (n == 1) {
    std::fill_n(values + 1, m - 1, values[0]);
    return;
  }
  const double ratio = static_cast<double>(n - 1) / (m - 1);
  const auto interpolate = [&](int32_t i) {
    const double t = i * ratio;
    const int32_t j = static_cast<int32_t>(t);
    const double f = t - j;
    values[i] = static_cast<float>((1 - f) * values[j] + f * values[j + 1]);
  };
  // In the order that reads every value before it is overwritten.
  if (n < m) {
    values[m - 1] = values[n - 1];
    for (int32_t i = m - 2; i > 0; --i) interpolate(i);
  } else {
    for (int32_t i = 1; i < m - 1; ++i) interpolate(i);
    values[m - 1] = values[n - 1];
  }
}
