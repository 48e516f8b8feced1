// The equalizer of the product: seven bands, whose gains can follow the level of the sound.
//
//   processor.SetChannelCount(2);
//   processor.Prepare(sampleRate, amount);
//   processor.ProcessBlock(inputs, sideChains, outputs, n);   on the audio thread, for each block
//
// It turns the settings into plans (OmbrellPlan.h), lets a chain of filters play them (OmbrellChain.h), and finds the
// way from one to the next, which is always a short passage. What is set meanwhile waits for its end, so it doesn't
// matter how often something moves, nor how long the host's blocks are. Gains move in place. For everything else there
// are two chains, from the first band that changes on: the former one plays on as it was, the other one with all that
// is new, and the sound goes over. Where filters start anew, they listen for a while before they are heard.
//
// Nothing allocates but SetChannelCount, and UpdateFilters when a drawn gain shape changed.
#pragma once

#include <atomic>

#include "dsp/curves/MEnvelopeComputer.h"
#include "dsp/dynamics/OmbrellChain.h"
#include "dsp/equalizer/MEqualizerBase.h"

class OmbrellProcessor : public MEqualizerBase<MDynamicBandPoint> {
 public:
  static constexpr int32_t kMaxChannels = OmbrellChain::kMaxChannels;
  static constexpr int32_t kBlock = OmbrellChain::kBlock;  // also the length of a passage

  // See OmbrellChain.
  using Sides = OmbrellChain::Sides;
  static constexpr Sides kAlternating = {0, 1, 0, 1, 0, 1, 0, 1};
  void SetChannelCount(int32_t count, const Sides& sides = kAlternating);
  const Sides& GetSides() const { return m_chain.GetSides(); }
  int32_t ChannelCount() const { return m_chain.ChannelCount(); }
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
  bool IsBeginningFilters();
  // The next part of a change has so many samples, at most kBlock.
  int32_t GetChangeLeft() const { return std::min(m_listeningLeft > 0 ? m_listeningLeft : m_passageLeft, kBlock); }
  // From now on the inputs are so many times as loud. Filters that stay play on as if they always had been.
  void ChangeAll(double inputFactor);
  // Turns the formers, which come with the former input, into the sound of the former settings. Whoever calls this
  // mixes it with the new one, by the weights that GetWay answered before.
  void ProcessBoth(const float* const* inputs, const float* const* sideChains, float* const* outputs,
                   float* const* formers, int32_t n) {
    ProcessBlock(inputs, sideChains, outputs, n, formers);
  }
  // How far the next samples have gone over, from 0 to 1; see FadeVectorInPlace.
  const float* GetWay() const;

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
  using enum OmbrellChain::Stage;
  using Change = OmbrellChain::Change;

  // As drawn for a band, for all of its sections.
  struct GainShape {
    bool IsOf(const BandPoint& band) const;
    void Build(const BandPoint& band);

    MEnvelopeComputer computer;
    MEnvelope drawn;  // what it was made of
    double shift = 0, scale = 0;
  };
  // Each chain may play one, and there is room to build the next.
  using GainShapes = std::array<GainShape, 3>;

  // --- Plans
  void PlanBands() REQUIRES(lock);
  MEnvelopeComputer* GetGainShape(int32_t band);
  const OmbrellPlan& GetWantedPlan(int32_t stage) const;

  // --- Passages
  bool HasNews() const { return m_hasNewPlans || processesBands != m_playedBands; }
  void NoteJumps();
  // The largest that is needed to get to what is wanted now, and the first stage that changes.
  Change GetChange(int32_t& firstStage) const;
  void GoOn();
  // Calls take(stage, plan) where something changes.
  template <class Take>
  void TakePlans(Take take);
  void Fork(int32_t firstStage);
  void BeginAnew();
  int32_t GetListening() const;
  void EndPart(int32_t n);

  // --- Sound
  void ProcessBlock(const float* const* inputs, const float* const* sideChains, float* const* outputs, int32_t n,
                    float* const* formers);
  void PlayOne(OmbrellChain::Block block);
  void PlayBoth(const OmbrellChain::Block& block, float* const* formers);
  void MeterMonitored(const OmbrellChain::Block& block) const;

  std::array<OmbrellPlan, kStages> m_plans;
  bool m_hasNewPlans = true;
  std::array<double, kStages> m_frequencies = {};  // that were wanted in the latest part; 0 for none
  bool m_isJumping = false;                        // since the latest passage began
  std::array<GainShapes, BandPoint::kCount> m_gainShapes;

  OmbrellChain m_chain;
  OmbrellChain m_former;  // sounds from the stage m_fork on, until the end of the passage
  int32_t m_fork = kStages;
  int32_t m_listeningLeft = 0;  // samples
  int32_t m_passageLeft = 0;    // samples, after those
  bool m_playedBands = true;    // as processesBands was
  bool m_isRunning = false;     // blocks come, silent or not, and each takes what was set before it
  bool m_isPlaying = false;

  std::atomic<int32_t> m_sectionCount = 0;  // but for the cuts
  std::atomic<int32_t> m_ringing = 0;
  std::atomic<bool> m_hasDynamics = false;
  std::atomic<bool> m_hasDifferentChannels = false;
};
