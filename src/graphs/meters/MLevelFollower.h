// What a meter remembers of one channel: a level that falls slowly, and the peak of the last two seconds. The audio
// thread feeds it without waiting; the window thread reads it, and may see the block before.
#pragma once

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdint>

#include "dsp/filters/MOnePoleSmoother.h"

class MLevelFollower {
 public:
  void SetSampleRate(double rate) {
    Put(m_decay, OnePoleCoefficient(kFallSeconds * rate));
    Put(m_holdLength, std::trunc(kHoldSeconds * rate));
  }

  void Reset() {
    Put(m_power, 0);
    Put(m_held, 0);
    Put(m_elapsed, 0);
  }

  // The largest magnitude in a block of so many samples. It must be finite.
  void Add(double peak, int32_t samples) {
    Put(m_power, std::max(peak * peak, std::pow(m_decay, samples) * m_power) + kDenormalGuard);
    const bool isReplaced = peak > m_held || m_elapsed + samples >= m_holdLength;
    if (isReplaced) Put(m_held, peak);
    Put(m_elapsed, isReplaced ? 0 : m_elapsed + samples);
  }

  double GetLevel() const { return std::sqrt(m_power); }
  double GetHeld() const { return m_held; }

 private:
  static constexpr double kFallSeconds = 0.3;  // in which the power falls by the factor e
  static constexpr double kHoldSeconds = 2;
  static constexpr double kDenormalGuard = 1e-15;

  static void Put(std::atomic<double>& field, double value) { field.store(value, std::memory_order_relaxed); }

  std::atomic<double> m_power = 0;
  std::atomic<double> m_decay = OnePoleCoefficient(256);  // for each sample
  std::atomic<double> m_held = 0;
  std::atomic<double> m_elapsed = 0;  // samples
  std::atomic<double> m_holdLength = 256;
};
