// The loop of the conversions, reversals and thresholds: one operation on each element, for any types of numbers.
#pragma once

// An element as it lies in the caller's data: at any address.
template <class Number>
struct [[gnu::packed, gnu::may_alias]] SimdElement {
  Number value;
};

// dst[i] = operation(src[i]). dst may be src where the elements have the same size.
template <class From, class To, class Operation>
void SimdTransform(const From* src, To* dst, int len, Operation operation) {
  const auto* const x = reinterpret_cast<const SimdElement<From>*>(src);
  auto* const y = reinterpret_cast<SimdElement<To>*>(dst);
  for (int i = 0; i < len; i++) y[i].value = operation(x[i].value);
}
