// What a stage of the product's equalizer is to do with the sound. It is made of the settings alone, whatever plays at
// the moment: OmbrellProcessor finds the way from one plan to the next. Without sections a stage lets the sound pass.
#pragma once

#include <array>
#include <bit>
#include <cstdint>

#include "dsp/equalizer/BandPoint.h"
#include "dsp/filters/Cascade.h"

class MEnvelopeComputer;

struct OmbrellPlan {
  using Cascade = OmbrellProcessorFilters::Cascade;

  enum class Filters { HighPass, LowPass, Band, Detector, Monitor };
  // Filters of another kind can't take over what these remember.
  struct Kind {
    Filters filters = Filters::Band;
    OmbrellProcessorFilters::FilterType type = {};
    int32_t order = 0;

    bool operator==(const Kind&) const = default;
  };

  // What a band's dynamics measure the level of.
  struct Source {
    MDynamicBandEqMode mode = {};
    bool sideChain = false;
    double highPass = 0, highPassQ = 0, lowPass = 0, lowPassQ = 0;  // Hz; 0 for none
    double link = 1;                                                // 1 when all channels have one level

    bool operator==(const Source&) const = default;
  };
  // And how they answer to that.
  struct Dynamics {
    Source source;
    MDynamicBandEqShape shape = {};
    double attack = 0, release = 0;  // seconds; a release of 0 is automatic
    float threshold = 0;             // in the measure of the shape
    float levelFactor = 1;
    MEnvelopeComputer* gainShape = nullptr;  // the owner's; null for none

    bool operator==(const Dynamics&) const = default;
  };

  // The band itself or one of its harmonics; a stage that is no band has one.
  struct Section {
    Cascade::Parameters parameters;  // without the dynamics
    double depth;                    // the most that those add; 0 for none

    bool operator==(const Section&) const = default;
  };
  static constexpr int32_t kSections = MBandPoint::kSections;

  Kind kind;
  bool hasGain = false;             // and does nothing at 0 dB
  bool channels[2] = {true, true};  // left, right
  bool hasDynamics = false;
  Dynamics dynamics;
  uint32_t sections = 0;  // a bit for each
  std::array<Section, kSections> at = {};

  bool Has(int32_t section) const { return sections >> section & 1; }
  bool operator==(const OmbrellPlan& other) const;

  void DesignFilters(int32_t section, Cascade& filters) const;
  // Answers by how much the detector weakens what it measures.
  double DesignDetector(int32_t section, Cascade& detector) const;
};

OmbrellPlan PlanHighPass(double frequency, double sampleRate, int32_t order);
OmbrellPlan PlanLowPass(double frequency, double sampleRate, int32_t order);
// A narrow part of the sound, alone.
OmbrellPlan PlanListening(double frequency, double sampleRate, double width);
// The amount is the part of its gains that the band gets.
OmbrellPlan PlanBand(const MDynamicBandPoint& band, double sampleRate, double amount);
// What the band adds to the sound, alone.
OmbrellPlan PlanSolo(const MDynamicBandPoint& band, double sampleRate, double amount);
// What the band's dynamics measure, or would.
OmbrellPlan PlanMonitor(const MDynamicBandPoint& band, double sampleRate);

// Calls visit(section) for each bit.
template <class Visitor>
void ForEachSection(uint32_t sections, Visitor visit) {
  for (; sections; sections &= sections - 1) visit(std::countr_zero(sections));
}
