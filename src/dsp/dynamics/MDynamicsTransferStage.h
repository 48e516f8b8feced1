// Changes the dynamics of a signal along a drawn curve, which tells the new level for each level.
#pragma once

#include "dsp/curves/MEnvelopeComputer.h"

class MDynamicsTransferStage {
 public:
  // On which scale the curve runs as it was drawn between its points.
  enum class Domain { Linear, SquareRoot, Logarithmic };

  void PrepareTransferCurve(const MEnvelope& curve, Domain domain);

  // The factor that takes a level to its new one. Silence stays.
  double GetGain(double level);

 private:
  Domain m_domain = Domain::Linear;
  MEnvelopeComputer m_curve;
};
