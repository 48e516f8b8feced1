/*
 * Does arithmetic on blocks of floats, with SSE where values can go side by side. Functions that
 * treat each value alone give an operation to SimdMap(), those that add up a block give one to
 * Sum(), and the stereo ones, with two outputs, give theirs to MapPairs(). Ramps, stretching and
 * interpolated reading run their own loops, because the index or the neighbours matter there. No
 * state is kept between calls.
 */
#include "dsp/simd/vectors.h"

#include <algorithm>
#include <cmath>

#include "vector/dispatch/loop.h"

namespace {

// Sixteen sums side by side, which are added at the end: no addition waits for the one before it.
template <class Operation>
float Sum(const float* values, int32_t n, Operation operation) {
  __m128 sums[4] = {};
  for (; n >= 16; n -= 16, values += 16)
#pragma GCC unroll 4
    for (int32_t i = 0; i < 4; ++i) sums[i] = _mm_add_ps(sums[i], operation(SimdLoad4(values + 4 * i)));
  __m128 sum = _mm_add_ps(_mm_add_ps(sums[0], sums[1]), _mm_add_ps(sums[2], sums[3]));
  for (; n >= 4; n -= 4, values += 4) sum = _mm_add_ps(sum, operation(SimdLoad4(values)));
  // All four lanes enter the sum, so the operation has to leave 0 in the three beside a single
  // value.
  for (; n > 0; --n, ++values) sum = _mm_add_ps(sum, operation(SimdLoad1(values)));
  sum = _mm_add_ps(sum, _mm_movehl_ps(sum, sum));
  return _mm_cvtss_f32(_mm_add_ss(sum, _mm_shuffle_ps(sum, sum, 1)));
}

// Two blocks from two others: operation(&x, &y) turns the inputs into the outputs.
template <class Operation>
void MapPairs(float* first, float* second, const float* a, const float* b, int32_t n, Operation operation) {
  int32_t i = 0;
  for (; i + 4 <= n; i += 4) {
    // Both inputs are read before either output is written, which lets an output be an input.
    __m128 x = SimdLoad4(a + i), y = SimdLoad4(b + i);
    operation(x, y);
    SimdStore4(first + i, x);
    SimdStore4(second + i, y);
  }
  for (; i < n; ++i) {
    __m128 x = SimdLoad1(a + i), y = SimdLoad1(b + i);
    operation(x, y);
    SimdStore1(first + i, x);
    SimdStore1(second + i, y);
  }
}

}  // namespace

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

void MixVectors(float* dst, const float* a, float ka, const float* b, float kb, int32_t n) {
  const __m128 factorA = _mm_set1_ps(ka), factorB = _mm_set1_ps(kb);
  SimdMap(
      dst, n, [=](__m128 x, __m128 y) { return _mm_add_ps(_mm_mul_ps(x, factorA), _mm_mul_ps(y, factorB)); }, a, b);
}

void MultiplyVectorsScaled(float* dst, const float* a, const float* b, int32_t n, float k) {
  const __m128 factor = _mm_set1_ps(k);
  SimdMap(
      dst, n, [=](__m128 x, __m128 y) { return _mm_mul_ps(_mm_mul_ps(x, y), factor); }, a, b);
}

void FadeVectorInPlace(float* data, const float* from, const float* way, int32_t n) {
  SimdMap(
      data, n, [](__m128 to, __m128 x, __m128 part) { return _mm_add_ps(x, _mm_mul_ps(_mm_sub_ps(to, x), part)); },
      data, from, way);
}

void ClampVectorInPlace(float* data, int32_t n, float low, float high) {
  const __m128 lowest = _mm_set1_ps(low), highest = _mm_set1_ps(high);
  // Both answer their second argument when one is not a number.
  SimdMap(
      data, n, [=](__m128 x) { return _mm_max_ps(lowest, _mm_min_ps(highest, x)); }, data);
}

void ApplyGeometricRamp(float* values, double r) {
  // Doubles next to 1 lie about 1e-16 apart, so only r = 1 itself gets out here, where nothing
  // would change.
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
  // The ends map onto the ends: from 3 values to 5 the ratio is 0.5, and value 3 is read at 1.5,
  // halfway between the old values 1 and 2. With m = 1 this would divide by 0, hence the return
  // above.
  const double ratio = static_cast<double>(n - 1) / (m - 1);
  const auto interpolate = [&](int32_t i) {
    const double t = i * ratio;
    const int32_t j = static_cast<int32_t>(t);
    const double f = t - j;
    values[i] = static_cast<float>((1 - f) * values[j] + f * values[j + 1]);
  };
  // In the order that reads every value before it is overwritten.
  if (n < m) {
    // When growing, place i needs nothing above i, so the loop runs down. The last value moves
    // first, since its old place is overwritten on the way.
    values[m - 1] = values[n - 1];
    for (int32_t i = m - 2; i > 0; --i) interpolate(i);
  } else {
    // When shrinking, place i needs nothing below i, so the loop runs up. The last place is
    // written at the end because it may still be read: from 5 values to 3, value 1 is the old
    // value 2.
    for (int32_t i = 1; i < m - 1; ++i) interpolate(i);
    values[m - 1] = values[n - 1];
  }
}

float SumVector(const float* values, int32_t n) {
  return Sum(values, n, [](__m128 x) { return x; });
}

float SumOfMagnitudes(const float* values, int32_t n) {
  const __m128 sign = _mm_set1_ps(-0.0f);
  return Sum(values, n, [=](__m128 x) { return _mm_andnot_ps(sign, x); });
}

float SumOfSquares(const float* values, int32_t n) {
  return Sum(values, n, [](__m128 x) { return _mm_mul_ps(x, x); });
}

float FindPeakAbsolute(const float* values, int32_t n) {
  // The magnitude is the larger of the two distances from 0: for -0.8 and 0.5 it is 0.8.
  float lowest = 0, highest = 0;
  SimdMinMax32f(values, n, &lowest, &highest);
  return std::max(-lowest, highest);
}

void MultiplyByRamp(float* dst, const float* src, int32_t n, float gain, float step) {
  if (step == 0) return ScaleVector(dst, src, n, gain);
  const __m128 start = _mm_set1_ps(gain), stride = _mm_set1_ps(step);
  __m128 index = _mm_set_ps(3, 2, 1, 0);
  // The gain comes from the index and not from a running sum, so rounding errors don't build up.
  // Gain 0.5 and step 0.25 begin with 0.5, 0.75, 1 and 1.25.
  const auto ramp = [&] { return _mm_add_ps(start, _mm_mul_ps(index, stride)); };
  int32_t i = 0;
  for (; i + 4 <= n; i += 4) {
    SimdStore4(dst + i, _mm_mul_ps(SimdLoad4(src + i), ramp()));
    index = _mm_add_ps(index, _mm_set1_ps(4));
  }
  for (; i < n; ++i) dst[i] = src[i] * (gain + static_cast<float>(i) * step);
}

void PanStereo(float* outLeft, float* outRight, const float* inLeft, const float* inRight, int32_t n, float gain,
               float pan) {
  // At least one of the two is 0: the channel that is panned away from is shared out, the other
  // stays where it is. At pan 0.25 and gain 1 the left output is 0.75 of the left input, and the
  // right output is the right input plus 0.25 of the left. Beyond -1 to 1 a factor would turn
  // negative.
  const float toLeft = std::max(-pan, 0.0f), toRight = std::max(pan, 0.0f);
  const __m128 leftToLeft = _mm_set1_ps(gain * (1 - toRight)), rightToLeft = _mm_set1_ps(gain * toLeft);
  const __m128 leftToRight = _mm_set1_ps(gain * toRight), rightToRight = _mm_set1_ps(gain * (1 - toLeft));
  MapPairs(outLeft, outRight, inLeft, inRight, n, [=](__m128& left, __m128& right) {
    const __m128 panned = _mm_add_ps(_mm_mul_ps(left, leftToLeft), _mm_mul_ps(right, rightToLeft));
    right = _mm_add_ps(_mm_mul_ps(left, leftToRight), _mm_mul_ps(right, rightToRight));
    left = panned;
  });
}

void LeftRightToMidSide(const float* left, const float* right, float* mid, float* side, int32_t n) {
  // Halved here, so that the way back needs no factor: 0.8 and 0.2 become 0.5 and 0.3, whose sum
  // and difference are 0.8 and 0.2 again.
  MapPairs(mid, side, left, right, n, [half = _mm_set1_ps(0.5f)](__m128& x, __m128& y) {
    const __m128 sum = _mm_mul_ps(_mm_add_ps(x, y), half);
    y = _mm_mul_ps(_mm_sub_ps(x, y), half);
    x = sum;
  });
}

void MidSideToLeftRight(const float* mid, const float* side, float* left, float* right, int32_t n) {
  MapPairs(left, right, mid, side, n, [](__m128& x, __m128& y) {
    const __m128 sum = _mm_add_ps(x, y);
    y = _mm_sub_ps(x, y);
    x = sum;
  });
}

void ReadInterpolated(float* dst, int32_t n, const float* samples, int32_t length, double position, double step) {
  if (length < 2) {
    // The cubic needs two samples: silence stands for the missing ones.
    const float few[] = {0, length > 0 ? samples[0] : 0, 0, 0};
    // The sample now has a zero in front and two behind, and the length of 2 ends the recursion.
    return ReadInterpolated(dst, n, few + 1, 2, position, step);
  }
  for (int32_t i = 0; i < n; ++i) {
    const double x = position + i * step;
    // Keeps the last position from reading too far: of 10 samples, position 9 takes j = 8 and t =
    // 1, and the farthest read is samples[10], the one behind the last.
    const int32_t j = std::min(static_cast<int32_t>(x), length - 2);
    const float t = static_cast<float>(x - j);
    const float before = samples[j - 1], from = samples[j], to = samples[j + 1], after = samples[j + 2];
    // The cubic meets `from` at t = 0 and `to` at t = 1. For the samples 1, 2, 3 and 4 square and
    // cube are 0, which leaves a straight line.
    const float slope = (to - before) / 2;
    const float square = before + 2 * to - (5 * from + after) / 2;
    const float cube = (after + 3 * (from - to) - before) / 2;
    dst[i] = from + t * (slope + t * (square + t * cube));
  }
}
