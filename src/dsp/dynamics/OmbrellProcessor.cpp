#include "dsp/dynamics/OmbrellProcessor.h"

#include <algorithm>
#include <bitset>

#include "dsp/equalizer/EqShapeGraphModel.h"
#include "dsp/filters/MFilterChain.h"
#include "values/units.h"

using OmbrellProcessorFilters::Cascade;
using OmbrellProcessorFilters::FilterType;

OmbrellProcessor::OmbrellProcessor() : m_sections(kSections) {}

OmbrellProcessor::~OmbrellProcessor() = default;

void OmbrellProcessor::SetChannelCount(int32_t count) {
  MLockGuard guard(lock);
  m_channels.clear();
  for (int32_t i = 0; i < std::min(count, kMaxChannels); ++i) m_channels.push_back(std::make_unique<ChannelState>());
}

// --- Filters from the settings

void OmbrellProcessor::UpdateFilters() {
  MLockGuard guard(lock);
  UpdateCuts();
  std::bitset<kSections> before;
  for (int32_t i = 0; i < m_sectionCount; ++i) before.set(m_order[i]);
  m_sectionCount = 0;

  const int32_t soloBand = GetSoloBand();
  if (listening) {
    Section& section = AddSection(kListenSection);
    section.channels[0] = section.channels[1] = true;
    section.filters.Design(
        {FilterType::BandPass, 0, listenFrequency, m_sampleRate, NormalizedToQ(listenWidth), listenWidth, 1});
  } else if (m_amount > 1e-20) {
    for (int32_t i = 0; i < BandPoint::kCount; ++i)
      if (bands[i].enabled && (soloBand < 0 || i == soloBand)) BuildBand(i);
  }

  // What joins starts from silence.
  for (int32_t i = 0; i < m_sectionCount; ++i)
    if (!before[m_order[i]])
      for (const auto& channel : m_channels) channel->sections[m_order[i]] = {};
}

void OmbrellProcessor::BuildBand(int32_t index) {
  const BandPoint& band = bands[index];
  const FilterType type = BandTypeToFilterType(band.type);
  const bool hasGain = GetFilterTypeInfo(type).hasGain, isSolo = GetSoloBand() >= 0;
  const double gain = m_amount * band.y;
  if (hasGain && gain == 0 && !isSolo) return;
  std::array<BandPoint::Section, BandPoint::kSections> parts;
  // Filters without a gain have harmonics too.
  int32_t count = band.GetSections(m_sampleRate, hasGain ? gain : 0.01, parts);
  if (isSolo) count = std::min(count, 1);
  for (int32_t i = 0; i < count; ++i) {
    const BandPoint::Section& part = parts[i];
    Section& section = AddSection(index * BandPoint::kSections + part.harmonic);
    section.channels[0] = isSolo || band.left;
    section.channels[1] = isSolo || band.right;
    const Cascade::Parameters parameters{
        type, gain * part.part, part.frequency, m_sampleRate, part.q, part.width, static_cast<double>(band.order)};
    if (isSolo) {
      section.filters.DesignDetector(parameters);
    } else {
      section.filters.Design(parameters);
    }
  }
}

OmbrellProcessor::Section& OmbrellProcessor::AddSection(int32_t place) {
  m_order[m_sectionCount++] = place;
  return m_sections[place];
}

void OmbrellProcessor::AddBandsTo(int32_t channel, EqShapeGraphModel& model) const {
  for (int32_t i = 0; i < m_sectionCount; ++i) {
    const Section& section = m_sections[m_order[i]];
    if (!section.channels[channel % 2]) continue;
    for (int32_t k = 0; k < section.filters.Count(); ++k) model.Add(section.filters[k]);
  }
}

// --- Sound

void OmbrellProcessor::ProcessBlock(const float* const* inputs, const float* const* sideChains, float* const* outputs,
                                    int32_t n) {
  for (int32_t done = 0; done < n; done += kBlock) {
    Block block;
    block.n = std::min(n - done, kBlock);
    for (size_t i = 0; i < m_channels.size(); ++i) {
      block.inputs[i] = inputs[i] + done;
      block.sideChains[i] = sideChains[i] ? sideChains[i] + done : nullptr;
      block.outputs[i] = outputs[i] + done;
    }
    Process(block);
  }
}

void OmbrellProcessor::Process(const Block& block) { FilterStatic(block, 0, processesBands ? m_sectionCount : 0); }

void OmbrellProcessor::FilterStatic(const Block& block, int32_t first, int32_t last) {
  const auto channelCount = static_cast<int32_t>(m_channels.size());
  for (int32_t c = 0; c < channelCount; c += 2) {
    ChannelState* const left = m_channels[c].get();
    ChannelState* const right = c + 1 < channelCount ? m_channels[c + 1].get() : nullptr;
    MFilterChain chain((first ? block.outputs : block.inputs) + c, block.outputs + c, right ? 2 : 1, block.n);
    if (first == 0) AddCutsTo(chain, left->cuts, right ? &right->cuts : nullptr);
    for (int32_t i = first; i < last; ++i) {
      const int32_t place = m_order[i];
      const Section& section = m_sections[place];
      const auto runners = [&](ChannelState* channel, int32_t side) -> MIIRFilterRunner* {
        if (!channel || !section.channels[side]) return nullptr;
        MIirStageList& stages = channel->sections[place].filters;
        stages.Prepare(section.filters.Count());
        return stages.Data();
      };
      section.filters.AddTo(chain, runners(left, 0), runners(right, 1));
    }
    chain.Finish();
  }
}
