// The equalizer of the product: seven bands whose gains can move with the level of the sound.
//
//   processor.SetChannelCount(2);
//   processor.Prepare(sampleRate, amount);
//   processor.ProcessBlock(inputs, sideChains, outputs, n);      on the audio thread, for each block
//
// Only SetChannelCount allocates.
#pragma once

#include <memory>
#include <vector>

#include "dsp/equalizer/MEqualizerBase.h"
#include "dsp/filters/Cascade.h"

class OmbrellProcessor : public MEqualizerBase<MDynamicBandPoint> {
 public:
  static constexpr int32_t kMaxChannels = 8;

  OmbrellProcessor();
  ~OmbrellProcessor() override;

  // Up to 8, of which the even ones are left and the odd ones right. All of them forget what they heard.
  void SetChannelCount(int32_t count);

  void UpdateFilters() override;

  // An output may be its input. A channel without a side-chain, null, has a silent one.
  void ProcessBlock(const float* const* inputs, const float* const* sideChains, float* const* outputs, int32_t n);

  int32_t GetSectionCount() const { return m_sectionCount; }

 protected:
  void AddBandsTo(int32_t channel, EqShapeGraphModel& model) const override;

 private:
  // One of the filters that the bands consist of: a band itself, one of its harmonics, or what is listened to. Each has
  // its own place, so that it keeps its past when others come and go.
  struct Section {
    bool channels[2];  // left, right
    OmbrellProcessorFilters::Cascade filters;
  };
  static constexpr int32_t kListenSection = BandPoint::kCount * BandPoint::kSections;
  static constexpr int32_t kSections = kListenSection + 1;

  struct SectionState {
    MIirStageList filters;
  };
  struct ChannelState {
    CutRunners cuts;
    std::array<SectionState, kSections> sections;
  };

  static constexpr int32_t kBlock = 256;
  struct Block {
    const float* inputs[kMaxChannels];
    const float* sideChains[kMaxChannels];
    float* outputs[kMaxChannels];
    int32_t n;
  };

  void BuildBand(int32_t index);
  Section& AddSection(int32_t place);
  void Process(const Block& block);
  // Runs sections from the list, with the cuts in front of the first.
  void FilterStatic(const Block& block, int32_t first, int32_t last);

  std::vector<Section> m_sections;
  std::array<int32_t, kSections> m_order;  // the places of those in use, one behind the other
  int32_t m_sectionCount = 0;
  std::vector<std::unique_ptr<ChannelState>> m_channels;
};
