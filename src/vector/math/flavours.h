// Mathematics beyond the entry points, by level: the base-10 logarithm, powers of two vectors, and the `Fast` flavours,
// which trade accuracy for speed above the generic level. Arguments and statuses are those of the entry points.
#pragma once

#include "vector/simd.h"

using SimdMathFunction = int(const float* src, float* dst, int len);

extern SimdMathFunction* const SimdLog1032fTable[SimdLevelCount];
extern int (*const SimdPow32fTable[SimdLevelCount])(const float* x, const float* y, float* r, int len);

extern SimdMathFunction* const SimdLn32fFastTable[SimdLevelCount];
extern SimdMathFunction* const SimdLog1032fFastTable[SimdLevelCount];
extern SimdMathFunction* const SimdExp32fFastTable[SimdLevelCount];
extern SimdMathFunction* const SimdSqrt32fFastTable[SimdLevelCount];
extern decltype(&SimdSinCos32f) const SimdSinCos32fFastTable[SimdLevelCount];
// Not less accurate: powers of 3 and 4 are products too.
extern decltype(&SimdPowConst32f) const SimdPowConst32fFastTable[SimdLevelCount];
// The power of two vectors has no quicker way.
inline constexpr auto& SimdPow32fFastTable = SimdPow32fTable;
