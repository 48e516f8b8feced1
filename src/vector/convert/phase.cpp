/*
 * Computes angles in radians, four at a time, from imaginary and real parts. SimdAtan2Quad32f
 * folds each point to a ratio of at most 1, approximates the arctangent there by a quotient of two
 * polynomials, and undoes the folds in reverse order. SimdPhase32fcKernel first separates
 * interleaved pairs, while SimdPhase32fKernel passes on parts that are separate already.
 */
#include "vector/convert/phase.h"

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "vector/dispatch/loop.h"

namespace {

using Bits = int32_t __attribute__((vector_size(16)));

__m128 Select(Bits mask, __m128 yes, __m128 no) { return (__m128)((mask & (Bits)yes) | (~mask & (Bits)no)); }

// The processor's estimate, with its error squared by one step of Newton's.
__m128 Reciprocal(__m128 x) {
  const __m128 estimate = _mm_rcp_ps(x);
  return (2.f - x * estimate) * estimate;
}

}  // namespace

__m128 SimdAtan2Quad32f(__m128 y, __m128 x) {
  constexpr int32_t sign = INT32_MIN;
  const __m128 absX = (__m128)((Bits)x & ~sign), absY = (__m128)((Bits)y & ~sign);

  // The arctangent of a ratio of at most 1. Patterns of positive floats compare like the floats.
  const Bits steep = (Bits)absY > (Bits)absX;
  const __m128 numerator = Select(steep, absX, absY), larger = Select(steep, absY, absX);
  // When both parts are 0, 0 / 2 gives 0; the estimate for a zero divisor is infinite and would
  // end in NaN.
  const __m128 denominator = Select((Bits)larger == 0, _mm_set1_ps(2), larger);
  const __m128 t = numerator * Reciprocal(denominator), s = t * t;
  const __m128 p = (((0.00856118929f * s + 0.280504555f) * s + 1.12023401f) * s + 1.f) * t;
  const __m128 q = ((0.0490175895f * s + 0.565030992f) * s + 1.45356715f) * s + 1.f;
  const __m128 flat = Reciprocal(q) * p;

  const __m128 right = Select(steep, 1.57079637f - flat, flat);
  // Tests the sign bit, so -0 counts as negative. For y = 1, x = -1, flat is pi/4 and the angle
  // 3pi/4.
  const __m128 angle = Select((Bits)x < 0, 3.14159274f - right, right);
  return (__m128)((Bits)angle | ((Bits)y & sign));
}

void SimdPhase32fcKernel(const float* src, float* dst, int len) {
  const auto four = [](const float* from, float* to) {
    const __m128 low = SimdLoad4(from), high = SimdLoad4(from + 4);
    const __m128 re = _mm_shuffle_ps(low, high, _MM_SHUFFLE(2, 0, 2, 0));
    const __m128 im = _mm_shuffle_ps(low, high, _MM_SHUFFLE(3, 1, 3, 1));
    SimdStore4(to, SimdAtan2Quad32f(im, re));
  };
  int i = 0;
  for (; i + 4 <= len; i += 4) four(src + 2 * ptrdiff_t{i}, dst + i);
  if (i == len) return;
  // Up to three numbers remain; zeros fill the vector, and their angles are not copied out.
  float last[8] = {}, angles[4];
  std::memcpy(last, src + 2 * ptrdiff_t{i}, (len - i) * 2 * sizeof(float));
  four(last, angles);
  std::memcpy(dst + i, angles, (len - i) * sizeof(float));
}

void SimdPhase32fKernel(const float* re, const float* im, float* dst, int len) {
  SimdMap(dst, len, SimdAtan2Quad32f, im, re);
}
