/*
 * Translates the settings of one equalizer stage into an OmbrellPlan, and later a section of such
 * a plan into a set-up cascade of filters. The planning functions turn positions, which are log10
 * of Hz, into Hz, and leave the plan without sections where a band would do nothing. Each section
 * lies in the array at the number of its bit, so a bit that isn't set makes its entry meaningless.
 * DesignFilters then chooses by the kind of the plan, and DesignDetector also answers the loss
 * that the level has to be made up for.
 */
#include "dsp/dynamics/OmbrellPlan.h"

#include <algorithm>
#include <cmath>

#include "values/units.h"

using OmbrellProcessorFilters::Cascade;
using OmbrellProcessorFilters::FilterType;

namespace {

enum class End { Neither, Low, High };

// Of the spectrum: what a type lifts or lowers, from the band's frequency on.
End GetMovedEnd(FilterType type) {
  // There is no default, so a compiler can warn here about a type that isn't listed.
  switch (type) {
    case FilterType::LowShelfHO:
    case FilterType::LowShelf:
    case FilterType::LowSlope: return End::Low;
    case FilterType::HighShelfHO:
    case FilterType::HighShelf:
    case FilterType::HighSlope: return End::High;
    case FilterType::Peak:
    case FilterType::BandShelfHO:
    case FilterType::BandShelfOrderHO:
    case FilterType::LowPassHO:
    case FilterType::HighPassHO:
    case FilterType::BandPassHO:
    case FilterType::LowPass:
    case FilterType::HighPass:
    case FilterType::BandPass:
    case FilterType::Notch:
    case FilterType::AllPass: break;
  }
  return End::Neither;
}

// What a detector leaves out of the signal, as a factor to make up for it: each decade that is missing above or below a
// frequency counts.
constexpr double kLossOfDecadeAbove = 0.3, kLossOfDecadeBelow = 0.45;
// Counted from kMinX, where it is 0, and GetLossAbove takes the whole range as three decades. One
// decade up, two are missing above, which gives 2 * 0.3 + 1 = 1.6, and one below, which gives
// 1.45.
double GetDecadesBelow(double frequency) { return std::log10(frequency) - MBandPoint::kMinX; }
double GetLossAbove(double frequency) { return (3 - GetDecadesBelow(frequency)) * kLossOfDecadeAbove + 1; }
double GetLossBelow(double frequency) { return GetDecadesBelow(frequency) * kLossOfDecadeBelow + 1; }

double GetDetectorLoss(const Cascade::Parameters& band) {
  // A Q of 0.25 or less gives exactly 1, so a wide peak is never made quieter. Above that the loss
  // grows with the root: a Q of 4 gives 4.
  if (band.type == FilterType::Peak) return 2 * std::sqrt(std::max(band.q, 0.25));
  const End end = GetMovedEnd(band.type);
  // A detector for the low end lacks what is above the frequency, one for the high end what is
  // below.
  return end == End::Low ? GetLossAbove(band.frequency) : end == End::High ? GetLossBelow(band.frequency) : 1;
}

// Seconds: one period of what the band is about.
double GetAutomaticAttack(const MDynamicBandPoint& band) {
  const bool isLow = GetMovedEnd(BandTypeToFilterType(band.type)) == End::Low;
  // The limits keep the attack between 1 and 25 ms. A low shelf at 100 Hz counts as 50 Hz and gets
  // 20 ms, a peak there gets 10 ms.
  return 1 / std::clamp(std::pow(10, band.x) * (isLow ? 0.5 : 1), 40.0, 1000.0);
}

float GetThreshold(const MDynamicBandPoint::Dynamics& dynamics) {
  const double level = dynamics.threshold * dynamics.threshold;
  // A threshold of 0.1 becomes ln(0.01), about -4.6. The clamp also catches a threshold of 0,
  // whose logarithm is minus infinity, and keeps the result below 0 at full level.
  if (dynamics.shape == MDynamicBandEqShape::Logarithmic)
    return static_cast<float>(std::clamp(std::log(level), std::log(1e-10), -0.00001));
  const auto threshold =
      static_cast<float>(dynamics.shape == MDynamicBandEqShape::Squared ? dynamics.threshold.Get() : level);
  // Tiny values become exactly 0, so what reads the plan meets either 0 or something above
  // 0.00001.
  return threshold > 0.00001f ? threshold : 0;
}

OmbrellPlan::Dynamics PlanDynamics(const MDynamicBandPoint& band) {
  const MDynamicBandPoint::Dynamics& dynamics = band.dynamics;
  OmbrellPlan::Dynamics plan;
  plan.source.mode = dynamics.mode;
  plan.source.sideChain = dynamics.sideChain;
  // At the very edge of the range a filter counts as off, and its frequency stays 0, which
  // DesignDetector reads as none.
  if (dynamics.bandPassEnabled && dynamics.highPass > MBandPoint::kMinX) {
    plan.source.highPass = std::pow(10, dynamics.highPass);
    plan.source.highPassQ = NormalizedToQ(dynamics.highPassWidth);
  }
  if (dynamics.bandPassEnabled && dynamics.lowPass < MBandPoint::kMaxX) {
    plan.source.lowPass = std::pow(10, dynamics.lowPass);
    plan.source.lowPassQ = NormalizedToQ(dynamics.lowPassWidth);
  }
  plan.source.link = dynamics.linkChannels;
  plan.shape = dynamics.shape;
  // A setting of 0 stands for automatic. It is resolved here, so the attack in a plan follows the
  // band's frequency then, while a release of 0 is passed on as it is.
  plan.attack = dynamics.attack != 0 ? dynamics.attack.Get() : GetAutomaticAttack(band);
  plan.release = dynamics.release;
  plan.threshold = GetThreshold(dynamics);
  plan.levelFactor = static_cast<float>(std::pow(10, dynamics.levelGain / 20));
  return plan;
}

OmbrellPlan PlanSection(OmbrellPlan::Filters filters, const Cascade::Parameters& parameters) {
  OmbrellPlan plan;
  plan.kind = {filters, parameters.type, static_cast<int32_t>(parameters.order)};
  // Bit 0 alone: the section is at[0], and channels and dynamics keep their defaults.
  plan.sections = 1;
  plan.at[0].parameters = parameters;
  return plan;
}

}  // namespace

bool OmbrellPlan::operator==(const OmbrellPlan& other) const {
  // Plans without sections are equal whatever else they hold. UpdateFilters relies on that, as it
  // clears only the sections and leaves the rest stale.
  if (sections != other.sections) return false;
  if (!sections) return true;
  bool isSame = kind == other.kind && channels[0] == other.channels[0] && channels[1] == other.channels[1] &&
                hasDynamics == other.hasDynamics && dynamics == other.dynamics;
  ForEachSection(sections, [&](int32_t i) { isSame = isSame && at[i] == other.at[i]; });
  return isSame;
}

OmbrellPlan PlanHighPass(double frequency, double sampleRate, int32_t order) {
  // Only the frequency, the sample rate and the order are used for a cut; DesignFilters takes the
  // order from the kind.
  return PlanSection(OmbrellPlan::Filters::HighPass, {{}, 0, frequency, sampleRate, 0, 0, static_cast<double>(order)});
}

OmbrellPlan PlanLowPass(double frequency, double sampleRate, int32_t order) {
  return PlanSection(OmbrellPlan::Filters::LowPass, {{}, 0, frequency, sampleRate, 0, 0, static_cast<double>(order)});
}

OmbrellPlan PlanListening(double frequency, double sampleRate, double width) {
  return PlanSection(OmbrellPlan::Filters::Band,
                     {FilterType::BandPass, 0, frequency, sampleRate, NormalizedToQ(width), width, 1});
}

OmbrellPlan PlanBand(const MDynamicBandPoint& band, double sampleRate, double amount) {
  const FilterType type = BandTypeToFilterType(band.type);
  const bool hasGain = GetFilterTypeInfo(type).hasGain;
  const double gain = amount * band.y, depth = band.dynamics.enabled ? amount * band.dynamics.depth : 0;
  OmbrellPlan plan;
  // Both must be 0: a band at 0 dB still needs its filters when its dynamics can move it.
  if (hasGain && gain == 0 && depth == 0) return plan;

  // Filters without a gain have as many harmonics as the dynamics would give them.
  std::array<MBandPoint::Section, MBandPoint::kSections> parts;
  // The stronger of gain and depth decides. With a gain of 3 dB and a depth of -12 dB the sections
  // are asked for at 12 dB.
  const int32_t count = band.GetSections(GetFilterTypeInfo(type), sampleRate,
                                         std::max(hasGain ? std::fabs(gain) : 0.01, std::fabs(depth)), parts);
  // An order that the type doesn't use is put down as 0, so changing it leaves the kind the same.
  plan.kind = {OmbrellPlan::Filters::Band, type, GetFilterTypeInfo(type).hasOrder ? band.order.Get() : 0};
  plan.hasGain = hasGain;
  plan.channels[0] = band.left;
  plan.channels[1] = band.right;
  plan.hasDynamics = hasGain && depth != 0;
  if (plan.hasDynamics) plan.dynamics = PlanDynamics(band);
  for (int32_t i = 0; i < count; ++i) {
    const MBandPoint::Section& part = parts[i];
    // The harmonic, not the position in parts, is the index, so a harmonic keeps its place when
    // others come or go. Harmonics 0 and 2 give the bits 1 | 4 = 5.
    plan.sections |= 1u << part.harmonic;
    plan.at[part.harmonic] = {
        {type, gain * part.part, part.frequency, sampleRate, part.q, part.width, static_cast<double>(band.order)},
        plan.hasDynamics ? depth * part.part : 0};
  }
  return plan;
}

OmbrellPlan PlanSolo(const MDynamicBandPoint& band, double sampleRate, double amount) {
  const double frequency = std::pow(10, band.x);
  // At or above half the sample rate there is nothing to hear, and the plan stays empty.
  if (frequency >= sampleRate / 2) return {};
  return PlanSection(OmbrellPlan::Filters::Detector,
                     {BandTypeToFilterType(band.type), amount * band.y, frequency, sampleRate,
                      NormalizedToQ(band.width), band.width, static_cast<double>(band.order)});
}

OmbrellPlan PlanMonitor(const MDynamicBandPoint& band, double sampleRate) {
  // An amount of 0 keeps the band's gain out of the plan, so moving it doesn't disturb the
  // monitor. Beyond half the sample rate the plan stays without sections, whatever is filled in
  // below.
  OmbrellPlan monitor = PlanSolo(band, sampleRate, 0);
  monitor.kind.filters = OmbrellPlan::Filters::Monitor;
  monitor.dynamics = PlanDynamics(band);
  return monitor;
}

void OmbrellPlan::DesignFilters(int32_t section, Cascade& filters) const {
  const Cascade::Parameters& parameters = at[section].parameters;
  switch (kind.filters) {
    case Filters::HighPass: return filters.SetupHighPass(parameters.frequency, parameters.sampleRate, kind.order);
    case Filters::LowPass: return filters.SetupLowPass(parameters.frequency, parameters.sampleRate, kind.order);
    case Filters::Band: return filters.Design(parameters);
    case Filters::Detector: return filters.DesignDetector(parameters);
    // The loss is dropped here: the monitor isn't made louder to make up for it.
    case Filters::Monitor: DesignDetector(section, filters);
  }
}

double OmbrellPlan::DesignDetector(int32_t section, Cascade& detector) const {
  const Source& source = dynamics.source;
  Cascade::Parameters parameters = at[section].parameters;
  // The band's gain has no influence on how it measures.
  parameters.gain = 0;
  double loss = source.mode == MDynamicBandEqMode::FilteredCompensated ? GetDetectorLoss(parameters) : 1;
  if (source.mode == MDynamicBandEqMode::EntireSpectrum) {
    // The measured signal then passes no filter of the band, but the two cuts below are still
    // added.
    detector.Clear();
  } else {
    detector.DesignDetector(parameters);
  }
  if (source.highPass > 0) {
    detector.Add(MAudioFilters::FilterType::HighPass, 0, source.highPass, parameters.sampleRate, source.highPassQ);
    // Losses multiply, and those of the cuts count in each mode, not only in the compensated one.
    loss *= GetLossBelow(source.highPass);
  }
  if (source.lowPass > 0) {
    detector.Add(MAudioFilters::FilterType::LowPass, 0, source.lowPass, parameters.sampleRate, source.lowPassQ);
    loss *= GetLossAbove(source.lowPass);
  }
  return loss;
}
