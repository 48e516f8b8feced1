// Signals, owners and a plain double-precision transform for the tests of the FFT.
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <complex>
#include <cstring>
#include <numbers>
#include <vector>

#include "vector/simd.h"

// Noise that is the same everywhere.
inline std::vector<float> FftSignal(size_t n) {
  std::vector<float> signal(n);
  uint32_t s = 1;
  for (float& x : signal) {
    // Relies on unsigned wraparound modulo 2^32. The upper 16 bits are used because the lowest
    // ones of such a generator repeat quickly; they map to -1 up to just below 1. The first s is
    // 1015568748, whose upper half 15496 gives about -0.527.
    s = s * 1664525 + 1013904223;
    x = (static_cast<int>(s >> 16) - 32768) / 32768.0f;
  }
  return signal;
}

// The sum over j of z[j * step] * e^(sign * 2*pi*i*j*k / n) for every k below n.
inline void FftReference(const std::complex<double>* z, size_t step, std::complex<double>* result, size_t n, int sign) {
  // n must be a power of two, since each call halves it until 1 is left.
  if (n == 1) {
    *result = *z;
    return;
  }
  // The transform of the even elements goes to the first half of result, that of the odd ones to
  // the second.
  FftReference(z, 2 * step, result, n / 2, sign);
  FftReference(z + step, 2 * step, result + n / 2, n / 2, sign);
  const auto turn = std::polar(1.0, sign * 2 * std::numbers::pi / n);
  std::complex<double> w = 1;
  for (size_t k = 0; k < n / 2; k++, w *= turn) {
    // Both values are copied before their two slots are overwritten. Half a turn on, w only
    // changes its sign, so one product serves k and k + n / 2.
    const auto even = result[k], odd = result[k + n / 2] * w;
    result[k] = even + odd;
    result[k + n / 2] = even - odd;
  }
}

// The packed spectrum of real values.
inline std::vector<double> FftRealReference(const std::vector<float>& x) {
  const size_t n = x.size();
  const std::vector<std::complex<double>> z(x.begin(), x.end());
  std::vector<std::complex<double>> spectrum(n);
  FftReference(z.data(), 1, spectrum.data(), n, -1);
  std::vector<double> packed(n);
  // Real input makes the upper half of the spectrum the conjugate of the lower, so n values
  // suffice. For n = 8 the order is R0, R4, R1, I1, R2, I2, R3, I3; R0 and R4 have no imaginary
  // part to store.
  for (size_t k = 1; k < n / 2; k++) packed[2 * k] = spectrum[k].real(), packed[2 * k + 1] = spectrum[k].imag();
  if (n > 1) packed[1] = spectrum[n / 2].real();
  packed[0] = spectrum[0].real();
  return packed;
}

// A real FFT of one level, whatever the level in force.
class Fft {
 public:
  Fft(int level, int order, int flag) : level_(level) {
    EXPECT_EQ(SimdFftRealInitAlloc32fTable[level](&spec_, order, flag, 0), SimdStatusOk);
  }
  ~Fft() { EXPECT_EQ(SimdFftRealFree32fTable[level_](spec_), SimdStatusOk); }
  // The destructor frees spec_, so a copy would free it a second time.
  Fft(const Fft&) = delete;
  Fft& operator=(const Fft&) = delete;

  const SimdFftRealSpec* Spec() const { return spec_; }
  int BufferSize() const {
    // Stays -1 if the call does not write a size.
    int size = -1;
    EXPECT_EQ(SimdFftRealGetBufferSize32fTable[level_](spec_, &size), SimdStatusOk);
    return size;
  }
  void Forward(float* data, uint8_t* buffer = nullptr) const {
    EXPECT_EQ(SimdFftRealForward32fTable[level_](data, spec_, buffer), SimdStatusOk);
  }
  void Inverse(float* data, uint8_t* buffer = nullptr) const {
    EXPECT_EQ(SimdFftRealInverse32fTable[level_](data, spec_, buffer), SimdStatusOk);
  }
  // Takes the vector by value, so the transform in place leaves the caller's data alone.
  std::vector<float> Forward(std::vector<float> x) const {
    Forward(x.data());
    return x;
  }
  std::vector<float> Inverse(std::vector<float> x) const {
    Inverse(x.data());
    return x;
  }

 private:
  const int level_;
  SimdFftRealSpec* spec_ = nullptr;
};

template <class A, class B>
double LargestDifference(const A& a, const B& b, double factor = 1) {
  EXPECT_EQ(a.size(), b.size());
  double largest = 0;
  for (size_t i = 0; i < a.size(); i++) {
    const double difference = std::abs(a[i] - factor * b[i]);
    // Written as a negation so that a NaN is taken as the largest difference.
    if (!(difference <= largest)) largest = difference;
    // Any later difference would replace the NaN, because comparing with it is false again;
    // stopping here lets the caller see it.
    if (std::isnan(difference)) break;
  }
  return largest;
}
