// Reads what has been measured of a source, as a spectrum that can be shown. Every thread that reads has a reader of
// its own.
#pragma once

#include "dsp/analyzer/BinMapper.h"
#include "dsp/analyzer/MSpectralAnalysisSource.h"

class MSpectrumReader {
 public:
  // Silence for a kind that isn't measured. Deharmonizing, 0 to 1, removes the overtones and leaves the fundamentals.
  void GetSpectrum(MSpectralAnalysisSource& source, MSpectrumKind kind, double deharmonize, MSpectrum& spectrum);

  // The same on the thread that feeds the source, where nothing is allocated after Reserve.
  void GetSpectrumWhileFeeding(const MSpectralAnalysisSource& source, MSpectrumKind kind, double deharmonize,
                               MSpectrum& spectrum);
  void Reserve(const MSpectralAnalysisSource::Configuration& configuration);

 private:
  static constexpr int32_t kLevels = MSpectralAnalysisSource::kLevels;

  void Convert(double deharmonize, MSpectrum& spectrum);
  // Adds what one level gives.
  void CrossfadeResolution(int32_t level, double sampleRate, MSpectrum& spectrum);
  void Deharmonize(float* bins, double amount);

  MSpectralAnalysisSource::Bins m_bins;
  std::vector<float> m_original;  // of the bins that are being deharmonized
  std::array<BinMapper, kLevels> m_mappers;
};
