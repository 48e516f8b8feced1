// The spectrum of a short frame, with zeros behind it up to the size of the transform. Blocks of that size are
// convolved with the frame by it: long filters run this way.
#pragma once

#include "core/containers/MList.h"
#include "dsp/spectrum/MRealFFT.h"

class MFrameSpectrum {
 public:
  // The size is a power of two that holds the frame.
  void Compute(const float* frame, int32_t count, int32_t size);
  int32_t GetSize() const { return m_fft.GetSize(); }
  const float* GetValues() const { return m_values.Data(); }

  // In place, and around the ends: what runs over the end of the block comes out at its start.
  void Convolve(float* block);

 private:
  MRealFFT m_fft;
  MList<float> m_values;
};
