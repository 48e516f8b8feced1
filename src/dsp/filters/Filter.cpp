/*
 * Designs a single section and tells how it behaves. Setup derives the values that depend on
 * frequency and Q once, and Compute turns them and an amplitude into coefficients, so a moving
 * gain needs only Compute. AddConstant and ScaleGain change the finished numerator, and the next
 * Compute undoes them.
 */
#include "dsp/filters/Filter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/MException.h"
#include "dsp/filters/GainFilter.h"

namespace MAudioFilters {

void Filter::Setup(FilterType newType, double newGain, double newFrequency, double newSampleRate, double newQ) {
  type = newType;
  frequency = newFrequency;
  sampleRate = newSampleRate;
  q = newQ;
  const double w0 = frequency * (2 * std::numbers::pi) / sampleRate;
  const double pole = std::exp(-w0), e = kDenormalOffset;
  // The first-order types return through this and leave gain, cosW0 and alpha as they were.
  const auto setFirstOrder = [&](double newB0, double newB1) {
    b0 = newB0;
    b1 = newB1;
    c1 = pole + e;
    b2 = c2 = 0;
  };
  switch (type) {
    case FilterType::LowPass6: return setFirstOrder(1 - pole + e, 0);
    case FilterType::HighPass6: return setFirstOrder((1 + pole) / 2 + e, e - (1 + pole) / 2);
    case FilterType::AllPass6: return setFirstOrder(pole + e, e - 1);
    default: break;
  }
  gain = newGain;
  cosW0 = std::cos(w0);
  alpha = std::sin(w0) / (2 * q);
  Compute(std::pow(10, gain / 40));
}

void Filter::SetupDifference(FilterType newType, double newGain, double newFrequency, double newSampleRate,
                             double newQ) {
  // The constant takes 1 from the gain in the middle, so 1 is added beforehand: for 0 dB the
  // filter is set up at a factor of 2, or 6.02 dB, and 1 remains. The gain field keeps the raised
  // value.
  Setup(newType, 20 * std::log10(1 + std::pow(10, newGain / 20)), newFrequency, newSampleRate, newQ);
  AddConstant(-1);
}

void Filter::Compute(double amplitude) {
  const double c = cosW0, a = alpha, k = 1 / (1 + a), e = kDenormalOffset;
  const auto set = [&](const Coefficients<double>& x) {
    b0 = x.b0;
    b1 = x.b1;
    b2 = x.b2;
    c1 = x.c1;
    c2 = x.c2;
  };
  // These types share one denominator and differ in the numerator. Everything is divided by 1 + a,
  // and c1 and c2 have their signs turned, since the recursion adds them.
  const auto setNumerator = [&](double B0, double B1, double B2) {
    set({B0 * k + e, B1 * k + e, B2 * k + e, 2 * c * k + e, (a - 1) * k + e});
  };
  switch (type) {
    case FilterType::Peak: return set(ComputePeak(*this, amplitude));
    case FilterType::LowShelf:
    case FilterType::HighShelf: return set(ComputeShelf(*this, amplitude, std::sqrt(amplitude)));
    case FilterType::LowPass: return setNumerator((1 - c) / 2, 1 - c, (1 - c) / 2);
    case FilterType::HighPass: return setNumerator((1 + c) / 2, -(1 + c), (1 + c) / 2);
    case FilterType::BandPass: return setNumerator(a, 0, -a);
    case FilterType::Notch: return setNumerator(1, -2 * c, 1);
    case FilterType::AllPass: return setNumerator(1 - a, -2 * c, 1 + a);
    default: throw MException("", "Invalid filter type.", MExceptionBadArgument);
  }
}

void Filter::AddConstant(double k) {
  // H + k over the same denominator adds k * (1 - c1 z^-1 - c2 z^-2) to the numerator. The poles
  // stay, so c1 and c2 do too.
  b0 += k;
  b1 -= k * c1;
  b2 -= k * c2;
}

void Filter::ScaleGain(double decibels) {
  const double factor = std::pow(10, decibels / 20);
  b0 *= factor;
  b1 *= factor;
  b2 *= factor;
}

std::complex<double> Filter::GetResponse(double w) const {
  const std::complex<double> z1 = std::polar(1.0, -w), z2 = z1 * z1;
  return (b0 + b1 * z1 + b2 * z2) / (1.0 - c1 * z1 - c2 * z2);
}

double Filter::GetRinging() const {
  // One that lets everything pass as it is remembers nothing that is heard.
  if (std::fabs(b1 + c1) + std::fabs(b2 + c2) < 1e-12) return 0;
  const double discriminant = c1 * c1 / 4 + c2;
  // The larger radius of the poles, the roots of z^2 - c1 z - c2. A complex pair has the radius
  // sqrt(-c2).
  const double radius = discriminant < 0 ? std::sqrt(-c2) : std::fabs(c1) / 2 + std::sqrt(discriminant);
  // Solves radius^n = 0.001: a radius of 0.99 gives about 687 samples. The limit just below 1
  // keeps the logarithm from reaching 0.
  return radius > 0 ? std::log(0.001) / std::log(std::min(radius, 1 - 1e-9)) : 0;
}

}  // namespace MAudioFilters
