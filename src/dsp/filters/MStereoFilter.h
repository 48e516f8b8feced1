// A filter over two channels at once, each in a lane of its own. Lives in registers for the length of a block.
#pragma once

#include <emmintrin.h>

#include "dsp/filters/MIIRFilterRunner.h"

struct MStereoFilter {
  __m128d b0, b1, b2, c1, c2;
  __m128d x1, x2, y1, y2;

  // A channel without a runner starts from silence, and is not remembered.
  void Load(const MIIRFilterRunner* left, const MIIRFilterRunner* right) {
    static constexpr MIIRFilterRunner kSilent;
    const MIIRFilterRunner &l = left ? *left : kSilent, &r = right ? *right : kSilent;
    x1 = _mm_set_pd(r.x1, l.x1);
    x2 = _mm_set_pd(r.x2, l.x2);
    y1 = _mm_set_pd(r.y1, l.y1);
    y2 = _mm_set_pd(r.y2, l.y2);
  }
  void Save(MIIRFilterRunner* left, MIIRFilterRunner* right) const {
    if (left) *left = {x1[0], x2[0], y1[0], y2[0]};
    if (right) *right = {x1[1], x2[1], y1[1], y2[1]};
  }

  __m128d Step(__m128d x) {
    // The latest output is waited for, and comes last.
    const __m128d y = b0 * x + b1 * x1 + (b2 * x2 + c2 * y2) + c1 * y1;
    Remember(x, y);
    return y;
  }
  void Remember(__m128d x, __m128d y) {
    x2 = x1;
    x1 = x;
    y2 = y1;
    y1 = y;
  }
};
