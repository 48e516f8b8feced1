#include "dsp/simd/polynomials.h"

#include <emmintrin.h>

#include <algorithm>

namespace {

void Store(double* out, __m128d first, __m128d second) {
  _mm_storeu_pd(out, first);
  _mm_storeu_pd(out + 2, second);
}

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
    return quadratic(_mm_sqrt_pd(_mm_max_pd(a * x + b, _mm_setzero_pd())) * scale + offset);
  });
}

#define INSTANTIATE(T)                                                           \
  template void FillPolynomial(T*, double, double, int32_t, const double(&)[2]); \
  template void FillPolynomial(T*, double, double, int32_t, const double(&)[3]); \
  template void FillPolynomial(T*, double, double, int32_t, const double(&)[4]); \
  template void FillPolynomial(T*, double, double, int32_t, const double(&)[5]); \
  template void FillWarpedQuadratic(T*, double, double, int32_t, const double(&)[3], const SquareRootWarp&);
INSTANTIATE(float)
INSTANTIATE(double)
#undef INSTANTIATE
