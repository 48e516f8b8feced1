// Makes the output of an effect as loud as its input, however loud the effect itself is:
//
//   agc.MeasureInput(inputs, n, channelCount);     before the effect
//   agc.ApplyToOutput(outputs, n, channelCount);   behind it
//
// Loudness is a mean power over the averaging time, with the frequencies weighted as they are heard. For the first two
// seconds the output is only ever attenuated, since little is known of it. A mean comes too late for a hit that the
// effect lets through after a while in which it held nearly everything back, so the peaks of the output also stay below
// twice those of the input. All runs on the audio thread, and nothing allocates but Setup.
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

  // The effect gets other settings. If they turn out to be unlike the former ones, the gain soon goes over to theirs.
  // If the compensation ends with those, it goes to 1 as soon as they can't be heard any more.
  void Relearn(bool isEnding = false);
  bool IsEnding() const { return m_isEnding; }

  // An effect without inputs is taken to have had one of a middling level.
  void MeasureInput(const float* const* inputs, int32_t n, int32_t channelCount);
  // False when it has ended.
  bool ApplyToOutput(float* const* outputs, int32_t n, int32_t channelCount);

  // By which the output has been less loud than the input of late. Any thread may ask.
  double GetGain() const { return m_gain.load(std::memory_order_relaxed); }
  // Whether there has been any sound in the input since the last call.
  bool TakeIsHeard() { return m_isHeard.exchange(false, std::memory_order_relaxed); }

 private:
  // The highest peak of late. It falls slowly, but not between the waves of a bass: a steady sound has a steady one.
  class HeldPeak {
   public:
    explicit HeldPeak(double time = 1) : m_time(time) {}  // in samples, that it takes to fall

    void Add(float peak, int32_t n);
    double Get() const { return m_peak; }
    void Reset() { *this = HeldPeak(m_time); }

   private:
    double m_time;
    double m_peak = 0;
    double m_latest = 0, m_former = 0;  // the highest of this quarter of the time, and of the one before
    int32_t m_passed = 0;               // of this quarter
  };
  struct Level {
    double power = 0, peak = 0;
  };
  struct Average {
    void Add(const float* powers, float highest, int32_t n);
    Level GetLevel() const { return {power.GetMean(), peak.Get()}; }

    MMovingAverage power;
    HeldPeak peak;
  };
  struct Levels {
    Level overall, present;
    double recent = 0;  // as a power
  };
  struct Loudness {
    Levels GetLevels() const { return {overall.GetLevel(), present.GetLevel(), recent.GetMean()}; }

    Average overall, present;  // with whatever settings, and with the present ones alone
    MMovingAverage recent;     // over a moment
    std::array<std::array<MIIRFilterRunner, 2>, kMaxChannels> runners;  // of the weighting
    int32_t known = 0;  // samples of the present settings, m_averaging at most; below 0 while the former may be heard
  };
  // The gain moves from part to part, so that long blocks sound like short ones.
  static constexpr int32_t kPart = 512, kMostParts = 128;
  void Measure(Loudness& loudness, const float* const* channels, int32_t first, int32_t n, int32_t channelCount);
  void ApplyToPart(float* const* outputs, int32_t first, int32_t n, int32_t channelCount, const Levels& inputLevels);
  void JudgeSettings(const Levels& input, const Levels& output, int32_t n);

  MFilterCascade m_weighting;
  Loudness m_input;
  Loudness m_output;
  std::array<Levels, kMostParts> m_inputLevels;             // at the end of each part of the block
  std::array<MAudioFilters::Delay, kMaxChannels> m_delays;  // of the input
  int32_t m_delay = 0;
  int32_t m_averaging = 0;  // samples, as the next two
  int32_t m_passage = 0;
  int32_t m_enough = 0;         // to know a little
  HeldPeak m_variety;           // decibels by which the gain for a moment was off the average one of late
  int32_t m_heard = 0;          // samples, since the latest silence; twice m_averaging at most
  bool m_isOther = false;       // the present settings are unlike the former ones
  bool m_isEnding = false;      // they go without compensation
  int32_t m_wayLeft = 0;        // samples, until the gain has gone over to theirs
  int32_t m_attenuateOnly = 0;  // for so many samples
  std::atomic<double> m_gain = 0;
  double m_appliedGain = 0;  // at the end of the last part
  std::atomic<bool> m_isHeard = false;
};
