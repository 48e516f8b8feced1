// One signal whose spectrum is measured, and what has been measured of it so far.
//
// An analyser feeds it and guards that with its own lock, under which a source is configured and reset too. Readers
// need no lock, and the feeding thread never waits for them.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "core/threading/MLock.h"
#include "dsp/analyzer/BlockProcessor.h"
#include "dsp/filters/MIIRFilterRunner.h"

class MSpectralAnalysisSource {
 public:
  // The whole signal is analysed on the first level. Super-resolution analyses it again and again, each time at half
  // the sample rate: the lower the frequency, the finer.
  static constexpr int32_t kLevels = 5;

  struct Configuration {
    int32_t fftSize = 0;
    double sampleRate = 0;
    int32_t levelCount = 1;
    int32_t keptSamples = 0;   // of each block, in front of the next: how far they overlap
    double averageLength = 0;  // seconds
    std::array<bool, kSpectrumKinds> kinds = {};

    bool operator==(const Configuration&) const = default;
  };

  // Hears of every spectrum of the first level, on the feeding thread.
  class Listener {
   public:
    virtual void OnNewSpectrum(MSpectralAnalysisSource& source) = 0;

   protected:
    ~Listener() = default;
  };
  Listener* listener = nullptr;

  // Set while something else is fed than what plays.
  bool isDetached = false;

  // Keeps what was measured, as far as it fits. Allocates.
  void Configure(const Configuration& configuration);
  // The same in two steps: only the first takes long, and it touches no source. What is no longer needed goes with
  // what was prepared.
  struct Prepared;
  static Prepared Prepare(const Configuration& configuration);
  void Adopt(Prepared& prepared);
  const Configuration& GetConfiguration() const { return m_configuration; }
  void Reset();

  // The spectra of all levels, one behind the other.
  struct Bins {
    int32_t fftSize = 0;
    double sampleRate = 0;
    int32_t levelCount = 0;
    std::vector<float> values;

    float* GetLevel(int32_t level) { return values.data() + static_cast<size_t>(level) * (fftSize / 2); }
  };
  // Both answer false for a kind that isn't measured.
  bool Read(MSpectrumKind kind, Bins& bins);
  // For the feeding thread. Needs bins that have held as many values before, else it allocates.
  bool ReadWhileFeeding(MSpectrumKind kind, Bins& bins) const;

 private:
  friend class MSpectralAnalyzer;

  struct Level {
    std::vector<float> block;
    int32_t filled = 0;
    std::array<MIIRFilterRunner, 4> halving;  // the filter in front of the next level
    std::array<std::unique_ptr<BlockProcessor>, kSpectrumKinds> processors;
  };
  using Levels = std::array<Level, kLevels>;

  static BlockProcessor::Parameters GetParameters(const Configuration& configuration, int32_t level);
  template <class Copy>
  bool CopyLevels(MSpectrumKind kind, Bins& bins, Copy copy) const;

  Configuration m_configuration;
  Levels m_levels;
  std::array<MIIRFilterRunner, 4> m_decimation;
  int32_t m_decimationPhase = 0;
  MLock m_lock;  // between readers and Adopt
};

struct MSpectralAnalysisSource::Prepared {
  Configuration configuration;
  Levels levels;
};
