// Memory and thresholds beyond the entry points, by level. Arguments and statuses are those of the entry points.
#pragma once

#include "vector/simd.h"

extern int (*const SimdCopy64fTable[SimdLevelCount])(const double* src, double* dst, int len);

enum SimdRelation : int { SimdRelationLess = 0, SimdRelationGreater = 4 };
// Replaces the elements that stand in the relation to `level` by it. Refuses any other relation.
extern int (*const SimdThresholdInPlace32fTable[SimdLevelCount])(float* srcDst, int len, float level, int relation);
