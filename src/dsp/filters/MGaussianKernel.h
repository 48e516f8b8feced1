// Smooths a curve: every value becomes the mean of its neighbourhood, weighted by a Gaussian.
#pragma once

#include "dsp/filters/MFIRFilter.h"

class MGaussianKernel : public MFIRFilter {
 public:
  // How far the neighbourhood reaches, in values. Nothing changes between two whole numbers.
  void SetRadius(double radius);

  // Gives the largest of the weighted neighbours instead of the mean: peaks widen and keep their height.
  void ProcessBlockPaddedMaximum(float* destination, const float* source, int32_t n);

 private:
  double m_tapSum = 1;      // before the taps were divided by it
  MList<float> m_weighted;  // work space
};
