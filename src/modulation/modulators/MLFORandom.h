// The source of a modulator that wanders at random, but takes the same way whenever the host plays the same place.
#pragma once

#include "modulation/modulators/MLFOProjection.h"
#include "plugin/MHostTimeRecord.h"

class MLFORandom {
 public:
  MLFORandom();

  MLFOProjection projection{"Randomizer"};
  MPluginParameter speed;       // at 0 it turns every beat, at 1 twice as often
  MPluginParameter smoothness;  // from straight lines to a smooth curve

  void Store(const MXMLExchange& exchange);
  void InitProcessing(double sampleRate);

  // Answers 0 to about 1, as it is after so many samples.
  double Process(const MHostTimeRecord& time, int32_t length);

 private:
  double m_sampleRate = 0;
  double m_position = 0;  // in beats, while the host has none
};
