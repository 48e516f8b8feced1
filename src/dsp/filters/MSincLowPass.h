// Designs low-pass filters as a windowed sinc: the steep ones that oversampling needs.
#pragma once

#include "core/containers/MList.h"

class MSincLowPass {
 public:
  struct Parameters {
    double cutoff;  // Hz
    double sampleRate;
    int32_t length;              // taps; an even number gets one more
    double transitionWidth = 0;  // Hz; a wide one needs fewer taps, the others stay 0
    bool isWindowed = true;      // by a Kaiser window
  };
  void Design(const Parameters& parameters);

  MList<float> taps;  // symmetric
};
