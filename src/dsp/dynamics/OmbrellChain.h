// The filters of the product's equalizer: its cuts, its bands and what is heard in their place, as stages that the
// sound goes through one after another, and what each remembers of every channel. A chain plays what OmbrellPlan.h
// plans. When that changes, OmbrellProcessor lets two of them sound for a while.
//
// Nothing allocates but SetChannelCount.
#pragma once

#include <memory>
#include <vector>

#include "dsp/dynamics/MDynamicsProcessorFollower.h"
#include "dsp/dynamics/MMeterInput.h"
#include "dsp/dynamics/MParallelBands.h"
#include "dsp/dynamics/OmbrellPlan.h"

class OmbrellChain {
 public:
  static constexpr int32_t kMaxChannels = 8;
  static constexpr int32_t kBlock = OmbrellProcessorFilters::Cascade::kBlock;

  enum Stage : int32_t {
    HighPassStage,
    LowPassStage,
    FirstBandStage,
    ListenStage = FirstBandStage + MDynamicBandPoint::kCount,
    MonitorStage,
    kStages
  };

  // For each channel whether it is a left one, 0, or a right one, 1: bands can leave one side alone.
  using Sides = std::array<int32_t, kMaxChannels>;
  // Up to 8. All of them forget what they heard.
  void SetChannelCount(int32_t count, const Sides& sides);
  const Sides& GetSides() const { return m_sides; }
  int32_t ChannelCount() const { return static_cast<int32_t>(m_channels.size()); }
  // It forgets what it heard, and plays nothing.
  void Reset();

  // --- From one plan to the next

  // What it takes to get there from what a stage plays, from the least on.
  enum class Change {
    None,
    Gains,   // they can move while it plays, all at the same pace, so that filters that undo each other always do
    Tuning,  // the filters go on from what they remember, but another sound comes out at once
    Anew     // some know nothing of the sound yet
  };
  Change GetChange(int32_t stage, const OmbrellPlan& plan) const;

  // Goes on as another chain does, from a stage on.
  void GoOnAs(const OmbrellChain& other, int32_t firstStage);
  // As if what it heard in the main channels had been so many times as loud.
  void ScaleInput(double factor);

  // Plays a plan from now on.
  void Take(int32_t stage, const OmbrellPlan& plan);
  // The same for what only has other tuning. Its frequencies move as far as the filters can take along what they
  // remember. Answers whether they have arrived.
  bool TakeStep(int32_t stage, const OmbrellPlan& plan);
  // The same for what only has other gains. They move there until EndMove, see Block::way.
  void MoveGains(int32_t stage, const OmbrellPlan& plan);
  void EndMove();

  // What begins listens before it is heard, since all filters start with a burst. Meanwhile the dynamics learn the
  // level, from a stage on. In the end they go on from what the former chain knows of it.
  void BeginListening(int32_t firstStage, int32_t duration);
  void EndListening(int32_t firstStage, const OmbrellChain& former);

  // --- Sound

  // What a band measures, and between which gains in dB it moves.
  struct Meters {
    int32_t stage = -1;  // -1 for none
    MMeterInput* level = nullptr;
    MMeterInput* gain = nullptr;
  };
  struct Block {
    const float* sideChains[kMaxChannels];
    float* channels[kMaxChannels];
    int32_t n;                   // at most kBlock
    const float* way = nullptr;  // of gains that move, from where they are (0) to where they go (1)
    bool isCompared = false;     // EndListening will ask how loud it was
    Meters meters = {};
  };
  // In place, through the stages before `endStage`.
  void Process(const Block& block, int32_t firstStage, int32_t endStage);

  // So many samples it may still be heard when the sound has ended.
  double GetRinging() const;
  // In dB, the farthest that the dynamics have gone in the latest block.
  double GetDynamicGain(int32_t channel, int32_t stage, int32_t section) const {
    return (*m_channels[channel])[PlaceOf(stage) + section].dynamicGain;
  }
  bool Uses(const MEnvelopeComputer& gainShape) const;

 private:
  using Cascade = OmbrellProcessorFilters::Cascade;

  // A band has a section for itself and one for each harmonic, the others have one. Each has a place of its own, so
  // that it keeps its past when others come and go.
  static constexpr int32_t PlaceOf(int32_t stage) {
    const int32_t bands = std::clamp<int32_t>(stage - FirstBandStage, 0, MDynamicBandPoint::kCount);
    return stage + bands * (OmbrellPlan::kSections - 1);
  }
  static constexpr int32_t kPlaces = kStages + MDynamicBandPoint::kCount * (OmbrellPlan::kSections - 1);

  struct PlayedStage {
    uint32_t GetRunning() const { return plan.sections | leaving; }

    OmbrellPlan plan;
    // Sections that aren't wanted any more. At 0 dB they add nothing, but what they remember has to die away.
    uint32_t leaving = 0;
    bool isMoving = false;
    double ringing = 0;  // samples
    // Dynamics that learnt the level in a hurry let go of it as quickly for so many samples: it may have been a hit.
    int32_t unsureFor = 0;
  };
  struct Section {
    Cascade filters;
    Cascade detector;  // leaves what the band measures the level of
    double slope;      // what the dynamics add for each unit of the level
  };
  struct SectionState {
    void Reset();
    void ResetDynamics();
    void GoOnAs(const SectionState& other);

    MIirStageList filters;
    MIirStageList detector;
    MDynamicsProcessorFollower::ChannelState follower;
    double heard = 0;        // of what it measures: powers, added up over the blocks that are compared
    double gain = 0;         // dB, the latest, dynamics included
    double dynamicGain = 0;  // see GetDynamicGain
  };
  using ChannelState = std::array<SectionState, kPlaces>;

  using Signals = float[kMaxChannels][kBlock];
  struct GainRange {
    float low = 0, high = 0;
  };

  template <class Visitor>
  void ForEachState(int32_t place, Visitor visit) {
    for (const auto& channel : m_channels) visit((*channel)[place]);
  }

  void Design(int32_t stage, bool isRetuned);
  double MeasureRinging(int32_t stage) const;
  bool KnowsLevelFor(int32_t stage, const OmbrellPlan& plan) const;
  bool IsNear(int32_t stage, int32_t section, const OmbrellPlan& plan) const;
  // In a hurry while there are only so many samples to learn the level.
  void SetupFollower(int32_t stage, int32_t listening = 0);
  static bool TakeLevel(SectionState& state, const SectionState& former);
  void EndLeaving(int32_t stage);

  // Runs the sections of stages that stay as they are.
  void FilterStatic(const Block& block, int32_t firstStage, int32_t endStage);
  int32_t FilterSideBySide(const Block& block, int32_t firstStage, int32_t endStage);
  bool CanRunSideBySide(int32_t stage) const;
  MParallelBands::Band GetParallelBand(int32_t stage);
  // One whose gain moves.
  void FilterMoving(const Block& block, int32_t stage, int32_t section);
  // Brings every channel's signal to where a section measures its level.
  void FilterDetectorSignal(const Block& block, bool isSideChain, int32_t place, Signals& signals);
  // Turns powers into what the dynamics add to the gain, in dB.
  GainRange ComputeDynamicControl(int32_t stage, int32_t section, SectionState& state, float* values, int32_t n,
                                  float& level);
  void Meter(const Block& block, int32_t stage, int32_t channel, float level, GainRange gains) const;

  std::array<PlayedStage, kStages> m_stages;
  std::array<MDynamicsProcessorFollower, MDynamicBandPoint::kCount> m_followers;
  std::vector<Section> m_sections = std::vector<Section>(kPlaces);
  std::vector<std::unique_ptr<ChannelState>> m_channels;
  Sides m_sides = {};
};
