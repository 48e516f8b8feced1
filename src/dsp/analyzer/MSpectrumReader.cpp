/*
 * Turns the bins of a source, which are natural logarithms of magnitudes, into the 1024 points of
 * a spectrum of plain magnitudes. Bins are read into m_bins, deharmonized there if wanted, and
 * mapped to the points; with several levels, each covers a part of the axis and the parts are
 * faded into each other. The buffers and mappers are reused from call to call, so two threads
 * can't share a reader.
 */
#include "dsp/analyzer/MSpectrumReader.h"

#include <algorithm>
#include <cmath>

#include "dsp/simd/vectors.h"
#include "vector/simd.h"

namespace {

// Each level of a super-resolution analysis gives the spectrum between two of these, and fades into its neighbours: the
// first one reaches from the third bound to the first.
constexpr int32_t kBounds[] = {1023, 818, 613, 408, 203, 0, 0};

// The weights of the five levels add up to 1 at each point. At point 700 the first level has (700
// - 613) / 206 = 0.42 and the second 1 - (700 - 613) / 206 = 0.58. The first level doesn't fade
// towards the top, nor the last one towards the bottom.
float GetWeight(int32_t level, int32_t point) {
  const int32_t top = kBounds[level], middle = kBounds[level + 1], bottom = kBounds[level + 2];
  float weight = 1;
  if (level < 4 && point <= middle) weight *= static_cast<float>(point - bottom) / (middle - bottom + 1);
  if (level > 0 && point >= middle) weight *= 1 - static_cast<float>(point - middle) / (top - middle + 1);
  return weight;
}

}  // namespace

void MSpectrumReader::GetSpectrum(MSpectralAnalysisSource& source, MSpectrumKind kind, double deharmonize,
                                  MSpectrum& spectrum) {
  if (source.Read(kind, m_bins)) {
    Convert(deharmonize, spectrum);
  } else {
    spectrum.fill(0);
  }
}

void MSpectrumReader::GetSpectrumWhileFeeding(const MSpectralAnalysisSource& source, MSpectrumKind kind,
                                              double deharmonize, MSpectrum& spectrum) {
  if (source.ReadWhileFeeding(kind, m_bins)) {
    Convert(deharmonize, spectrum);
  } else {
    spectrum.fill(0);
  }
}

void MSpectrumReader::Reserve(const MSpectralAnalysisSource::Configuration& configuration) {
  const auto binCount = static_cast<size_t>(configuration.fftSize / 2);
  m_bins.values.reserve(binCount * configuration.levelCount);
  // One level's worth is enough, as the levels are deharmonized one after the other.
  m_original.reserve(binCount);
}

void MSpectrumReader::Convert(double deharmonize, MSpectrum& spectrum) {
  // Before the mapping, since only in evenly spaced bins does an overtone lie at a multiple of the
  // index.
  if (deharmonize > 1e-10)
    for (int32_t i = 0; i < m_bins.levelCount; ++i) Deharmonize(m_bins.GetLevel(i), deharmonize);
  if (m_bins.levelCount == 1) {
    m_mappers[0].Setup(m_bins.fftSize, m_bins.sampleRate, 0, kSpectrumPoints - 1);
    m_mappers[0].Map(m_bins.GetLevel(0), spectrum);
  } else {
    spectrum.fill(0);
    double sampleRate = m_bins.sampleRate;
    // Each level has half the sample rate of the one before it at the same transform size, hence
    // bins half as wide: 48000 Hz becomes 3000 Hz at the fifth.
    for (int32_t level = 0; level < m_bins.levelCount; ++level, sampleRate /= 2)
      CrossfadeResolution(level, sampleRate, spectrum);
  }
  SimdExp32f(spectrum.data(), spectrum.data(), kSpectrumPoints);
}

void MSpectrumReader::CrossfadeResolution(int32_t level, double sampleRate, MSpectrum& spectrum) {
  constexpr float kFloor = -23.02585f;  // ln 1e-10
  const int32_t first = kBounds[level + 2], last = kBounds[level];
  MSpectrum part;
  m_mappers[level].Setup(m_bins.fftSize, sampleRate, first, last);
  m_mappers[level].Map(m_bins.GetLevel(level), part);
  // The sum is one of logarithms, so the fade is even in decibels. The floor keeps an endlessly
  // low value from turning into NaN at a weight of 0.
  for (int32_t i = first; i <= last; ++i) spectrum[i] += std::max(part[i], kFloor) * GetWeight(level, i);
}

void MSpectrumReader::Deharmonize(float* bins, double amount) {
  const int32_t count = m_bins.fftSize / 2;
  SimdExp32f(bins, bins, count);
  float highest = 0;
  SimdMax32f(bins, count, &highest);
  if (highest > 0.00001f) {
    m_original.assign(bins, bins + count);
    // Falls steeply: an amount of 0.1 leaves 0.185, and 0.5 only 0.000015.
    const auto rest = static_cast<float>(std::pow(1 - amount, 16));
    for (int32_t harmonic = 2; harmonic <= 4; ++harmonic) {
      // Keeps a bin as far as there is something at its overtone, which may lie in any of as many bins.
      const int32_t reach = harmonic / 2;
      int32_t i = 1;
      for (; i * harmonic + reach < count; ++i) {
        // Looked up in the copy, as `bins` is changing. For bin 10 and harmonic 3 these are bins
        // 29 to 31; the loop ends before the last of them would pass the end.
        const auto overtone = m_original.begin() + i * harmonic;
        bins[i] *= rest + (1 - rest) * *std::max_element(overtone - reach, overtone + reach + 1);
      }
      bins[0] *= rest;
      ScaleVectorInPlace(bins + i, count - i, rest);
    }
    float lowered = 0;
    SimdMax32f(bins, count, &lowered);
    // Gives the highest bin its former height, since the factors above have lowered all that has
    // weak overtones.
    if (lowered > 1e-20f) ScaleVectorInPlace(bins, count, highest / lowered);
  }
  SimdLn32f(bins, bins, count);
  SimdThresholdBelowInPlace32f(bins, count, BinMapper::kSilence);
}
