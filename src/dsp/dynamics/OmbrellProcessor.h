// The equalizer of the product: seven bands, whose gains can follow the level of the sound.
//
//   processor.SetChannelCount(2);
//   processor.Prepare(sampleRate, amount);
//   processor.ProcessBlock(inputs, sideChains, outputs, n);   on the audio thread, for each block
//
// Nothing allocates but SetChannelCount, and UpdateFilters when a drawn gain shape changed.
#pragma once

#include <atomic>
#include <bitset>
#include <memory>
#include <vector>

#include "dsp/curves/MEnvelopeComputer.h"
#include "dsp/dynamics/MDynamicsProcessorFollower.h"
#include "dsp/dynamics/MMeterInput.h"
#include "dsp/equalizer/MEqualizerBase.h"
#include "dsp/filters/Cascade.h"

class OmbrellProcessor : public MEqualizerBase<MDynamicBandPoint> {
 public:
  static constexpr int32_t kMaxChannels = 8;

  OmbrellProcessor() : m_sections(kPlaces), m_leaving(kMaxLeaving) {}

  // Up to 8; the even ones are left channels. All of them forget what they heard.
  void SetChannelCount(int32_t count);
  void Reset();  // they forget it; allocates nothing
  int32_t ChannelCount() const { return static_cast<int32_t>(m_channels.size()); }

  void UpdateFilters() override;

  // An output may be its input. A channel whose side-chain is null has a silent one.
  void ProcessBlock(const float* const* inputs, const float* const* sideChains, float* const* outputs, int32_t n);

  // Instead of the equalized sound, the one that a band measures the level of. -1 for none.
  int32_t monitoredBand = -1;

  // What a band measures, and between which gains in dB it moves. -1 for none; the meters belong to the editor.
  int32_t meteredBand = -1;
  MMeterInput* levelMeter = nullptr;
  MMeterInput* gainMeter = nullptr;

  // These are for any thread. The curve moves by itself:
  bool HasDynamics() const { return m_hasDynamics; }
  // The channels have curves of their own:
  bool HasDifferentChannels() const { return m_hasDifferentChannels; }
  int32_t GetSectionCount() const { return m_sectionCount; }

 protected:
  void AddFiltersTo(EqShapeGraphModel& model, int32_t channel) const override;

 private:
  // The filter of a cut, of a band, of one of its harmonics, or of what is listened to.
  struct Section {
    OmbrellProcessorFilters::Cascade filters;
    int32_t kind;                                             // another one starts from silence
    OmbrellProcessorFilters::Cascade::Parameters parameters;  // what they are made for, without the dynamics
    bool channels[2];                                         // left, right
    float wet;                                                // how far it has faded in

    double depth;                               // the most that the dynamics add; 0 for none
    double slope;                               // what they add for each unit of the level
    OmbrellProcessorFilters::Cascade detector;  // leaves what the band measures the level of
    bool sideChain;                             // it gets the side-chain
  };
  // Each has a place of its own, so that it keeps its past when others come and go. The sound goes through them in this
  // order.
  static constexpr int32_t kHighPassPlace = 0;
  static constexpr int32_t kLowPassPlace = 1;
  static constexpr int32_t kFirstBandPlace = 2;
  static constexpr int32_t kListenPlace = kFirstBandPlace + BandPoint::kCount * BandPoint::kSections;
  static constexpr int32_t kPlaces = kListenPlace + 1;
  static constexpr int32_t PlaceOf(int32_t band) { return kFirstBandPlace + band * BandPoint::kSections; }
  static constexpr int32_t BandOf(int32_t place) { return (place - kFirstBandPlace) / BandPoint::kSections; }

  // Instead of turning into something else or stopping, a section goes on like this, with its gain as it last was,
  // while the sound fades over to what is in its place now.
  struct LeavingSection {
    int32_t place;
    OmbrellProcessorFilters::Cascade filters;
    std::array<MIirStageList, kMaxChannels> runners;
    bool channels[2];
    float wet;
  };
  static constexpr int32_t kMaxLeaving = 16;  // more just stop

  // How a band and its harmonics answer to the level.
  struct BandState {
    MDynamicsProcessorFollower follower;
    MDynamicBandEqShape shape;
    float threshold;  // in the measure of the shape
    float levelFactor;
    double link;
    bool hasGainShape;
    MEnvelopeComputer gainShape;
    // What that was made of.
    MEnvelope drawnShape;
    double shapeShift = 0, shapeScale = 0;
  };

  struct SectionState {
    void Reset();
    void ResetDynamics();

    MIirStageList filters;
    MIirStageList detector;
    MDynamicsProcessorFollower::ChannelState follower;
    double dynamicGain = 0;  // dB, the latest
  };
  using ChannelState = std::array<SectionState, kPlaces>;

  static constexpr int32_t kBlock = OmbrellProcessorFilters::Cascade::kBlock;
  struct Block {
    const float* sideChains[kMaxChannels];
    float* channels[kMaxChannels];
    int32_t n;
  };
  using Signals = float[kMaxChannels][kBlock];
  struct GainRange {
    float low, high;
  };

  void BuildCuts();
  void BuildBandSections(int32_t band);
  Section& AddSection(int32_t place, int32_t kind, const OmbrellProcessorFilters::Cascade::Parameters& parameters,
                      bool left = true, bool right = true);
  void LeaveSection(int32_t place);
  bool HasLeaving(int32_t place) const;
  void SetupDynamics(int32_t band);
  // Also works out the section's slope.
  void SetupDetector(const BandPoint& band, Section& section, OmbrellProcessorFilters::Cascade::Parameters parameters);
  MAudioFilters::Filter GetFilter(int32_t place, int32_t index, int32_t channel) const;

  void Process(const Block& block);
  // These two take an index in the order.
  void FilterSection(const Block& block, int32_t index);
  void FadeSection(const Block& block, int32_t index, float target);
  // Runs the static sections of a part of the order.
  void FilterStatic(const Block& block, int32_t first, int32_t last);
  void FilterDynamic(const Block& block, int32_t place);
  // Brings every channel's signal to where a section measures its level. The filters' past is that of the place.
  void FilterDetectorSignal(const Block& block, const Section& section, int32_t place, Signals& signals);
  // Turns powers into what the dynamics add to the gain, in dB.
  GainRange ComputeDynamicControl(int32_t place, SectionState& state, float* values, int32_t n, float& level);
  void Monitor(const Block& block, float target);
  void Meter(int32_t channel, float level, GainRange gains, int32_t n) const;

  std::vector<Section> m_sections;       // by place
  std::array<int32_t, kPlaces> m_order;  // the places where there is something to do
  int32_t m_orderCount = 0;
  std::atomic<int32_t> m_sectionCount = 0;  // but for the cuts
  std::bitset<kPlaces> m_used;
  std::bitset<kPlaces> m_wasUsed;  // before the update that is going on
  bool m_isMonitoring = false;
  int32_t m_monitoredPlace = 0;  // the latest
  float m_monitored = 0;         // how much is heard of it
  std::vector<LeavingSection> m_leaving;
  int32_t m_leavingCount = 0;
  std::array<BandState, BandPoint::kCount> m_bandStates;
  std::atomic<bool> m_hasDynamics = false;
  std::atomic<bool> m_hasDifferentChannels = false;
  std::vector<std::unique_ptr<ChannelState>> m_channels;
  bool m_isPlaying = false;  // there was sound since the channels were silent
};
