/*
 * Turns the settings into a fixed table of filters and runs each channel through those in use.
 * UpdateFilters rebuilds the table under the lock and marks the used places; AddTo then hands them
 * to a chain together with the channel's own runners. As a filter keeps its place from one rebuild
 * to the next, its runner can go on with what it remembers.
 */
#include "dsp/equalizer/MEqualizerProcessor.h"

#include <algorithm>

#include "dsp/equalizer/EqShapeGraphModel.h"
#include "values/units.h"

using MAudioFilters::FilterType;

void MEqualizerProcessor::UpdateFilters() {
  MLockGuard guard(lock);
  ++changeCount;
  m_highPass.Clear();
  m_lowPass.Clear();
  m_used.reset();
  // The slope is handed on as the enumerator's number, so the order of MHighPassType matters.
  if (const double frequency = GetHighPass())
    m_highPass.SetupHighPass(frequency, m_sampleRate, static_cast<int32_t>(highPassType));
  if (const double frequency = GetLowPass())
    m_lowPass.SetupLowPass(frequency, m_sampleRate, static_cast<int32_t>(lowPassType));
  const int32_t soloBand = GetSoloBand();
  // Listening replaces the bands, soloed or not.
  if (listening) {
    if (listenFrequency < m_sampleRate / 2)
      AddFilter(kListenPlace).Setup(FilterType::BandPass, 0, listenFrequency, m_sampleRate, NormalizedToQ(listenWidth));
  } else if (m_amount > 1e-20) {
    for (int32_t i = 0; i < BandPoint::kCount; ++i)
      if (bands[i].enabled && (soloBand < 0 || i == soloBand)) BuildBandSections(i);
  }
}

void MEqualizerProcessor::BuildBandSections(int32_t index) {
  const BandPoint& band = bands[index];
  const auto type = static_cast<FilterType>(band.type.Get());
  const MFilterTypeInfo& info = GetFilterTypeInfo(type);
  const double gain = m_amount * band.y;
  std::array<BandPoint::Section, BandPoint::kSections> parts;
  // Each band owns 17 places, so the third harmonic of band 2 is at 2 * 17 + 3 = 37.
  const int32_t count = band.GetSections(info, m_sampleRate, gain, parts), place = index * BandPoint::kSections;
  // Without sections, parts[0] would be read before anything was written to it.
  if (count == 0) return;
  const BandPoint::Section& first = parts[0];
  if (GetSoloBand() >= 0 && !info.hasOrder && type != FilterType::BandPass) {
    AddFilter(place).SetupDifference(type, gain, first.frequency, m_sampleRate, first.q);
  } else if (info.hasGain) {
    for (int32_t i = 0; i < count; ++i)
      AddFilter(place + parts[i].harmonic)
          .Setup(type, gain * parts[i].part, parts[i].frequency, m_sampleRate, parts[i].q);
  } else {
    // Steeper by running several times.
    for (int32_t i = 0; i <= band.order; ++i)
      AddFilter(place + i).Setup(type, gain, first.frequency, m_sampleRate, first.q);
  }
}

MAudioFilters::Filter& MEqualizerProcessor::AddFilter(int32_t place) {
  m_used.set(place);
  return m_filters[place];
}

// The side is ignored, since both go through the same filters.
void MEqualizerProcessor::AddFiltersTo(EqShapeGraphModel& model, int32_t) const {
  for (const MFilterCascade* cut : {&m_highPass, &m_lowPass})
    for (int32_t i = 0; i < cut->Count(); ++i) model.Add((*cut)[i]);
  for (int32_t place = 0; place < kPlaces; ++place)
    if (m_used[place]) model.Add(m_filters[place]);
}

void MEqualizerProcessor::Process(ChannelState& channel, const float* source, float* destination, int32_t n) const {
  MFilterChain chain(&source, &destination, 1, n);
  AddTo(chain, channel);
  chain.Finish();
}

void MEqualizerProcessor::AddTo(MFilterChain& chain, ChannelState& channel) const {
  for (int32_t place = 0; processesBands && place < kPlaces; ++place) {
    if (!m_used[place]) continue;
    // A place that was idle in the previous block may hold old sound, so its runner starts afresh.
    // This must come before the channel takes over m_used below.
    if (!channel.m_used[place]) channel.m_bands[place].Reset();
    chain.Add(m_filters[place], &channel.m_bands[place]);
  }
  channel.m_used = m_used;
  // The cuts follow the bands, and each channel has its own stages for them.
  m_highPass.AddTo(chain, channel.m_highPass.Prepare(m_highPass.GetUsedRunners()));
  m_lowPass.AddTo(chain, channel.m_lowPass.Prepare(m_lowPass.GetUsedRunners()));
}
