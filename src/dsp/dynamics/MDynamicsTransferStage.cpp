/*
 * Computes the gain for a level from a curve on the scale of its domain: PrepareTransferCurve
 * moves the points onto that scale once, and GetGain takes each level there, looks up the new
 * level, converts it back and divides by the old one.
 */
#include "dsp/dynamics/MDynamicsTransferStage.h"

#include <cmath>

#include "dsp/curves/MEnvelope.h"

void MDynamicsTransferStage::PrepareTransferCurve(const MEnvelope& curve, Domain domain) {
  m_domain = domain;
  MEnvelope converted = curve;
  if (domain == Domain::Logarithmic) {
    // Logarithms run negative, down to -30 for the floor of 1e-30 below.
    converted.minX = converted.minY = -300;
    converted.maxX = converted.maxY = 300;
  }
  for (MEnvelope::Point* point : converted.points) {
    for (double* value : {&point->x, &point->y}) {
      if (domain == Domain::SquareRoot) *value = std::sqrt(std::max(*value, 0.0));
      if (domain == Domain::Logarithmic) *value = std::log10(std::max(*value, 1e-30));
    }
  }
  converted.Validate();
  m_curve.Build(converted);
}

double MDynamicsTransferStage::GetGain(double level) {
  if (level <= 1e-10) return 1;
  switch (m_domain) {
    // With a level of 0.25 and a curve value of 0.4 at 0.5, this gives 0.16 / 0.25 = 0.64.
    case Domain::SquareRoot: return std::pow(m_curve.GetValueAt(std::sqrt(level)), 2) / level;
    case Domain::Logarithmic: return std::pow(10, m_curve.GetValueAt(std::log10(level))) / level;
    default: return m_curve.GetValueAt(level) / level;
  }
}
