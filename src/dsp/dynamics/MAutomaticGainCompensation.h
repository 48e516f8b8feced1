// Makes the output of an effect as loud as its input, however loud the effect itself is:
//
//   agc.MeasureInput(inputs, n, channelCount);     before the effect
//   agc.ApplyToOutput(outputs, n, channelCount);   behind it
//
// Loudness is a mean power over the averaging time, with the frequencies weighted as they are heard. For the first two
// seconds the output is only ever attenuated, since little is known of it. All runs on the audio thread, and nothing
// allocates but Setup.
#pragma once

#include <array>
#include <atomic>

#include "dsp/dynamics/MMovingAverage.h"
#include "dsp/filters/Delay.h"
#include "dsp/filters/MFilterCascade.h"

class MAutomaticGainCompensation {
 public:
  static constexpr int32_t kMaxChannels = 8;

  // The delay is the effect's own, in samples; the time is in seconds. The gain starts from 0.
  void Setup(double sampleRate, int32_t channelCount, int32_t delay, double averagingTime = 0.4);

  // An effect without inputs is taken to have had one of a middling level.
  void MeasureInput(const float* const* inputs, int32_t n, int32_t channelCount);
  void ApplyToOutput(float* const* outputs, int32_t n, int32_t channelCount);

  // The latest one. Any thread may ask.
  double GetGain() const { return m_gain.load(std::memory_order_relaxed); }
  // Whether there has been any sound in the input since the last call.
  bool TakeIsHeard() { return m_isHeard.exchange(false, std::memory_order_relaxed); }

 private:
  struct Loudness {
    MMovingAverage average;
    std::array<std::array<MIIRFilterRunner, 2>, kMaxChannels> runners;  // of the weighting
  };
  // The gain moves from part to part, so that long blocks sound like short ones.
  static constexpr int32_t kPart = 512, kMostParts = 128;
  void Measure(Loudness& loudness, const float* const* channels, int32_t first, int32_t n, int32_t channelCount);
  void ApplyToPart(float* const* outputs, int32_t first, int32_t n, int32_t channelCount, double inputPower);

  MFilterCascade m_weighting;
  Loudness m_input;
  Loudness m_output;
  std::array<double, kMostParts> m_inputPowers = {};        // at the end of each part of the block
  std::array<MAudioFilters::Delay, kMaxChannels> m_delays;  // of the input
  int32_t m_delay = 0;
  int32_t m_attenuateOnly = 0;  // for so many samples
  std::atomic<double> m_gain = 0;
  std::atomic<bool> m_isHeard = false;
};
