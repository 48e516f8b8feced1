/*
 * Builds Gaussian taps for the FIR filter and can also take the largest weighted neighbour, for
 * which it multiplies the taps by their former sum again.
 */
#include "dsp/filters/MGaussianKernel.h"

#include <cmath>

#include "dsp/simd/vectors.h"

void MGaussianKernel::SetRadius(double radius) {
  const auto halfLength = static_cast<int32_t>(std::ceil(radius));
  if (halfLength == GetHalfLength()) return;
  // The weight falls to exp(-4), about 0.018, at the radius. Radius 2 gives 1, 0.368 and 0.018,
  // with a sum of 1.772 over both sides.
  const auto weight = [&](int32_t distance) { return std::exp(-std::pow(2 * distance / radius, 2)); };
  m_tapSum = 1;
  for (int32_t k = 1; k <= halfLength; ++k) m_tapSum += 2 * weight(k);
  m_weighted.AppendFill(2 * halfLength + 1 - m_weighted.Count(), 0);
  float* const middle = m_weighted.Data() + halfLength;
  for (int32_t k = 0; k <= halfLength; ++k) middle[-k] = middle[k] = static_cast<float>(weight(k) / m_tapSum);
  SetTaps(m_weighted.Data(), halfLength);
}

void MGaussianKernel::ProcessBlockPaddedMaximum(float* destination, const float* source, int32_t n) {
  if (n <= 0) return;
  const float* const extended = Extend(source, n, Ends::Padded);
  const auto undoSum = static_cast<float>(m_tapSum);
  m_weighted.AppendFill(n - m_weighted.Count(), 0);
  // The middle weight is 1 again, so a peak keeps its height.
  ScaleVector(destination, extended, n, GetTaps()[0] * undoSum);
  for (int32_t k = 1; k <= 2 * GetHalfLength(); ++k) {
    ScaleVector(m_weighted.Data(), extended + k, n, GetTaps()[k] * undoSum);
    SimdMaxEveryInPlace32f(m_weighted.Data(), destination, n);
  }
}
