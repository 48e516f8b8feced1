/*
 * Runs sound through a row of equalizer stages, some with gains that follow a measured level, and
 * carries filter memory over when the plan of a stage changes. GetChange tells how big a change
 * is, then Take, TakeStep or MoveGains puts the plan in place and Design turns it into filters.
 * Process gathers neighbouring stages that stand still into one pass and flushes them before each
 * stage whose gain moves, so that the order of stages holds. Tuning is shared by all channels,
 * while memory, level and latest gain are kept for each channel and section.
 */
#include "dsp/dynamics/OmbrellChain.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "dsp/curves/MEnvelopeComputer.h"
#include "dsp/filters/MFilterChain.h"
#include "dsp/simd/vectors.h"
#include "vector/simd.h"

using OmbrellProcessorFilters::FilterType;

namespace {

// A filter takes what it remembers along when its frequency moves, but not farther than so many octaves: the more
// filters follow each other, the more they would make of it.
double GetReach(int32_t filters) { return std::max(1.0 / std::max(filters, 1), 0.1); }

// In octaves. Filters also go on when their Q moves, or a notch would let the hum through; but all-passes pass on all
// that they remember, and swell when they go half as far as others.
double GetDistance(const OmbrellPlan::Section& from, const OmbrellPlan::Section& to) {
  const auto compare = [](double a, double b) { return std::fabs(std::log2(a / b)); };
  const double distance = compare(from.parameters.frequency, to.parameters.frequency);
  // The Q counts for all-passes only. One that goes from 1000 to 1100 Hz with the same Q has moved
  // 0.1375 octaves, which counts as 0.275.
  if (to.parameters.type != FilterType::AllPass) return distance;
  return std::max(2 * distance, compare(from.parameters.q, to.parameters.q));
}

// What is left would not be heard, even of a filter that takes long.
bool IsSilent(MIirStageList& runners) {
  // Looks at every runner up to the capacity, not just the ones in use, so old values left in an
  // idle one would also count as sound.
  return std::all_of(runners.Data(), runners.Data() + MIirStageList::kCapacity, [](const MIIRFilterRunner& runner) {
    return std::fabs(runner.z1) < 1e-10 && std::fabs(runner.z2) < 1e-10;
  });
}

}  // namespace

// Also puts the latest gain back to 0 dB, which is where FilterMoving begins the fade of a section
// that comes in. The sum of heard powers stays; BeginListening and GoOnAs clear that.
void OmbrellChain::SectionState::Reset() {
  filters.Reset();
  ResetDynamics();
  gain = dynamicGain = 0;
}

void OmbrellChain::SectionState::ResetDynamics() {
  detector.Reset();
  MDynamicsProcessorFollower::ResetChannel(follower);
}

void OmbrellChain::SectionState::GoOnAs(const SectionState& other) {
  filters = other.filters;
  detector = other.detector;
  follower.SetLevel(other.follower);
  heard = 0;
  gain = other.gain;
  dynamicGain = other.dynamicGain;
}

// Counts above kMaxChannels are cut down to it. The channels are made anew, so this allocates and
// must not be called where that is forbidden.
void OmbrellChain::SetChannelCount(int32_t count, const Sides& sides) {
  m_sides = sides;
  m_channels.clear();
  for (int32_t i = 0; i < std::min(count, kMaxChannels); ++i) m_channels.push_back(std::make_unique<ChannelState>());
  Reset();
}

void OmbrellChain::Reset() {
  for (const auto& channel : m_channels)
    for (SectionState& state : *channel) state.Reset();
  for (PlayedStage& played : m_stages) {
    // With no sections wanted and none leaving, GetRunning gives 0 and the stage is passed over.
    // The rest of the old plan stays in place but is not played.
    played.plan.sections = played.leaving = 0;
    played.isMoving = false;
    played.ringing = played.unsureFor = 0;
  }
}

// --- From one plan to the next

OmbrellChain::Change OmbrellChain::GetChange(int32_t stage, const OmbrellPlan& plan) const {
  const OmbrellPlan& played = m_stages[stage].plan;
  const uint32_t running = m_stages[stage].GetRunning();
  if (plan == played) return Change::None;
  // An empty plan can be reached by fading to 0 dB only if the played filters have a gain. Others
  // have to be cut off.
  if (!plan.sections) return played.hasGain ? Change::Gains : Change::Tuning;
  if (plan.hasDynamics && !KnowsLevelFor(stage, plan)) return Change::Anew;
  // Nothing runs, so there is no memory to go on from. Filters with a gain can still come in from
  // 0 dB without a jump.
  if (!running) return plan.hasGain ? Change::Gains : Change::Anew;

  bool isAnew = plan.kind != played.kind, isTuned = plan.dynamics.source != played.dynamics.source;
  for (const int32_t side : {0, 1}) {
    // A side that was left out had no sound going through its filters, so they know nothing of it.
    // Dropping a side is only another tuning.
    isAnew |= plan.channels[side] && !played.channels[side];
    isTuned |= plan.channels[side] != played.channels[side];
  }
  ForEachSection(running & plan.sections, [&](int32_t i) {
    // The gain is made equal before comparing, so that only differences in the other parameters
    // count as tuning.
    Cascade::Parameters parameters = played.at[i].parameters;
    parameters.gain = plan.at[i].parameters.gain;
    isTuned |= parameters != plan.at[i].parameters;
    // An all-pass that sweeps far swells.
    isAnew |= parameters.type == FilterType::AllPass && !IsNear(stage, i, plan);
  });
  if (!isAnew && !isTuned && plan.hasGain) return Change::Gains;
  // Going from sections 0b001 to 0b011 gives Gains if nothing else differs and the plan has gains,
  // as the new one can start at 0 dB. Without gains the new bit makes it Anew.
  return isAnew || (plan.sections & ~running) ? Change::Anew : Change::Tuning;
}

bool OmbrellChain::KnowsLevelFor(int32_t stage, const OmbrellPlan& plan) const {
  const OmbrellPlan& played = m_stages[stage].plan;
  // A level is worth keeping only if it was measured from the same source. Another source may be
  // far louder or quieter.
  return played.sections && played.hasDynamics && played.dynamics.source == plan.dynamics.source;
}

// The filters can take along what they remember.
bool OmbrellChain::IsNear(int32_t stage, int32_t i, const OmbrellPlan& plan) const {
  const double reach = GetReach(m_sections[PlaceOf(stage) + i].filters.Count());
  // TakeStep moves frequencies by just the reach. The small allowance keeps rounding in the powers
  // and logarithms from making such a step look too far, upon which Take would throw the memory
  // away.
  return GetDistance(m_stages[stage].plan.at[i], plan.at[i]) < 1.001 * reach;
}

void OmbrellChain::GoOnAs(const OmbrellChain& other, int32_t firstStage) {
  for (int32_t stage = firstStage; stage < kStages; ++stage) {
    m_stages[stage] = other.m_stages[stage];
    // Followers are not copied but set up again from the copied plan, including what is left of
    // unsureFor. The other chain needs at least as many channels as this one, since they are
    // matched by index.
    SetupFollower(stage);
    ForEachSection(m_stages[stage].GetRunning(), [&](int32_t i) {
      const int32_t place = PlaceOf(stage) + i;
      m_sections[place] = other.m_sections[place];
      for (int32_t c = 0; c < ChannelCount(); ++c) (*m_channels[c])[place].GoOnAs((*other.m_channels[c])[place]);
    });
  }
}

void OmbrellChain::ScaleInput(double factor) {
  for (int32_t stage = 0; stage < kStages; ++stage) {
    // The factor applies to the main channels, so a detector fed by the side chain keeps its
    // memory as it is.
    const bool isHeard = !m_stages[stage].plan.dynamics.source.sideChain;
    ForEachSection(m_stages[stage].GetRunning(), [&](int32_t i) {
      ForEachState(PlaceOf(stage) + i, [&](SectionState& state) {
        state.filters.Scale(factor);
        if (isHeard) state.detector.Scale(factor);
      });
    });
  }
}

void OmbrellChain::Take(int32_t stage, const OmbrellPlan& plan) {
  PlayedStage& played = m_stages[stage];
  // This and goesOn below compare with the plan still being played, so both must be worked out
  // before played.plan is overwritten.
  const bool knowsLevel = KnowsLevelFor(stage, plan);
  ForEachSection(plan.sections, [&](int32_t i) {
    const bool goesOn = (played.GetRunning() >> i & 1) && plan.kind == played.plan.kind && IsNear(stage, i, plan);
    for (int32_t c = 0; c < ChannelCount(); ++c) {
      SectionState& state = (*m_channels[c])[PlaceOf(stage) + i];
      if (!goesOn) state.Reset();
      // The former plan left this side alone, so what its filters remember is older than the sound
      // that now comes in.
      if (!played.plan.channels[m_sides[c]]) state.filters.Reset();
      if (!knowsLevel) state.ResetDynamics();
    }
  });
  played.plan = plan;
  played.leaving = 0;
  // Must follow the assignment, since Design reads the new plan from the stage. The sections still
  // hold the former filters at this point, which it needs for retuning.
  Design(stage, true);
}

bool OmbrellChain::TakeStep(int32_t stage, const OmbrellPlan& plan) {
  const OmbrellPlan& played = m_stages[stage].plan;
  // The share of the way that all sections go in this step. The one with the farthest to go for
  // its reach sets it, so frequencies keep pace with each other.
  double part = 1;
  ForEachSection(plan.sections & played.sections, [&](int32_t i) {
    const double distance = GetDistance(played.at[i], plan.at[i]);
    const double reach = GetReach(m_sections[PlaceOf(stage) + i].filters.Count());
    if (distance > reach) part = std::min(part, reach / distance);
  });
  if (part == 1) {
    Take(stage, plan);
    return true;
  }
  OmbrellPlan step = plan;
  ForEachSection(plan.sections & played.sections, [&](int32_t i) {
    const Cascade::Parameters& from = played.at[i].parameters;
    Cascade::Parameters& to = step.at[i].parameters;
    // Moves by equal ratios. With two filters the reach is 0.5 octaves, so from 1000 to 4000 Hz, 2
    // octaves, the part is 0.25 and the step ends at about 1414 Hz. Everything but the frequency
    // is taken from the new plan at once. The caller repeats this until the answer is true.
    to.frequency = from.frequency * std::pow(to.frequency / from.frequency, part);
  });
  Take(stage, step);
  return false;
}

// A section comes from 0 dB, where it does nothing, and leaves over there.
void OmbrellChain::MoveGains(int32_t stage, const OmbrellPlan& plan) {
  PlayedStage& played = m_stages[stage];
  const uint32_t running = played.GetRunning();
  ForEachSection(plan.sections & ~running,
                 [&](int32_t i) { ForEachState(PlaceOf(stage) + i, [](SectionState& state) { state.Reset(); }); });
  // Includes sections that were already leaving and are still not wanted. One that is wanted again
  // drops out of this set and goes on from its present gain.
  played.leaving = running & ~plan.sections;
  if (plan.sections) {
    // The new plan says nothing useful about sections it doesn't want, so their old tuning is put
    // back after the assignment. Otherwise they would be retuned while they fade.
    const auto former = played.plan.at;
    played.plan = plan;
    ForEachSection(played.leaving, [&](int32_t i) { played.plan.at[i] = former[i]; });
  } else {
    // The rest of the old plan stays, because the leaving filters still run with its tuning and
    // channels.
    played.plan.sections = 0;
  }
  // With a depth of 0 FilterMoving skips the dynamics for these sections, so they head for plain 0
  // dB.
  ForEachSection(played.leaving, [&](int32_t i) { played.plan.at[i].parameters.gain = played.plan.at[i].depth = 0; });
  played.isMoving = true;
  Design(stage, false);
}

void OmbrellChain::EndMove() {
  for (PlayedStage& played : m_stages) played.isMoving = false;
}

// What the filters remember is retuned where another sound comes out at once.
void OmbrellChain::Design(int32_t stage, bool isRetuned) {
  PlayedStage& played = m_stages[stage];
  const OmbrellPlan& plan = played.plan;
  ForEachSection(played.GetRunning(), [&](int32_t i) {
    const int32_t place = PlaceOf(stage) + i;
    Section& section = m_sections[place];
    // Retuning needs both the old and the new filters, so the old ones are copied before
    // DesignFilters writes over them.
    const Section former = section;
    plan.DesignFilters(i, section.filters);
    if (isRetuned)
      ForEachState(place, [&](SectionState& state) { section.filters.Retune(former.filters, state.filters.Data()); });
    if (!plan.hasDynamics) return;
    // DesignDetector both fills in the detector and returns a factor for the slope, so it has to
    // run before the detector is retuned.
    section.slope = plan.at[i].depth * plan.DesignDetector(i, section.detector);
    ForEachState(place, [&](SectionState& state) { section.detector.Retune(former.detector, state.detector.Data()); });
  });
  SetupFollower(stage);
  played.ringing = MeasureRinging(stage);
}

// The filters ring one after another, and longest at one end of what the dynamics do.
double OmbrellChain::MeasureRinging(int32_t stage) const {
  const OmbrellPlan& plan = m_stages[stage].plan;
  double samples = 0;
  ForEachSection(plan.sections, [&](int32_t i) {
    const Cascade& filters = m_sections[PlaceOf(stage) + i].filters;
    for (int32_t k = 0; k < filters.Count(); ++k) {
      MAudioFilters::Filter filter = filters[k];
      double longest = filter.GetRinging();
      if (plan.hasDynamics) {
        // Works on a copy, so the playing filter keeps its gain. A gain of 6 dB with a depth of
        // -12 and a weight of 1 gives 10^(-6 / 40), about 0.708.
        filter.Compute(std::pow(10, (plan.at[i].parameters.gain + plan.at[i].depth) * filters.GetWeight(k) / 40));
        longest = std::max(longest, filter.GetRinging());
      }
      samples += longest;
    }
  });
  return samples;
}

double OmbrellChain::GetRinging() const {
  double samples = 0;
  for (const PlayedStage& played : m_stages)
    if (played.plan.sections) samples += played.ringing;
  return samples;
}

bool OmbrellChain::Uses(const MEnvelopeComputer& gainShape) const {
  return std::any_of(m_stages.begin(), m_stages.end(), [&](const PlayedStage& played) {
    // Compares addresses, not curves. The plan only points to the shape and ComputeDynamicControl
    // reads it while playing, so it must live as long as a stage uses it.
    return played.plan.sections && played.plan.dynamics.gainShape == &gainShape;
  });
}

// --- Levels

void OmbrellChain::SetupFollower(int32_t stage, int32_t listening) {
  const PlayedStage& played = m_stages[stage];
  const OmbrellPlan::Dynamics& dynamics = played.plan.dynamics;
  if (!played.plan.sections || !played.plan.hasDynamics) return;
  MDynamicsProcessorFollower::Settings settings;
  settings.sampleRate = played.plan.at[0].parameters.sampleRate;
  settings.attack = dynamics.attack;
  settings.release = dynamics.release;
  if (settings.release == 0) {
    // A release of 0 stands for automatic. An attack of 0.0005 s then gives a release of 0.005 s,
    // as the attack counts as at least 1 ms here.
    settings.release = 5 * std::max(settings.attack, 0.001);
    settings.releaseTimeMode = MReleaseTimeMode::Opto;
    settings.threshold = 0;
  }
  if (listening > 0) {
    // Shortens the attack to at most a quarter of the listening time. With 1000 samples and an
    // attack of 480, the factor is 1000 / 1920, and 250 samples are left. An attack of 0 makes the
    // quotient infinite and the factor 1.
    const double hurry = std::min(listening / (4 * settings.attack * settings.sampleRate), 1.0);
    settings.attack *= hurry;
    settings.release *= hurry;
  }
  if (played.unsureFor > 0) settings.release = std::min(settings.release, settings.attack);
  // Only band stages have a follower, so a plan with dynamics must not be given to any other
  // stage: the index would be out of range.
  m_followers[stage - FirstBandStage].SetupTimes(settings);
}

void OmbrellChain::BeginListening(int32_t firstStage, int32_t duration) {
  for (int32_t stage = firstStage; stage < kStages; ++stage) {
    if (!m_stages[stage].plan.hasDynamics) continue;
    // Cleared before SetupFollower, which would otherwise cap the release by the attack while the
    // level is being learnt.
    m_stages[stage].unsureFor = 0;
    SetupFollower(stage, duration);
    ForEachSection(m_stages[stage].plan.sections, [&](int32_t i) {
      ForEachState(PlaceOf(stage) + i, [](SectionState& state) {
        MDynamicsProcessorFollower::ResetChannel(state.follower);
        state.heard = 0;
      });
    });
  }
}

void OmbrellChain::EndListening(int32_t firstStage, const OmbrellChain& former) {
  for (int32_t stage = firstStage; stage < kStages; ++stage) {
    PlayedStage& played = m_stages[stage];
    if (!played.plan.hasDynamics) continue;
    const OmbrellPlan& formerPlan = former.m_stages[stage].plan;
    // FilterMoving then keeps the level in the state of the first channel only, so the others must
    // not be asked for theirs.
    const bool wasLinked = formerPlan.dynamics.source.link == 1;  // then the first channel has the level of all
    bool isKnown = false;
    if (formerPlan.hasDynamics)
      ForEachSection(played.plan.sections & formerPlan.sections, [&](int32_t i) {
        const int32_t place = PlaceOf(stage) + i;
        for (int32_t c = 0; c < ChannelCount(); ++c)
          isKnown |= TakeLevel((*m_channels[c])[place], (*former.m_channels[wasLinked ? 0 : c])[place]);
      });
    // One channel or section that knows its level is enough. Otherwise an attack of 0.01 s at
    // 48000 Hz makes the dynamics unsure for 480 samples, which Process counts down.
    if (!isKnown)
      played.unsureFor = static_cast<int32_t>(played.plan.dynamics.attack * played.plan.at[0].parameters.sampleRate);
    // Puts the ordinary times back in place of the hurried ones, with the release still capped if
    // the level is unsure.
    SetupFollower(stage);
  }
}

// Answers whether the former one knows the level. What was learnt in a short time may be a hit, which a slow follower
// would hardly have noticed.
bool OmbrellChain::TakeLevel(SectionState& state, const SectionState& former) {
  constexpr double kSilence = 1e-7, kNothing = 1e-12, kSame = 1.26;
  // The learnt envelope is read here because SetLevel overwrites it below. The tiny constant keeps
  // the quotient finite, and makes it 1 when neither chain heard anything.
  const double learnt = state.follower.envelope, change = (state.heard + kNothing) / (former.heard + kNothing);
  const bool isSame = change < kSame && 1 / change < kSame;
  // The former chain heard next to nothing while this one heard something else, so its envelope
  // says nothing about the new sound. The state keeps what it learnt.
  if (!isSame && former.heard < kSilence) return false;
  state.follower.SetLevel(former.follower);
  // With four times the power a former envelope of 0.1 is raised to 0.2, but if only 0.15 was
  // learnt it becomes 0.15.
  if (!isSame) state.follower.envelope = std::min(learnt, former.follower.envelope * std::sqrt(change));
  return true;
}

// --- Sound

void OmbrellChain::Process(const Block& block, int32_t firstStage, int32_t endStage) {
  int32_t first = firstStage;  // of the stages that run together
  for (int32_t stage = first; stage < endStage; ++stage) {
    const PlayedStage& played = m_stages[stage];
    if (stage == MonitorStage && played.plan.sections && played.plan.dynamics.source.sideChain) {
      // The stages before this one still have to hear the main sound, so they are run before the
      // side chain replaces it. The exchange makes the next run begin at this stage.
      FilterStatic(block, std::exchange(first, stage), stage);
      for (int32_t c = 0; c < ChannelCount(); ++c) std::copy_n(block.sideChains[c], block.n, block.channels[c]);
    }
    // A stage that stands still is only passed over here. It stays in the run that begins at
    // `first` and is filtered with the next flush.
    if (!played.isMoving && !(played.plan.sections && played.plan.hasDynamics)) continue;
    FilterStatic(block, first, stage);
    first = FilterSideBySide(block, stage, endStage);
    // Nothing was run side by side, so this stage is done alone, one section after another.
    if (first == stage) {
      ForEachSection(played.GetRunning(), [&](int32_t i) { FilterMoving(block, stage, i); });
      ++first;
    }
    // The loop adds 1 again, so it goes on at `first`, behind all that has been played.
    stage = first - 1;
  }
  FilterStatic(block, first, endStage);
  for (int32_t stage = firstStage; stage < endStage; ++stage) {
    PlayedStage& played = m_stages[stage];
    // Once the count runs out, the follower gets its full release back. This happens between
    // blocks, so the quick release may last up to a block longer.
    if (played.unsureFor > 0 && (played.unsureFor -= block.n) <= 0) SetupFollower(stage);
    // Waits for the move to end, because until then the gain of a leaving section need not have
    // reached 0 dB and dropping it could be heard.
    if (played.leaving && !played.isMoving) EndLeaving(stage);
  }
}

void OmbrellChain::EndLeaving(int32_t stage) {
  ForEachSection(m_stages[stage].leaving, [&](int32_t i) {
    const auto isSilent = [&](const auto& channel) { return IsSilent((*channel)[PlaceOf(stage) + i].filters); };
    // A section goes only when all channels have died away, since one bit stands for all of them.
    if (std::all_of(m_channels.begin(), m_channels.end(), isSilent)) m_stages[stage].leaving &= ~(1u << i);
  });
}

void OmbrellChain::FilterStatic(const Block& block, int32_t firstStage, int32_t endStage) {
  uint32_t sections = 0;
  for (int32_t stage = firstStage; stage < endStage; ++stage) {
    sections |= m_stages[stage].GetRunning();
    // Stages without dynamics report a level and gains of 0, even if no section runs in the others
    // and the function returns early.
    for (const int32_t channel : {0, 1}) Meter(block, stage, channel, 0, {});
  }
  if (!sections) return;
  // Channels go in pairs with a single one at the end: five are run as 2, 2 and 1. Each pair
  // passes through all the stages before the next pair starts.
  for (int32_t c = 0; c < ChannelCount(); c += 2) {
    const bool isPair = c + 1 < ChannelCount();
    MFilterChain chain(block.channels + c, block.channels + c, isPair ? 2 : 1, block.n);
    for (int32_t stage = firstStage; stage < endStage; ++stage) {
      const OmbrellPlan& plan = m_stages[stage].plan;
      ForEachSection(m_stages[stage].GetRunning(), [&](int32_t i) {
        const int32_t place = PlaceOf(stage) + i;
        const Cascade& filters = m_sections[place].filters;
        const auto prepare = [&](int32_t channel) -> MIIRFilterRunner* {
          SectionState& state = (*m_channels[channel])[place];
          // Noted even for a side that the plan leaves alone, so that a later fade begins at the
          // planned gain.
          state.gain = plan.at[i].parameters.gain;
          return plan.channels[m_sides[channel]] ? state.filters.Prepare(filters.GetUsedRunners()) : nullptr;
        };
        MIIRFilterRunner* const left = prepare(c);
        filters.AddTo(chain, left, isPair ? prepare(c + 1) : nullptr);
      });
    }
    chain.Finish();
  }
}

// Runs as many of the next bands as go side by side, and answers behind which stage the sound is then. Below three
// dynamic ones it isn't worth it.
int32_t OmbrellChain::FilterSideBySide(const Block& block, int32_t firstStage, int32_t endStage) {
  // Returning the first stage means that no sound was touched, and Process then filters the stage
  // by itself.
  if (!MParallelBands::IsAvailable() || ChannelCount() != 2 || block.n < 16) return firstStage;
  MParallelBands::Band bands[MDynamicBandPoint::kCount];
  int32_t stages[MDynamicBandPoint::kCount];
  int32_t count = 0, usedCount = 0, dynamicCount = 0;
  for (int32_t stage = firstStage; stage < endStage && CanRunSideBySide(stage); ++stage) {
    // An empty stage changes nothing, so it doesn't end the row.
    if (!m_stages[stage].plan.sections) continue;
    stages[count] = stage;
    bands[count++] = GetParallelBand(stage);
    if (!m_stages[stage].plan.hasDynamics) continue;
    // Bands that stand still come along only if a dynamic one follows. Of dynamic, still, dynamic,
    // dynamic, still, the first four are run here and the last is left to FilterStatic.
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
      const bool hasDynamics = m_stages[stages[i]].plan.hasDynamics;
      const GainRange range = {static_cast<float>(channel.lowest), static_cast<float>(channel.highest)};
      // With a negative slope the dynamics turn down, so the lowest gain is the farthest they
      // went.
      if (hasDynamics) state.dynamicGain = bands[i].slope < 0 ? range.low : range.high;
      if (block.isCompared) state.heard += channel.heard;
      Meter(block, stages[i], c, static_cast<float>(channel.highestLevel), hasDynamics ? range : GainRange());
    }
  return stages[usedCount - 1] + 1;
}

MParallelBands::Band OmbrellChain::GetParallelBand(int32_t stage) {
  const int32_t place = PlaceOf(stage);
  const Section& section = m_sections[place];
  const OmbrellPlan& plan = m_stages[stage].plan;
  MParallelBands::Band band = {};
  band.filter = &section.filters[0];
  band.weight = section.filters.GetWeight(0);
  band.gain = plan.at[0].parameters.gain;
  for (int32_t c = 0; c < 2; ++c) {
    SectionState& state = (*m_channels[c])[place];
    MParallelBands::Channel& channel = band.channels[c];
    // Prepare gives the start of the state's runners, and GetRunner(0) is the offset of the first
    // filter's own. The band holds pointers into this chain, so it is good only until the sections
    // or channels change.
    channel.filter = state.filters.Prepare(section.filters.GetUsedRunners()) + section.filters.GetRunner(0);
    if (!plan.hasDynamics) continue;
    channel.detector = state.detector.Prepare(section.detector.GetUsedRunners()) + section.detector.GetRunner(0);
    channel.level = &state.follower;
  }
  if (!plan.hasDynamics) return band;
  band.detector = &section.detector[0];
  band.follower = &m_followers[stage - FirstBandStage];
  band.link = plan.dynamics.source.link;
  band.levelFactor = plan.dynamics.levelFactor;
  band.shape = plan.dynamics.shape;
  band.threshold = plan.dynamics.threshold;
  band.slope = section.slope;
  band.limit = std::fabs(plan.at[0].depth);
  return band;
}

bool OmbrellChain::CanRunSideBySide(int32_t stage) const {
  const PlayedStage& played = m_stages[stage];
  const OmbrellPlan& plan = played.plan;
  // The bounds also keep the row within the arrays of FilterSideBySide, which have one entry for
  // each band.
  if (stage < FirstBandStage || stage >= ListenStage || played.isMoving || played.leaving) return false;
  if (!plan.sections) return true;
  const Section& section = m_sections[PlaceOf(stage)];
  // GetParallelBand hands over just section 0 with its first filter and first detector, and
  // neither a curve nor a side chain. A band that needs more has to go through FilterMoving.
  return plan.sections == 1 && plan.hasGain && plan.channels[0] && plan.channels[1] && section.filters.Count() == 1 &&
         (!plan.hasDynamics ||
          (section.detector.Count() == 1 && !plan.dynamics.source.sideChain && !plan.dynamics.gainShape));
}

void OmbrellChain::FilterMoving(const Block& block, int32_t stage, int32_t i) {
  const PlayedStage& played = m_stages[stage];
  const OmbrellPlan& plan = played.plan;
  const int32_t place = PlaceOf(stage) + i, channelCount = ChannelCount(), n = block.n;
  const Section& section = m_sections[place];
  // Asked for each section, since a leaving one has a depth of 0 even where the stage has
  // dynamics.
  const bool hasDynamics = plan.at[i].depth != 0;
  float sum[kBlock] = {};
  Signals signals;
  if (hasDynamics) {
    FilterDetectorSignal(block, plan.dynamics.source.sideChain, place, signals);
    for (int32_t c = 0; c < channelCount; ++c) {
      SimdSquareInPlace32f(signals[c], n);
      SimdAddInPlace32f(signals[c], sum, n);
    }
  }

  // Linked channels have one level, and one gain.
  const double link = channelCount > 1 ? plan.dynamics.source.link : 1;
  const int32_t together = link == 1 ? channelCount : 1;
  for (int32_t first = 0; first < channelCount; first += together) {
    // Unlinked channels are computed one by one, so a side that is left alone can be skipped
    // whole. Linked ones go on, as the other side needs the common gain.
    if (together == 1 && !plan.channels[m_sides[first]]) continue;
    SectionState& state = (*m_channels[first])[place];
    float gains[kBlock], level = 0;
    GainRange range;
    if (hasDynamics) {
      // In stereo a link of 0.5 gives the channel's own power plus half of the sum, and a link of
      // 1 gives just the sum. Equal channels come to twice their own power at any link, so turning
      // the link doesn't shift their level.
      MixVectors(gains, signals[first], static_cast<float>(2 * (1 - link)), sum,
                 static_cast<float>(2 * link / channelCount), n);
      // Added up here because the next call turns the same buffer from powers into gains.
      if (block.isCompared) state.heard += SumVector(gains, n);
      range = ComputeDynamicControl(stage, i, state, gains, n, level);
      SimdAddConstInPlace32f(static_cast<float>(plan.at[i].parameters.gain), gains, n);
    } else {
      SimdSet32f(static_cast<float>(plan.at[i].parameters.gain), gains, n);
    }
    if (played.isMoving) {
      float latest[kBlock];
      // The state still holds the last gain of the previous block, since it is updated only
      // further down.
      SimdSet32f(static_cast<float>(state.gain), latest, n);
      FadeVectorInPlace(gains, latest, block.way, n);
    }

    float* channels[2];
    MIIRFilterRunner* runners[2];
    int32_t count = 0;
    for (int32_t c = first; c < first + together; ++c) {
      SectionState& own = (*m_channels[c])[place];
      own.gain = gains[n - 1];
      own.dynamicGain = plan.at[i].depth < 0 ? range.low : range.high;
      if (i == 0) Meter(block, stage, c, level, range);
      if (plan.channels[m_sides[c]]) {
        channels[count] = block.channels[c];
        runners[count++] = own.filters.Prepare(section.filters.GetUsedRunners());
      }
      // Filters as soon as two channels are gathered, or when one is left at the end. If only the
      // left side of a linked pair is wanted, the right adds nothing but its turn still flushes
      // the left.
      if (count == 2 || (count == 1 && c + 1 == first + together)) {
        section.filters.ProcessDynamic(gains, n, channels, runners, count);
        count = 0;
      }
    }
  }
}

void OmbrellChain::FilterDetectorSignal(const Block& block, bool isSideChain, int32_t place, Signals& signals) {
  const Cascade& detector = m_sections[place].detector;
  for (int32_t c = 0; c < ChannelCount(); c += 2) {
    const int32_t count = std::min(ChannelCount() - c, 2);
    // For a single last channel both outputs are the same buffer, which avoids naming one beyond
    // the end: channel 4 of 5 gives signals[4] twice.
    float* const outputs[] = {signals[c], signals[c + count - 1]};
    MFilterChain chain(isSideChain ? block.sideChains + c : block.channels + c, outputs, count, block.n);
    const auto runners = [&](int32_t channel) {
      return (*m_channels[channel])[place].detector.Prepare(detector.GetUsedRunners());
    };
    detector.AddTo(chain, runners(c), count == 2 ? runners(c + 1) : nullptr);
    chain.Finish();
  }
}

OmbrellChain::GainRange OmbrellChain::ComputeDynamicControl(int32_t stage, int32_t section, SectionState& state,
                                                            float* values, int32_t n, float& level) {
  const OmbrellPlan& plan = m_stages[stage].plan;
  const OmbrellPlan::Dynamics& dynamics = plan.dynamics;
  level = m_followers[stage - FirstBandStage].ProcessBlock(state.follower, values, n) * dynamics.levelFactor;
  if (dynamics.levelFactor != 1) ScaleVectorInPlace(values, n, dynamics.levelFactor);

  if (dynamics.shape == MDynamicBandEqShape::Logarithmic) {
    // Keeps the logarithm finite when the level is 0.
    SimdAddConstInPlace32f(1e-15f, values, n);
    SimdLn32f(values, values, n);
    SimdAddConstInPlace32f(-dynamics.threshold, values, n);
    // The threshold is a negative logarithm here, and the result runs from 0 there to 1 at full
    // scale. With -4, a logarithm of -2 becomes (-2 + 4) / 4 = 0.5.
    ScaleVectorInPlace(values, n, -1 / dynamics.threshold);
    ClampVectorInPlace(values, n, 0, 1);
  } else {
    if (dynamics.shape == MDynamicBandEqShape::Squared) SimdSqrt32f(values, values, n);
    if (dynamics.threshold > 0) {
      SimdAddConstInPlace32f(-dynamics.threshold, values, n);
      // Levels below the threshold would otherwise push the gain the other way. With 0.1, a level
      // of 0.3 leaves 0.2 and one of 0.05 leaves 0.
      SimdThresholdBelowInPlace32f(values, n, 0);
    }
  }
  if (dynamics.gainShape)
    for (int32_t i = 0; i < n; ++i) values[i] = static_cast<float>(dynamics.gainShape->GetValueAt(values[i]));

  ScaleVectorInPlace(values, n, static_cast<float>(m_sections[PlaceOf(stage) + section].slope));
  const auto limit = static_cast<float>(std::fabs(plan.at[section].depth));
  // The depth bounds the gain both ways: at a depth of -12 a result of -18 dB is held at -12. The
  // range is taken afterwards, so meters see what is really played.
  ClampVectorInPlace(values, n, -limit, limit);
  GainRange range;
  SimdMinMax32f(values, n, &range.low, &range.high);
  return range;
}

void OmbrellChain::Meter(const Block& block, int32_t stage, int32_t channel, float level, GainRange gains) const {
  const Meters& meters = block.meters;
  // Only the chosen stage is metered, and only its first two channels. Callers can therefore
  // report every stage without checking.
  if (stage != meters.stage || !m_stages[stage].plan.sections || channel > 1) return;
  if (meters.level) meters.level->AddPeak(channel, level, block.n);
  if (!meters.gain) return;
  meters.gain->AddPeak(channel, gains.low, block.n);
  meters.gain->AddSecondPeak(channel, gains.high, block.n);
}
