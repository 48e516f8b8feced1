#include "dsp/analyzer/MSpectralAnalysisSource.h"

#include <algorithm>

void MSpectralAnalysisSource::Configure(const Configuration& configuration) {
  if (configuration == m_configuration) return;
  MLockGuard guard(&m_lock);
  // The same bins stand for other frequencies then.
  const bool isOtherRate = configuration.sampleRate != m_configuration.sampleRate;
  m_configuration = configuration;
  double sampleRate = configuration.sampleRate;
  for (int32_t i = 0; i < kLevels; ++i, sampleRate /= 2) {
    Level& level = m_levels[i];
    const bool isUsed = i < configuration.levelCount;
    level.block.assign(isUsed ? configuration.fftSize : 0, 0);
    level.block.shrink_to_fit();
    level.filled = 0;
    level.halving = {};
    const double blocksPerSecond = sampleRate / (configuration.fftSize - configuration.keptSamples);
    constexpr int32_t kMaxHistory = 1 << 24;  // values; only the largest blocks at the highest overlap would need more
    const auto historyCount = static_cast<int32_t>(blocksPerSecond * configuration.averageLength);
    for (int32_t kind = 0; kind < kSpectrumKinds; ++kind) {
      auto& processor = level.processors[kind];
      if (!isUsed || !configuration.kinds[kind]) {
        processor.reset();
        continue;
      }
      if (!processor) processor = CreateBlockProcessor(static_cast<MSpectrumKind>(kind));
      const int32_t binCount = configuration.fftSize / 2;
      processor->Setup({binCount, std::clamp(historyCount, 1, kMaxHistory / binCount), blocksPerSecond});
      if (isOtherRate) processor->Reset();
    }
  }
}

void MSpectralAnalysisSource::Reset() {
  for (Level& level : m_levels) {
    level.filled = 0;
    for (const auto& processor : level.processors)
      if (processor) processor->Reset();
  }
}

template <class Copy>
bool MSpectralAnalysisSource::CopyLevels(MSpectrumKind kind, Bins& bins, Copy copy) const {
  const auto index = static_cast<size_t>(kind);
  if (!m_levels[0].processors[index]) return false;
  bins.fftSize = m_configuration.fftSize;
  bins.sampleRate = m_configuration.sampleRate;
  bins.levelCount = m_configuration.levelCount;
  bins.values.resize(static_cast<size_t>(bins.levelCount) * (bins.fftSize / 2));
  for (int32_t i = 0; i < bins.levelCount; ++i) copy(*m_levels[i].processors[index], bins.GetLevel(i));
  return true;
}

bool MSpectralAnalysisSource::Read(MSpectrumKind kind, Bins& bins) {
  MLockGuard guard(&m_lock);
  return CopyLevels(kind, bins, [](BlockProcessor& processor, float* values) {
    const std::vector<float>& latest = processor.GetLatest();
    std::copy(latest.begin(), latest.end(), values);
  });
}

bool MSpectralAnalysisSource::ReadWhileFeeding(MSpectrumKind kind, Bins& bins) const {
  return CopyLevels(kind, bins, [](BlockProcessor& processor, float* values) { processor.Get(values); });
}
