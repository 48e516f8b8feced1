#include "vector/simd.h"

int SimdDispatchLevel = SimdLevelGeneric;
