#include "dsp/equalizer/EqShapeGraphModel.h"

#include <cmath>
#include <numbers>

double EqShapeGraphModel::GetResponseDb(double frequency) const {
  double power = 1;
  for (const MAudioFilters::Filter& filter : m_filters)
    power *= std::norm(filter.GetResponse(2 * std::numbers::pi * frequency / filter.sampleRate));
  return 10 * std::log10(power);
}
