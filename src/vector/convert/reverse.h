// Vectors back to front. The elements are moved as they are, whatever they mean.
#pragma once

#include <cstdint>
#include <utility>

#include "vector/convert/transform.h"
#include "vector/simd.h"

// The vectors must not overlap.
template <class Element>
void SimdReverse(const Element* src, Element* dst, int len) {
  const auto* const from = reinterpret_cast<const SimdElement<Element>*>(src);
  auto* const to = reinterpret_cast<SimdElement<Element>*>(dst);
  for (int i = 0; i < len; i++) to[i] = from[len - 1 - i];
}
inline constexpr auto& SimdReverse8uKernel = SimdReverse<uint8_t>;
inline constexpr auto& SimdReverse16uKernel = SimdReverse<uint16_t>;
inline constexpr auto& SimdReverse32uKernel = SimdReverse<uint32_t>;

template <class Element>
void SimdReverseInPlace(Element* srcDst, int len) {
  auto* const x = reinterpret_cast<SimdElement<Element>*>(srcDst);
  for (int i = 0; i < len / 2; i++) std::swap(x[i], x[len - 1 - i]);
}
inline constexpr auto& SimdReverseInPlace8uKernel = SimdReverseInPlace<uint8_t>;
inline constexpr auto& SimdReverseInPlace16uKernel = SimdReverseInPlace<uint16_t>;
inline constexpr auto& SimdReverseInPlace32uKernel = SimdReverseInPlace<uint32_t>;

// The same with the checks and the status of an entry point.
inline int SimdReverse32u(const uint32_t* src, uint32_t* dst, int len) {
  if (!src || !dst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  SimdReverse(src, dst, len);
  return SimdStatusOk;
}
inline int SimdReverseInPlace32u(uint32_t* srcDst, int len) {
  if (!srcDst) return SimdStatusNullPointer;
  if (len <= 0) return SimdStatusSizeError;
  SimdReverseInPlace(srcDst, len);
  return SimdStatusOk;
}
