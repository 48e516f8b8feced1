// The angles of complex numbers, in radians between -pi and pi.
#pragma once

#include <emmintrin.h>

// Four angles at once, right to within 1e-6 while the larger part lies in [2^-126, 2^125). Parts that are not finite
// give NaN.
__m128 SimdAtan2Quad32f(__m128 y, __m128 x);

// From pairs of floats, or from real and imaginary parts in vectors of their own. dst may be one of the sources.
void SimdPhase32fcKernel(const float* src, float* dst, int len);
void SimdPhase32fKernel(const float* re, const float* im, float* dst, int len);
