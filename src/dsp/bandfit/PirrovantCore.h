// The automatic equalization: makes one sound like another. It measures the long-term spectra of two sounds, the target
// to be equalized and the source that it shall sound like, and sets the bands of the equalizer to the difference.
//
// The effect owns it next to its equalizer, and feeds it. All but the feeding belongs to the user-interface thread;
// settings may also be exchanged elsewhere, under the lock.
#pragma once

#include "core/MProgress.h"
#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "core/threading/MShared.h"
#include "dsp/analyzer/MSpectralAnalyzerAdvanced.h"
#include "dsp/analyzer/MSpectrumReader.h"
#include "dsp/bandfit/BandMatcher.h"
#include "dsp/dynamics/OmbrellProcessor.h"
#include "dsp/filters/MGaussianKernel.h"
#include "values/MValueEnum.h"
#include "values/UnitValues.h"

class MSampleData;

class PirrovantCore {
 public:
  explicit PirrovantCore(OmbrellProcessor& equalizer);

  MSpectralAnalyzerAdvanced analyser;  // its lock guards all this, too
  // The effect's parameter, which takes the place of the analyser's setting.
  const MShared<double>* smoothness = nullptr;

  // The analyser's settings are applied, too.
  void SetSampleRate(double sampleRate);
  double GetSampleRate() const {
    const MLockGuard guard(analyser.lock);
    return m_sampleRate;
  }
  // SetSampleRate follows when settings were loaded, and no lock is held any more.
  void Store(const MXMLExchange& exchange);

  // --- Feeding, for each block on the audio thread. While somebody changes settings nothing is measured.

  void FeedInput(const float* const* inputs, int32_t n, int32_t channelCount, bool isEditorOpen);
  // After the equalizer.
  void FeedAnalyzers(const float* const* outputs, const float* const* sideChains, int32_t n, int32_t channelCount,
                     bool isEditorOpen);

  // --- The two sounds. The analyser shows them, each in its colour.

  static constexpr uint32_t kTargetColor = 0xFF0040AC;
  static constexpr uint32_t kSourceColor = 0xFFAC4000;

  struct Analysis {
    MSpectrum spectrum = {};
    bool isDefined = false;
  };
  const Analysis& GetTarget() const REQUIRES(analyser.lock) { return m_target; }
  const Analysis& GetSource() const REQUIRES(analyser.lock) { return m_source; }

  // Start measuring the sound that plays, and stop again. Meanwhile the equalizer is off. Of silence there is no
  // analysis.
  void ToggleTargetAnalysis() { ToggleAnalysis(false); }
  void ToggleSourceAnalysis() { ToggleAnalysis(true); }
  bool EndAnalysis();  // if there is one; false when it has heard nothing
  bool IsAnalysing() const REQUIRES(analyser.lock) { return m_analysed != nullptr; }
  bool IsAnalysingSource() const REQUIRES(analyser.lock) { return m_analysed == &m_source; }

  // The same with a whole audio file. Throws when it can't be read or the user cancels; an analysis that has begun then
  // goes on with the sound that plays.
  void AnalyseFile(const MString& path, bool isSource, MProgress& progress);
  // Its two parts. The first takes long, and any thread may do it, for the core's sample rate.
  static void ReadFile(const MString& path, double sampleRate, MSampleData& sound, MProgress& progress);
  void AnalyseSound(const MSampleData& sound, bool isSource, MProgress& progress);

  // Instead of being measured, the source may be drawn, as sourceEnvelope shows it. The drawn curve becomes the source
  // when drawing ends, as it does when an analysis begins. Who only looked at it keeps the source.
  //
  // A state that is stored meanwhile holds what would come of ending it there, and so with what is measured. Loading a
  // state ends both.
  void SetDrawing(bool isDrawing);
  bool IsDrawing() const REQUIRES(analyser.lock) { return m_isDrawing; }

  // Files of a source. Loading throws, and keeps the present one, when the file is of another kind.
  static constexpr char kFileType[] = "Source analysis files";
  static constexpr char kFileExtension[] = "LunnecComparison";
  static MString GetFolder();                                // where they usually lie; makes it if it can
  static MSpectrum ReadSourceAnalysis(const MString& path);  // any thread
  void SetSource(const MSpectrum& spectrum);
  MXMLItem StoreSource();  // for such a file, which is compressed; throws when there is none

  // --- Equalization

  // Sets the bands so that the target sounds like the source, or so that it leaves the room that the source takes in a
  // mix. Answers what to tell the user when there was nothing to do. Throws when no bands can be found.
  MString Equalize() { return Fit(false); }
  MString Separate() { return Fit(true); }
  MEvent<MOnNotifyParams> changeEvent;  // raised when it has set the bands

  // --- Settings

  MValueFrequency lowestFrequency{20.0, 20, 20000};
  MValueFrequency highestFrequency{20000.0, 20, 20000};
  MValueNumber<int32_t> maxBands{4, 1, 7};
  MValueNumber<double> spaceInMixLimit{-40.0, -100, 0};  // dB
  MValueEnum<ZeltAlgorithm> algorithm{ZeltAlgorithm::Default};
  bool neverAmplify = false;
  bool disablePassNotch = true;  // not stored
  MEnvelope transformation;      // from what the difference asks for to what is done, both as parts of the largest

  MEnvelope sourceEnvelope;  // dB over log10 of Hz

  // Posted to the user-interface thread when something of the above may have changed.
  MEvent<MOnNotifyParams> statesChanged;

 private:
  void ToggleAnalysis(bool isSource);
  void BeginAnalysis(Analysis& analysis);
  bool TakeMeasured(Analysis& analysis) REQUIRES(analyser.lock);
  Analysis GetOutcome(const Analysis& analysis) REQUIRES(analyser.lock);
  Analysis GetDrawn() const REQUIRES(analyser.lock);
  MSpectrum ComputeDrawnSpectrum() const REQUIRES(analyser.lock);
  void UpdateGraphs() REQUIRES(analyser.lock);
  MString Fit(bool isSeparating);
  MSpectrum ComputeDifference(bool isSeparating) REQUIRES(analyser.lock);
  void KeepLevel(const MSpectrum& target, MSpectrum& correction) const REQUIRES(analyser.lock);
  MSpectrum Prepare(const MSpectrum& measured) REQUIRES(analyser.lock);
  std::pair<int32_t, int32_t> GetRange() const REQUIRES(analyser.lock);
  void Restrict(MSpectrum& correction) const REQUIRES(analyser.lock);
  void SetBands(const std::vector<BandMatcher::FittedBand>& fitted);

  OmbrellProcessor& m_equalizer;
  double m_sampleRate GUARDED_BY(analyser.lock) = 44100;
  MSpectralAnalysisSource m_analysisSource;
  MSpectrumReader m_reader;
  Analysis m_target GUARDED_BY(analyser.lock);
  Analysis m_source GUARDED_BY(analyser.lock);
  Analysis* m_analysed GUARDED_BY(analyser.lock) = nullptr;  // the one that is being measured
  bool m_isDrawing GUARDED_BY(analyser.lock) = false;
  MEnvelope m_undrawn GUARDED_BY(analyser.lock);  // the source envelope when drawing began
  MLiveSpectrumGraphModel m_liveGraph{m_analysisSource, MSpectrumKind::AverageInfinite};
  MConstantSpectrumGraphModel m_targetGraph;
  MConstantSpectrumGraphModel m_sourceGraph;
  MGaussianKernel m_smoothing;
  BandMatcher m_matcher;
};
