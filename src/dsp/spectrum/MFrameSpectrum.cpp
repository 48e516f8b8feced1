/*
 * Convolves by multiplying spectra: Compute() sets the transform size and stores the frame's
 * spectrum, so it must run before Convolve() takes a block.
 */
#include "dsp/spectrum/MFrameSpectrum.h"

void MFrameSpectrum::Compute(const float* frame, int32_t count, int32_t size) {
  m_fft.SetSize(size);
  m_values.AppendFill(size - m_values.Count(), 0);
  std::copy_n(frame, count, m_values.Data());
  std::fill_n(m_values.Data() + count, size - count, 0.0f);
  m_fft.Forward(m_values.Data());
}

void MFrameSpectrum::Convolve(float* block) {
  m_fft.Forward(block);
  MultiplySpectra(block, m_values.Data(), m_fft.GetSize());
  m_fft.Inverse(block);
}
