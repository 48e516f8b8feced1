// The simplest low-pass: follows a value within a time constant. Level followers and meters are made of it.
#pragma once

#include <cmath>

// The feedback for a time constant in samples; 0 follows at once.
inline double OnePoleCoefficient(double samples) { return std::fabs(samples) < 1e-50 ? 0 : std::exp(-1 / samples); }

struct MOnePoleSmoother {
  double state = 0;
  double inputGain;
  double feedback;

  explicit MOnePoleSmoother(double samples = 256) { SetTime(samples); }

  void SetTime(double samples) {
    feedback = OnePoleCoefficient(samples);
    inputGain = 1 - feedback;
  }
  double Step(double x) { return state = inputGain * x + feedback * state; }
};
