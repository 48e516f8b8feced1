// What the signal goes through before a modulator follows its level: a weighting by how it is heard, a band-pass, an
// equalizer, and a smoothing that leaves the outline of the waves.
//
// The settings are public; after changes call DesignBandPass, or the equalizer's UpdateFilters for its own. The audio
// thread processes under the equalizer's lock, which the owner gives it.
#pragma once

#include "dsp/equalizer/MEqualizerProcessor.h"
#include "dsp/filters/MFilterCascade.h"

class MFollowerSideChain {
 public:
  struct Settings {
    bool bandPassEnabled = false;
    double minimum = 20;  // Hz
    double maximum = 20000;
    double lowPassQ = 0.707;
    double highPassQ = 0.5;
    bool prefiltering = false;
    bool smoothing = false;
    bool equalizerEnabled = false;
  } settings;
  MEqualizerProcessor equalizer;

  // What is missing keeps its value, but for the equalizer, whose bands are all off then.
  void Exchange(const MXMLExchange& exchange);

  // Designs everything.
  void SetSampleRate(double sampleRate);
  void DesignBandPass();

  // Whether any of it is on.
  bool IsActive() const;

  struct ChannelState {
    MIirStageList prefilter, bandPass;
    MEqualizerProcessor::ChannelState equalizer;
    MIirStageList branches[2];
  };
  // Both blocks may be the same.
  void Process(ChannelState& channel, const float* source, float* destination, int32_t n) const;

 private:
  double m_sampleRate = 0;
  MFilterCascade m_prefilter;
  MFilterCascade m_bandPass;
  MFilterCascade m_branches[2];  // turn the phases of a signal so that both are a quarter of a wave apart
};
