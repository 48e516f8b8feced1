// Follows the level of a signal: how quickly it rises, how slowly it falls, and along which curve.
//
//   follower.Setup(settings);          after every change
//   follower.InitChannel(state);       then, for each channel
//   follower.ProcessBlock(state, powers, n);
//
// The bands of the dynamic equalizer and the modulators follow levels this way. One follower serves any number of
// channels, each with a state of its own; Setup and ProcessBlock must not overlap.
#pragma once

#include "dsp/curves/MEnvelope.h"
#include "dsp/curves/MEnvelopeComputer.h"
#include "dsp/dynamics/MMovingAverage.h"
#include "values/Enumerations.h"

// The shape of a dynamics follower's attack and release.
enum class MAttackReleaseMode : int32_t { Slowest, Slow, Medium, Fast, Fastest, Extreme, Custom, CustomLogarithmic };
MEMBER_NAMES(MAttackReleaseMode, "Slowest", "Slow", "Medium", "Fast", "Fastest", "Extreme", "Custom",
             "Custom (logarithmic)");

// How a dynamics follower times its release.
enum class MReleaseTimeMode : int32_t { Manual, Automatic, AutomaticFast, Linear1, Linear2, Opto };
MEMBER_NAMES(MReleaseTimeMode, "Manual", "Automatic", "Automatic fast", "Linear 1", "Linear 2", "Opto");

class MDynamicsProcessorFollower {
 public:
  struct Settings {
    double sampleRate = 0;
    double attack = 0.001;  // times in seconds
    double release = 0.01;
    double autoReleaseSpeed = 0.1;
    double threshold = 0.3;  // the level above which the release-time modes change the release
    double rmsLength = 0;    // 0 takes the peaks
    double peakHold = 0;     // how slowly a peak decays before the release begins
    bool trueRMS = true;     // over a moving window instead of an exponential one
    MReleaseTimeMode releaseTimeMode = MReleaseTimeMode::Manual;
    MAttackReleaseMode attackMode = MAttackReleaseMode::Fast;
    MAttackReleaseMode releaseMode = MAttackReleaseMode::Fast;

    // All but the sample rate. What is missing keeps its value.
    void Store(const MXMLExchange& exchange);
  };

  struct Level {
    double level = 0;     // a power
    double envelope = 0;  // an amplitude
    double releaseTime = 0;
    double releaseCoefficient = 0;
    int32_t updateCounter = 0;
  };
  struct ChannelState : Level {
    // Allocates nothing, unlike a copy of the whole state; a true RMS is measured anew.
    void SetLevel(const Level& other) { Level::operator=(other); }

    MMovingAverage average;
  };

  MDynamicsProcessorFollower() { ResetCurves(); }

  // The shapes of the custom modes: from the distance to the new level, how fast the envelope approaches it.
  MEnvelope attackCurve;
  MEnvelope releaseCurve;
  void ResetCurves();

  void Setup(const Settings& settings);
  // The same when only times have changed. It doesn't allocate.
  void SetupTimes(const Settings& settings);

  // Makes the state fit the settings. Allocates only for a true RMS.
  void InitChannel(ChannelState& state) const;
  static void ResetChannel(ChannelState& state);

  // Turns powers into the envelope, an amplitude, and answers its largest value.
  float ProcessBlock(ChannelState& state, float* values, int32_t n);

  // --- For who follows many levels at once, see MParallelBands
  static constexpr int32_t kReleasePeriod = 16;  // samples from one change of a release to the next
  bool HasSteadyRelease() const { return m_settings.releaseTimeMode == MReleaseTimeMode::Manual; }
  double GetAttackCoefficient() const { return m_attackCoefficient; }
  double GetReleaseCoefficient(const ChannelState& state) const {
    return HasSteadyRelease() ? m_releaseCoefficient : state.releaseCoefficient;
  }
  // An envelope that moves by its logarithm heads for a place at most so far below it, a thousandth: silence has no end
  // below, and would let it fall at once.
  static constexpr double kLongestFall = 9.965784284662087;  // log2(1000)
  // In samples.
  double GetShortestRelease() const { return std::max(m_settings.attack, 0.001) * m_settings.sampleRate; }
  double GetLongestRelease() const { return m_settings.release * m_settings.sampleRate; }

 private:
  void DetectLevel(ChannelState& state, float* values, int32_t n) const;
  void UpdateRelease(ChannelState& state) const;

  Settings m_settings;
  double m_rmsFeedback = 0;
  double m_holdDecay = 0;
  double m_attackCoefficient = 0;
  double m_releaseCoefficient = 0;  // for a release time that stays
  MEnvelopeComputer m_attackShape;
  MEnvelopeComputer m_releaseShape;
};
