// Filters in series, designed together: the cuts of an equalizer, the low-pass in front of a decimation. One cascade
// serves any number of channels, each with runners of its own.
#pragma once

#include <array>
#include <cstdint>

#include "dsp/filters/Filter.h"
#include "dsp/filters/MIIRFilterRunner.h"

class MFilterChain;

// The Q of a section of an even-order Butterworth filter with `count` sections, 1 to 10; the highest Q comes first.
double GetButterworthQ(int32_t count, int32_t section);

class MFilterCascade {
 public:
  // The most that any design makes: both edges of a band shelf, each fading from nine filters to ten.
  static constexpr int32_t kCapacity = 38;

  MFilterCascade() = default;
  // Copies only the filters that there are; room for the others would be most of it.
  MFilterCascade(const MFilterCascade& other) { *this = other; }
  MFilterCascade& operator=(const MFilterCascade& other);

  int32_t Count() const { return m_count; }
  MAudioFilters::Filter& operator[](int32_t index) { return m_filters[index]; }
  const MAudioFilters::Filter& operator[](int32_t index) const { return m_filters[index]; }
  void Clear() {
    m_count = 0;
    m_usedRunners = 0;
  }

  // A filter at or above half the sample rate would be unstable: it is left out.
  void Add(MAudioFilters::FilterType type, double gain, double frequency, double sampleRate, double q);

  // Butterworth filters of 12 dB per octave for each step of the order, which goes to 10; order 0 has 6 dB.
  void SetupLowPass(double frequency, double sampleRate, int32_t order);
  void SetupHighPass(double frequency, double sampleRate, int32_t order);

  // Each filter has its runner among those of a channel: in the same order, unless a design says otherwise.
  int32_t GetRunner(int32_t index) const { return m_runners[index]; }
  uint64_t GetUsedRunners() const { return m_usedRunners; }

  // Makes what the runners remember of a former design fit this one: a filter that rang with its old frequency then
  // does so with the new one, as loud as before. As it is, a filter takes what it knows of the bass for loud treble.
  void Retune(const MFilterCascade& former, MIIRFilterRunner* runners) const;

  // Both blocks may be the same.
  void Process(MIIRFilterRunner* runners, const float* source, float* destination, int32_t n) const;
  // Puts the whole cascade into a chain.
  void AddTo(MFilterChain& chain, MIIRFilterRunner* first, MIIRFilterRunner* second = nullptr) const;

  double GetResponseDb(double frequency, double sampleRate) const;

 protected:
  // Moves the last filter to another runner.
  void SetRunner(int32_t runner);

 private:
  void SetupPass(MAudioFilters::FilterType type, double frequency, double sampleRate, int32_t order);

  std::array<MAudioFilters::Filter, kCapacity> m_filters;
  std::array<uint8_t, kCapacity> m_runners;
  uint64_t m_usedRunners = 0;  // a bit for each
  int32_t m_count = 0;
};
