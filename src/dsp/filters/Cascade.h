// The filters of one band of the dynamic equalizer: the ones that shape the sound, or the ones that isolate the band's
// region to measure its level. Every filter knows its share of the band's gain, so that the dynamics can move the whole
// band from sample to sample.
#pragma once

#include <array>

#include "dsp/filters/MFilterCascade.h"

namespace OmbrellProcessorFilters {

class Cascade : public MFilterCascade {
 public:
  struct Parameters {
    FilterType type;
    double gain;  // dB
    double frequency;
    double sampleRate;
    double q;
    double width;  // of the band, 0 to 1: the types of a higher order take their steepness from it
    double order;  // for the types that have one

    bool operator==(const Parameters&) const = default;
  };

  // How steep the filters are, with steps of 12 dB per octave between the whole numbers. Where it passes one of those,
  // filters come and go.
  static double GetOrder(const Parameters& parameters);

  // Both build the cascade anew, in the memory that it has. It stays empty for a band that the sample rate can't hold.
  void Design(const Parameters& parameters);
  void DesignDetector(const Parameters& parameters);

  // The gain of a filter in dB for each dB of the band's.
  double GetWeight(int32_t index) const { return m_weights[index]; }

  // Filters one or two channels in place while the band's gain moves: a gain in dB for each of up to kBlock samples.
  // All filters must have a gain. The runners are those of the band at rest, which continues without a break.
  static constexpr int32_t kBlock = 256;
  void ProcessDynamic(const float* gains, int32_t n, float* const* channels, MIIRFilterRunner* const* runners,
                      int32_t channelCount) const;

 private:
  void AddSection(const Parameters& band, MAudioFilters::FilterType type, double frequency, double q, double weight);
  void AddButterworth(const Parameters& band, MAudioFilters::FilterType type);
  void AddTableCascade(const Parameters& band, MAudioFilters::FilterType type, double frequency, int32_t count,
                       double weight, int32_t firstRunner);
  void AddFractionalOrder(const Parameters& band, MAudioFilters::FilterType type, double frequency, double order,
                          double weight = 1);
  void AddBandPass(const Parameters& band, double order);
  void AddOctaveShelves(const Parameters& band, MAudioFilters::FilterType type, double weight, double most);
  void AddSlope(const Parameters& band, MAudioFilters::FilterType type);

  std::array<double, kCapacity> m_weights = {};
};

}  // namespace OmbrellProcessorFilters
