/*
 * Fills a list with the values of a window function, then takes their sum and the sum of their
 * squares from the finished values. Create begins with all ones, which is already the rectangular
 * window, and the other types overwrite them. Some shapes come from the SIMD library, the rest
 * from a formula for each index.
 */
#include "dsp/spectrum/MSignalWindow.h"

#include <cmath>
#include <numbers>

#include "dsp/simd/vectors.h"
#include "vector/simd.h"

namespace {

// The modified Bessel function of the first kind and order 0.
double BesselI0(double x) {
  // Sums a power series whose summands are the squares of (x / 2)^k / k!. For x = 2 the terms are
  // 1, 1, 0.5, so the sum goes 1, 2, 2.25. It ends early once a summand hardly changes the sum.
  double sum = 1, term = 1;
  for (int k = 1; k <= 25; ++k) {
    term *= x / 2 / k;
    sum += term * term;
    if (term * term < 1e-8 * sum) break;
  }
  return sum;
}

}  // namespace

void MSignalWindow::Create(int32_t length, MSignalWindowType type) {
  using std::numbers::pi;
  m_type = type;
  m_values.Truncate(length);
  m_values.AppendFill(length - m_values.Count(), 0);
  float* const values = m_values.Data();
  SimdSet32f(1, values, length);

  // Both are 0 for a length of 1, and the formulas divide by them, hence the check below.
  const double last = length - 1, centre = last / 2;
  const auto fill = [&](auto value) {
    for (int32_t k = 0; k < length; ++k) values[k] = static_cast<float>(value(k));
  };
  // A window of a single value can only be 1.
  if (length > 1) {
    switch (type) {
      case MSignalWindowType::Rectangular: break;
      case MSignalWindowType::Hamming:
        fill([&](double k) { return 0.53836 - 0.46164 * std::cos(2 * pi * k / last); });
        break;
      case MSignalWindowType::Hann: SimdWindowHann32f(values, length); break;
      case MSignalWindowType::Blackman: SimdWindowBlackman32f(values, length); break;
      case MSignalWindowType::Cosine: fill([&](double k) { return std::sin(pi * k / last); }); break;
      case MSignalWindowType::Lanczos:
        fill([&](double k) {
          const double x = 2 * k / last - 1;
          // The middle of an odd length has x = 0, where the quotient would be 0 / 0. Its limit is
          // 1.
          return std::fabs(x) < 1e-50 ? 1 : std::sin(x) / x;
        });
        break;
      case MSignalWindowType::Bartlett: SimdWindowBartlett32f(values, length); break;
      case MSignalWindowType::Gauss:
        fill([&](double k) { return std::exp(-0.5 * std::pow((k - centre) / (0.4 * centre), 2)); });
        break;
      case MSignalWindowType::Kaiser: {
        // An attenuation of 170 gives a beta of about 17.8. Below 20 beta is 0, and every value
        // becomes 1.
        const double beta = kaiserAttenuation < 20 ? 0 : 0.1102 * (kaiserAttenuation - 8.7);
        const double highest = BesselI0(beta);
        fill([&](double k) {
          const double x = 2 * k / length - 1;
          return BesselI0(beta * std::sqrt(1 - x * x)) / highest;
        });
        break;
      }
      default: throw MException("", "Unknown signal window type.", MExceptionBadArgument);
    }
  }
  m_sum = SumVector(values, length);
  SimdDotProduct32f(values, values, length, &m_squareSum);
}
