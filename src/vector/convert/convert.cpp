// The conversions that have an entry point, with their checks.
#include <cmath>
#include <cstddef>

#include "vector/convert/phase.h"
#include "vector/convert/widen.h"
#include "vector/dispatch/loop.h"
#include "vector/dispatch/variants.h"

namespace {

// The level goes unnamed, as each variant runs the same kernel. Null pointers are reported before
// a bad length, and a length of 0 is an error too.
template <int>
int SimdConvert16sTo32fAt(const int16_t* src, float* dst, int len) {
  if (!src || !dst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  SimdConvert16sTo32fKernel(src, dst, len);
  return SimdStatusOk;
}

// A float has 24 significant bits, so beyond 2^24 not each integer has its own: 16777217 has none.
template <int>
int SimdConvert32sTo32fAt(const int32_t* src, float* dst, int len) {
  if (!src || !dst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  SimdConvert32sTo32fKernel(src, dst, len);
  return SimdStatusOk;
}

// Two products of complex numbers.
__m128 MultiplyComplex(__m128 a, __m128 b) {
  const __m128 re = _mm_shuffle_ps(b, b, _MM_SHUFFLE(2, 2, 0, 0)), im = _mm_shuffle_ps(b, b, _MM_SHUFFLE(3, 3, 1, 1));
  // Multiplies a by i, so (re, im) becomes (-im, re). With a = 1+2i and b = 3+4i, a * re is 3+6i,
  // turned * im is -8+4i, and the sum is -5+10i.
  const __m128 turned = _mm_xor_ps(_mm_shuffle_ps(a, a, _MM_SHUFFLE(2, 3, 0, 1)), _mm_set_ps(0, -0.f, 0, -0.f));
  return a * re + turned * im;
}

template <int Level>
int SimdMulComplex32fcAt(const float* a, const float* b, float* dst, int len) {
  if (!a || !b || !dst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  // Widened before doubling, since 2 * len no longer fits an int from 2^30 on.
  const ptrdiff_t floats = 2 * ptrdiff_t{len};
  if (Level == SimdLevelGeneric) {
    const SimdFloat *x = a, *y = b;
    SimdFloat* product = dst;
    for (ptrdiff_t i = 0; i < floats; i += 2) {
      // All four parts are read before either result is written, so dst may be a or b. In double
      // the products of floats are exact.
      const double xRe = x[i], xIm = x[i + 1], yRe = y[i], yIm = y[i + 1];
      product[i] = static_cast<float>(xRe * yRe - xIm * yIm);
      product[i + 1] = static_cast<float>(xRe * yIm + xIm * yRe);
    }
  } else {
    ptrdiff_t i = 0;
    for (; i + 4 <= floats; i += 4) SimdStore4(dst + i, MultiplyComplex(SimdLoad4(a + i), SimdLoad4(b + i)));
    // An odd len leaves one number; copying just two floats keeps the store inside dst.
    if (i < floats) {
      const __m128 last = MultiplyComplex(SimdLoad2(a + i), SimdLoad2(b + i));
      std::memcpy(dst + i, &last, 2 * sizeof(float));
    }
  }
  return SimdStatusOk;
}

template <int Level>
int SimdPhase32fcAt(const float* src, float* dst, int len) {
  if (!src || !dst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  // The generic level rounds a double result, the others approximate in floats, so last digits may
  // differ.
  if (Level == SimdLevelGeneric) {
    const SimdFloat* x = src;
    SimdFloat* angle = dst;
    for (ptrdiff_t i = 0; i < len; i++)
      angle[i] = static_cast<float>(std::atan2(double{x[2 * i + 1]}, double{x[2 * i]}));
  } else {
    SimdPhase32fcKernel(src, dst, len);
  }
  return SimdStatusOk;
}

}  // namespace

#define SIMD_ENTRY SIMD_DEFINE_VARIANTS
#include "vector/convert/convert.def"
#undef SIMD_ENTRY
