// A filter over two channels at once, each in a lane of its own. Lives in registers for the length of a block.
#pragma once

#include <emmintrin.h>

#include "dsp/filters/MIIRFilterRunner.h"

struct MStereoFilter {
  __m128d b0, b1, b2, c1, c2;
  __m128d z1, z2;

  // A channel without a runner starts from silence, and is not remembered.
  void Load(const MIIRFilterRunner* left, const MIIRFilterRunner* right) {
    z1 = _mm_set_pd(right ? right->z1 : 0, left ? left->z1 : 0);
    z2 = _mm_set_pd(right ? right->z2 : 0, left ? left->z2 : 0);
  }
  void Save(MIIRFilterRunner* left, MIIRFilterRunner* right) const {
    if (left) *left = {_mm_cvtsd_f64(z1), _mm_cvtsd_f64(z2)};
    if (right) *right = {_mm_cvtsd_f64(_mm_unpackhi_pd(z1, z1)), _mm_cvtsd_f64(_mm_unpackhi_pd(z2, z2))};
  }

  __m128d Step(__m128d x) {
    const __m128d y = _mm_add_pd(_mm_mul_pd(b0, x), z1);
    z1 = _mm_add_pd(_mm_add_pd(_mm_mul_pd(b1, x), z2), _mm_mul_pd(c1, y));
    z2 = _mm_add_pd(_mm_mul_pd(b2, x), _mm_mul_pd(c2, y));
    return y;
  }
};
