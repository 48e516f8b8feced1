#include "dsp/equalizer/EqShapeGraphModel.h"

#include <cmath>
#include <numbers>

double EqShapeGraphModel::GetResponseDb(double frequency) const {
  double power = 1;
  // This runs for every column of a graph: the filters share the sine and the cosine, and nothing complex is divided.
  const double sampleRate = m_filters.empty() ? 1 : m_filters.front().sampleRate;
  const std::complex<double> z1 = std::polar(1.0, -2 * std::numbers::pi * frequency / sampleRate), z2 = z1 * z1;
  for (const MAudioFilters::Filter& filter : m_filters)
    power *= std::norm(filter.b0 + filter.b1 * z1 + filter.b2 * z2) / std::norm(1.0 - filter.c1 * z1 - filter.c2 * z2);
  return 10 * std::log10(power);
}
