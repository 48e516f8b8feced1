/*
 * Turns samples into the logarithms of magnitude spectra. Feed takes them in chunks and lowers
 * high sample rates, Append collects them in the block of a level, and AnalyzeBlock deals with
 * each full block: its new samples go on to the next level at half the rate, then its spectrum
 * goes to the level's processors. What has been fed so far is kept in the source; filters, tables
 * and working memory are shared by all sources, so they are fed one at a time. Setup must come
 * first, with the FFT size that the source is configured for.
 */
#include "dsp/analyzer/MSpectralAnalyzer.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "dsp/simd/vectors.h"
#include "vector/simd.h"

namespace {

// The first sample that is kept lies at the phase, which moves on to the next samples.
int32_t KeepEvery(int32_t factor, float* samples, int32_t n, int32_t& phase) {
  // This works in place, as count never passes i. Factor 2 on 5 samples from phase 0 keeps 0, 2
  // and 4 and leaves phase 1, where the next call starts.
  int32_t count = 0, i = phase;
  for (; i < n; i += factor) samples[count++] = samples[i];
  phase = i - n;
  return count;
}

}  // namespace

int32_t MSpectralAnalyzer::GetDecimationFactor(double sampleRate) {
  if (sampleRate <= 100000) return 1;
  // Looks for the largest power of two that leaves at least 50 kHz. For 192 kHz, 3.84 is cut to 3
  // and raised to 4, but 48 kHz is too low, so the factor is 2.
  const auto factor = static_cast<int32_t>(std::bit_ceil(static_cast<uint32_t>(sampleRate / 50000)));
  return sampleRate / factor < 50000 ? factor / 2 : factor;
}

int32_t MSpectralAnalyzer::GetWindowLength(const Parameters& parameters) {
  const int32_t size = parameters.fftSize;
  const int32_t shortest = std::min(static_cast<int32_t>(GetAnalysisRate(parameters.sampleRate) * 0.02), size);
  // At 44.1 kHz and 4096 points the shortest is 882; a resolution of 0.5 adds a quarter of the
  // other 3214, which gives 1685.
  return shortest + static_cast<int32_t>((size - shortest) * std::pow(1 - parameters.timeResolution, 2));
}

bool MSpectralAnalyzer::HasTablesFor(const Parameters& parameters) const {
  return parameters.fftSize == m_fft.GetSize() && parameters.windowType == m_window.GetType() &&
         GetWindowLength(parameters) == m_window.GetLength();
}

void MSpectralAnalyzer::Setup(const Parameters& parameters) {
  if (parameters.sampleRate != m_sampleRate) {
    m_sampleRate = parameters.sampleRate;
    m_decimationFactor = GetDecimationFactor(m_sampleRate);
    if (m_decimationFactor > 1) m_decimation.SetupLowPass(24900, m_sampleRate, 4);
    m_halving.SetupLowPass(1, 4, 4);
  }
  if (!HasTablesFor(parameters)) {
    m_fft.SetSize(parameters.fftSize);
    m_block.resize(parameters.fftSize);
    m_spectrum.resize(parameters.fftSize / 2);
    m_window.Create(GetWindowLength(parameters), parameters.windowType);
  }
  m_peakDetection = parameters.peakDetection;
  m_peakDetectionThreshold = parameters.peakDetectionThreshold;
}

void MSpectralAnalyzer::Feed(MSpectralAnalysisSource& source, const float* samples, int32_t n) {
  if (source.m_configuration.fftSize != m_fft.GetSize()) return;
  float chunk[kChunk];
  for (int32_t done = 0; done < n; done += kChunk) {
    int32_t count = std::min(n - done, kChunk);
    for (int32_t i = 0; i < count; ++i) {
      const float sample = samples ? samples[done + i] : 0;
      chunk[i] = std::fabs(sample) < 1e10f ? sample : 0;  // one that is no number would stay in the means for ever
    }
    if (m_decimationFactor > 1) {
      m_decimation.Process(source.m_decimation.data(), chunk, chunk, count);
      count = KeepEvery(m_decimationFactor, chunk, count, source.m_decimationPhase);
    }
    Append(source, 0, chunk, count);
  }
}

void MSpectralAnalyzer::Append(Source& source, int32_t index, const float* samples, int32_t n) {
  Source::Level& level = source.m_levels[index];
  while (n > 0) {
    const int32_t count = std::min(n, m_fft.GetSize() - level.filled);
    std::copy_n(samples, count, level.block.data() + level.filled);
    samples += count;
    n -= count;
    level.filled += count;
    if (level.filled == m_fft.GetSize()) AnalyzeBlock(source, index);
  }
}

void MSpectralAnalyzer::AnalyzeBlock(Source& source, int32_t index) {
  Source::Level& level = source.m_levels[index];
  // Comes first, because all levels share the memory of the transform.
  if (index + 1 < source.m_configuration.levelCount) FeedNextLevel(source, index);
  ComputeSpectrum(level.block.data());
  for (const auto& processor : level.processors)
    if (processor) processor->Add(m_spectrum.data());

  level.filled = source.m_configuration.keptSamples;
  // Moves the end of the block to its front, only after the next level and the transform have read
  // it.
  std::copy(level.block.end() - level.filled, level.block.end(), level.block.begin());
  if (index == 0 && source.listener) source.listener->OnNewSpectrum(source);
}

void MSpectralAnalyzer::FeedNextLevel(Source& source, int32_t index) {
  Source::Level& level = source.m_levels[index];
  float chunk[kChunk];
  for (int32_t i = source.m_configuration.keptSamples; i < m_fft.GetSize(); i += kChunk) {
    const int32_t count = std::min(m_fft.GetSize() - i, kChunk);
    m_halving.Process(level.halving.data(), level.block.data() + i, chunk, count);
    // Starting at 0 for each chunk is right only while the count is even: the kept samples are a
    // multiple of 4, as are the block and the chunk.
    int32_t phase = 0;
    Append(source, index + 1, chunk, KeepEvery(2, chunk, count, phase));
  }
}

void MSpectralAnalyzer::ComputeSpectrum(const float* block) {
  const int32_t size = m_fft.GetSize(), binCount = size / 2, length = m_window.GetLength();
  MultiplyVectorsScaled(m_block.data(), block, m_window.GetValues(), length, 1 / m_window.GetSum());
  std::fill(m_block.begin() + length, m_block.end(), 0.0f);
  m_fft.Forward(m_block.data());
  m_block[1] = 0;  // the value at half the sample rate, which has no bin
  SimdMagnitude32fc(m_block.data(), m_spectrum.data(), binCount);
  if (m_peakDetection > 1e-20) EmphasizePeaks();
  // Keeps the logarithm finite: a bin of 0 would give minus infinity.
  SimdThresholdBelowInPlace32f(m_spectrum.data(), binCount, 1e-10f);
  SimdLn32f(m_spectrum.data(), m_spectrum.data(), binCount);
}

void MSpectralAnalyzer::EmphasizePeaks() {
  float* const x = m_spectrum.data();
  const auto count = static_cast<int32_t>(m_spectrum.size());
  float highest = 0;
  SimdMax32f(x, count, &highest);
  const float threshold = highest * static_cast<float>(std::pow(10, m_peakDetectionThreshold / 20));
  const auto attenuation = static_cast<float>(std::pow(10, -6 * m_peakDetection));
  float before1 = 0, before2 = 0;  // the two in front, as they were
  for (int32_t i = 0; i < count; ++i) {
    const float value = x[i];
    // The bins above i are still untouched, those below may be lowered already, hence the two
    // copies. Two equal neighbours make no peak, nor do the two bins at either end, whose
    // neighbours would lie outside.
    const bool isPeak = i >= 2 && i < count - 2 && value > threshold && value > before1 && before1 > before2 &&
                        value > x[i + 1] && x[i + 1] > x[i + 2];
    if (!isPeak) x[i] *= attenuation;
    before2 = before1;
    before1 = value;
  }
}
