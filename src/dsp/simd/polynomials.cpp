/*
 * Evaluates curves in double, two places to a register. Fill() turns indexes into places, hands
 * them to the curve it was given, four to a round, and leaves it to the Store() overloads to write
 * float or double. FillPowerCurve() runs its own loop over chunks of 32 instead, since its curve
 * takes several long steps. No state is kept between calls.
 */
#include "dsp/simd/polynomials.h"

#include <algorithm>

#include "vector/math/logarithm2.h"

namespace {

void Store(double* out, __m128d first, __m128d second) {
  _mm_storeu_pd(out, first);
  _mm_storeu_pd(out + 2, second);
}

// Each conversion leaves its two floats in the low half of a register, so the halves are joined
// before the store.
void Store(float* out, __m128d first, __m128d second) {
  _mm_storeu_ps(out, _mm_movelh_ps(_mm_cvtpd_ps(first), _mm_cvtpd_ps(second)));
}

// Every x comes from its index, so that long blocks don't drift.
template <class T, class Curve>
void Fill(T* out, double start, double step, int32_t count, Curve curve) {
  const __m128d origin = _mm_set1_pd(start), stride = _mm_set1_pd(step), four = _mm_set1_pd(4);
  __m128d first = _mm_set_pd(1, 0), second = _mm_set_pd(3, 2);
  const auto store = [&](T* to) { Store(to, curve(origin + first * stride), curve(origin + second * stride)); };
  for (; count >= 4; count -= 4, out += 4) {
    store(out);
    first += four;
    second += four;
  }
  // The last one to three values still take a full round, into `rest`, so that nothing is written
  // behind the end of `out`.
  if (count > 0) {
    T rest[4];
    store(rest);
    std::copy_n(rest, count, out);
  }
}

template <size_t N>
class Polynomial {
 public:
  explicit Polynomial(const double (&c)[N]) {
    for (size_t i = 0; i < N; ++i) m_c[i] = _mm_set1_pd(c[i]);
  }
  __m128d operator()(__m128d x) const {
    __m128d y = m_c[N - 1];
    // Horner's rule: of three coefficients, y is c2, then c2 x + c1, then (c2 x + c1) x + c0.
    for (size_t i = N - 1; i-- > 0;) y = y * x + m_c[i];
    return y;
  }

 private:
  __m128d m_c[N];
};

}  // namespace

template <class T, size_t N>
void FillPolynomial(T* out, double start, double step, int32_t count, const double (&c)[N]) {
  Fill(out, start, step, count, Polynomial(c));
}

template <class T>
void FillWarpedQuadratic(T* out, double start, double step, int32_t count, const double (&c)[3],
                         const SquareRootWarp& warp) {
  const __m128d a = _mm_set1_pd(warp.a), b = _mm_set1_pd(warp.b);
  const __m128d scale = _mm_set1_pd(warp.scale), offset = _mm_set1_pd(warp.offset);
  Fill(out, start, step, count, [=, quadratic = Polynomial(c)](__m128d x) {
    // The root of a number below 0 would be not-a-number; limited to 0, u is `offset` there.
    return quadratic(_mm_sqrt_pd(_mm_max_pd(a * x + b, _mm_setzero_pd())) * scale + offset);
  });
}

// Step by step for many values at a time: each step is a chain of operations that wait for one another, so that the
// processor needs several chains side by side.
template <class T>
void FillPowerCurve(T* out, double start, double step, int32_t count, double y, double height, double exponent) {
  constexpr int32_t kAtOnce = 32;
  const __m128d inverse = _mm_set1_pd(1 / exponent), zero = _mm_setzero_pd(), one = _mm_set1_pd(1);
  for (int32_t k = 0; k < count; k += kAtOnce) {
    // An odd n is rounded up to whole pairs; the spare lane is computed but not stored.
    const int32_t n = std::min(count - k, kAtOnce), pairs = (n + 1) / 2;
    __m128d x[kAtOnce / 2];
    // With exponent 2, x = 0.6 goes through 0.36, 0.64 and its root 0.8 to y + 0.2 height.
    for (int32_t i = 0; i < pairs; ++i) {
      const __m128d place = start + _mm_set_pd(k + 2 * i + 1, k + 2 * i) * step;
      x[i] = SimdLog2(_mm_min_pd(_mm_max_pd(place, zero), one)) * exponent;
    }
    for (int32_t i = 0; i < pairs; ++i) x[i] = SimdExp2(x[i]);
    // A power rounded to just above 1 would otherwise hand the logarithm a negative number.
    for (int32_t i = 0; i < pairs; ++i) x[i] = SimdLog2(_mm_max_pd(one - x[i], zero)) * inverse;
    for (int32_t i = 0; i < pairs; ++i) x[i] = y + height * (one - SimdExp2(x[i]));
    for (int32_t i = 0; i < n; ++i) out[k + i] = static_cast<T>(x[i / 2][i % 2]);
  }
}

#define INSTANTIATE(T)                                                                                       \
  template void FillPolynomial(T*, double, double, int32_t, const double(&)[2]);                             \
  template void FillPolynomial(T*, double, double, int32_t, const double(&)[3]);                             \
  template void FillPolynomial(T*, double, double, int32_t, const double(&)[4]);                             \
  template void FillPolynomial(T*, double, double, int32_t, const double(&)[5]);                             \
  template void FillWarpedQuadratic(T*, double, double, int32_t, const double(&)[3], const SquareRootWarp&); \
  template void FillPowerCurve(T*, double, double, int32_t, double, double, double);
// The templates are defined in a source file, so other types or coefficient counts need a line
// here to link.
INSTANTIATE(float)
INSTANTIATE(double)
#undef INSTANTIATE
