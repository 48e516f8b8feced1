// Sounds to test with, and what can be measured of them. At 48 kHz.
#pragma once

#include <cmath>
#include <complex>
#include <numbers>
#include <random>
#include <vector>

constexpr double kRate = 48000;

inline std::vector<float> Sine(double frequency, double amplitude, size_t n) {
  std::vector<float> samples(n);
  for (size_t i = 0; i < n; ++i)
    samples[i] = static_cast<float>(amplitude * std::sin(2 * std::numbers::pi * frequency * i / kRate));
  return samples;
}

// The largest magnitude of the second half, where the sound has settled.
inline double Peak(const std::vector<float>& samples) {
  double peak = 0;
  for (size_t i = samples.size() / 2; i < samples.size(); ++i) peak = std::max(peak, std::fabs(double(samples[i])));
  return peak;
}

// The level that the response to an impulse has at a frequency.
inline double MeasureDb(const std::vector<float>& impulse, double frequency) {
  std::complex<double> sum, z = 1;
  const std::complex<double> turn = std::polar(1.0, -2 * std::numbers::pi * frequency / kRate);
  for (const float x : impulse) {
    sum += static_cast<double>(x) * z;
    z *= turn;
  }
  return 20 * std::log10(std::abs(sum));
}

// White, and always the same.
inline std::vector<float> Noise(double amplitude, size_t n) {
  std::minstd_rand random;
  std::vector<float> samples(n);
  for (float& sample : samples) sample = static_cast<float>(amplitude * (2.0 * random() / random.max() - 1));
  return samples;
}
