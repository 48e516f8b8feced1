// The spectrum analyser that the user sees: its settings, and the signals that it measures.
//
//   analyser.settings.slope = 3;
//   analyser.ApplySettings();
//   analyser.FeedInput(channels, n, channelCount);     on the audio thread, for each block
//
// Whoever changes settings holds the lock meanwhile, and applies them then. The audio thread holds it while it feeds,
// and neither waits for anything else nor allocates.
#pragma once

#include "dsp/analyzer/MSpectralAnalyzer.h"
#include "dsp/analyzer/MSpectralAnalyzerSettings.h"

// What an analyser says to the graph that shows it. The editor implements it.
class MSpectralAnalyzerDisplay {
 public:
  virtual void Invalidate() = 0;  // any thread

 protected:
  ~MSpectralAnalyzerDisplay() = default;
};

class MSpectralAnalyzerAdvanced {
 public:
  MSynchronizer* lock = nullptr;  // the owner's, which its processing holds
  MSpectralAnalyzerSettings settings;

  // At which it is fed. Applies the settings, too.
  void SetSampleRate(double sampleRate);
  // Keeps what was measured, as far as it fits.
  void ApplySettings();
  // What was measured is forgotten.
  void Reset();

  // Signals are measured only while there is a display.
  void SetDisplay(MSpectralAnalyzerDisplay* display);

  // Measures another signal with the same settings, but always and only in the one way. The source must outlive this.
  void AddSource(MSpectralAnalysisSource* source, MSpectrumKind kind);

  // --- Feeding. A channel that is null is silent.

  void FeedInput(const float* const* channels, int32_t n, int32_t channelCount);
  void FeedSilence(int32_t n);
  // For the added sources.
  void FeedSourceAnalysis(const float* const* channels, int32_t n, int32_t channelCount,
                          MSpectralAnalysisSource& source);
  // The same whatever the display and `freeze`.
  void FeedChannels(const float* const* channels, int32_t n, int32_t channelCount, MSpectralAnalysisSource& source);

 private:
  struct AddedSource {
    MSpectralAnalysisSource* source;
    MSpectrumKind kind;
  };

  bool IsRunning() const { return (settings.enabled || settings.sonogramEnabled) && m_display && !settings.freeze; }
  void ConfigureSources(int32_t fftSize);

  double m_sampleRate = 0;
  MSpectralAnalyzer m_analyzer;
  MSpectralAnalysisSource m_mainSource;
  MSpectralAnalysisSource m_secondSource;  // the right channel, when both are shown
  std::vector<AddedSource> m_addedSources;
  MSpectralAnalyzerDisplay* m_display = nullptr;
};
