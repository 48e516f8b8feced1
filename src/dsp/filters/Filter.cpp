#include "dsp/filters/Filter.h"

#include <cmath>
#include <numbers>

#include "core/MException.h"

namespace MAudioFilters {

void Filter::Setup(FilterType newType, double newGain, double newFrequency, double newSampleRate, double newQ) {
  type = newType;
  frequency = newFrequency;
  sampleRate = newSampleRate;
  q = newQ;
  const double w0 = frequency * (2 * std::numbers::pi) / sampleRate;
  const double pole = std::exp(-w0), e = kDenormalOffset;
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

void Filter::Compute(double amplitude) {
  const double A = amplitude, c = cosW0, a = alpha;
  double B0, B1, B2, A0 = 1 + a, A1 = -2 * c, A2 = 1 - a;
  switch (type) {
    case FilterType::Peak:
      B0 = 1 + a * A;
      B1 = -2 * c;
      B2 = 1 - a * A;
      A0 = 1 + a / A;
      A2 = 1 - a / A;
      break;
    case FilterType::LowShelf:
    case FilterType::HighShelf: {
      // One is the mirror image of the other.
      const double m = type == FilterType::LowShelf ? c : -c, sign = type == FilterType::LowShelf ? 1 : -1;
      const double s = 2 * std::sqrt(A) * a;
      B0 = A * ((A + 1) - (A - 1) * m + s);
      B1 = sign * 2 * A * ((A - 1) - (A + 1) * m);
      B2 = A * ((A + 1) - (A - 1) * m - s);
      A0 = (A + 1) + (A - 1) * m + s;
      A1 = sign * -2 * ((A - 1) + (A + 1) * m);
      A2 = (A + 1) + (A - 1) * m - s;
      break;
    }
    case FilterType::LowPass:
      B1 = 1 - c;
      B0 = B2 = B1 / 2;
      break;
    case FilterType::HighPass:
      B1 = -(1 + c);
      B0 = B2 = -B1 / 2;
      break;
    case FilterType::BandPass:
      B0 = a;
      B1 = 0;
      B2 = -a;
      break;
    case FilterType::Notch:
      B0 = B2 = 1;
      B1 = -2 * c;
      break;
    case FilterType::AllPass:
      B0 = 1 - a;
      B1 = -2 * c;
      B2 = 1 + a;
      break;
    default: throw MException("", "Invalid filter type.", MExceptionBadArgument);
  }
  const double k = 1 / A0, e = kDenormalOffset;
  b0 = B0 * k + e;
  b1 = B1 * k + e;
  b2 = B2 * k + e;
  c1 = e - A1 * k;
  c2 = e - A2 * k;
}

void Filter::AddConstant(double k) {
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

}  // namespace MAudioFilters
