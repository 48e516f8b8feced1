/*
 * Setup finds the bin below each shown frequency and the fraction above it, and Map applies these
 * tables to each spectrum: it interpolates up to m_firstWide and takes maxima from there on.
 */
#include "dsp/analyzer/BinMapper.h"

#include <algorithm>

#include "vector/simd.h"

void BinMapper::Setup(int32_t fftSize, double sampleRate, int32_t first, int32_t last) {
  if (fftSize == m_fftSize && sampleRate == m_sampleRate && first == m_first && last == m_last) return;
  m_fftSize = fftSize;
  m_sampleRate = sampleRate;
  m_first = first;
  m_last = last;

  const MSpectrum& frequencies = GetSpectrumFrequencies();
  m_firstWide = last + 1;
  double previous = 0;
  int32_t i = first;
  for (; i <= last && frequencies[i] < sampleRate / 2 - 1; ++i) {
    const double position = frequencies[i] * fftSize / sampleRate;
    // The wide part never starts at the first point, because Map reads the bin before it.
    if (m_firstWide > last && i > first && position - 1 > previous) m_firstWide = i;
    previous = position;
    // Leaves room for the upper neighbour: with 1024 samples the index stops at 510, and Map reads
    // 511 too.
    m_bins[i] = std::min(static_cast<int32_t>(position), fftSize / 2 - 2);
    m_fractions[i] = static_cast<float>(position - m_bins[i]);
  }
  m_end = i;
  m_firstWide = std::min(m_firstWide, m_end);
}

void BinMapper::Map(const float* bins, MSpectrum& spectrum) const {
  for (int32_t i = m_first; i < m_firstWide; ++i) {
    const float* const bin = bins + m_bins[i];
    spectrum[i] = bin[0] + (bin[1] - bin[0]) * m_fractions[i];
  }
  // Bins 10 and 13 in a row make this take the highest of 10, 11 and 12.
  for (int32_t i = m_firstWide; i < m_end; ++i)
    SimdMax32f(bins + m_bins[i - 1], m_bins[i] - m_bins[i - 1], &spectrum[i]);
  std::fill(spectrum.begin() + m_end, spectrum.begin() + m_last + 1, kSilence);
}
