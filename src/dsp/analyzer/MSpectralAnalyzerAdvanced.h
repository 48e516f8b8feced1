// The spectrum analyser that the user sees: its settings, the signals that it measures, and its curves.
//
//   analyser.settings.slope = 3;
//   analyser.ApplySettings();
//   analyser.FeedInput(channels, n, channelCount);     on the audio thread, for each block
//   analyser.UpdateGraphs();                           on the thread that paints, for each picture
//
// Whoever changes settings holds the lock meanwhile, and applies them when it is free again: what takes long is then
// made without it. The audio thread feeds only when the lock is free. Painting needs no lock.
#pragma once

#include "core/threading/MServingLock.h"
#include "core/threading/MShared.h"
#include "dsp/analyzer/MSonogramModel.h"
#include "dsp/analyzer/MSpectralAnalyzer.h"
#include "dsp/analyzer/MSpectralAnalyzerSettings.h"
#include "dsp/analyzer/MSpectrumGraphModel.h"

class MStream;

// What an analyser says to the graph that shows it. The editor implements it.
class MSpectralAnalyzerDisplay {
 public:
  virtual void Invalidate() = 0;  // any thread

 protected:
  ~MSpectralAnalyzerDisplay() = default;
};

class MSpectralAnalyzerAdvanced {
 public:
  MSpectralAnalyzerAdvanced();

  MSynchronizer* const lock = &m_lock;  // taken after the plug-in's
  MSpectralAnalyzerSettings settings GUARDED_BY(lock);

  // At which it is fed. Applies the settings, too.
  void SetSampleRate(double sampleRate);
  // Keeps what was measured, as far as it fits.
  void ApplySettings();
  // The same for settings that only the picture depends on.
  void ApplyDisplaySettings();
  void SetSmoothing(double smoothness);  // any thread; never waits
  // What was measured is forgotten.
  void Reset();

  // How many samples it takes to measure anything.
  int32_t GetBlockLength() const {
    const MLockGuard guard(lock);
    return m_analyzer.GetBlockLength();
  }

  // Signals are measured only while there is a display.
  void SetDisplay(MSpectralAnalyzerDisplay* display);

  // Measures another signal with the same settings, but always and only in the one way. The source must outlive this.
  void AddSource(MSpectralAnalysisSource* source, MSpectrumKind kind);

  // --- Painting, on one thread

  // Takes what there is to be seen now. False when that is what there was.
  bool UpdateGraphs();
  // Not all are shown. The first one is to end on top.
  const std::vector<MSpectrumGraphModel*>& GetGraphs() const { return m_graphs; }
  MSonogramModel& GetSonogram() { return m_sonogram; }
  PostProcessor& GetPostProcessor() { return m_postProcessor; }
  // Shows another curve beside its own. The graph must outlive this.
  void AddGraph(MSpectrumGraphModel* graph);

  // --- Exchange with other analysers, through the clipboard. On the thread that paints.

  static constexpr char kClipboardFormat[] = "FerrasqueResults";
  // Writes the present spectrum of one kind, or of the first that is on, for -1. Answers false when it is off.
  bool CopySpectrum(int32_t kind, MStream& data);
  // Shows what was copied as the comparison. Throws when it is no XML.
  void PasteComparison(MStream& data);

  // --- Feeding. A channel that is null is silent.

  void FeedInput(const float* const* channels, int32_t n, int32_t channelCount) REQUIRES(lock);
  void FeedSilence(int32_t n) REQUIRES(lock);
  // For the added sources, whatever the display and `freeze`.
  void FeedChannels(const float* const* channels, int32_t n, int32_t channelCount, MSpectralAnalysisSource& source)
      REQUIRES(lock);

 private:
  struct AddedSource {
    MSpectralAnalysisSource* source;
    MSpectrumKind kind;
  };

  // What the settings ask for, as far as it has to be made.
  struct Plan {
    bool operator==(const Plan&) const = default;

    MSpectralAnalyzer::Parameters parameters;
    bool needsTables = false;
    MSpectralAnalysisSource::Configuration configuration;
    std::vector<std::pair<MSpectralAnalysisSource*, MSpectralAnalysisSource::Configuration>> sources;
  };

  bool IsRunning() const REQUIRES(lock) {
    return (settings.enabled || settings.sonogramEnabled) && m_display && !settings.freeze;
  }
  Plan GetPlan() REQUIRES(lock);
  MSpectrum ComputeCorrection() const REQUIRES(lock);
  void PublishDisplay() REQUIRES(lock);

  MShared<double> m_smoothness = 0;  // the latest
  MServingLock m_lock{MLockOrder::Analyzer, [this] {
                        lock->AssertHeld();
                        settings.smoothness = m_smoothness;
                        PublishDisplay();
                      }};
  double m_sampleRate GUARDED_BY(lock) = 44100;
  MSpectralAnalyzer m_analyzer GUARDED_BY(lock);
  MSpectralAnalysisSource m_mainSource;
  MSpectralAnalysisSource m_secondSource;  // the right channel, when both are shown
  std::vector<AddedSource> m_addedSources GUARDED_BY(lock);
  MSpectrum m_correction GUARDED_BY(lock);  // of the prefiltering
  MSpectralAnalyzerDisplay* m_display GUARDED_BY(lock) = nullptr;

  MSonogramModel m_sonogram;
  PostProcessor m_postProcessor;
  std::vector<std::unique_ptr<MSpectrumGraphModel>> m_curves;  // for each kind: of the main source, and of the second
  MConstantSpectrumGraphModel m_comparison;
  std::vector<MSpectrumGraphModel*> m_addedGraphs GUARDED_BY(lock);
  std::vector<MSpectrumGraphModel*> m_graphs;  // all of them
};
