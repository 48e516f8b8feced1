#include "dsp/dynamics/OmbrellProcessor.h"

#include <algorithm>
#include <cmath>

#include "dsp/equalizer/EqShapeGraphModel.h"
#include "dsp/filters/MFilterChain.h"
#include "dsp/simd/vectors.h"
#include "values/units.h"
#include "vector/simd.h"

using OmbrellProcessorFilters::Cascade;
using OmbrellProcessorFilters::FilterType;

namespace {

// What the detector of a band leaves out of the signal, as a factor to make up for it.
double GetDetectorLoss(MBandType type, double frequency, double q) {
  const double x = std::log10(frequency) - MBandPoint::kMinX;
  switch (type) {
    case MBandType::Peak: return 2 * std::sqrt(std::max(q, 0.25));
    case MBandType::LowShelfHO:
    case MBandType::LowShelf:
    case MBandType::LowSlope: return (3 - x) * 0.3 + 1;
    case MBandType::HighShelfHO:
    case MBandType::HighShelf:
    case MBandType::HighSlope: return x * 0.45 + 1;
    default: return 1;
  }
}

// Seconds: one period of what the band is about.
double GetAutomaticAttack(const MDynamicBandPoint& band) {
  const bool isLow =
      band.type == MBandType::LowShelfHO || band.type == MBandType::LowShelf || band.type == MBandType::LowSlope;
  return 1 / std::clamp(std::pow(10, band.x) * (isLow ? 0.5 : 1), 40.0, 1000.0);
}

float GetThreshold(const MDynamicBandPoint::Dynamics& dynamics) {
  const double level = dynamics.threshold * dynamics.threshold;
  switch (dynamics.shape) {
    case MDynamicBandEqShape::Squared: return static_cast<float>(dynamics.threshold);
    case MDynamicBandEqShape::Logarithmic:
      return static_cast<float>(std::clamp(std::log(level), std::log(1e-10), -0.00001));
    default: return static_cast<float>(level);
  }
}

// Whether a filter would be heard to jump from one setting to the other.
bool IsJump(const Cascade::Parameters& a, const Cascade::Parameters& b) {
  return std::fabs(a.gain - b.gain) > 3 || std::fabs(std::log2(a.frequency / b.frequency)) > 0.3 ||
         std::fabs(a.width - b.width) > 0.1 || std::floor(Cascade::GetOrder(a)) != std::floor(Cascade::GetOrder(b));
}

}  // namespace

void OmbrellProcessor::SectionState::Reset() {
  filters.Reset();
  ResetDynamics();
}

void OmbrellProcessor::SectionState::ResetDynamics() {
  detector.Reset();
  MDynamicsProcessorFollower::ResetChannel(follower);
  dynamicGain = 0;
}

void OmbrellProcessor::SetChannelCount(int32_t count) {
  MLockGuard guard(lock);
  m_channels.clear();
  for (int32_t i = 0; i < std::min(count, kMaxChannels); ++i) m_channels.push_back(std::make_unique<ChannelState>());
  m_isPlaying = false;
  m_leavingCount = 0;
}

void OmbrellProcessor::Reset() {
  MLockGuard guard(lock);
  for (const auto& channel : m_channels) {
    for (SectionState& section : *channel) section.Reset();
  }
  m_isPlaying = false;
  m_leavingCount = 0;
}

// --- Filters from the settings

void OmbrellProcessor::UpdateFilters() {
  MLockGuard guard(lock);
  m_wasUsed = std::exchange(m_used, {});
  m_isMonitoring = m_hasDynamics = m_hasDifferentChannels = false;

  BuildCuts();
  const int32_t soloBand = GetSoloBand();
  if (listening) {
    const Cascade::Parameters parameters = {
        FilterType::BandPass, 0, listenFrequency, m_sampleRate, NormalizedToQ(listenWidth), listenWidth, 1};
    AddSection(kListenPlace, 0, parameters).filters.Design(parameters);
  } else if (m_amount > 1e-20) {
    for (int32_t i = 0; i < BandPoint::kCount; ++i)
      if (bands[i].enabled && (soloBand < 0 || i == soloBand)) BuildBandSections(i);
  }

  m_orderCount = 0;
  for (int32_t place = 0; place < kPlaces; ++place) {
    if (m_wasUsed[place] && !m_used[place]) {
      LeaveSection(place);
      m_sections[place].filters.Clear();
      m_sections[place].depth = 0;
    }
    if (m_used[place] || HasLeaving(place)) m_order[m_orderCount++] = place;
  }
  m_sectionCount = static_cast<int32_t>((m_used >> kFirstBandPlace).count());
}

void OmbrellProcessor::BuildCuts() {
  const auto add = [&](int32_t place, double frequency, int32_t order) -> MFilterCascade& {
    return AddSection(place, order, {{}, 0, frequency, m_sampleRate, 0, 0, 0}).filters;
  };
  if (const double frequency = GetHighPass()) {
    const auto order = static_cast<int32_t>(highPassType);
    add(kHighPassPlace, frequency, order).SetupHighPass(frequency, m_sampleRate, order);
  }
  if (const double frequency = GetLowPass()) {
    const auto order = static_cast<int32_t>(lowPassType);
    add(kLowPassPlace, frequency, order).SetupLowPass(frequency, m_sampleRate, order);
  }
}

OmbrellProcessor::Section& OmbrellProcessor::AddSection(int32_t place, int32_t kind,
                                                        const Cascade::Parameters& parameters, bool left, bool right) {
  Section& section = m_sections[place];
  const bool wasUsed = m_wasUsed[place], isSameKind = wasUsed && section.kind == kind;
  const bool channels[] = {left, right};
  const bool isContinued =
      isSameKind && std::equal(channels, channels + 2, section.channels) && !IsJump(parameters, section.parameters);
  if (wasUsed && !isContinued) LeaveSection(place);
  // A new section fades in. One that takes the place of another need not, unless that was fading itself.
  if (!wasUsed || (!isContinued && section.wet < 1)) section.wet = 0;
  for (int32_t c = 0; c < ChannelCount(); ++c) {
    SectionState& state = (*m_channels[c])[place];
    // What was off has heard nothing lately.
    if (!isSameKind || !section.channels[c % 2]) state.filters.Reset();
    if (!isSameKind || section.depth == 0) state.ResetDynamics();
  }
  m_used.set(place);
  section.kind = kind;
  section.parameters = parameters;
  std::copy_n(channels, 2, section.channels);
  section.depth = 0;
  return section;
}

void OmbrellProcessor::LeaveSection(int32_t place) {
  const Section& section = m_sections[place];
  if (!m_isPlaying || section.wet == 0 || m_leavingCount == kMaxLeaving) return;
  LeavingSection& leaving = m_leaving[m_leavingCount++];
  leaving.place = place;
  leaving.filters = section.filters;
  for (int32_t k = 0; k < section.filters.Count(); ++k) leaving.filters[k] = GetFilter(place, k, 0);
  for (int32_t c = 0; c < ChannelCount(); ++c) leaving.runners[c] = (*m_channels[c])[place].filters;
  std::copy_n(section.channels, 2, leaving.channels);
  leaving.wet = section.wet;
}

bool OmbrellProcessor::HasLeaving(int32_t place) const {
  return std::any_of(m_leaving.begin(), m_leaving.begin() + m_leavingCount,
                     [=](const LeavingSection& leaving) { return leaving.place == place; });
}

void OmbrellProcessor::BuildBandSections(int32_t index) {
  const BandPoint& band = bands[index];
  const FilterType type = BandTypeToFilterType(band.type);
  const bool hasGain = GetFilterTypeInfo(type).hasGain;
  const double gain = m_amount * band.y, depth = hasGain && band.dynamics.enabled ? m_amount * band.dynamics.depth : 0;
  const int32_t kind = static_cast<int32_t>(type) * 100 + (GetFilterTypeInfo(type).hasOrder ? band.order.Get() : 0);
  const auto parametersOf = [&](const BandPoint::Section& part) {
    return Cascade::Parameters{
        type, gain * part.part, part.frequency, m_sampleRate, part.q, part.width, static_cast<double>(band.order)};
  };
  std::array<BandPoint::Section, BandPoint::kSections> parts;
  // Filters without a gain have harmonics too.
  const int32_t count =
      band.GetSections(m_sampleRate, hasGain ? std::max(std::fabs(gain), std::fabs(depth)) : 0.01, parts);
  const int32_t place = PlaceOf(index);
  if (GetSoloBand() >= 0) {
    if (count > 0) {
      const Cascade::Parameters parameters = parametersOf(parts[0]);
      AddSection(place, ~kind, parameters).filters.DesignDetector(parameters);
    }
    return;
  }
  if (hasGain && gain == 0 && depth == 0) return;

  if (depth != 0) SetupDynamics(index);
  if (band.dynamics.linkChannels != 1 || !band.left || !band.right) m_hasDifferentChannels = true;
  if (index == monitoredBand && count > 0) {
    m_isMonitoring = true;
    m_monitoredPlace = place;
  }
  for (int32_t i = 0; i < count; ++i) {
    const Cascade::Parameters parameters = parametersOf(parts[i]);
    Section& section = AddSection(place + parts[i].harmonic, kind, parameters, band.left, band.right);
    section.filters.Design(parameters);
    section.depth = depth * parts[i].part;
    if (depth != 0 || index == monitoredBand) SetupDetector(band, section, parameters);
    if (depth != 0)
      for (const auto& channel : m_channels)
        m_bandStates[index].follower.InitChannel((*channel)[place + parts[i].harmonic].follower);
  }
}

void OmbrellProcessor::SetupDynamics(int32_t index) {
  const BandPoint& band = bands[index];
  const BandPoint::Dynamics& dynamics = band.dynamics;
  m_hasDynamics = true;
  BandState& state = m_bandStates[index];
  state.shape = dynamics.shape;
  state.threshold = GetThreshold(dynamics);
  state.levelFactor = static_cast<float>(std::pow(10, dynamics.levelGain / 20));
  state.link = dynamics.linkChannels;

  MDynamicsProcessorFollower::Settings settings;
  settings.sampleRate = m_sampleRate;
  settings.attack = dynamics.attack != 0 ? dynamics.attack.Get() : GetAutomaticAttack(band);
  settings.release = dynamics.release;
  if (settings.release == 0) {
    settings.release = 5 * std::max(settings.attack, 0.001);
    settings.releaseTimeMode = MReleaseTimeMode::Opto;
    settings.threshold = 0;
  }
  state.follower.Setup(settings);

  state.hasGainShape = dynamics.gainShapeEnabled;
  if (!state.hasGainShape ||
      (state.shapeShift == dynamics.gainShapeShift && state.shapeScale == dynamics.gainShapeScale &&
       state.drawnShape.HasSamePoints(band.gainShape)))
    return;
  state.drawnShape = band.gainShape;
  state.shapeShift = dynamics.gainShapeShift;
  state.shapeScale = dynamics.gainShapeScale;
  MEnvelope shape = band.gainShape;
  shape.Offset(0, state.shapeShift, true);
  shape.ScaleY(state.shapeScale, true);
  state.gainShape.Build(shape);
}

void OmbrellProcessor::SetupDetector(const BandPoint& band, Section& section, Cascade::Parameters parameters) {
  const BandPoint::Dynamics& dynamics = band.dynamics;
  section.sideChain = dynamics.sideChain;
  section.slope = section.depth;
  if (dynamics.mode == MDynamicBandEqMode::EntireSpectrum) {
    section.detector.Clear();
  } else {
    parameters.gain = 0;
    section.detector.DesignDetector(parameters);
  }
  if (dynamics.mode == MDynamicBandEqMode::FilteredCompensated)
    section.slope *= GetDetectorLoss(band.type, parameters.frequency, parameters.q);
  if (!dynamics.bandPassEnabled) return;
  if (dynamics.highPass > BandPoint::kMinX) {
    section.detector.Add(MAudioFilters::FilterType::HighPass, 0, std::pow(10, dynamics.highPass), m_sampleRate,
                         NormalizedToQ(dynamics.highPassWidth));
    section.slope *= (dynamics.highPass - BandPoint::kMinX) * 0.45 + 1;
  }
  if (dynamics.lowPass < BandPoint::kMaxX) {
    section.detector.Add(MAudioFilters::FilterType::LowPass, 0, std::pow(10, dynamics.lowPass), m_sampleRate,
                         NormalizedToQ(dynamics.lowPassWidth));
    section.slope *= (3 - (dynamics.lowPass - BandPoint::kMinX)) * 0.3 + 1;
  }
}

// As the dynamics left it.
MAudioFilters::Filter OmbrellProcessor::GetFilter(int32_t place, int32_t index, int32_t channel) const {
  const Section& section = m_sections[place];
  MAudioFilters::Filter filter = section.filters[index];
  if (section.depth != 0 && channel < ChannelCount()) {
    const double gain = section.parameters.gain + (*m_channels[channel])[place].dynamicGain;
    filter.Compute(std::pow(10, gain * section.filters.GetWeight(index) / 40));
  }
  return filter;
}

void OmbrellProcessor::AddFiltersTo(EqShapeGraphModel& model, int32_t channel) const {
  for (int32_t i = 0; i < m_orderCount; ++i) {
    const Section& section = m_sections[m_order[i]];
    if (!section.channels[channel % 2]) continue;
    for (int32_t k = 0; k < section.filters.Count(); ++k) model.Add(GetFilter(m_order[i], k, channel));
  }
}

// --- Sound

namespace {

// Mixes another signal into a channel, as much of it as `wet` tells, which moves on during the block. The other one is
// lost.
void Fade(float* channel, float* other, int32_t n, float wet, float next) {
  SimdSubInPlace32f(channel, other, n);
  MultiplyByRamp(other, other, n, wet, (next - wet) / static_cast<float>(n));
  SimdAddInPlace32f(other, channel, n);
}

// A fade takes a few milliseconds.
float MoveTowards(float wet, float target, int32_t n) {
  const float most = static_cast<float>(n) / Cascade::kBlock;
  return wet + std::clamp(target - wet, -most, most);
}

}  // namespace

void OmbrellProcessor::ProcessBlock(const float* const* inputs, const float* const* sideChains, float* const* outputs,
                                    int32_t n) {
  for (int32_t done = 0; done < n; done += kBlock) {
    static constexpr float kSilence[kBlock] = {};
    Block block;
    block.n = std::min(n - done, kBlock);
    for (int32_t c = 0; c < ChannelCount(); ++c) {
      block.sideChains[c] = sideChains[c] ? sideChains[c] + done : kSilence;
      block.channels[c] = outputs[c] + done;
      if (inputs[c] != outputs[c]) std::copy_n(inputs[c] + done, block.n, block.channels[c]);
    }
    Process(block);
  }
}

void OmbrellProcessor::Process(const Block& block) {
  const bool isMonitoring = processesBands && m_isMonitoring;
  int32_t first = 0;  // of the static sections that run together
  for (int32_t i = 0; i < m_orderCount; ++i) {
    Section& section = m_sections[m_order[i]];
    const float target = m_order[i] < kFirstBandPlace || (processesBands && !isMonitoring) ? 1 : 0;
    if (!m_isPlaying) section.wet = target;
    const bool isFading = section.wet != target || HasLeaving(m_order[i]);
    if (section.depth == 0 && !isFading && target == 1) continue;
    FilterStatic(block, first, i);
    first = i + 1;
    if (isFading) {
      FadeSection(block, i, target);
    } else if (target == 1) {
      FilterSection(block, i);
    }
  }
  FilterStatic(block, first, m_orderCount);
  if (isMonitoring || m_monitored > 0) Monitor(block, isMonitoring ? 1 : 0);
  m_isPlaying = true;
}

void OmbrellProcessor::FilterSection(const Block& block, int32_t index) {
  if (m_sections[m_order[index]].depth == 0) {
    FilterStatic(block, index, index + 1);
  } else {
    FilterDynamic(block, m_order[index]);
  }
}

void OmbrellProcessor::FadeSection(const Block& block, int32_t index, float target) {
  const int32_t place = m_order[index], n = block.n;
  Section& section = m_sections[place];
  // What it heard before it was off is long gone.
  if (section.wet == 0)
    for (const auto& channel : m_channels) (*channel)[place].Reset();
  float inputs[kMaxChannels][kBlock], others[kMaxChannels][kBlock];
  for (int32_t c = 0; c < ChannelCount(); ++c) std::copy_n(block.channels[c], n, inputs[c]);
  FilterSection(block, index);
  const float next = MoveTowards(section.wet, target, n);
  for (int32_t c = 0; c < ChannelCount(); ++c) {
    std::copy_n(inputs[c], n, others[c]);
    Fade(block.channels[c], others[c], n, 1 - section.wet, 1 - next);
  }
  section.wet = next;

  // The latest one is the first to give way to the section.
  for (int32_t i = m_leavingCount - 1; i >= 0; --i) {
    LeavingSection& leaving = m_leaving[i];
    if (leaving.place != place) continue;
    const float rest = MoveTowards(leaving.wet, 0, n);
    for (int32_t c = 0; c < ChannelCount(); ++c) {
      std::copy_n(inputs[c], n, others[c]);
      if (leaving.channels[c % 2]) leaving.filters.Process(leaving.runners[c].Data(), others[c], others[c], n);
      Fade(block.channels[c], others[c], n, leaving.wet, rest);
    }
    leaving.wet = rest;
    if (rest == 0) std::move(&leaving + 1, m_leaving.data() + m_leavingCount--, &leaving);
  }
}

void OmbrellProcessor::FilterStatic(const Block& block, int32_t first, int32_t last) {
  if (first == last) return;
  for (int32_t c = 0; c < ChannelCount(); c += 2) {
    ChannelState* const left = m_channels[c].get();
    ChannelState* const right = c + 1 < ChannelCount() ? m_channels[c + 1].get() : nullptr;
    MFilterChain chain(block.channels + c, block.channels + c, right ? 2 : 1, block.n);
    for (int32_t i = first; i < last; ++i) {
      const int32_t place = m_order[i];
      const Section& section = m_sections[place];
      const auto runners = [&](ChannelState* channel, int32_t side) {
        return channel && section.channels[side] ? (*channel)[place].filters.Prepare(section.filters.GetUsedRunners())
                                                 : nullptr;
      };
      section.filters.AddTo(chain, runners(left, 0), runners(right, 1));
    }
    chain.Finish();
  }
  for (int32_t i = first; i < last; ++i)
    if (m_order[i] == PlaceOf(meteredBand) && m_used[m_order[i]])
      for (const int32_t channel : {0, 1}) Meter(channel, 0, {0, 0}, block.n);
}

void OmbrellProcessor::FilterDynamic(const Block& block, int32_t place) {
  const Section& section = m_sections[place];
  const int32_t channelCount = ChannelCount(), n = block.n;
  float sum[kBlock] = {};
  Signals signals;
  FilterDetectorSignal(block, section, place, signals);
  for (int32_t c = 0; c < channelCount; ++c) {
    MultiplyVectorsScaled(signals[c], signals[c], signals[c], n, 1);
    SimdAddInPlace32f(signals[c], sum, n);
  }

  // Linked channels have one level, and one gain.
  const double link = channelCount > 1 ? m_bandStates[BandOf(place)].link : 1;
  const int32_t together = link == 1 ? channelCount : 1;
  for (int32_t first = 0; first < channelCount; first += together) {
    if (together == 1 && !section.channels[first % 2]) continue;
    float gains[kBlock], level;
    MixVectors(gains, signals[first], static_cast<float>(2 * (1 - link)), sum,
               static_cast<float>(2 * link / channelCount), n);
    const GainRange range = ComputeDynamicControl(place, (*m_channels[first])[place], gains, n, level);
    SimdAddConstInPlace32f(static_cast<float>(section.parameters.gain), gains, n);

    float* channels[2];
    MIIRFilterRunner* runners[2];
    int32_t count = 0;
    for (int32_t c = first; c < first + together; ++c) {
      SectionState& state = (*m_channels[c])[place];
      state.dynamicGain = section.depth < 0 ? range.low : range.high;
      if (place == PlaceOf(meteredBand)) Meter(c, level, range, n);
      if (section.channels[c % 2]) {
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

void OmbrellProcessor::FilterDetectorSignal(const Block& block, const Section& section, int32_t place,
                                            Signals& signals) {
  for (int32_t c = 0; c < ChannelCount(); c += 2) {
    const int32_t count = std::min(ChannelCount() - c, 2);
    float* const outputs[] = {signals[c], signals[c + count - 1]};
    MFilterChain chain(section.sideChain ? block.sideChains + c : block.channels + c, outputs, count, block.n);
    const auto runners = [&](int32_t channel) {
      return (*m_channels[channel])[place].detector.Prepare(section.detector.GetUsedRunners());
    };
    section.detector.AddTo(chain, runners(c), count == 2 ? runners(c + 1) : nullptr);
    chain.Finish();
  }
}

OmbrellProcessor::GainRange OmbrellProcessor::ComputeDynamicControl(int32_t place, SectionState& state, float* values,
                                                                    int32_t n, float& level) {
  const Section& section = m_sections[place];
  BandState& band = m_bandStates[BandOf(place)];
  level = band.follower.ProcessBlock(state.follower, values, n) * band.levelFactor;
  if (band.levelFactor != 1) ScaleVectorInPlace(values, n, band.levelFactor);

  if (band.shape == MDynamicBandEqShape::Logarithmic) {
    SimdAddConstInPlace32f(1e-15f, values, n);
    SimdLn32f(values, values, n);
    SimdAddConstInPlace32f(-band.threshold, values, n);
    ScaleVectorInPlace(values, n, -1 / band.threshold);
    ClampVectorInPlace(values, n, 0, 1);
  } else {
    if (band.shape == MDynamicBandEqShape::Squared) SimdSqrt32f(values, values, n);
    if (band.threshold > 0.00001f) {
      SimdAddConstInPlace32f(-band.threshold, values, n);
      SimdThresholdBelowInPlace32f(values, n, 0);
    }
  }
  if (band.hasGainShape)
    for (int32_t i = 0; i < n; ++i) values[i] = static_cast<float>(band.gainShape.GetValueAt(values[i]));

  ScaleVectorInPlace(values, n, static_cast<float>(section.slope));
  const auto limit = static_cast<float>(std::fabs(section.depth));
  ClampVectorInPlace(values, n, -limit, limit);
  GainRange range;
  SimdMinMax32f(values, n, &range.low, &range.high);
  return range;
}

void OmbrellProcessor::Monitor(const Block& block, float target) {
  constexpr int32_t kPlace = kListenPlace;  // which measures no level itself
  if (!m_isPlaying) m_monitored = target;
  if (m_monitored == 0)
    for (const auto& channel : m_channels) (*channel)[kPlace].ResetDynamics();
  Signals signals;
  FilterDetectorSignal(block, m_sections[m_monitoredPlace], kPlace, signals);
  const float next = MoveTowards(m_monitored, target, block.n);
  for (int32_t c = 0; c < ChannelCount(); ++c) Fade(block.channels[c], signals[c], block.n, m_monitored, next);
  m_monitored = next;
  if (m_monitoredPlace != PlaceOf(meteredBand)) return;
  float level = 0;
  for (int32_t c = 0; c < ChannelCount(); ++c) level = std::max(level, FindPeakAbsolute(block.channels[c], block.n));
  for (const int32_t channel : {0, 1})
    if (levelMeter) levelMeter->AddPeak(channel, level, block.n);
}

void OmbrellProcessor::Meter(int32_t channel, float level, GainRange gains, int32_t n) const {
  if (channel > 1) return;
  if (levelMeter) levelMeter->AddPeak(channel, level, n);
  if (!gainMeter) return;
  gainMeter->AddPeak(channel, gains.low, n);
  gainMeter->AddSecondPeak(channel, gains.high, n);
}
