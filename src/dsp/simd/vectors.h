// The everyday arithmetic on blocks of samples that the vector library does not have. Any address will do, a count
// below 1 does nothing, and every result is rounded to float.
#pragma once

#include <cstdint>

void ScaleVectorInPlace(float* data, int32_t n, float k);
// dst = src * k; both may be the same block.
void ScaleVector(float* dst, const float* src, int32_t n, float k);
// dst += src * k
void AddScaledVector(float* dst, const float* src, int32_t n, float k);
// dst = a ka + b kb
void MixVectors(float* dst, const float* a, float ka, const float* b, float kb, int32_t n);
// dst = a b k
void MultiplyVectorsScaled(float* dst, const float* a, const float* b, int32_t n, float k);
// From one block to another: data = from + (data - from) way, with a way from 0 to 1.
void FadeVectorInPlace(float* data, const float* from, const float* way, int32_t n);
// Not-a-number stays, and `low` wins when it lies above `high`.
void ClampVectorInPlace(float* data, int32_t n, float low, float high);

// Multiplies the value at i by r^i: tilts a curve of 1024 points whose frequencies are spaced by a constant ratio.
void ApplyGeometricRamp(float* values, double r);

// Makes m values of the first n, by linear interpolation; the first and the last stay. Needs room for the larger count.
void StretchArrayLinear(float* values, int32_t n, int32_t m);

// 0 for an empty block.
float SumVector(const float* values, int32_t n);
float SumOfMagnitudes(const float* values, int32_t n);
float SumOfSquares(const float* values, int32_t n);
float FindPeakAbsolute(const float* values, int32_t n);  // the largest magnitude

// dst = src (gain + i step) at i. Both may be the same block.
void MultiplyByRamp(float* dst, const float* src, int32_t n, float gain, float step);

// --- Stereo. An output may be either input.

// From -1, where the left output has both channels and the right one is silent, to 1.
void PanStereo(float* outLeft, float* outRight, const float* inLeft, const float* inRight, int32_t n, float gain,
               float pan);
void LeftRightToMidSide(const float* left, const float* right, float* mid, float* side, int32_t n);
void MidSideToLeftRight(const float* mid, const float* side, float* left, float* right, int32_t n);

// Reads samples at position + i step, on a cubic through the four around each place. The positions lie from 0 to the
// last of the `length` samples; in front of the first and behind the last there must be one more.
void ReadInterpolated(float* dst, int32_t n, const float* samples, int32_t length, double position, double step);
