// One section of a filter, of first or second order: what it was designed for, and its coefficients. It computes
//
//   y[n] = b0 x[n] + b1 x[n-1] + b2 x[n-2] + c1 y[n-1] + c2 y[n-2]
//
// A filter knows nothing of the signals that it runs over. Their past lies in an MIIRFilterRunner for each channel, so
// that any number of channels share a filter, and it can be designed anew between two blocks without a break.
#pragma once

#include <complex>

#include "dsp/filters/FilterType.h"

namespace MAudioFilters {

// Added to every coefficient, so that no signal fades into numbers that slow the processor down.
constexpr double kDenormalOffset = 1e-15f;

struct Filter {
  FilterType type = FilterType::Peak;
  double gain = 0;  // dB
  double frequency = 0;
  double sampleRate = 0;
  double q = 0;

  // What Compute needs of a second-order design.
  double cosW0 = 0;
  double alpha = 0;

  // At first the signal passes.
  double b0 = 1, b1 = 0, b2 = 0;
  double c1 = 0, c2 = 0;

  // Needs a frequency below half the sample rate.
  void Setup(FilterType type, double gain, double frequency, double sampleRate, double q);

  // What a filter adds to a signal, as loud as the given gain in the middle: a band heard alone.
  void SetupDifference(FilterType type, double gain, double frequency, double sampleRate, double q);

  // Gives a second-order filter another gain: 10^(dB / 40). Cheap enough for every sample. Throws for the first-order
  // types, which have no gain.
  void Compute(double amplitude);

  // Adds a constant to the transfer function: -1 leaves of a peak what it adds to the signal.
  void AddConstant(double k);
  void ScaleGain(double decibels);

  // At an angular frequency in radians a sample.
  std::complex<double> GetResponse(double w) const;

  // After how many samples it has lost 60 dB of what it remembers of a sound.
  double GetRinging() const;
};

}  // namespace MAudioFilters
