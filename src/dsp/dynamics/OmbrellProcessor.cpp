/*
 * Carries the sound from one set of plans to the next in short passages. UpdateFilters only writes
 * plans and marks them as new; between parts of at most kBlock samples, ProcessBlock lets GoOn
 * compare them with what m_chain plays and choose how to get there. Gains move within m_chain,
 * while for more than that Fork lets m_former play the old sound from stage m_fork on. EndPart
 * counts down m_listeningLeft first and m_passageLeft after it, and new plans wait until both are
 * 0. Reset leads back to a state where plans are taken at once, without a passage.
 */
#include "dsp/dynamics/OmbrellProcessor.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "dsp/equalizer/EqShapeGraphModel.h"
#include "dsp/simd/vectors.h"

namespace {

// The way from the old sound to the new one. It starts and ends gently: a kink in a low tone clicks, above all where
// other bands raise the treble.
struct Way {
  static constexpr int32_t kLength = OmbrellChain::kBlock;

  constexpr Way() {
    for (int32_t i = 0; i < kLength; ++i) {
      const float part = static_cast<float>(i) / kLength;
      // The slope is 0 at both ends. A quarter of the way in, the value is 0.0625 * 2.5 = 0.156.
      // The last one stays just below 1, so PlayOne can divide by what is left.
      values[kLength + i] = part * part * (3 - 2 * part);
    }
  }
  float values[2 * kLength] = {};  // first it stays with the old sound
};
constexpr Way kWay;

// So many seconds new filters hear the sound before they are heard.
constexpr double kListening = 0.0214;

// What isn't louder is silence, also with the offset that keeps denormal numbers away.
constexpr float kFaint = 1e-9f;

}  // namespace

void OmbrellProcessor::SetChannelCount(int32_t count, const Sides& sides) {
  MLockGuard guard(lock);
  m_chain.SetChannelCount(count, sides);
  m_former.SetChannelCount(count, sides);
  // Reset takes the lock again, so it has to be one that a thread can hold twice.
  Reset();
}

void OmbrellProcessor::Reset() {
  MLockGuard guard(lock);
  m_chain.Reset();
  // A fork at kStages means that one chain plays everything. m_former needs no reset, since Fork
  // sets it up before it sounds again.
  m_fork = kStages;
  m_listeningLeft = m_passageLeft = 0;
  m_hasNewPlans = true;
  m_isRunning = m_isPlaying = false;
}

// --- Plans

void OmbrellProcessor::UpdateFilters() {
  MLockGuard guard(lock);
  ++changeCount;
  m_hasDynamics = m_hasDifferentChannels = false;
  // Only the sections are cleared: without them a plan equals any other empty one, so the
  // remaining fields don't matter.
  for (OmbrellPlan& plan : m_plans) plan.sections = 0;
  if (const double frequency = GetHighPass())
    m_plans[HighPassStage] = PlanHighPass(frequency, m_sampleRate, static_cast<int32_t>(highPassType));
  if (const double frequency = GetLowPass())
    m_plans[LowPassStage] = PlanLowPass(frequency, m_sampleRate, static_cast<int32_t>(lowPassType));
  if (listening) {
    m_plans[ListenStage] = PlanListening(listenFrequency, m_sampleRate, listenWidth);
  } else if (m_amount > 1e-20) {
    PlanBands();
  }
  // Summed up aside and stored once, so other threads read the old count or the new one, never a
  // part of it.
  int32_t count = 0;
  for (int32_t stage = FirstBandStage; stage <= ListenStage; ++stage) count += std::popcount(m_plans[stage].sections);
  m_sectionCount = count;
  m_hasNewPlans = true;
  // Without blocks nothing else would take the plans. Nothing is playing then either, so GoOn
  // takes them directly and updates m_ringing.
  if (!m_isRunning) GoOn();  // the host may ask how long they ring
}

void OmbrellProcessor::PlanBands() {
  const int32_t soloBand = GetSoloBand();
  for (int32_t i = 0; i < BandPoint::kCount; ++i) {
    const BandPoint& band = bands[i];
    OmbrellPlan& plan = m_plans[FirstBandStage + i];
    // Also of a band that does nothing yet: its detector is set by ear first.
    if (i == monitoredBand && soloBand < 0) m_plans[MonitorStage] = PlanMonitor(band, m_sampleRate);
    // A band that is skipped keeps the empty plan from UpdateFilters and lets the sound pass.
    if (!band.enabled || (soloBand >= 0 && i != soloBand)) continue;
    if (i == soloBand) {
      plan = PlanSolo(band, m_sampleRate, m_amount);
      continue;
    }
    plan = PlanBand(band, m_sampleRate, m_amount);
    if (!plan.sections) continue;
    if (band.dynamics.linkChannels != 1 || !band.left || !band.right) m_hasDifferentChannels = true;
    if (plan.hasDynamics) m_hasDynamics = true;
    if (plan.hasDynamics && band.dynamics.gainShapeEnabled) plan.dynamics.gainShape = GetGainShape(i);
  }
}

MEnvelopeComputer* OmbrellProcessor::GetGainShape(int32_t index) {
  const BandPoint& band = bands[index];
  GainShape* unused = nullptr;
  for (GainShape& shape : m_gainShapes[index]) {
    // The same drawing has to give the same pointer, because plans are compared with it; a new one
    // would look like a change.
    if (shape.IsOf(band)) return &shape.computer;
    if (!m_chain.Uses(shape.computer) && !m_former.Uses(shape.computer)) unused = &shape;
  }
  // There is one to build in as long as each chain uses at most one of the band's three. A shape
  // that was planned but not yet taken counts as unused and may be built over.
  unused->Build(band);
  return &unused->computer;
}

bool OmbrellProcessor::GainShape::IsOf(const BandPoint& band) const {
  return shift == band.dynamics.gainShapeShift && scale == band.dynamics.gainShapeScale &&
         drawn.HasSamePoints(band.gainShape);
}

void OmbrellProcessor::GainShape::Build(const BandPoint& band) {
  // Kept as drawn, before shift and scale, since IsOf compares it with the band's own points.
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
  const auto begin = GetSides().begin(), end = begin + ChannelCount(), found = std::find(begin, end, side);
  // With no channels at all this is 0 as well, and the check against ChannelCount below keeps the
  // chain from being asked.
  const auto channel = static_cast<int32_t>(found == end ? 0 : found - begin);
  for (int32_t stage = 0; stage < MonitorStage; ++stage) {
    const OmbrellPlan& plan = m_plans[stage];
    if (!plan.channels[side]) continue;
    ForEachSection(plan.sections, [&](int32_t i) {
      OmbrellProcessorFilters::Cascade filters;
      plan.DesignFilters(i, filters);
      double gain = plan.at[i].parameters.gain;
      if (plan.hasDynamics && channel < ChannelCount()) gain += m_chain.GetDynamicGain(channel, stage, i);
      for (int32_t k = 0; k < filters.Count(); ++k) {
        // Divided by 40, not 20, this is the root of the amplitude factor. With 6 dB and a weight
        // of 0.5 it is 10^(3 / 40), about 1.19.
        if (plan.hasDynamics) filters[k].Compute(std::pow(10, gain * filters.GetWeight(k) / 40));
        model.Add(filters[k]);
      }
    });
  }
}

const OmbrellPlan& OmbrellProcessor::GetWantedPlan(int32_t stage) const {
  static const OmbrellPlan kNothing;
  const bool isMonitoring = processesBands && m_plans[MonitorStage].sections;
  // While a band is monitored, the other bands and the listening stage are silent partners: they
  // get the empty plan, and only the cuts play along. Since this depends on processesBands,
  // HasNews watches that too.
  const bool isHeard = stage < FirstBandStage || (processesBands && (stage == MonitorStage || !isMonitoring));
  return isHeard ? m_plans[stage] : kNothing;
}

// --- Passages

// A frequency that moves by more than an octave from one part of the sound to the next jumps. Less is a sweep, which
// passes what lies between.
void OmbrellProcessor::NoteJumps() {
  for (int32_t stage = 0; stage < kStages; ++stage) {
    const OmbrellPlan& plan = GetWantedPlan(stage);
    const double frequency = plan.sections ? plan.at[0].parameters.frequency : 0;
    // Comparing with the latest noted frequency makes a repeated call harmless, as the ratio is 1
    // then. From 200 to 500 Hz is 1.32 octaves and a jump; exactly one octave isn't. The flag
    // stays up until TakePlans.
    const double former = std::exchange(m_frequencies[stage], frequency);
    m_isJumping |= frequency > 0 && former > 0 && std::fabs(std::log2(frequency / former)) > 1;
  }
}

OmbrellProcessor::Change OmbrellProcessor::GetChange(int32_t& firstStage) const {
  Change largest = Change::None;
  // Going backwards leaves the lowest stage that changes in firstStage. If none does, it isn't
  // written. Taking the maximum needs the values of Change to be in order of their weight.
  for (int32_t stage = kStages - 1; stage >= 0; --stage) {
    const Change change = m_chain.GetChange(stage, GetWantedPlan(stage));
    if (change != Change::None) firstStage = stage;
    largest = std::max(largest, change);
  }
  return largest == Change::Tuning && m_isJumping ? Change::Anew : largest;
}

bool OmbrellProcessor::IsBeginningFilters() {
  if (!m_isPlaying || !HasNews()) return false;
  NoteJumps();
  int32_t first;
  return GetChange(first) == Change::Anew;
}

void OmbrellProcessor::GoOn() {
  NoteJumps();
  int32_t first = kStages;
  const Change change = GetChange(first);
  // Nobody hears a difference in silence, so the plans are taken at once.
  if (!m_isPlaying) {
    TakePlans([&](int32_t stage, const OmbrellPlan& plan) { m_chain.Take(stage, plan); });
  } else if (change <= Change::Gains) {
    TakePlans([&](int32_t stage, const OmbrellPlan& plan) { m_chain.MoveGains(stage, plan); });
    // Without a change there is no passage, but TakePlans still has to run to clear the news.
    m_passageLeft = change == Change::Gains ? kBlock : 0;
  } else if (change == Change::Tuning) {
    // Fork comes before the plans are taken, or m_former would already play the new ones.
    Fork(first);
    bool isThere = true;
    TakePlans([&](int32_t stage, const OmbrellPlan& plan) { isThere &= m_chain.TakeStep(stage, plan); });
    // A step may cover only a part of the way. The news then stays, and the next step follows
    // after this passage. It is set after TakePlans, which clears it.
    m_hasNewPlans = !isThere;
  } else if (change == Change::Anew) {
    Fork(first);
    BeginAnew();
  }
}

template <class Take>
void OmbrellProcessor::TakePlans(Take take) {
  m_hasNewPlans = m_isJumping = false;
  m_playedBands = processesBands;
  for (int32_t stage = 0; stage < OmbrellChain::kStages; ++stage) {
    const OmbrellPlan& plan = GetWantedPlan(stage);
    if (m_chain.GetChange(stage, plan) != Change::None) take(stage, plan);
  }
  // The limit comes before the conversion, as a very long ringing wouldn't fit into 32 bits.
  m_ringing = static_cast<int32_t>(std::min(m_chain.GetRinging(), 1e9));
}

void OmbrellProcessor::Fork(int32_t firstStage) {
  m_former.GoOnAs(m_chain, firstStage);
  m_fork = firstStage;
  m_passageLeft = kBlock;
}

void OmbrellProcessor::BeginAnew() {
  TakePlans([&](int32_t stage, const OmbrellPlan& plan) { m_chain.Take(stage, plan); });
  // At 48 kHz this is 1027 samples. The passage that Fork has prepared starts only after them.
  m_listeningLeft = GetListening();
  m_chain.BeginListening(m_fork, m_listeningLeft);
}

int32_t OmbrellProcessor::GetListening() const { return static_cast<int32_t>(kListening * m_sampleRate); }

void OmbrellProcessor::ChangeAll(double inputFactor) {
  if (!m_isPlaying) return;
  int32_t first;
  // Decided before ScaleInput touches the chain. Another input level matters to dynamics even if
  // no plan changed, as they measure it.
  const bool isNew = GetChange(first) != Change::None || (inputFactor != 1 && m_hasDynamics);
  // From stage 0 on, because the input itself differs. It comes before ScaleInput, so m_former
  // keeps the old level.
  Fork(0);
  m_chain.ScaleInput(inputFactor);
  if (isNew) BeginAnew();
}

void OmbrellProcessor::EndPart(int32_t n) {
  int32_t& left = m_listeningLeft > 0 ? m_listeningLeft : m_passageLeft;
  // The part must not be longer than what is left, which GetChangeLeft sees to in ProcessBlock.
  if (left == 0 || (left -= n) > 0) return;
  // Listening ended if the passage is still to come; otherwise the passage itself did.
  if (m_passageLeft > 0) {
    m_chain.EndListening(m_fork, m_former);
  } else {
    m_chain.EndMove();
    m_fork = kStages;
  }
}

// --- Sound

const float* OmbrellProcessor::GetWay() const {
  // While listening, a part reads only the zeros of the first half, since it has at most kBlock
  // samples. With the whole passage left it starts at kBlock, where the rise begins.
  return &kWay.values[m_listeningLeft > 0 ? 0 : 2 * kBlock - m_passageLeft];
}

void OmbrellProcessor::ProcessBlock(const float* const* inputs, const float* const* sideChains, float* const* outputs,
                                    int32_t n, float* const* formers) {
  static constexpr float kSilence[kBlock] = {};
  m_isRunning = true;
  OmbrellChain::Block block;
  block.meters = {meteredBand < 0 ? -1 : FirstBandStage + meteredBand, levelMeter, gainMeter};
  for (int32_t done = 0; done < n; done += block.n) {
    // In a passage news has to wait, but jumps are noted in each part, so a sweep isn't taken for
    // one big jump later. This comes before block.n, as GoOn may start a passage that limits it.
    if (HasNews()) m_passageLeft > 0 ? NoteJumps() : GoOn();
    block.n = std::min(n - done, m_passageLeft > 0 ? GetChangeLeft() : kBlock);
    // The burst of new filters is over then, and half a period of 30 Hz has room.
    block.isCompared = m_listeningLeft > 0 && m_listeningLeft <= GetListening() * 3 / 4;
    for (int32_t c = 0; c < ChannelCount(); ++c) {
      block.sideChains[c] = sideChains[c] ? sideChains[c] + done : kSilence;
      block.channels[c] = outputs[c] + done;
      if (inputs[c] != outputs[c]) std::copy_n(inputs[c] + done, block.n, block.channels[c]);
    }
    // The channels still hold the input. What is heard may be silent while that sounds.
    for (int32_t c = 0; !m_isPlaying && c < ChannelCount(); ++c) {
      // Once set it stays until Reset, so later pauses don't cut a passage short.
      m_isPlaying = FindPeakAbsolute(block.channels[c], block.n) > kFaint ||
                    FindPeakAbsolute(block.sideChains[c], block.n) > kFaint;
    }
    m_fork < kStages ? PlayBoth(block, formers) : PlayOne(block);
    MeterMonitored(block);
    // Last, as the position in the way depends on what is left. For the same reason a caller of
    // ProcessBoth asks GetWay before it.
    EndPart(block.n);
  }
}

void OmbrellProcessor::PlayOne(OmbrellChain::Block block) {
  float rest[kBlock];  // of the way: gains go on from where they are
  if (m_passageLeft > 0) {
    const float* const way = GetWay();
    const float done = way[-1];
    // Rescaled so that the rest runs from 0 towards 1: with 0.5 done, a way of 0.75 is half of
    // what remains. At the start way[-1] is the last zero of the first half.
    for (int32_t i = 0; i < block.n; ++i) rest[i] = (way[i] - done) / (1 - done);
    block.way = rest;
  }
  m_chain.Process(block, 0, kStages);
}

void OmbrellProcessor::PlayBoth(const OmbrellChain::Block& block, float* const* formers) {
  // What lies before the fork is the same for both sounds and is played once.
  m_chain.Process(block, 0, m_fork);
  float signals[kMaxChannels][kBlock];
  OmbrellChain::Block former = block;
  // The former sound must not reach the meters, or they would count both.
  former.meters = {};
  for (int32_t c = 0; c < ChannelCount(); ++c) {
    // Formers aren't moved on with the outputs, so a call with them has to fit into a single part.
    former.channels[c] = formers ? formers[c] : signals[c];
    // Copied before m_chain goes on, because it works in place and would overwrite the common
    // input.
    if (!formers) std::copy_n(block.channels[c], block.n, signals[c]);
  }
  m_former.Process(former, m_fork, kStages);
  m_chain.Process(block, m_fork, kStages);
  if (formers) return;
  for (int32_t c = 0; c < ChannelCount(); ++c) FadeVectorInPlace(block.channels[c], signals[c], GetWay(), block.n);
}

void OmbrellProcessor::MeterMonitored(const OmbrellChain::Block& block) const {
  // A monitored band has an empty plan in its own stage, so its level is taken from the sound that
  // is heard.
  if (!levelMeter || meteredBand != monitoredBand || !GetWantedPlan(MonitorStage).sections) return;
  float level = 0;
  for (int32_t c = 0; c < ChannelCount(); ++c) level = std::max(level, FindPeakAbsolute(block.channels[c], block.n));
  for (const int32_t channel : {0, 1}) levelMeter->AddPeak(channel, level, block.n);
}
