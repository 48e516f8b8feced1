// The automatic equalization: makes one sound like another. It measures the long-term spectra of two sounds, the target
// to be equalized and the source that it shall sound like, and sets the bands of the equalizer to the difference.
//
// The effect owns it next to its equalizer, and feeds it. All but the feeding belongs to the user-interface thread;
// settings may also be exchanged elsewhere, under the lock.
#pragma once

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "dsp/analyzer/MSpectralAnalyzerAdvanced.h"
#include "dsp/analyzer/MSpectrumReader.h"
#include "dsp/dynamics/OmbrellProcessor.h"
#include "values/MValueEnum.h"
#include "values/UnitValues.h"

class PirrovantCore {
 public:
  explicit PirrovantCore(OmbrellProcessor& equalizer);

  MSpectralAnalyzerAdvanced analyser;  // its lock guards all this, too
  const double* smoothness = nullptr;  // the effect's parameter, which takes the place of the analyser's setting

  // The analyser's settings are applied, too.
  void SetSampleRate(double sampleRate);
  void Store(const MXMLExchange& exchange);

  // --- Feeding, for each block on the audio thread, under the lock

  void FeedInput(const float* const* inputs, int32_t n, int32_t channelCount, bool isEditorOpen);
  // After the equalizer.
  void FeedAnalyzers(const float* const* outputs, const float* const* sideChains, int32_t n, int32_t channelCount,
                     bool isEditorOpen);

  // --- The two sounds

  struct Analysis {
    MSpectrum spectrum = {};
    bool isDefined = false;
  };
  const Analysis& GetTarget() const { return m_target; }
  const Analysis& GetSource() const { return m_source; }

  // Start measuring the sound that plays, and stop again. Meanwhile the equalizer is off.
  void ToggleTargetAnalysis() { ToggleAnalysis(m_target); }
  void ToggleSourceAnalysis() { ToggleAnalysis(m_source); }
  bool IsAnalysing() const { return m_analysed != nullptr; }

  // --- Settings

  MValueFrequency lowestFrequency{20.0, 20, 20000};
  MValueFrequency highestFrequency{20000.0, 20, 20000};
  MValueNumber<int32_t> maxBands{4, 1, 7};
  MValueNumber<double> spaceInMixLimit{-40.0, -100, 0};  // dB
  MValueEnum<ZeltAlgorithm> algorithm{ZeltAlgorithm::Default};
  bool neverAmplify = false;
  bool disablePassNotch = true;  // not stored
  MEnvelope transformation;      // from what the difference asks for to what is done, both as parts of the largest

  // The source drawn by hand, dB over log10 of Hz.
  MEnvelope sourceEnvelope;

  // Posted to the user-interface thread when something of the above may have changed.
  MEvent<MOnNotifyParams> statesChanged;

 private:
  void ToggleAnalysis(Analysis& analysis);

  OmbrellProcessor& m_equalizer;
  double m_sampleRate = 44100;
  MSpectralAnalysisSource m_analysisSource;
  MSpectrumReader m_reader;
  Analysis m_target;
  Analysis m_source;
  Analysis* m_analysed = nullptr;  // the one that is being measured
};
