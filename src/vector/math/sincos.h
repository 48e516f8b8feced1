// Sine and cosine together, for SimdMathRun.
#pragma once

#include <cmath>

#include "vector/math/elementwise.h"

// The sine and cosine of any angle, in double precision: rounded to float they are right but for rare cases.
void SimdSinCosKernel64f(double x, double* sinOut, double* cosOut);

// Splits a large angle, |x| >= 2^17, into quarter turns and a rest: x = answer * pi/2 + out[0] + out[1], but for whole
// turns. The rest is at most about pi/4 in size and right to within 1e-23.
int SimdSinCosReduce64f(double x, double* out);

class SimdSinCos {
 public:
  static constexpr char name[] = "sSinCos_HA";

  template <bool packed>
  static int Element(const SimdMathArrays& arrays, int i) {
    const float x = arrays.src[i];
    if (std::isinf(x)) {
      arrays.dst[i] = arrays.dst2[i] = SimdDefaultNan;
      return SimdStatusDomain;
    }
    double sin, cos;
    SimdSinCosKernel64f(x, &sin, &cos);
    arrays.dst[i] = static_cast<float>(sin);
    arrays.dst2[i] = static_cast<float>(cos);
    return SimdStatusOk;
  }
};

// Within 1.4e-5, for angles up to 10000.
class SimdSinCosFast : public SimdSinCos, public SimdPackedOperation {
 public:
  static constexpr char name[] = "sSinCos_A11";
  static constexpr int results = 2;
  static constexpr bool exactAmongSpecial = true;

  [[gnu::always_inline]] static SimdInt4 Special(__m128 x) {
    return ((SimdInt4)x & 0x7FFFFFFF) > std::bit_cast<int32_t>(10000.f);
  }

  [[gnu::always_inline]] static void Packed(__m128 x, __m128* result) {
    constexpr float rounder = 0x1.8p23f;  // Leaves the nearest integer in the low bits.
    const __m128 rounded = x * 0.63661975f + rounder;
    const __m128 quarters = rounded - rounder;
    const __m128 r = ((x - quarters * 1.5703125f) - quarters * 0.0004837513f) - quarters * 7.54979e-08f;
    const __m128 z = r * r;
    const SimdUint4 sin = (SimdUint4)(((0.008163282f * z - 0.1666339f) * z + 1.f) * r);
    const SimdUint4 cos = (SimdUint4)((0.040458452f * z - 0.49976057f) * z + 1.f);

    const SimdUint4 quadrant = (SimdUint4)rounded & 3;
    const SimdUint4 odd = -(quadrant & 1);
    result[0] = (__m128)(((cos & odd) | (sin & ~odd)) ^ (quadrant & 2) << 30);
    result[1] = (__m128)(((sin & odd) | (cos & ~odd)) ^ ((quadrant + 1) & 2) << 30);
  }
};
