// The equalizer in front of a modulator's level follower: six bands without dynamics.
//
//   equalizer.Prepare(sampleRate, 1);
//   equalizer.Process(channel, source, destination, n);   on the audio thread, for each channel with a state of its own
#pragma once

#include <array>
#include <bitset>

#include "dsp/equalizer/MEqualizerBase.h"
#include "dsp/filters/MFilterCascade.h"
#include "dsp/filters/MFilterChain.h"

class MEqualizerProcessor : public MEqualizerBase<MStaticBandPoint> {
  // A place for each filter that the bands can have, and for what is listened to.
  static constexpr int32_t kListenPlace = BandPoint::kCount * BandPoint::kSections;
  static constexpr int32_t kPlaces = kListenPlace + 1;

 public:
  // What the equalizer remembers of a channel.
  class ChannelState {
   public:
    void Reset() { *this = {}; }

   private:
    friend MEqualizerProcessor;
    std::array<MIIRFilterRunner, kPlaces> m_bands;
    std::bitset<kPlaces> m_used;
    MIirStageList m_highPass, m_lowPass;
  };

  void UpdateFilters() override;

  // Both blocks may be the same.
  void Process(ChannelState& channel, const float* source, float* destination, int32_t n) const;
  // The same within a chain, where it must stay until the chain is finished.
  void AddTo(MFilterChain& chain, ChannelState& channel) const;

 protected:
  void AddFiltersTo(EqShapeGraphModel& model, int32_t channel) const override;

 private:
  void BuildBandSections(int32_t band) REQUIRES(lock);
  MAudioFilters::Filter& AddFilter(int32_t place);

  std::array<MAudioFilters::Filter, kPlaces> m_filters;
  std::bitset<kPlaces> m_used;
  MFilterCascade m_highPass;  // both empty while off
  MFilterCascade m_lowPass;
};
