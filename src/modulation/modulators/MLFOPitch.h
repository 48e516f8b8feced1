// The source of a modulator that follows the pitch of the audio.
#pragma once

#include "core/threading/MShared.h"
#include "dsp/dynamics/MPitchQuantizer.h"
#include "dsp/spectrum/MPitchDetectorFFT.h"
#include "modulation/modulators/MLFOInput.h"
#include "plugin/effect/MPluginParameter.h"

struct MXMLExchange;

class MLFOPitch {
 public:
  MLFOPitch();

  MPluginParameter lfoModulation;  // how much of the running wave is mixed in
  MPluginParameter shiftOctaves;
  MPluginParameter shiftSemitones;
  MPluginParameter shiftCents;
  MPluginParameter minFrequency;  // in log10 of Hz: what counts as -1 and 1
  MPluginParameter maxFrequency;
  MPluginParameter minRecognized;  // in log10 of Hz: where pitches are sought
  MPluginParameter maxRecognized;
  MPluginParameter stabilization;  // seconds that a new pitch must last
  MPluginParameter speed;
  MPluginParameter threshold;
  MPluginParameter accuracy;
  MShared<bool> autoTune = false;  // pulls the pitch towards the nearest note
  MPluginParameter autoTuneSpeed;
  MPluginParameter autoTuneDepth;

  void Store(const MXMLExchange& exchange);
  void InitProcessing(double sampleRate);

  // Answers -1 to 1. While there is no pitch, that of the last one.
  double Process(const MLFOInput& input);

 private:
  MPitchDetectorFFT::Settings GetDetectorSettings() const;
  double Tune(double frequency, int32_t length);

  MPitchDetectorFFT m_detector;
  MPitchDetectorFFT::Settings m_detectorSettings;
  MPitchQuantizer m_quantizer;
  MPitchQuantizer::Settings m_quantizerSettings;
  double m_sampleRate = 0;
  double m_output = 0;
};
