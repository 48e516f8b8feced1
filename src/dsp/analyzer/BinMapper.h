// From the bins of a Fourier transform to the frequencies that are shown, for a range of them. Both spectra hold
// natural logarithms.
//
// Where the shown frequencies lie closer than the bins, the curve runs smoothly between them; further up each takes the
// highest bin that it stands for, so that narrow peaks are not lost.
#pragma once

#include <array>

#include "dsp/analyzer/MSpectrum.h"

class BinMapper {
 public:
  static constexpr float kSilence = -200;

  // Both ends of the range are included.
  void Setup(int32_t fftSize, double sampleRate, int32_t first, int32_t last);

  // Writes the range of the spectrum. Above half the sample rate there is silence.
  void Map(const float* bins, MSpectrum& spectrum) const;

 private:
  int32_t m_fftSize = 0;
  double m_sampleRate = 0;
  int32_t m_first = 0;
  int32_t m_last = -1;
  int32_t m_firstWide = 0;                      // from here on each frequency stands for several bins
  int32_t m_end = 0;                            // and from here on for none
  std::array<int32_t, kSpectrumPoints> m_bins;  // the bin below each frequency
  MSpectrum m_fractions;                        // how far the frequency lies above it
};
