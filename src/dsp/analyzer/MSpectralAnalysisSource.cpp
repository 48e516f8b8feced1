/*
 * Builds the block processors for each level and kind, exchanges them when the configuration
 * changes, and copies their results out. Configure lets Prepare do the costly building before
 * Adopt takes the lock, and Adopt carries over processors whose data still fit. Read takes
 * published results, while ReadWhileFeeding asks the processors directly.
 */
#include "dsp/analyzer/MSpectralAnalysisSource.h"

#include <algorithm>
#include <cmath>

void MSpectralAnalysisSource::Configure(const Configuration& configuration) {
  if (configuration == m_configuration) return;
  Prepared prepared = Prepare(configuration);
  Adopt(prepared);
}

MSpectralAnalysisSource::Prepared MSpectralAnalysisSource::Prepare(const Configuration& configuration) {
  Prepared prepared = {configuration, {}};
  for (int32_t i = 0; i < configuration.levelCount; ++i) {
    Level& level = prepared.levels[i];
    level.block.resize(configuration.fftSize);
    for (int32_t kind = 0; kind < kSpectrumKinds; ++kind) {
      // Kinds that are not wanted stay null, so whoever walks the processors has to check.
      if (!configuration.kinds[kind]) continue;
      level.processors[kind] = CreateBlockProcessor(static_cast<MSpectrumKind>(kind));
      level.processors[kind]->Setup(GetParameters(configuration, i));
    }
  }
  return prepared;
}

BlockProcessor::Parameters MSpectralAnalysisSource::GetParameters(const Configuration& configuration, int32_t level) {
  // Each level runs at half the rate of the one before: 48000 becomes 24000 at level 1.
  const double sampleRate = std::ldexp(configuration.sampleRate, -level);
  // A block moves on by the samples that it doesn't keep: 4096 with 3072 kept advance by 1024,
  // about 47 blocks a second at 48000.
  const double blocksPerSecond = sampleRate / (configuration.fftSize - configuration.keptSamples);
  constexpr int32_t kMaxHistory = 1 << 24;  // values; only the largest blocks at the highest overlap would need more
  const auto historyCount = static_cast<int32_t>(blocksPerSecond * configuration.averageLength);
  const int32_t binCount = configuration.fftSize / 2;
  // With 2048 bins the history ends at 8192 spectra. The lower limit of 1 keeps the averaging ring
  // from having no places.
  return {binCount, std::clamp(historyCount, 1, kMaxHistory / binCount), blocksPerSecond};
}

void MSpectralAnalysisSource::Adopt(Prepared& prepared) {
  MLockGuard guard(&m_lock);
  // At another rate the same bins stand for other frequencies.
  const bool isSameRate = prepared.configuration.sampleRate == m_configuration.sampleRate;
  for (int32_t i = 0; i < prepared.configuration.levelCount && isSameRate; ++i) {
    const BlockProcessor::Parameters parameters = GetParameters(prepared.configuration, i);
    for (int32_t kind = 0; kind < kSpectrumKinds; ++kind) {
      auto &present = m_levels[i].processors[kind], &next = prepared.levels[i].processors[kind];
      if (!present || !next || !present->Fits(parameters)) continue;
      // Fits doesn't compare the block rate, so a processor that stays must still be told the new
      // one.
      present->Setup(parameters);
      // Puts the old processor among the prepared ones, so that the exchange of all levels below
      // brings it back with its data.
      std::swap(present, next);
    }
  }
  std::swap(m_configuration, prepared.configuration);
  // The former levels leave through the caller's object, so Configure frees them after the lock is
  // released.
  std::swap(m_levels, prepared.levels);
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
  // Prepare gives all levels the same kinds, so the first one answers for the rest. Bins stay
  // untouched on failure.
  if (!m_levels[0].processors[index]) return false;
  bins.fftSize = m_configuration.fftSize;
  bins.sampleRate = m_configuration.sampleRate;
  bins.levelCount = m_configuration.levelCount;
  bins.values.resize(static_cast<size_t>(bins.levelCount) * (bins.fftSize / 2));
  for (int32_t i = 0; i < bins.levelCount; ++i) copy(*m_levels[i].processors[index], bins.GetLevel(i));
  return true;
}

bool MSpectralAnalysisSource::Read(MSpectrumKind kind, Bins& bins) {
  // Keeps Adopt from exchanging processors during the copy, and lets in one reader at a time, as
  // the triple buffer requires.
  MLockGuard guard(&m_lock);
  return CopyLevels(kind, bins, [](BlockProcessor& processor, float* values) {
    const std::vector<float>& latest = processor.GetLatest();
    std::copy(latest.begin(), latest.end(), values);
  });
}

// Get reads the sums that Add changes, so this belongs on the feeding thread.
bool MSpectralAnalysisSource::ReadWhileFeeding(MSpectrumKind kind, Bins& bins) const {
  return CopyLevels(kind, bins, [](BlockProcessor& processor, float* values) { processor.Get(values); });
}
