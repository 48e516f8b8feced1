// Fill, copy and move. Values travel as bit patterns. The C library knows the processor and its caches better than a
// choice among six levels could, so all levels run the same code.
#include <cstring>

#include "vector/dispatch/loop.h"
#include "vector/dispatch/variants.h"
#include "vector/memory/copiesAndThresholds.h"

namespace {

template <class Element>
int Zero(Element* dst, int len) {
  if (!dst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  std::memset(dst, 0, len * sizeof(Element));
  return SimdStatusOk;
}

template <int>
int SimdZero32fAt(float* dst, int len) {
  return Zero(dst, len);
}

template <int>
int SimdZero64fAt(double* dst, int len) {
  return Zero(dst, len);
}

template <int>
int SimdSet32fAt(float value, float* dst, int len) {
  return SimdMap(dst, len, [value = _mm_set1_ps(value)] { return value; });
}

template <int>
int SimdSet64fAt(double value, double* dst, int len) {
  if (!dst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  SimdDouble* const x = dst;
  for (int i = 0; i < len; i++) x[i] = value;
  return SimdStatusOk;
}

template <class Element>
int Move(const Element* src, Element* dst, int len) {
  if (!src || !dst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  std::memmove(dst, src, len * sizeof(Element));
  return SimdStatusOk;
}

template <int>
int SimdMove32fAt(const float* src, float* dst, int len) {
  return Move(src, dst, len);
}

// A copy that allows for overlap costs no more than one that doesn't.
template <int>
int SimdCopy32fAt(const float* src, float* dst, int len) {
  return Move(src, dst, len);
}

template <int>
int SimdCopy64fAt(const double* src, double* dst, int len) {
  return Move(src, dst, len);
}

}  // namespace

int (*const SimdCopy64fTable[])(const double* src, double* dst, int len) = SIMD_ALL_LEVELS(SimdCopy64fAt);

#define SIMD_ENTRY SIMD_DEFINE_VARIANTS
#include "vector/memory/memory.def"
#undef SIMD_ENTRY
