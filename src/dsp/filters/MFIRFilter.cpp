/*
 * Convolves blocks with the taps, either tap by tap or through spectra. Both ways start from
 * Extend, which puts a longer copy into m_work, so Filter may overwrite the source. The spectrum
 * of the taps is made on demand and kept while the transform size stays the same. ProcessPeriod
 * goes its own way and reads only the taps.
 */
#include "dsp/filters/MFIRFilter.h"

#include <algorithm>
#include <bit>

#include "dsp/simd/vectors.h"

void MFIRFilter::SetTaps(const float* taps, int32_t halfLength) {
  const int32_t count = 2 * halfLength + 1;
  m_halfLength = halfLength;
  m_taps.AppendFill(count - m_taps.Count(), 0);
  std::copy_n(taps, count, m_taps.Data());
  // The size alone would not tell Filter that the taps are others.
  m_isSpectrumValid = false;
}

void MFIRFilter::ProcessBlockPadded(float* destination, const float* source, int32_t n, bool allowFFT) {
  if (n > 0) Filter(destination, Extend(source, n, Ends::Padded), n, allowFFT);
}

void MFIRFilter::ProcessBlock(float* destination, const float* source, int32_t n, bool allowFFT) {
  if (n > 0) Filter(destination, Extend(source, n, Ends::Periodic), n, allowFFT);
}

void MFIRFilter::ProcessPeriod(float* period, MRealFFT& fft, float* work) const {
  const int32_t n = fft.GetSize();
  std::fill_n(work, n, 0.0f);
  // The middle tap lands on index 0, so nothing is shifted: with halfLength 2 and n 8, the five
  // taps go to 2, 1, 0, 7, 6. The mask needs a power of two; taps beyond a period add up.
  for (int32_t i = 0; i <= 2 * m_halfLength; ++i) work[(m_halfLength - i) & (n - 1)] += GetTaps()[i];
  fft.Forward(work);
  fft.Forward(period);
  MultiplySpectra(period, work, n);
  fft.Inverse(period);
}

float* MFIRFilter::Extend(const float* source, int32_t n, Ends ends) {
  // Room for the transform too.
  const auto size = static_cast<int32_t>(std::bit_ceil(static_cast<uint32_t>(n + 2 * m_halfLength)));
  m_work.AppendFill(size - m_work.Count(), 0);
  float* const block = std::copy_n(source, n, m_work.Data() + m_halfLength) - n;
  for (int32_t i = 0; i < m_halfLength; ++i) {
    // The remainder lets a period shorter than halfLength repeat several times.
    const int32_t distance = ends == Ends::Periodic ? i % n : n - 1;
    block[-1 - i] = source[n - 1 - distance];
    block[n + i] = source[distance];
  }
  return m_work.Data();
}

void MFIRFilter::Filter(float* destination, float* extended, int32_t n, bool allowFFT) {
  const int32_t tapCount = 2 * m_halfLength + 1, count = n + 2 * m_halfLength;
  if (!allowFFT || m_halfLength <= 30) {
    ScaleVector(destination, extended, n, GetTaps()[0]);
    for (int32_t i = 1; i < tapCount; ++i) AddScaledVector(destination, extended + i, n, GetTaps()[i]);
    return;
  }
  const auto size = static_cast<int32_t>(std::bit_ceil(static_cast<uint32_t>(count)));
  if (!m_isSpectrumValid || m_spectrum.GetSize() != size) m_spectrum.Compute(m_taps.Data(), tapCount, size);
  m_isSpectrumValid = true;
  std::fill(extended + count, extended + size, 0.0f);
  m_spectrum.Convolve(extended);
  // The transform is circular: what wraps around falls into the first 2 * halfLength values, which
  // are skipped.
  std::copy_n(extended + 2 * m_halfLength, n, destination);
}
