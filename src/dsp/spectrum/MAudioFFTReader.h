// Cuts a stream of samples into overlapping frames and hands the spectrum of each to whoever derives from it.
#pragma once

#include "core/MObject.h"
#include "core/containers/MList.h"
#include "dsp/spectrum/MRealFFT.h"
#include "dsp/spectrum/MSignalWindow.h"

class MAudioFFTReader : public MObject {
 public:
  void Process(const float* samples, int32_t n);

 protected:
  // A power of two.
  explicit MAudioFFTReader(int32_t frameSize);

  // The part of each frame that the next one begins with, from 0 up to 1.
  void SetOverlap(double overlap);
  // The next frame is made of new samples alone.
  void ForgetSamples() { m_fill = 0; }
  int32_t GetFrameSize() const { return m_input.Count(); }
  int32_t GetHop() const { return m_hop; }

  // The packed spectrum of a frame.
  virtual void AnalyseFrame(const float* spectrum) = 0;

 private:
  MList<float> m_input;
  MList<float> m_spectrum;
  int32_t m_fill = 0;
  int32_t m_hop;  // samples from one frame to the next
  MSignalWindow m_window;
  MRealFFT m_fft;
};
