#include "dsp/dynamics/OmbrellProcessor.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "dsp/equalizer/EqShapeGraphModel.h"
#include "dsp/filters/MFilterChain.h"
#include "dsp/simd/vectors.h"
#include "values/units.h"
#include "vector/simd.h"

using OmbrellProcessorFilters::Cascade;
using OmbrellProcessorFilters::FilterType;

namespace {

enum class End { Neither, Low, High };

// Of the spectrum: what a type lifts or lowers, from the band's frequency on.
End GetMovedEnd(FilterType type) {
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
double GetDecadesBelow(double frequency) { return std::log10(frequency) - MBandPoint::kMinX; }
double GetLossAbove(double frequency) { return (3 - GetDecadesBelow(frequency)) * kLossOfDecadeAbove + 1; }
double GetLossBelow(double frequency) { return GetDecadesBelow(frequency) * kLossOfDecadeBelow + 1; }

double GetDetectorLoss(const Cascade::Parameters& band) {
  if (band.type == FilterType::Peak) return 2 * std::sqrt(std::max(band.q, 0.25));
  const End end = GetMovedEnd(band.type);
  return end == End::Low ? GetLossAbove(band.frequency) : end == End::High ? GetLossBelow(band.frequency) : 1;
}

// Seconds: one period of what the band is about.
double GetAutomaticAttack(const MDynamicBandPoint& band) {
  const bool isLow = GetMovedEnd(BandTypeToFilterType(band.type)) == End::Low;
  return 1 / std::clamp(std::pow(10, band.x) * (isLow ? 0.5 : 1), 40.0, 1000.0);
}

float GetThreshold(const MDynamicBandPoint::Dynamics& dynamics) {
  const double level = dynamics.threshold * dynamics.threshold;
  if (dynamics.shape == MDynamicBandEqShape::Logarithmic)
    return static_cast<float>(std::clamp(std::log(level), std::log(1e-10), -0.00001));
  const auto threshold =
      static_cast<float>(dynamics.shape == MDynamicBandEqShape::Squared ? dynamics.threshold.Get() : level);
  return threshold > 0.00001f ? threshold : 0;
}

// A filter takes what it remembers along when its frequency moves, but not far: the more filters follow each other, the
// more they would make of it. It also does so when its Q moves, or a notch would let the hum through; but all-passes
// pass on all that they remember.
bool IsNear(const Cascade::Parameters& band, const Cascade::Parameters& other, int32_t filters) {
  const double limit = std::max(1.0 / std::max(filters, 1), 0.1);  // octaves
  const auto isNear = [&](double a, double b) { return std::fabs(std::log2(a / b)) <= limit; };
  return isNear(band.frequency, other.frequency) && (band.type != FilterType::AllPass || isNear(band.q, other.q));
}

// What is left would not be heard, even of a filter that takes long.
bool IsSilent(MIirStageList& runners) {
  return std::all_of(runners.Data(), runners.Data() + MIirStageList::kCapacity, [](const MIIRFilterRunner& runner) {
    return std::fabs(runner.z1) < 1e-10 && std::fabs(runner.z2) < 1e-10;
  });
}

// The way from the old sound to the new one. It starts and ends gently: a kink in a low tone clicks, above all where
// other bands raise the treble.
struct Way {
  static constexpr int32_t kLength = Cascade::kBlock;

  constexpr Way() {
    for (int32_t i = 0; i < kLength; ++i) {
      const float part = static_cast<float>(i) / kLength;
      values[kLength + i] = part * part * (3 - 2 * part);
    }
  }
  float values[2 * kLength] = {};  // first it stays with the old sound
};
constexpr Way kWay;

// Calls visit(section) for each bit.
template <class Visitor>
void ForEachSection(uint32_t sections, Visitor visit) {
  for (; sections; sections &= sections - 1) visit(std::countr_zero(sections));
}

}  // namespace

bool OmbrellProcessor::Plan::operator==(const Plan& other) const {
  if (sections != other.sections) return false;
  if (!sections) return true;
  bool isSame = filters == other.filters && kind == other.kind && channels[0] == other.channels[0] &&
                channels[1] == other.channels[1] && hasDynamics == other.hasDynamics && dynamics == other.dynamics;
  ForEachSection(sections, [&](int32_t i) {
    isSame = isSame && at[i].parameters == other.at[i].parameters && at[i].depth == other.at[i].depth;
  });
  return isSame;
}

void OmbrellProcessor::SectionState::Reset() {
  filters.Reset();
  ResetDynamics();
  gain = dynamicGain = 0;
}

void OmbrellProcessor::SectionState::ResetDynamics() {
  detector.Reset();
  MDynamicsProcessorFollower::ResetChannel(follower);
}

void OmbrellProcessor::SetChannelCount(int32_t count, const Sides& sides) {
  MLockGuard guard(lock);
  m_sides = sides;
  m_channels.clear();
  for (int32_t i = 0; i < std::min(count, kMaxChannels); ++i) m_channels.push_back(std::make_unique<ChannelState>());
  Reset();
}

void OmbrellProcessor::Reset() {
  MLockGuard guard(lock);
  for (const auto& channel : m_channels)
    for (SectionState& state : *channel) state.Reset();
  for (PlayedStage& played : m_played) {
    played.plan.sections = played.leaving = 0;
    played.passage = Passage::None;
  }
  m_fadesTogether = false;
  m_rehearsalLeft = m_passageLeft = 0;
  m_hasNewPlans = true;
  m_isPlaying = false;
}

// --- From the settings to the plans

void OmbrellProcessor::UpdateFilters() {
  MLockGuard guard(lock);
  ++changeCount;
  m_hasDynamics = m_hasDifferentChannels = false;
  for (Plan& plan : m_plans) plan.sections = 0;
  if (const double frequency = GetHighPass()) PlanCut(HighPassStage, frequency, static_cast<int32_t>(highPassType));
  if (const double frequency = GetLowPass()) PlanCut(LowPassStage, frequency, static_cast<int32_t>(lowPassType));
  if (listening) {
    PlanListening();
  } else if (m_amount > 1e-20) {
    const int32_t soloBand = GetSoloBand();
    for (int32_t i = 0; i < BandPoint::kCount; ++i)
      if (bands[i].enabled && (soloBand < 0 || i == soloBand)) PlanBand(i);
  }
  int32_t count = 0;
  for (int32_t stage = FirstBandStage; stage <= ListenStage; ++stage) count += std::popcount(m_plans[stage].sections);
  m_sectionCount = count;
  m_hasNewPlans = true;
  if (!m_isPlaying) TakePlans();  // the host may ask how long they ring
}

void OmbrellProcessor::PlanCut(Stage stage, double frequency, int32_t order) {
  Plan& plan = m_plans[stage];
  plan.filters = stage == HighPassStage ? Plan::Filters::HighPass : Plan::Filters::LowPass;
  plan.kind.order = order;
  plan.sections = 1;
  plan.at[0] = {{{}, 0, frequency, m_sampleRate, 0, 0, static_cast<double>(order)}, 0};
}

void OmbrellProcessor::PlanListening() {
  Plan& plan = m_plans[ListenStage];
  plan.sections = 1;
  plan.at[0] = {{FilterType::BandPass, 0, listenFrequency, m_sampleRate, NormalizedToQ(listenWidth), listenWidth, 1},
                0};
}

void OmbrellProcessor::PlanBand(int32_t index) {
  const BandPoint& band = bands[index];
  const FilterType type = BandTypeToFilterType(band.type);
  const bool hasGain = GetFilterTypeInfo(type).hasGain, isSolo = GetSoloBand() >= 0;
  const double gain = m_amount * band.y, depth = band.dynamics.enabled ? m_amount * band.dynamics.depth : 0;
  // Filters without a gain have as many harmonics as the dynamics would give them.
  std::array<BandPoint::Section, BandPoint::kSections> parts;
  const int32_t count = band.GetSections(GetFilterTypeInfo(type), m_sampleRate,
                                         std::max(hasGain ? std::fabs(gain) : 0.01, std::fabs(depth)), parts);
  if (count == 0 || (hasGain && gain == 0 && depth == 0 && !isSolo)) return;

  Plan& plan = m_plans[FirstBandStage + index];
  plan.filters = isSolo ? Plan::Filters::Detector : Plan::Filters::Band;
  plan.kind = {type, GetFilterTypeInfo(type).hasOrder ? band.order.Get() : 0};
  plan.hasGain = hasGain && !isSolo;
  plan.channels[0] = band.left || isSolo;
  plan.channels[1] = band.right || isSolo;
  plan.hasDynamics = hasGain && depth != 0 && !isSolo;
  plan.dynamics = {};
  for (int32_t i = 0; i < (isSolo ? 1 : count); ++i) {
    const BandPoint::Section& part = parts[i];
    plan.sections |= 1u << part.harmonic;
    plan.at[part.harmonic] = {
        {type, gain * part.part, part.frequency, m_sampleRate, part.q, part.width, static_cast<double>(band.order)},
        plan.hasDynamics ? depth * part.part : 0};
  }
  if (isSolo) return;

  if (band.dynamics.linkChannels != 1 || !band.left || !band.right) m_hasDifferentChannels = true;
  if (plan.hasDynamics) {
    m_hasDynamics = true;
    PlanDynamics(index, plan);
  }
  if (index != monitoredBand) return;
  Plan& monitor = m_plans[MonitorStage];
  monitor = {};
  monitor.filters = Plan::Filters::Monitor;
  monitor.kind = plan.kind;
  monitor.sections = 1;
  monitor.at[0] = plan.at[parts[0].harmonic];
  monitor.at[0].parameters.gain = monitor.at[0].depth = 0;
  PlanDynamics(index, monitor);
}

void OmbrellProcessor::PlanDynamics(int32_t index, Plan& plan) {
  const BandPoint& band = bands[index];
  const BandPoint::Dynamics& dynamics = band.dynamics;
  Dynamics& planned = plan.dynamics;
  planned.mode = dynamics.mode;
  planned.shape = dynamics.shape;
  planned.sideChain = dynamics.sideChain;
  if (dynamics.bandPassEnabled && dynamics.highPass > BandPoint::kMinX) {
    planned.highPass = std::pow(10, dynamics.highPass);
    planned.highPassQ = NormalizedToQ(dynamics.highPassWidth);
  }
  if (dynamics.bandPassEnabled && dynamics.lowPass < BandPoint::kMaxX) {
    planned.lowPass = std::pow(10, dynamics.lowPass);
    planned.lowPassQ = NormalizedToQ(dynamics.lowPassWidth);
  }
  planned.attack = dynamics.attack != 0 ? dynamics.attack.Get() : GetAutomaticAttack(band);
  planned.release = dynamics.release;
  planned.threshold = GetThreshold(dynamics);
  planned.levelFactor = static_cast<float>(std::pow(10, dynamics.levelGain / 20));
  planned.link = dynamics.linkChannels;
  planned.hasGainShape = dynamics.gainShapeEnabled;

  BandState& state = m_bandStates[index];
  state.hasNext = planned.hasGainShape && !state.gainShapes[state.played].IsOf(band);
  GainShape& next = state.gainShapes[!state.played];
  if (state.hasNext && !next.IsOf(band)) next.Build(band);
}

bool OmbrellProcessor::GainShape::IsOf(const BandPoint& band) const {
  return shift == band.dynamics.gainShapeShift && scale == band.dynamics.gainShapeScale &&
         drawn.HasSamePoints(band.gainShape);
}

void OmbrellProcessor::GainShape::Build(const BandPoint& band) {
  drawn = band.gainShape;
  shift = band.dynamics.gainShapeShift;
  scale = band.dynamics.gainShapeScale;
  MEnvelope shape = band.gainShape;
  shape.Offset(0, shift, true);
  shape.ScaleY(scale, true);
  computer.Build(shape);
}

void OmbrellProcessor::AddFiltersTo(EqShapeGraphModel& model, int32_t side) const {
  // The dynamics of a side that isn't processed look as those of the other.
  const auto end = m_sides.begin() + ChannelCount(), found = std::find(m_sides.begin(), end, side);
  const size_t channel = found == end ? 0 : found - m_sides.begin();
  for (int32_t stage = 0; stage < MonitorStage; ++stage) {
    const Plan& plan = m_plans[stage];
    if (!plan.channels[side]) continue;
    ForEachSection(plan.sections, [&](int32_t i) {
      Cascade filters;
      DesignFilters(plan, i, filters);
      double gain = plan.at[i].parameters.gain;
      if (plan.hasDynamics && channel < m_channels.size())
        gain += (*m_channels[channel])[PlaceOf(stage) + i].dynamicGain;
      for (int32_t k = 0; k < filters.Count(); ++k) {
        if (plan.hasDynamics) filters[k].Compute(std::pow(10, gain * filters.GetWeight(k) / 40));
        model.Add(filters[k]);
      }
    });
  }
}

// --- From the plans to the sound

const OmbrellProcessor::Plan& OmbrellProcessor::GetWantedPlan(int32_t stage) const {
  static const Plan kNothing;
  const bool isMonitoring = processesBands && m_plans[MonitorStage].sections;
  const bool isHeard = stage < FirstBandStage || (processesBands && (stage == MonitorStage || !isMonitoring));
  return isHeard ? m_plans[stage] : kNothing;
}

// Whether filters start anew, or move so far that they may as well.
bool OmbrellProcessor::IsReplaced(int32_t stage) const {
  const Plan& wanted = GetWantedPlan(stage);
  if (wanted == m_played[stage].plan) return false;
  const Plan former = GetFormerPlan(stage);
  if (DifferInGainsOnly(former, wanted)) return false;
  bool isSo = former.filters != wanted.filters || former.kind != wanted.kind || !(former.sections & wanted.sections);
  ForEachSection(former.sections & wanted.sections, [&](int32_t i) {
    const int32_t filters = m_sections[PlaceOf(stage) + i].filters.Count();
    isSo = isSo || !IsNear(former.at[i].parameters, wanted.at[i].parameters, filters);
  });
  return isSo;
}

int32_t OmbrellProcessor::CountReplaced() const {
  int32_t count = 0;
  for (int32_t stage = 0; stage < kStages && m_isPlaying; ++stage) count += IsReplaced(stage);
  return count;
}

void OmbrellProcessor::TakePlans() {
  m_hasNewPlans = false;
  m_playedBands = processesBands;
  // Fades one behind the other would let through what both the old filter of one and the new one of the next amplify.
  // Those of filters that only move a little are as good, and don't hold up the dynamics of the other bands.
  m_fadesTogether = m_changesAll || CountReplaced() > 1;
  if (m_changesAll) {
    // What stays may hear other sounds from now on.
    for (int32_t stage = 0; stage < kStages; ++stage)
      if (GetWantedPlan(stage) != m_played[stage].plan) m_rehearsalLeft = kRehearsal;
  }
  bool isChanging = m_changesAll;
  for (int32_t stage = 0; stage < kStages; ++stage) isChanging |= TakePlan(stage, GetWantedPlan(stage));
  if (isChanging) m_passageLeft = kBlock;
  double ringing = 0;
  for (const PlayedStage& played : m_played)
    if (played.plan.sections) ringing += played.ringing;
  m_ringing = static_cast<int32_t>(std::min(ringing, 1e9));
}

// The filters ring one after another, and longest at one end of what the dynamics do.
double OmbrellProcessor::MeasureRinging(int32_t stage) const {
  const Plan& plan = m_played[stage].plan;
  double samples = 0;
  ForEachSection(plan.sections, [&](int32_t i) {
    const Cascade& filters = m_sections[PlaceOf(stage) + i].filters;
    for (int32_t k = 0; k < filters.Count(); ++k) {
      MAudioFilters::Filter filter = filters[k];
      double longest = filter.GetRinging();
      if (plan.hasDynamics) {
        filter.Compute(std::pow(10, (plan.at[i].parameters.gain + plan.at[i].depth) * filters.GetWeight(k) / 40));
        longest = std::max(longest, filter.GetRinging());
      }
      samples += longest;
    }
  });
  return samples;
}

OmbrellProcessor::Plan OmbrellProcessor::GetFormerPlan(int32_t stage) const {
  Plan former = m_played[stage].plan;
  former.sections = m_played[stage].GetRunning();
  return former;
}

// Answers whether there is something to change while the sound runs on.
bool OmbrellProcessor::TakePlan(int32_t stage, const Plan& wanted) {
  PlayedStage& played = m_played[stage];
  const bool hasNewShape = wanted.hasDynamics && wanted.sections && m_bandStates[stage - FirstBandStage].hasNext;
  const bool isTakenAlong = m_fadesTogether && (played.GetRunning() || wanted.sections);
  if (wanted == played.plan && !hasNewShape && !isTakenAlong) return false;
  if (hasNewShape) {
    BandState& state = m_bandStates[stage - FirstBandStage];
    state.played = !state.played;
    state.hasNext = false;
  }
  const Plan former = GetFormerPlan(stage);
  if (!m_isPlaying) {
    played.plan = wanted;
  } else if (!m_fadesTogether && DifferInGainsOnly(former, wanted)) {
    MoveGains(stage, former, wanted);
  } else {
    FadeOver(stage, former, wanted);
  }
  Design(stage, former);
  played.ringing = MeasureRinging(stage);
  return m_isPlaying;
}

bool OmbrellProcessor::DifferInGainsOnly(const Plan& a, const Plan& b) {
  if (!a.sections) return b.hasGain;
  if (!b.sections) return a.hasGain;
  bool isSo =
      a.hasGain && b.hasGain && a.kind == b.kind && a.channels[0] == b.channels[0] && a.channels[1] == b.channels[1];
  ForEachSection(a.sections & b.sections, [&](int32_t i) {
    Cascade::Parameters parameters = a.at[i].parameters;
    parameters.gain = b.at[i].parameters.gain;
    isSo = isSo && parameters == b.at[i].parameters;
  });
  return isSo;
}

// A section comes from 0 dB, where it does nothing, and leaves over there.
void OmbrellProcessor::MoveGains(int32_t stage, const Plan& former, const Plan& wanted) {
  PlayedStage& played = m_played[stage];
  ForEachSection(former.sections | wanted.sections, [&](int32_t i) {
    for (const auto& channel : m_channels) {
      SectionState& state = (*channel)[PlaceOf(stage) + i];
      if (!former.Has(i)) state.Reset();
      state.formerGain = state.gain;
    }
  });
  played.passage = Passage::Gains;
  played.isNewToLevel = !former.sections || !former.hasDynamics;
  played.leaving = former.sections & ~wanted.sections;
  if (wanted.sections) {
    played.plan = wanted;
  } else {
    played.plan.sections = 0;
  }
  ForEachSection(played.leaving, [&](int32_t i) {
    played.plan.at[i] = former.at[i];
    played.plan.at[i].parameters.gain = played.plan.at[i].depth = 0;
  });
}

void OmbrellProcessor::FadeOver(int32_t stage, const Plan& former, const Plan& wanted) {
  const bool isSameKind = former.filters == wanted.filters && former.kind == wanted.kind;
  ForEachSection(former.sections | wanted.sections, [&](int32_t i) {
    const int32_t place = PlaceOf(stage) + i;
    const bool isContinued = former.Has(i) && isSameKind;
    const bool isNear = isContinued && wanted.Has(i) &&
                        IsNear(former.at[i].parameters, wanted.at[i].parameters, m_sections[place].filters.Count());
    if (former.Has(i)) m_formerFilters[place] = m_sections[place].filters;
    for (int32_t c = 0; c < ChannelCount(); ++c) {
      SectionState& state = (*m_channels[c])[place];
      state.formerFilters = state.filters;
      state.formerGain = state.gain;
      if (!isNear || !former.channels[m_sides[c]]) {
        state.filters.Reset();
        if (wanted.Has(i) && wanted.channels[m_sides[c]]) m_rehearsalLeft = kRehearsal;
      } else if (m_changesAll) {
        state.filters.Scale(m_inputFactor);
      }
      if (!isNear) state.detector.Reset();
      if (!isContinued) MDynamicsProcessorFollower::ResetChannel(state.follower);
    }
  });
  PlayedStage& played = m_played[stage];
  played.passage = Passage::Fade;
  played.isNewToLevel = !isSameKind || !former.hasDynamics;
  played.former = former;
  played.plan = wanted;
  played.leaving = 0;
}

void OmbrellProcessor::Design(int32_t stage, const Plan& former) {
  const Plan& plan = m_played[stage].plan;
  SetupFollower(stage);
  ForEachSection(plan.sections, [&](int32_t i) {
    const int32_t place = PlaceOf(stage) + i;
    Section& section = m_sections[place];
    DesignFilters(plan, i, section.filters);
    if (m_played[stage].passage == Passage::Fade && former.Has(i))
      for (const auto& channel : m_channels)
        section.filters.Retune(m_formerFilters[place], (*channel)[place].filters.Data());
    if (!plan.hasDynamics) return;
    const Cascade formerDetector = section.detector;
    section.slope = plan.at[i].depth * DesignDetector(plan, i, section.detector);
    for (const auto& channel : m_channels) section.detector.Retune(formerDetector, (*channel)[place].detector.Data());
    if (former.hasDynamics && former.Has(i)) return;
    for (const auto& channel : m_channels) {
      SectionState& state = (*channel)[place];
      state.ResetDynamics();
      m_bandStates[stage - FirstBandStage].follower.InitChannel(state.follower);
    }
  });
}

// In a rehearsal, the time of a new one passes quicker: it is to know the level before the new filters are heard, or
// they would be too loud until the attack has passed.
void OmbrellProcessor::SetupFollower(int32_t stage) {
  const Plan& plan = m_played[stage].plan;
  if (!plan.sections || !plan.hasDynamics) return;
  MDynamicsProcessorFollower::Settings settings;
  settings.sampleRate = m_sampleRate;
  settings.attack = plan.dynamics.attack;
  settings.release = plan.dynamics.release;
  if (settings.release == 0) {
    settings.release = 5 * std::max(settings.attack, 0.001);
    settings.releaseTimeMode = MReleaseTimeMode::Opto;
    settings.threshold = 0;
  }
  if (m_rehearsalLeft > 0 && m_played[stage].isNewToLevel) {
    const double hurry = std::min(kRehearsal / (4 * settings.attack * m_sampleRate), 1.0);
    settings.attack *= hurry;
    settings.release *= hurry;
  }
  m_bandStates[stage - FirstBandStage].follower.Setup(settings);
}

void OmbrellProcessor::EndRehearsal() {
  for (int32_t stage = FirstBandStage; stage < ListenStage; ++stage)
    if (m_played[stage].passage != Passage::None) SetupFollower(stage);
}

void OmbrellProcessor::EndPassage() {
  m_fadesTogether = false;
  for (int32_t stage = 0; stage < kStages; ++stage) {
    PlayedStage& played = m_played[stage];
    if (played.passage == Passage::Gains)
      ForEachSection(played.leaving, [&](int32_t i) {
        Cascade& filters = m_sections[PlaceOf(stage) + i].filters;
        for (int32_t k = 0; k < filters.Count(); ++k) filters[k].Compute(1);
      });
    played.passage = Passage::None;
  }
}

void OmbrellProcessor::RemoveSilent(int32_t stage) {
  PlayedStage& played = m_played[stage];
  if (played.passage != Passage::None) return;
  ForEachSection(played.leaving, [&](int32_t i) {
    const auto isSilent = [&](const auto& channel) { return IsSilent((*channel)[PlaceOf(stage) + i].filters); };
    if (std::all_of(m_channels.begin(), m_channels.end(), isSilent)) played.leaving &= ~(1u << i);
  });
}

void OmbrellProcessor::DesignFilters(const Plan& plan, int32_t section, Cascade& filters) {
  const Cascade::Parameters& parameters = plan.at[section].parameters;
  switch (plan.filters) {
    case Plan::Filters::HighPass:
      return filters.SetupHighPass(parameters.frequency, parameters.sampleRate, plan.kind.order);
    case Plan::Filters::LowPass:
      return filters.SetupLowPass(parameters.frequency, parameters.sampleRate, plan.kind.order);
    case Plan::Filters::Band: return filters.Design(parameters);
    case Plan::Filters::Detector: return filters.DesignDetector(parameters);
    case Plan::Filters::Monitor: DesignDetector(plan, section, filters);
  }
}

double OmbrellProcessor::DesignDetector(const Plan& plan, int32_t section, Cascade& detector) {
  const Dynamics& dynamics = plan.dynamics;
  Cascade::Parameters parameters = plan.at[section].parameters;
  parameters.gain = 0;
  double loss = dynamics.mode == MDynamicBandEqMode::FilteredCompensated ? GetDetectorLoss(parameters) : 1;
  if (dynamics.mode == MDynamicBandEqMode::EntireSpectrum) {
    detector.Clear();
  } else {
    detector.DesignDetector(parameters);
  }
  if (dynamics.highPass > 0) {
    detector.Add(MAudioFilters::FilterType::HighPass, 0, dynamics.highPass, parameters.sampleRate, dynamics.highPassQ);
    loss *= GetLossBelow(dynamics.highPass);
  }
  if (dynamics.lowPass > 0) {
    detector.Add(MAudioFilters::FilterType::LowPass, 0, dynamics.lowPass, parameters.sampleRate, dynamics.lowPassQ);
    loss *= GetLossAbove(dynamics.lowPass);
  }
  return loss;
}

// --- Sound

void OmbrellProcessor::ChangeAll(double inputFactor) {
  if (!m_isPlaying) return;
  m_inputFactor = inputFactor;
  m_changesAll = true;
  TakePlans();
  m_changesAll = false;
}

void OmbrellProcessor::ProcessBlock(const float* const* inputs, const float* const* sideChains, float* const* outputs,
                                    int32_t n, float* const* formers) {
  Block block;
  block.formers = formers;
  for (int32_t done = 0; done < n; done += block.n) {
    if (m_passageLeft == 0 && (m_hasNewPlans || processesBands != m_playedBands)) TakePlans();
    static constexpr float kSilence[kBlock] = {};
    int32_t& left = m_rehearsalLeft > 0 ? m_rehearsalLeft : m_passageLeft;
    block.n = std::min({n - done, left > 0 ? left : kBlock, kBlock});
    for (int32_t c = 0; c < ChannelCount(); ++c) {
      block.sideChains[c] = sideChains[c] ? sideChains[c] + done : kSilence;
      block.channels[c] = outputs[c] + done;
      if (inputs[c] != outputs[c]) std::copy_n(inputs[c] + done, block.n, block.channels[c]);
    }
    Process(block);
    m_isPlaying = true;
    if (left > 0 && (left -= block.n) == 0) m_passageLeft == 0 ? EndPassage() : EndRehearsal();
    for (int32_t stage = FirstBandStage; stage < ListenStage; ++stage) RemoveSilent(stage);
  }
}

void OmbrellProcessor::Process(const Block& block) {
  if (m_fadesTogether) {
    Fade(block, 0, kStages, [&] { FilterStages(block); });
  } else {
    FilterStages(block);
  }
  if (!levelMeter || meteredBand != monitoredBand || !m_played[MonitorStage].plan.sections) return;
  float level = 0;
  for (int32_t c = 0; c < ChannelCount(); ++c) level = std::max(level, FindPeakAbsolute(block.channels[c], block.n));
  for (const int32_t channel : {0, 1}) levelMeter->AddPeak(channel, level, block.n);
}

void OmbrellProcessor::FilterStages(const Block& block) {
  int32_t first = 0;  // of the stages that run together
  for (int32_t stage = 0; stage < kStages; ++stage) {
    const PlayedStage& played = m_played[stage];
    const bool isStatic = !played.plan.sections || (!played.plan.hasDynamics && stage != MonitorStage);
    const bool isFading = played.passage == Passage::Fade && !m_fadesTogether;
    if (isStatic && !isFading && played.passage != Passage::Gains) continue;
    FilterStatic(block, first, stage);
    first = FilterSideBySide(block, stage);
    if (first > stage) {
      stage = first - 1;
      continue;
    }
    first = stage + 1;
    if (isFading) {
      Fade(block, stage, stage + 1, [&] { FilterStage(block, stage); });
    } else {
      FilterStage(block, stage);
    }
  }
  FilterStatic(block, first, kStages);
}

void OmbrellProcessor::FilterStatic(const Block& block, int32_t firstStage, int32_t lastStage) {
  uint32_t sections = 0;
  for (int32_t stage = firstStage; stage < lastStage; ++stage) {
    sections |= m_played[stage].GetRunning();
    if (IsMetered(stage))
      for (const int32_t channel : {0, 1}) Meter(channel, 0, {}, block.n);
  }
  if (!sections) return;
  for (int32_t c = 0; c < ChannelCount(); c += 2) {
    ChannelState* const left = m_channels[c].get();
    ChannelState* const right = c + 1 < ChannelCount() ? m_channels[c + 1].get() : nullptr;
    MFilterChain chain(block.channels + c, block.channels + c, right ? 2 : 1, block.n);
    for (int32_t stage = firstStage; stage < lastStage; ++stage) {
      const Plan& plan = m_played[stage].plan;
      ForEachSection(m_played[stage].GetRunning(), [&](int32_t i) {
        const int32_t place = PlaceOf(stage) + i;
        const Cascade& filters = m_sections[place].filters;
        const auto prepare = [&](ChannelState* channel, int32_t side) -> MIIRFilterRunner* {
          if (!channel || !plan.channels[side]) return nullptr;
          (*channel)[place].gain = plan.at[i].parameters.gain;
          return (*channel)[place].filters.Prepare(filters.GetUsedRunners());
        };
        filters.AddTo(chain, prepare(left, m_sides[c]), prepare(right, m_sides[c + 1]));
      });
    }
    chain.Finish();
  }
}

// Who monitors a band hears its side-chain.
void OmbrellProcessor::TakeSideChain(const Block& block, const Plan& plan) const {
  if (!plan.sections || plan.filters != Plan::Filters::Monitor || !plan.dynamics.sideChain) return;
  for (int32_t c = 0; c < ChannelCount(); ++c) std::copy_n(block.sideChains[c], block.n, block.channels[c]);
}

void OmbrellProcessor::FilterStage(const Block& block, int32_t stage) {
  const PlayedStage& played = m_played[stage];
  TakeSideChain(block, played.plan);
  if (played.plan.hasDynamics || played.passage == Passage::Gains) {
    ForEachSection(played.GetRunning(), [&](int32_t i) { FilterMoving(block, stage, i); });
  } else {
    FilterStatic(block, stage, stage + 1);
  }
}

// Runs as many of the next bands as go side by side, and answers behind which stage the sound is then. Below three
// dynamic ones it isn't worth it.
int32_t OmbrellProcessor::FilterSideBySide(const Block& block, int32_t firstStage) {
  if (!MParallelBands::IsAvailable() || ChannelCount() != 2 || block.n < 16) return firstStage;
  MParallelBands::Band bands[BandPoint::kCount];
  int32_t stages[BandPoint::kCount];
  int32_t count = 0, usedCount = 0, dynamicCount = 0;
  for (int32_t stage = firstStage; CanRunSideBySide(stage); ++stage) {
    if (!m_played[stage].plan.sections) continue;
    stages[count] = stage;
    bands[count++] = GetParallelBand(stage);
    if (!m_played[stage].plan.hasDynamics) continue;
    usedCount = count;
    ++dynamicCount;
  }
  if (dynamicCount < 3) return firstStage;
  MParallelBands::Process(bands, usedCount, block.channels, block.n);
  for (int32_t i = 0; i < usedCount; ++i)
    for (int32_t c = 0; c < 2; ++c) {
      const MParallelBands::Channel& channel = bands[i].channels[c];
      SectionState& state = (*m_channels[c])[PlaceOf(stages[i])];
      state.gain = channel.lastGain;
      const bool hasDynamics = m_played[stages[i]].plan.hasDynamics;
      const GainRange range = {static_cast<float>(channel.lowest), static_cast<float>(channel.highest)};
      if (hasDynamics) state.dynamicGain = bands[i].slope < 0 ? range.low : range.high;
      if (IsMetered(stages[i]))
        Meter(c, static_cast<float>(channel.highestLevel), hasDynamics ? range : GainRange(), block.n);
    }
  return stages[usedCount - 1] + 1;
}

MParallelBands::Band OmbrellProcessor::GetParallelBand(int32_t stage) {
  const int32_t place = PlaceOf(stage);
  const Section& section = m_sections[place];
  const Plan& plan = m_played[stage].plan;
  MParallelBands::Band band = {};
  band.filter = &section.filters[0];
  band.weight = section.filters.GetWeight(0);
  band.gain = plan.at[0].parameters.gain;
  for (int32_t c = 0; c < 2; ++c) {
    SectionState& state = (*m_channels[c])[place];
    MParallelBands::Channel& channel = band.channels[c];
    channel.filter = state.filters.Prepare(section.filters.GetUsedRunners()) + section.filters.GetRunner(0);
    if (!plan.hasDynamics) continue;
    channel.detector = state.detector.Prepare(section.detector.GetUsedRunners()) + section.detector.GetRunner(0);
    channel.level = &state.follower;
  }
  if (!plan.hasDynamics) return band;
  band.detector = &section.detector[0];
  band.follower = &m_bandStates[stage - FirstBandStage].follower;
  band.link = plan.dynamics.link;
  band.levelFactor = plan.dynamics.levelFactor;
  band.shape = plan.dynamics.shape;
  band.threshold = plan.dynamics.threshold;
  band.slope = section.slope;
  band.limit = std::fabs(plan.at[0].depth);
  return band;
}

bool OmbrellProcessor::CanRunSideBySide(int32_t stage) const {
  const PlayedStage& played = m_played[stage];
  const Plan& plan = played.plan;
  if (stage < FirstBandStage || stage >= ListenStage || played.passage != Passage::None || played.leaving) return false;
  if (!plan.sections) return true;
  const Section& section = m_sections[PlaceOf(stage)];
  return plan.sections == 1 && plan.hasGain && plan.channels[0] && plan.channels[1] && section.filters.Count() == 1 &&
         (!plan.hasDynamics ||
          (section.detector.Count() == 1 && !plan.dynamics.sideChain && !plan.dynamics.hasGainShape));
}

// From what the former filters of some stages make of the sound to what filter() does, which runs the present ones.
template <class Filter>
void OmbrellProcessor::Fade(const Block& block, int32_t firstStage, int32_t lastStage, Filter filter) {
  Signals formerSignals;
  Block former = block;
  for (int32_t c = 0; c < ChannelCount(); ++c) {
    former.channels[c] = block.formers ? block.formers[c] : formerSignals[c];
    if (!block.formers) std::copy_n(block.channels[c], block.n, former.channels[c]);
  }
  filter();
  for (int32_t stage = firstStage; stage < lastStage; ++stage)
    if (m_played[stage].passage == Passage::Fade) FilterFormer(former, stage);
  if (block.formers) return;
  for (int32_t c = 0; c < ChannelCount(); ++c) {
    const auto isFiltered = [&](const Plan& plan) { return plan.sections && plan.channels[m_sides[c]]; };
    const auto isFading = [&](const PlayedStage& played) {
      return played.passage == Passage::Fade && (isFiltered(played.plan) || isFiltered(played.former));
    };
    if (std::any_of(&m_played[firstStage], &m_played[firstStage] + (lastStage - firstStage), isFading))
      GoOver(GetWay(), former.channels[c], block.channels[c], block.n);
  }
}

const float* OmbrellProcessor::GetWay() const {
  return &kWay.values[m_rehearsalLeft > 0 ? 0 : 2 * kBlock - m_passageLeft];
}

void OmbrellProcessor::GoOver(const float* way, const float* from, float* to, int32_t n) {
  SimdSubInPlace32f(from, to, n);
  MultiplyVectorsScaled(to, to, way, n, 1);
  SimdAddInPlace32f(from, to, n);
}

// With the gains as they were last.
void OmbrellProcessor::FilterFormer(const Block& block, int32_t stage) {
  const Plan& plan = m_played[stage].former;
  TakeSideChain(block, plan);
  ForEachSection(plan.sections, [&](int32_t i) {
    const int32_t place = PlaceOf(stage) + i;
    const Cascade& filters = m_formerFilters[place];
    for (int32_t first = 0, together; first < ChannelCount(); first += together) {
      SectionState* const states[] = {&(*m_channels[first])[place],
                                      &(*m_channels[std::min(first + 1, ChannelCount() - 1)])[place]};
      const bool isPair = first % 2 == 0 && first + 1 < ChannelCount() && plan.channels[0] && plan.channels[1] &&
                          (!plan.hasDynamics || states[0]->formerGain == states[1]->formerGain);
      together = isPair ? 2 : 1;
      if (!plan.channels[m_sides[first]]) continue;
      float* const* const channels = block.channels + first;
      MIIRFilterRunner* const runners[] = {states[0]->formerFilters.Data(), states[1]->formerFilters.Data()};
      if (plan.hasDynamics) {
        float gains[kBlock];
        SimdSet32f(static_cast<float>(states[0]->formerGain), gains, block.n);
        filters.ProcessDynamic(gains, block.n, channels, runners, together);
      } else {
        MFilterChain chain(channels, channels, together, block.n);
        filters.AddTo(chain, runners[0], isPair ? runners[1] : nullptr);
        chain.Finish();
      }
    }
  });
}

void OmbrellProcessor::FilterMoving(const Block& block, int32_t stage, int32_t i) {
  const PlayedStage& played = m_played[stage];
  const Plan& plan = played.plan;
  const int32_t place = PlaceOf(stage) + i, channelCount = ChannelCount(), n = block.n;
  const Section& section = m_sections[place];
  const bool hasDynamics = plan.at[i].depth != 0;
  float sum[kBlock] = {};
  Signals signals;
  if (hasDynamics) {
    FilterDetectorSignal(block, plan.dynamics.sideChain, place, signals);
    for (int32_t c = 0; c < channelCount; ++c) {
      SimdSquareInPlace32f(signals[c], n);
      SimdAddInPlace32f(signals[c], sum, n);
    }
  }

  // Linked channels have one level, and one gain.
  const double link = channelCount > 1 && hasDynamics ? plan.dynamics.link : 1;
  const auto hasSameStart = [&](const auto& channel) {
    return (*channel)[place].formerGain == (*m_channels[0])[place].formerGain;
  };
  const bool isLinked = link == 1 && (played.passage != Passage::Gains ||
                                      std::all_of(m_channels.begin(), m_channels.end(), hasSameStart));
  const int32_t together = isLinked ? channelCount : 1;
  for (int32_t first = 0; first < channelCount; first += together) {
    if (together == 1 && !plan.channels[m_sides[first]]) continue;
    float gains[kBlock], level = 0;
    GainRange range;
    if (hasDynamics) {
      MixVectors(gains, signals[first], static_cast<float>(2 * (1 - link)), sum,
                 static_cast<float>(2 * link / channelCount), n);
      range = ComputeDynamicControl(stage, i, (*m_channels[first])[place], gains, n, level);
      SimdAddConstInPlace32f(static_cast<float>(plan.at[i].parameters.gain), gains, n);
    } else {
      SimdSet32f(static_cast<float>(plan.at[i].parameters.gain), gains, n);
    }
    if (played.passage == Passage::Gains) {
      float former[kBlock];
      SimdSet32f(static_cast<float>((*m_channels[first])[place].formerGain), former, n);
      GoOver(GetWay(), former, gains, n);
    }

    float* channels[2];
    MIIRFilterRunner* runners[2];
    int32_t count = 0;
    for (int32_t c = first; c < first + together; ++c) {
      SectionState& state = (*m_channels[c])[place];
      state.gain = gains[n - 1];
      state.dynamicGain = plan.at[i].depth < 0 ? range.low : range.high;
      if (i == 0 && IsMetered(stage)) Meter(c, level, range, n);
      if (plan.channels[m_sides[c]]) {
        channels[count] = block.channels[c];
        runners[count++] = state.filters.Prepare(section.filters.GetUsedRunners());
      }
      if (count == 2 || (count == 1 && c + 1 == first + together)) {
        section.filters.ProcessDynamic(gains, n, channels, runners, count);
        count = 0;
      }
    }
  }
}

void OmbrellProcessor::FilterDetectorSignal(const Block& block, bool isSideChain, int32_t place, Signals& signals) {
  const Cascade& detector = m_sections[place].detector;
  for (int32_t c = 0; c < ChannelCount(); c += 2) {
    const int32_t count = std::min(ChannelCount() - c, 2);
    float* const outputs[] = {signals[c], signals[c + count - 1]};
    MFilterChain chain(isSideChain ? block.sideChains + c : block.channels + c, outputs, count, block.n);
    const auto runners = [&](int32_t channel) {
      return (*m_channels[channel])[place].detector.Prepare(detector.GetUsedRunners());
    };
    detector.AddTo(chain, runners(c), count == 2 ? runners(c + 1) : nullptr);
    chain.Finish();
  }
}

OmbrellProcessor::GainRange OmbrellProcessor::ComputeDynamicControl(int32_t stage, int32_t section, SectionState& state,
                                                                    float* values, int32_t n, float& level) {
  const Plan& plan = m_played[stage].plan;
  const Dynamics& dynamics = plan.dynamics;
  BandState& band = m_bandStates[stage - FirstBandStage];
  level = band.follower.ProcessBlock(state.follower, values, n) * dynamics.levelFactor;
  if (dynamics.levelFactor != 1) ScaleVectorInPlace(values, n, dynamics.levelFactor);

  if (dynamics.shape == MDynamicBandEqShape::Logarithmic) {
    SimdAddConstInPlace32f(1e-15f, values, n);
    SimdLn32f(values, values, n);
    SimdAddConstInPlace32f(-dynamics.threshold, values, n);
    ScaleVectorInPlace(values, n, -1 / dynamics.threshold);
    ClampVectorInPlace(values, n, 0, 1);
  } else {
    if (dynamics.shape == MDynamicBandEqShape::Squared) SimdSqrt32f(values, values, n);
    if (dynamics.threshold > 0) {
      SimdAddConstInPlace32f(-dynamics.threshold, values, n);
      SimdThresholdBelowInPlace32f(values, n, 0);
    }
  }
  if (dynamics.hasGainShape) {
    MEnvelopeComputer& shape = band.gainShapes[band.played].computer;
    for (int32_t i = 0; i < n; ++i) values[i] = static_cast<float>(shape.GetValueAt(values[i]));
  }

  ScaleVectorInPlace(values, n, static_cast<float>(m_sections[PlaceOf(stage) + section].slope));
  const auto limit = static_cast<float>(std::fabs(plan.at[section].depth));
  ClampVectorInPlace(values, n, -limit, limit);
  GainRange range;
  SimdMinMax32f(values, n, &range.low, &range.high);
  return range;
}

bool OmbrellProcessor::IsMetered(int32_t stage) const {
  return meteredBand >= 0 && stage == FirstBandStage + meteredBand && m_played[stage].plan.sections;
}

void OmbrellProcessor::Meter(int32_t channel, float level, GainRange gains, int32_t n) const {
  if (channel > 1) return;
  if (levelMeter) levelMeter->AddPeak(channel, level, n);
  if (!gainMeter) return;
  gainMeter->AddPeak(channel, gains.low, n);
  gainMeter->AddSecondPeak(channel, gains.high, n);
}
