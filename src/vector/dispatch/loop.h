// What the kernels share: access to numbers at any address, and the loop over a block.
#pragma once

#include <emmintrin.h>

#include <cstdint>
#include <cstring>

#include "vector/simd.h"

// Callers may pass any address, also one that is no multiple of the element's size, so plain access through a float*
// is out. Scalar loops read through variables and parameters of these types (a cast alone loses the attribute), vector
// code through the functions below.
using SimdFloat = float __attribute__((aligned(1), may_alias));
using SimdDouble = double __attribute__((aligned(1), may_alias));

inline __m128 SimdLoad4(const float* p) { return _mm_loadu_ps(p); }
inline void SimdStore4(float* p, __m128 value) { _mm_storeu_ps(p, value); }
// The first elements of a vector, the others 0.
inline __m128 SimdLoad2(const float* p) {
  const SimdDouble* pair = reinterpret_cast<const SimdDouble*>(p);
  return _mm_castpd_ps(_mm_set_sd(*pair));
}
inline __m128 SimdLoad1(const SimdFloat* p) { return _mm_set_ss(*p); }
inline void SimdStore1(SimdFloat* p, __m128 value) { *p = _mm_cvtss_f32(value); }

inline bool SimdIsAligned(const void* p, uintptr_t bytes) { return reinterpret_cast<uintptr_t>(p) % bytes == 0; }

// dst[i] = operation(src[i]...) for vectors of floats, with the checks and the status that every entry point owes its
// callers. The operation takes and gives an __m128 and serves the single elements at both ends too, so that NaN and
// zero come out the same wherever an element stands. A destination may be one of the sources, but must not overlap one
// partly.
//
// With more than StreamAbove steps of 8 elements the results bypass the cache; 0 never does.
template <int StreamAbove = 0, class Operation, class... Source>
inline int SimdMap(float* dst, int len, Operation operation, const Source*... src) {
  if (!dst || (!src || ...)) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  int i = 0;
  const auto single = [&] { SimdStore1(dst + i, operation(SimdLoad1(src + i)...)); };
  // In a long vector, stores that never cross a cache line are worth a few single elements.
  if (len >= 1024 && SimdIsAligned(dst, 4))
    for (; !SimdIsAligned(dst + i, 16); i++) single();
  if (StreamAbove > 0 && (len - i) / 8 > StreamAbove && SimdIsAligned(dst + i, 16)) {
    for (; i + 4 <= len; i += 4) _mm_stream_ps(dst + i, operation(SimdLoad4(src + i)...));
    // Another thread that is handed the vector must see what was written past the cache.
    _mm_sfence();
  }
  for (; i + 8 <= len; i += 8) {
    const __m128 low = operation(SimdLoad4(src + i)...), high = operation(SimdLoad4(src + i + 4)...);
    SimdStore4(dst + i, low);
    SimdStore4(dst + i + 4, high);
  }
  if (i + 4 <= len) {
    SimdStore4(dst + i, operation(SimdLoad4(src + i)...));
    i += 4;
  }
  for (; i < len; i++) single();
  return SimdStatusOk;
}
