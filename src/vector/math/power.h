// Powers of floats, for SimdMathRun. Results beyond the range of floats become infinity or 0 without a warning.
#pragma once

#include <cmath>

#include "vector/math/elementwise.h"

// x^y from a logarithm and an exponential in double precision, without a warning of its own. The logarithm is right to
// a few 1e-12, so with x next to 1 and a very large y the result can be 3 units off in the last place.
float SimdPowElement32f(float x, float y, int& status);

// Every case that std::pow settles by rule, and the warnings. A pole reports SimdStatusDomain too.
float SimdPowSpecial32f(float x, float y, int& status);

template <bool packed>
int SimdPowAt(const SimdMathArrays& arrays, int i, float y) {
  const float x = arrays.src[i];
  int status = SimdStatusOk;
  if (packed)
    arrays.dst[i] = SimdPowElement32f(x, y, status);
  else if ((std::isnan(x) || std::isnan(y)) && x != 1 && y != 0)
    // The x87 unit decides which of two NaNs survives; it makes it quiet.
    arrays.dst[i] = static_cast<float>(static_cast<long double>(x) + y);
  else
    arrays.dst[i] = SimdPowSpecial32f(x, y, status);
  return status;
}

// Each element to a power of its own.
class SimdPow {
 public:
  template <bool packed>
  static int Element(const SimdMathArrays& arrays, int i) {
    return SimdPowAt<packed>(arrays, i, arrays.src2[i]);
  }
};

class SimdPowConst {
 public:
  explicit SimdPowConst(float exponent) : m_exponent(exponent) {}

  template <bool packed>
  int Element(const SimdMathArrays& arrays, int i) const {
    return SimdPowAt<packed>(arrays, i, m_exponent);
  }

 private:
  const float m_exponent;
};

// Powers that are products: no special values, no warnings.
template <int power>
class SimdPowSmall : public SimdPackedOperation {
 public:
  template <bool packed>
  static int Element(const SimdMathArrays& arrays, int i) {
    const float x = arrays.src[i];
    arrays.dst[i] = Product(x);
    return SimdStatusOk;
  }

  [[gnu::always_inline]] static SimdInt4 Special(__m128) { return SimdInt4{}; }

  [[gnu::always_inline]] static void Packed(__m128 x, __m128* result) { result[0] = Product(x); }

 private:
  template <class Number>
  static Number Product(Number x) {
    if constexpr (power == 2) return x * x;
    if constexpr (power == 3) return x * x * x;
    if constexpr (power == 4) return (x * x) * (x * x);
  }
};
