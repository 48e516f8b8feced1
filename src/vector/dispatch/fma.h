// For the few loops that are worth a second form for processors that multiply and add in one step, on registers of four
// doubles:
//
//   if (SimdHasFma()) return FilterWide(...);   a function marked SIMD_FMA
//
// Its results may differ from those of the plain form in the last digits of a double.
#pragma once

#include <immintrin.h>

#include "vector/simd.h"

inline bool SimdHasFma() {
  return SimdDispatchLevel == SimdLevelAvx && __builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma");
}

// What such a function calls with wide registers has to become a part of it. So have its lambdas.
#define SIMD_FMA __attribute__((target("avx2,fma")))
#define SIMD_FMA_INLINE __attribute__((target("avx2,fma"), always_inline))
