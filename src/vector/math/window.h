// The analysis windows behind the entry points, also for complex vectors (pairs of floats; len counts pairs) and from
// one vector to another.
//
// A window is symmetric, 0 at both ends and, where len is odd, 1 in the middle: that element keeps its bits. src may be
// dst; nothing is checked.
#pragma once

#include "vector/simd.h"

void SimdWindowBartlettCopy(const float* src, float* dst, int len);
void SimdWindowBartlettComplexCopy(const float* src, float* dst, int len);

void SimdWindowHannCopy(const float* src, float* dst, int len);
void SimdWindowHannComplexCopy(const float* src, float* dst, int len);

// (alpha + 1) / 2 - cos(x) / 2 - alpha / 2 * cos(2x).
void SimdWindowBlackmanCopy(const float* src, float* dst, int len, float alpha);
void SimdWindowBlackmanComplexCopy(const float* src, float* dst, int len, float alpha);

// The Blackman window of any alpha in place, with the checks of an entry point, by level.
extern int (*const SimdWindowBlackmanAlpha32fTable[SimdLevelCount])(float* srcDst, int len, float alpha);
