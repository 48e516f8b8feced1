// A filter with symmetric taps, applied to whole blocks: spectra, wave tables. The result lies where the block lies,
// without delay. It belongs to one thread.
#pragma once

#include "core/containers/MList.h"
#include "dsp/spectrum/MFrameSpectrum.h"

class MFIRFilter {
 public:
  // 2 * halfLength + 1 of them. At first there is a single 1.
  void SetTaps(const float* taps, int32_t halfLength);
  int32_t GetHalfLength() const { return m_halfLength; }

  // Destination and source may be the same block. Long filters run by Fourier transforms where the caller allows it.

  // The first and the last value go on beyond the ends of the block.
  void ProcessBlockPadded(float* destination, const float* source, int32_t n, bool allowFFT);
  // The block is one period of a signal.
  void ProcessBlock(float* destination, const float* source, int32_t n, bool allowFFT);
  // The same in place, by a transform that has the length of the period, and without memory of its own: `work` has room
  // for a period.
  void ProcessPeriod(float* period, MRealFFT& fft, float* work) const;

 protected:
  enum class Ends { Padded, Periodic };
  // A copy of the block with halfLength values more at both ends.
  float* Extend(const float* source, int32_t n, Ends ends);

  const float* GetTaps() const { return m_halfLength ? m_taps.Data() : &kOne; }

 private:
  static constexpr float kOne = 1;

  void Filter(float* destination, float* extended, int32_t n, bool allowFFT);

  int32_t m_halfLength = 0;
  MList<float> m_taps;
  MList<float> m_work;
  MFrameSpectrum m_spectrum;  // of the taps
  bool m_isSpectrumValid = false;
};
