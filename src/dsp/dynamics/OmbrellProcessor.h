// The equalizer of the product: seven bands, whose gains can follow the level of the sound.
//
//   processor.SetChannelCount(2);
//   processor.Prepare(sampleRate, amount);
//   processor.ProcessBlock(inputs, sideChains, outputs, n);   on the audio thread, for each block
//
// Whatever changes is heard as a short passage of always the same length, in which the sound goes from the old settings
// to the new ones. Before it, filters that start anew listen for a while, unheard. What is set meanwhile waits for its
// end. So it doesn't matter how often and how far something moves, nor how long the host's blocks are.
//
// Nothing allocates but SetChannelCount, and UpdateFilters when a drawn gain shape changed.
#pragma once

#include <algorithm>
#include <atomic>
#include <memory>
#include <vector>

#include "dsp/curves/MEnvelopeComputer.h"
#include "dsp/dynamics/MDynamicsProcessorFollower.h"
#include "dsp/dynamics/MMeterInput.h"
#include "dsp/dynamics/MParallelBands.h"
#include "dsp/equalizer/MEqualizerBase.h"
#include "dsp/filters/Cascade.h"

class OmbrellProcessor : public MEqualizerBase<MDynamicBandPoint> {
 public:
  static constexpr int32_t kMaxChannels = 8;
  static constexpr int32_t kBlock = OmbrellProcessorFilters::Cascade::kBlock;  // also the length of a passage

  OmbrellProcessor() : m_sections(kPlaces), m_formerFilters(kPlaces) {}

  // For each channel whether it is a left one, 0, or a right one, 1: bands can leave one side alone.
  using Sides = std::array<int32_t, kMaxChannels>;
  static constexpr Sides kAlternating = {0, 1, 0, 1, 0, 1, 0, 1};
  // Up to 8. All of them forget what they heard.
  void SetChannelCount(int32_t count, const Sides& sides = kAlternating);
  const Sides& GetSides() const { return m_sides; }
  int32_t ChannelCount() const { return static_cast<int32_t>(m_channels.size()); }
  // They forget it; allocates nothing.
  void Reset();
  // There was sound since.
  bool IsPlaying() const { return m_isPlaying; }

  void UpdateFilters() override;

  // An output may be its input. A channel whose side-chain is null has a silent one.
  void ProcessBlock(const float* const* inputs, const float* const* sideChains, float* const* outputs, int32_t n) {
    ProcessBlock(inputs, sideChains, outputs, n, nullptr);
  }

  // What is around the equalizer may change with it, and one may make up for the other. Then the sound goes over from
  // all that was to all that is:
  //
  //   if (processor.GetChangeLeft() == 0) processor.ChangeAll(inputFactor);
  //   while (const int32_t n = processor.GetChangeLeft())
  //     processor.ProcessBoth(inputs, sideChains, outputs, formers, n);
  //
  // That is only worth it when filters begin that can't go on from what others remember.
  bool IsBeginningFilters() const { return m_hasNewPlans && CountReplaced() > 0; }
  // The next part of a change has so many samples, at most kBlock.
  int32_t GetChangeLeft() const { return std::min(m_rehearsalLeft > 0 ? m_rehearsalLeft : m_passageLeft, kBlock); }
  // From now on the inputs are so many times as loud. Filters that stay play on as if they always had been.
  void ChangeAll(double inputFactor);
  // Turns the formers, which come with the former input, into the sound of the former settings. GoOver then mixes it
  // with the new one, by the weights that GetWay answered before.
  void ProcessBoth(const float* const* inputs, const float* const* sideChains, float* const* outputs,
                   float* const* formers, int32_t n) {
    ProcessBlock(inputs, sideChains, outputs, n, formers);
  }
  const float* GetWay() const;
  static void GoOver(const float* way, const float* from, float* to, int32_t n);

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
  // For so many samples it may still be heard when the sound has ended.
  int32_t GetRinging() const { return m_ringing; }

 protected:
  void AddFiltersTo(EqShapeGraphModel& model, int32_t side) const override;

 private:
  using Cascade = OmbrellProcessorFilters::Cascade;

  // The sound goes through the stages in this order.
  enum Stage : int32_t {
    HighPassStage,
    LowPassStage,
    FirstBandStage,
    ListenStage = FirstBandStage + BandPoint::kCount,
    MonitorStage,
    kStages
  };
  // A band has a section for itself and one for each harmonic, the others have one. Each has a place of its own, so
  // that it keeps its past when others come and go.
  static constexpr int32_t PlaceOf(int32_t stage) {
    const int32_t bands = std::clamp<int32_t>(stage - FirstBandStage, 0, BandPoint::kCount);
    return stage + bands * (BandPoint::kSections - 1);
  }
  static constexpr int32_t kPlaces = kStages + BandPoint::kCount * (BandPoint::kSections - 1);

  // What a band measures, and how it answers to that.
  struct Dynamics {
    MDynamicBandEqMode mode = {};
    MDynamicBandEqShape shape = {};
    bool sideChain = false;
    double highPass = 0, highPassQ = 0, lowPass = 0, lowPassQ = 0;  // Hz; 0 for none
    double attack = 0, release = 0;                                 // seconds; a release of 0 is automatic
    float threshold = 0;                                            // in the measure of the shape
    float levelFactor = 1;
    double link = 1;
    bool hasGainShape = false;

    bool operator==(const Dynamics&) const = default;
  };

  // What a stage is to do with the sound. Without sections it lets it pass.
  struct Plan {
    enum class Filters { HighPass, LowPass, Band, Detector, Monitor };
    // Filters of another kind can't take over what these remember.
    struct Kind {
      OmbrellProcessorFilters::FilterType type = {};
      int32_t order = 0;

      bool operator==(const Kind&) const = default;
    };

    Filters filters = Filters::Band;
    Kind kind;
    bool hasGain = false;             // and none at 0 dB
    bool channels[2] = {true, true};  // left, right
    uint32_t sections = 0;            // a bit for each
    struct Section {
      Cascade::Parameters parameters;  // without the dynamics
      double depth;                    // the most that those add; 0 for none
    };
    std::array<Section, BandPoint::kSections> at = {};
    bool hasDynamics = false;
    Dynamics dynamics;

    bool Has(int32_t section) const { return sections >> section & 1; }
    bool operator==(const Plan& other) const;
  };

  enum class Passage {
    None,
    Gains,  // the gains move, all at the same pace, so that filters that undo each other always do
    Fade    // from the former filters of the whole stage to its present ones
  };
  struct PlayedStage {
    uint32_t GetRunning() const { return plan.sections | leaving; }

    Plan plan;
    // Sections that aren't wanted any more. At 0 dB they add nothing, but what they remember has to die away.
    uint32_t leaving = 0;
    Passage passage = Passage::None;
    bool isNewToLevel = false;  // the dynamics begin with this passage
    Plan former;                // that fades out
    double ringing = 0;         // samples
  };

  struct Section {
    Cascade filters;
    Cascade detector;  // leaves what the band measures the level of
    double slope;      // what the dynamics add for each unit of the level
  };

  // The same for all sections of a band.
  struct GainShape {
    bool IsOf(const BandPoint& band) const;
    void Build(const BandPoint& band);

    MEnvelopeComputer computer;
    MEnvelope drawn;  // what it was made of
    double shift = 0, scale = 0;
  };
  struct BandState {
    MDynamicsProcessorFollower follower;
    // The one that plays, and room to build the next.
    GainShape gainShapes[2];
    int32_t played = 0;
    bool hasNext = false;
  };

  struct SectionState {
    void Reset();
    void ResetDynamics();

    MIirStageList filters;
    MIirStageList formerFilters;
    MIirStageList detector;
    MDynamicsProcessorFollower::ChannelState follower;
    double gain = 0;         // dB, the latest, dynamics included
    double formerGain = 0;   // that a passage starts from
    double dynamicGain = 0;  // the farthest that the dynamics have gone in the latest block
  };
  using ChannelState = std::array<SectionState, kPlaces>;

  // So many samples new filters hear the sound before they are heard, since all of them start with a burst.
  static constexpr int32_t kRehearsal = 1024;
  struct Block {
    const float* sideChains[kMaxChannels];
    float* channels[kMaxChannels];
    float* const* formers;  // null unless somebody else goes over from them
    int32_t n;
  };
  using Signals = float[kMaxChannels][kBlock];
  struct GainRange {
    float low = 0, high = 0;
  };

  // --- From the settings to the plans, whenever they change
  void PlanCut(Stage stage, double frequency, int32_t order);
  void PlanListening() REQUIRES(lock);
  void PlanBand(int32_t band) REQUIRES(lock);
  void PlanDynamics(int32_t band, Plan& plan);

  // --- From the plans to the sound, when a part of it begins
  const Plan& GetWantedPlan(int32_t stage) const;
  bool IsReplaced(int32_t stage) const;
  int32_t CountReplaced() const;
  void TakePlans();
  double MeasureRinging(int32_t stage) const;
  bool TakePlan(int32_t stage, const Plan& wanted);
  Plan GetFormerPlan(int32_t stage) const;
  static bool DifferInGainsOnly(const Plan& a, const Plan& b);
  void MoveGains(int32_t stage, const Plan& former, const Plan& wanted);
  void FadeOver(int32_t stage, const Plan& former, const Plan& wanted);
  void Design(int32_t stage, const Plan& former);
  void SetupFollower(int32_t stage);
  void EndRehearsal();
  void EndPassage();
  void RemoveSilent(int32_t stage);
  static void DesignFilters(const Plan& plan, int32_t section, Cascade& filters);
  // Answers by how much the detector weakens what it measures.
  static double DesignDetector(const Plan& plan, int32_t section, Cascade& detector);

  // --- Sound
  void ProcessBlock(const float* const* inputs, const float* const* sideChains, float* const* outputs, int32_t n,
                    float* const* formers);
  void Process(const Block& block);
  void FilterStages(const Block& block);
  // Runs the sections of stages that stay as they are.
  void FilterStatic(const Block& block, int32_t firstStage, int32_t lastStage);
  void TakeSideChain(const Block& block, const Plan& plan) const;
  void FilterStage(const Block& block, int32_t stage);
  int32_t FilterSideBySide(const Block& block, int32_t firstStage);
  bool CanRunSideBySide(int32_t stage) const;
  MParallelBands::Band GetParallelBand(int32_t stage);
  template <class Filter>
  void Fade(const Block& block, int32_t firstStage, int32_t lastStage, Filter filter);
  void FilterFormer(const Block& block, int32_t stage);
  // One whose gain moves.
  void FilterMoving(const Block& block, int32_t stage, int32_t section);
  // Brings every channel's signal to where a section measures its level.
  void FilterDetectorSignal(const Block& block, bool isSideChain, int32_t place, Signals& signals);
  // Turns powers into what the dynamics add to the gain, in dB.
  GainRange ComputeDynamicControl(int32_t stage, int32_t section, SectionState& state, float* values, int32_t n,
                                  float& level);
  bool IsMetered(int32_t stage) const;
  void Meter(int32_t channel, float level, GainRange gains, int32_t n) const;

  std::array<Plan, kStages> m_plans;
  bool m_hasNewPlans = true;
  std::array<PlayedStage, kStages> m_played;
  bool m_playedBands = true;             // as processesBands was
  bool m_changesAll = false;             // and what is around the equalizer
  double m_inputFactor = 1;              // by which that makes its input louder
  bool m_fadesTogether = false;          // all stages at once
  int32_t m_rehearsalLeft = 0;           // samples
  int32_t m_passageLeft = 0;             // samples, after those
  std::vector<Section> m_sections;       // by place
  std::vector<Cascade> m_formerFilters;  // by place
  std::array<BandState, BandPoint::kCount> m_bandStates;
  std::vector<std::unique_ptr<ChannelState>> m_channels;
  Sides m_sides = kAlternating;
  bool m_isPlaying = false;

  std::atomic<int32_t> m_sectionCount = 0;  // but for the cuts
  std::atomic<int32_t> m_ringing = 0;
  std::atomic<bool> m_hasDynamics = false;
  std::atomic<bool> m_hasDifferentChannels = false;
};
