// The source of a modulator that follows the level of the audio.
#pragma once

#include <array>

#include "dsp/dynamics/MDynamicsProcessorFollower.h"
#include "dsp/dynamics/MFollowerSideChain.h"
#include "modulation/modulators/MLFOInput.h"
#include "modulation/modulators/MLFOProjection.h"
#include "values/Enumerations.h"

// How a modulator follows the level of the audio.
enum class MLFOFollowerMode : int32_t { Linear, Squared, Logarithmic, Direct };
MEMBER_NAMES(MLFOFollowerMode, "Linear", "Squared", "Logarithmic", "Direct");

class MLFOFollower {
 public:
  MLFOFollower();

  MLFOProjection projection{"Follower"};
  MPluginParameter attack;
  MPluginParameter release;
  MPluginParameter hold;
  MPluginParameter rmsLength;
  bool maximize = false;  // hears only whether the threshold is exceeded
  MPluginParameter threshold;
  MLFOFollowerMode mode = MLFOFollowerMode::Logarithmic;
  MPluginParameter levelMin;  // in dB: what counts as 0 and 1
  MPluginParameter levelMax;
  MPluginParameter bandPassMin;  // in log10 of Hz
  MPluginParameter bandPassMax;
  MPluginParameter bandPassQ;

  // The advanced settings, which are heard when ApplySettings has run. Attack, release, hold, RMS length and band-pass
  // are those above.
  MDynamicsProcessorFollower::Settings detector;
  MDynamicsProcessorFollower follower;  // with the shapes that the user draws
  MFollowerSideChain sideChain;

  void Store(const MXMLExchange& exchange);

  // The plug-in's processing lock is held around what follows.
  void InitProcessing(double sampleRate);
  void ApplySettings();

  // Answers the level of the last part of the block, from 0 to 1, and measures this one.
  double Process(const MLFOInput& input);

 private:
  void ResetAdvanced();
  // Take over what was changed. The first answers whether there was something.
  bool TakeTimes(MDynamicsProcessorFollower::Settings& settings) const;
  void UpdateBandPass();
  double MeasureLevel(const MLFOInput& input);
  double ToFraction(double level) const;

  MDynamicsProcessorFollower::ChannelState m_state;
  std::array<MFollowerSideChain::ChannelState, 8> m_sideChainStates;
};
