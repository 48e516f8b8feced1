#include "dsp/analyzer/MSpectralAnalyzerAdvanced.h"

#include <algorithm>

#include "dsp/simd/vectors.h"

void MSpectralAnalyzerAdvanced::SetSampleRate(double sampleRate) {
  MLockGuard guard(lock);
  m_sampleRate = sampleRate;
  ApplySettings();
}

void MSpectralAnalyzerAdvanced::ApplySettings() {
  MLockGuard guard(lock);
  if (m_sampleRate > 0) {
    const int32_t fftSize = settings.superResolution ? 2048 : 1 << std::clamp(settings.fftSizePow, 10, 18);
    m_analyzer.Setup({m_sampleRate, fftSize, settings.windowType, std::clamp(settings.timeResolution, 0.0, 1.0),
                      std::clamp(settings.peakDetection, 0.0, 1.0),
                      std::clamp(settings.peakDetectionThreshold, -100.0, 0.0)});
    ConfigureSources(fftSize);
  }
  if (m_display) m_display->Invalidate();
}

void MSpectralAnalyzerAdvanced::ConfigureSources(int32_t fftSize) {
  MSpectralAnalysisSource::Configuration configuration;
  configuration.fftSize = fftSize;
  configuration.sampleRate = m_analyzer.GetAnalysisRate();
  configuration.levelCount = settings.superResolution ? MSpectralAnalysisSource::kLevels : 1;
  const int32_t step = std::max(fftSize >> std::clamp(settings.overlapPow, 0, 12), 1);
  configuration.keptSamples = (fftSize - step) / 4 * 4;
  configuration.averageLength = std::clamp(settings.averageLength, 0.0, 1.0);

  if (settings.enabled || settings.sonogramEnabled) {
    for (int32_t i = 0; i < kSpectrumKinds; ++i)
      configuration.kinds[i] = settings.enabled && settings.curves[i].enabled;
    configuration.kinds[0] |= settings.sonogramEnabled;  // which is drawn from the average
    m_mainSource.Configure(configuration);
    if (settings.channelMode == MSpectralAnalyzerChannelMode::LeftAndRight) m_secondSource.Configure(configuration);
  }
  for (const AddedSource& added : m_addedSources) {
    configuration.kinds = {};
    configuration.kinds[static_cast<size_t>(added.kind)] = true;
    added.source->Configure(configuration);
  }
}

void MSpectralAnalyzerAdvanced::Reset() {
  MLockGuard guard(lock);
  m_mainSource.Reset();
  m_secondSource.Reset();
  for (const AddedSource& added : m_addedSources) added.source->Reset();
}

void MSpectralAnalyzerAdvanced::SetDisplay(MSpectralAnalyzerDisplay* display) {
  MLockGuard guard(lock);
  m_display = display;
}

void MSpectralAnalyzerAdvanced::AddSource(MSpectralAnalysisSource* source, MSpectrumKind kind) {
  MLockGuard guard(lock);
  m_addedSources.push_back({source, kind});
  ApplySettings();
}

void MSpectralAnalyzerAdvanced::FeedInput(const float* const* channels, int32_t n, int32_t channelCount) {
  if (!IsRunning()) return;
  FeedChannels(channels, n, channelCount, m_mainSource);
  if (settings.channelMode == MSpectralAnalyzerChannelMode::LeftAndRight && channelCount > 1)
    m_analyzer.Feed(m_secondSource, channels[1], n);
}

void MSpectralAnalyzerAdvanced::FeedSilence(int32_t n) {
  if (!IsRunning()) return;
  m_analyzer.Feed(m_mainSource, nullptr, n);
  if (settings.channelMode == MSpectralAnalyzerChannelMode::LeftAndRight) m_analyzer.Feed(m_secondSource, nullptr, n);
  for (const AddedSource& added : m_addedSources) m_analyzer.Feed(*added.source, nullptr, n);
}

void MSpectralAnalyzerAdvanced::FeedSourceAnalysis(const float* const* channels, int32_t n, int32_t channelCount,
                                                   MSpectralAnalysisSource& source) {
  if (m_display && !settings.freeze) FeedChannels(channels, n, channelCount, source);
}

void MSpectralAnalyzerAdvanced::FeedChannels(const float* const* channels, int32_t n, int32_t channelCount,
                                             MSpectralAnalysisSource& source) {
  if (channelCount < 2 || settings.channelMode != MSpectralAnalyzerChannelMode::Mix) {
    const bool isRight = channelCount > 1 && settings.channelMode == MSpectralAnalyzerChannelMode::Right;
    return m_analyzer.Feed(source, channels[isRight], n);
  }
  constexpr int32_t kChunk = 512;
  float mix[kChunk];
  for (int32_t done = 0; done < n; done += kChunk) {
    const int32_t count = std::min(n - done, kChunk);
    std::fill_n(mix, count, 0.0f);
    for (int32_t i = 0; i < channelCount; ++i)
      if (channels[i]) AddScaledVector(mix, channels[i] + done, count, 1.0f / static_cast<float>(channelCount));
    m_analyzer.Feed(source, mix, count);
  }
}
