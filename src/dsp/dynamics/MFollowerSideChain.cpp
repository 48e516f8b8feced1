/*
 * Shapes a signal in two passes. The first runs the weighting, band-pass and equalizer as one
 * filter chain from source to destination; the second, only with smoothing on, reworks destination
 * in place from two all-pass branches. The cascades hold coefficients that the channels share,
 * while each ChannelState keeps the filter memory of one channel. SetSampleRate has to come before
 * processing, since it designs the cascades and stores the rate that DesignBandPass uses.
 */
#include "dsp/dynamics/MFollowerSideChain.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/filters/MFilterChain.h"

using MAudioFilters::FilterType;

void MFollowerSideChain::Exchange(const MXMLExchange& exchange) {
  exchange.ExchangeValue("EnabledSideChain", settings.bandPassEnabled);
  exchange.ExchangeValue("SideChainMinF", settings.minimum);
  exchange.ExchangeValue("SideChainMaxF", settings.maximum);
  exchange.ExchangeValue("SideChainResonance", settings.lowPassQ);
  exchange.ExchangeValue("SideChainMaxQ", settings.highPassQ);
  exchange.ExchangeValue("DynamicsPsychoAcousticPrefiltering", settings.prefiltering);
  exchange.ExchangeValue("ThreePhaseFiltering", settings.smoothing);
  exchange.ExchangeValue("SideChainEqEnabled", settings.equalizerEnabled);
  equalizer.ExchangeSettings({exchange.storing, exchange.item->GetOrAddSubItem("SideChainEq")});
  // The limits below are for values that were just loaded; storing leaves the settings as they
  // are.
  if (exchange.storing) return;
  for (double* frequency : {&settings.minimum, &settings.maximum}) *frequency = std::clamp(*frequency, 20.0, 20000.0);
  for (double* q : {&settings.lowPassQ, &settings.highPassQ}) *q = std::clamp(*q, 0.05, 20.0);
}

void MFollowerSideChain::SetSampleRate(double sampleRate) {
  // Stays held through DesignBandPass, which takes it again, so the lock has to allow nesting on
  // one thread.
  MLockGuard guard(equalizer.lock);
  m_sampleRate = sampleRate;

  m_prefilter.Clear();
  m_prefilter.Add(FilterType::HighPass, 0, 93.9989, sampleRate, 0.273167);
  m_prefilter.Add(FilterType::LowShelf, -17.494531, 22.272, sampleRate, 0.457839);
  m_prefilter.Add(FilterType::Peak, -3, 1371.286, sampleRate, 2.248291);
  m_prefilter.Add(FilterType::HighShelf, 13.152, 6396.524, sampleRate, 0.41);

  constexpr struct {
    double frequency, q;
  } kPhases[2][4] = {
      {{11629.519168, 0.089854}, {13678.52373, 0.282245}, {10391.091572, 0.365443}, {72.411621, 0.289566}},
      {{14284.124297, 0.186869}, {16529.744963, 0.106929}, {15265.468762, 0.432385}, {222.787805, 0.342432}}};
  for (int32_t i = 0; i < 2; ++i) {
    m_branches[i].Clear();
    for (const auto& [frequency, q] : kPhases[i]) m_branches[i].Add(FilterType::AllPass, 0, frequency, sampleRate, q);
  }

  DesignBandPass();
  equalizer.Prepare(sampleRate, 1);
}

void MFollowerSideChain::DesignBandPass() {
  MLockGuard guard(equalizer.lock);
  m_bandPass.Clear();
  if (!settings.bandPassEnabled) return;
  // A limit at the end of the range adds no filter. With 20 and 20000 the cascade stays empty even
  // when enabled, and IsActive then counts the band-pass as off.
  if (settings.maximum <= 19999)
    m_bandPass.Add(FilterType::LowPass, 0, settings.maximum, m_sampleRate, settings.lowPassQ);
  if (settings.minimum >= 21)
    m_bandPass.Add(FilterType::HighPass, 0, settings.minimum, m_sampleRate, settings.highPassQ);
}

bool MFollowerSideChain::IsActive() const {
  return settings.prefiltering || settings.smoothing || settings.equalizerEnabled || m_bandPass.Count() > 0;
}

void MFollowerSideChain::Process(ChannelState& channel, const float* source, float* destination, int32_t n) const {
  const auto run = [](const MFilterCascade& filters, MFilterChain& chain, MIirStageList& runners) {
    filters.AddTo(chain, runners.Prepare(filters.GetUsedRunners()));
  };
  MFilterChain chain(&source, &destination, 1, n);
  if (settings.prefiltering) run(m_prefilter, chain, channel.prefilter);
  run(m_bandPass, chain, channel.bandPass);
  if (settings.equalizerEnabled) equalizer.AddTo(chain, channel.equalizer);
  // The smoothing reads destination, so the chain has to be finished first.
  chain.Finish();
  if (!settings.smoothing) return;

  constexpr int32_t kBlock = 256;
  for (int32_t done = 0; done < n; done += kBlock) {
    float turned[2][kBlock];
    const int32_t count = std::min(n - done, kBlock);
    const float* const samples = destination + done;
    // Both branches read destination before the loop below overwrites it, so their results go into
    // blocks of their own.
    for (int32_t i = 0; i < 2; ++i) {
      float* const branch = turned[i];
      MFilterChain phases(&samples, &branch, 1, count);
      run(m_branches[i], phases, channel.branches[i]);
      phases.Finish();
    }
    // The larger of the phases in eight directions, more or less.
    constexpr float kDiagonal = std::numbers::sqrt2_v<float> / 2;
    for (int32_t i = 0; i < count; ++i) {
      const float a = turned[0][i], b = turned[1][i];
      // For a turning pair of length 1 this stays nearly constant: a = 1, b = 0 gives 0.3536 * (1
      // + 0.7071 * 2) = 0.854, and a = 0.924, b = 0.383, halfway between two directions, gives
      // 0.924.
      destination[done + i] =
          0.3535534f * (std::fabs(a) + std::fabs(b) + kDiagonal * (std::fabs(a + b) + std::fabs(a - b)));
    }
  }
}
