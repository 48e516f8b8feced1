// The everyday arithmetic on blocks of samples that the vector library does not have. Any address will do, a count
// below 1 does nothing, and every result is rounded to float.
#pragma once

#include <cstdint>

void ScaleVectorInPlace(float* data, int32_t n, float k);
// dst = src * k; both may be the same block.
void ScaleVector(float* dst, const float* src, int32_t n, float k);
// dst += src * k
void AddScaledVector(float* dst, const float* src, int32_t n, float k);
// Not-a-number stays, and `low` wins when it lies above `high`.
void ClampVectorInPlace(float* data, int32_t n, float low, float high);

// The largest magnitude; 0 for an empty block.
float FindPeakAbsolute(const float* data, int32_t n);

// Multiplies the value at i by r^i: tilts a curve of 1024 points whose frequencies are spaced by a constant ratio.
void ApplyGeometricRamp(float* values, double r);

// Makes m values of the first n, by linear interpolation; the first and the last stay. Needs room for the larger count.
void StretchArrayLinear(float* values, int32_t n, int32_t m);
