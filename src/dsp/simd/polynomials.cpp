#include "dsp/simd/polynomials.h"

#include <emmintrin.h>

#include <algorithm>
#include <array>
#include <bit>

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

using Uint2 = uint64_t __attribute__((vector_size(16)));

// What brings a logarithm near to that of 1: 1/c and log2 c for a c in each 256th from 1 to 2, the first being 1
// itself.
struct alignas(16) LogarithmRow {
  double reciprocal, logarithm;
};
constexpr std::array<LogarithmRow, 256> kLogarithms = [] {
  std::array<LogarithmRow, 256> rows{};
  rows[0] = {1, 0};
  for (int j = 1; j < 256; ++j) rows[j] = {1 / (1 + (j + 0.5) / 256), __builtin_log2(1 + (j + 0.5) / 256)};
  return rows;
}();

// The patterns of 2^(j/128), less j * 2^45, so that n * 2^45 makes them 2^(n/128) for every n that ends in j.
constexpr std::array<uint64_t, 128> kPowers = [] {
  std::array<uint64_t, 128> powers{};
  for (uint64_t j = 0; j < 128; ++j) powers[j] = std::bit_cast<uint64_t>(__builtin_exp2(j / 128.0)) - (j << 45);
  return powers;
}();

// log2 x, for x from 0 to 1, right to a few 1e-13. That of 0 is -1000.
[[gnu::always_inline]] inline __m128d Logarithm(__m128d x) {
  const Uint2 bits = (Uint2)_mm_max_pd(x, _mm_set1_pd(0x1p-1000));
  const __m128d power = (__m128d)((bits >> 52) | 0x4330000000000000) - (0x1p52 + 1023);
  const __m128d mantissa = (__m128d)((bits & 0x000FFFFFFFFFFFFF) | 0x3FF0000000000000);
  const auto place = (__m128i)(bits >> 44);
  const __m128d low = _mm_load_pd(&kLogarithms[_mm_extract_epi16(place, 0) & 0xFF].reciprocal);
  const __m128d high = _mm_load_pd(&kLogarithms[_mm_extract_epi16(place, 4) & 0xFF].reciprocal);
  const __m128d r = mantissa * _mm_unpacklo_pd(low, high) - 1.0;
  const __m128d series = (((-0.25 * r + 1 / 3.0) * r - 0.5) * r + 1.0) * r;
  return series * 1.4426950408889634 + (power + _mm_unpackhi_pd(low, high));
}

// 2^x for x up to 0, right to a few 1e-12 of it. Below -1000 it stays the same.
[[gnu::always_inline]] inline __m128d PowerOfTwo(__m128d x) {
  constexpr double rounder = 0x1.8p52;  // Leaves the nearest integer in the low bits.
  const __m128d t = _mm_max_pd(x, _mm_set1_pd(-1000)) * 128.0, rounded = t + rounder;
  const auto n = (__m128i)rounded;
  const Uint2 fraction = {kPowers[_mm_extract_epi16(n, 0) & 127], kPowers[_mm_extract_epi16(n, 4) & 127]};
  const __m128d power = (__m128d)(fraction + ((Uint2)n << 45));
  const __m128d r = (t - (rounded - rounder)) * (0.6931471805599453 / 128);
  return power + power * (((r * (1 / 6.0) + 0.5) * r + 1.0) * r);
}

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

// Step by step for many values at a time: each step is a chain of operations that wait for one another, so that the
// processor needs several chains side by side.
template <class T>
void FillPowerCurve(T* out, double start, double step, int32_t count, double y, double height, double exponent) {
  constexpr int32_t kAtOnce = 32;
  const __m128d inverse = _mm_set1_pd(1 / exponent), zero = _mm_setzero_pd(), one = _mm_set1_pd(1);
  for (int32_t k = 0; k < count; k += kAtOnce) {
    const int32_t n = std::min(count - k, kAtOnce), pairs = (n + 1) / 2;
    __m128d x[kAtOnce / 2];
    for (int32_t i = 0; i < pairs; ++i) {
      const __m128d place = start + _mm_set_pd(k + 2 * i + 1, k + 2 * i) * step;
      x[i] = Logarithm(_mm_min_pd(_mm_max_pd(place, zero), one)) * exponent;
    }
    for (int32_t i = 0; i < pairs; ++i) x[i] = PowerOfTwo(x[i]);
    for (int32_t i = 0; i < pairs; ++i) x[i] = Logarithm(_mm_max_pd(one - x[i], zero)) * inverse;
    for (int32_t i = 0; i < pairs; ++i) x[i] = y + height * (one - PowerOfTwo(x[i]));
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
INSTANTIATE(float)
INSTANTIATE(double)
#undef INSTANTIATE
