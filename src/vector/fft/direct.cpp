// The sizes are template arguments, and everything is inlined into the kernels at the end, where the loops are unrolled
// and the angles become constants.
#include "vector/fft/direct.h"

#include "vector/fft/complex.h"

namespace {

constexpr int kMaxPoints = 32;

// cos(2*pi*i/32) of the first quarter.
constexpr float kCosines[] = {
    1, 0.980785251f, 0.923879504f, 0.831469595f, 0.707106769f, 0.555570245f, 0.382683426f, 0.195090324f, 0};

// Turns by `angle` / 32 of a circle, clockwise forward.
template <bool Inverse>
SIMD_INLINE SimdComplex Turn(SimdComplex a, int angle) {
  for (; angle >= 8; angle -= 8) a = RotateQuarter<Inverse>(a);
  if (angle == 0) return a;
  if (angle == 4) {
    const SimdComplex quarter = RotateQuarter<Inverse>(a);
    return (a + quarter) * kCosines[4];
  }
  return Rotate<Inverse>(a, {kCosines[angle], -kCosines[8 - angle]});
}

// The complex transform of N values, by four (in the end by two) at a time, the first ones furthest apart.
template <int N, bool Inverse>
SIMD_INLINE void Complex(SimdComplex* z) {
  if constexpr (N == 2) {
    const SimdComplex sum = z[0] + z[1];
    z[1] = z[0] - z[1];
    z[0] = sum;
  } else if constexpr (N >= 4) {
    constexpr int quarter = N / 4;
    SimdComplex part[4][quarter];
#pragma GCC unroll 8
    for (int n = 0; n < quarter; n++) {
      const SimdComplex u = z[n] + z[n + 2 * quarter], v = z[n + quarter] + z[n + 3 * quarter];
      const SimdComplex w = z[n] - z[n + 2 * quarter];
      const SimdComplex t = RotateQuarter<Inverse>(z[n + quarter] - z[n + 3 * quarter]);
      constexpr int step = kMaxPoints / N;
      part[0][n] = u + v;
      part[1][n] = Turn<Inverse>(w + t, n * step);
      part[2][n] = Turn<Inverse>(u - v, 2 * n * step);
      part[3][n] = Turn<Inverse>(w - t, 3 * n * step);
    }
#pragma GCC unroll 4
    for (int q = 0; q < 4; q++) {
      Complex<quarter, Inverse>(part[q]);
#pragma GCC unroll 8
      for (int k = 0; k < quarter; k++) z[4 * k + q] = part[q][k];
    }
  }
}

// From N real values to the packed spectrum. The even part of the spectrum is that of the sums of values half the
// length apart; the odd part comes from their differences, two in a complex number.
template <int N>
SIMD_INLINE void RealForward(float* x, float factor) {
  if constexpr (N == 1) {
    x[0] *= factor;
  } else {
    constexpr int half = N / 2, quarter = N / 4;
    float sum[half], difference[half];
#pragma GCC unroll 16
    for (int n = 0; n < half; n++) {
      sum[n] = (x[n] + x[n + half]) * factor;
      difference[n] = (x[n] - x[n + half]) * factor;
    }
    if constexpr (N == 2) {
      x[0] = sum[0];
      x[1] = difference[0];
    } else {
      RealForward<half>(sum, 1);
      x[0] = sum[0];
      x[1] = sum[1];
#pragma GCC unroll 8
      for (int k = 1; k < quarter; k++) {
        x[4 * k] = sum[2 * k];
        x[4 * k + 1] = sum[2 * k + 1];
      }
      SimdComplex odd[quarter];
#pragma GCC unroll 8
      for (int n = 0; n < quarter; n++) {
        odd[n] = Turn<false>({difference[n], -difference[n + quarter]}, n * (kMaxPoints / N));
      }
      Complex<quarter, false>(odd);
#pragma GCC unroll 8
      for (int j = 0; j < quarter; j++) {
        const int k = 4 * j + 1;
        const SimdComplex bin = k < half ? odd[j] : Conjugate(odd[j]);
        x[2 * (k < half ? k : N - k)] = bin.re;
        x[2 * (k < half ? k : N - k) + 1] = bin.im;
      }
    }
  }
}

// From the packed spectrum of N real values to the values: those at even places are the inverse of the spectrum folded
// in half, those at odd places that of its differences, turned.
template <int N>
SIMD_INLINE void RealInverse(float* x, float factor) {
  if constexpr (N == 1) {
    x[0] *= factor;
  } else if constexpr (N == 2) {
    const float sum = (x[0] + x[1]) * factor;
    x[1] = (x[0] - x[1]) * factor;
    x[0] = sum;
  } else {
    constexpr int half = N / 2, quarter = N / 4;
    float even[half], odd[half];
    const SimdComplex middle = SimdComplex{x[half], x[half + 1]} * factor * 2;
    even[0] = (x[0] + x[1]) * factor;
    odd[0] = (x[0] - x[1]) * factor;
    even[1] = middle.re;
    odd[1] = -middle.im;
#pragma GCC unroll 8
    for (int k = 1; k < quarter; k++) {
      const SimdComplex a = {x[2 * k], x[2 * k + 1]}, b = {x[N - 2 * k], -x[N - 2 * k + 1]};
      const SimdComplex sum = (a + b) * factor;
      const SimdComplex difference = Turn<true>((a - b) * factor, k * (kMaxPoints / N));
      even[2 * k] = sum.re;
      even[2 * k + 1] = sum.im;
      odd[2 * k] = difference.re;
      odd[2 * k + 1] = difference.im;
    }
    RealInverse<half>(even, 1);
    RealInverse<half>(odd, 1);
#pragma GCC unroll 16
    for (int n = 0; n < half; n++) {
      x[2 * n] = even[n];
      x[2 * n + 1] = odd[n];
    }
  }
}

template <int N, bool Inverse>
void RealKernel(const float* src, float* dst, float factor) {
  float x[N];
  __builtin_memcpy(x, src, sizeof x);
  if constexpr (Inverse) {
    RealInverse<N>(x, factor);
  } else {
    RealForward<N>(x, factor);
  }
  __builtin_memcpy(dst, x, sizeof x);
}

template <int N, bool Inverse>
void ComplexKernel(const float* src, float* dst, float factor) {
  SimdComplex z[N];
  __builtin_memcpy(z, src, sizeof z);
  Complex<N, Inverse>(z);
#pragma GCC unroll 32
  for (int k = 0; k < N; k++) z[k] = z[k] * factor;
  __builtin_memcpy(dst, z, sizeof z);
}

template <bool Inverse>
constexpr SimdFftDirectKernels kKernels = {
    {RealKernel<1, Inverse>, RealKernel<2, Inverse>, RealKernel<4, Inverse>, RealKernel<8, Inverse>,
     RealKernel<16, Inverse>, RealKernel<32, Inverse>},
    {ComplexKernel<1, Inverse>, ComplexKernel<2, Inverse>, ComplexKernel<4, Inverse>, ComplexKernel<8, Inverse>,
     ComplexKernel<16, Inverse>, ComplexKernel<32, Inverse>}};

}  // namespace

const SimdFftDirectKernels SimdFftDirectTable[2] = {kKernels<false>, kKernels<true>};
