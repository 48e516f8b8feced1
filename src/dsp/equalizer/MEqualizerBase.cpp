#include "dsp/equalizer/MEqualizerBase.h"

#include <algorithm>
#include <cmath>

#include "dsp/equalizer/EqShapeGraphModel.h"
#include "values/ExchangeEnum.h"

template <class Band>
MEqualizerBase<Band>::MEqualizerBase() {
  areas.SetAttributeInt("MaximizeRows", 1);
  ResetBands();
}

template <class Band>
void MEqualizerBase<Band>::Prepare(double sampleRate, double amount) {
  MLockGuard guard(lock);
  m_sampleRate = sampleRate;
  m_amount = amount;
  UpdateFilters();
}

template <class Band>
void MEqualizerBase<Band>::ResetBands() {
  for (int32_t i = 0; i < Band::kCount; ++i) {
    bands[i] = {};
    bands[i].x = Band::kMinX + (Band::kMaxX - Band::kMinX) * (i + 1) / (Band::kCount + 1);
    bands[i].enabled = i == 3;
  }
  bands.front().type = Band::kFirstType;
  bands.back().type = Band::kLastType;
}

template <class Band>
void MEqualizerBase<Band>::ExchangeSettings(const MXMLExchange& exchange) {
  if (!exchange.storing) {
    ResetBands();
    for (Band& band : bands) band.enabled = false;
  }
  bands.Exchange({exchange.storing, exchange.item->GetOrAddSubItem("Graph")});
  MXMLItem& storedAreas = *exchange.item->GetOrAddSubItem("Areas");
  if (exchange.storing) {
    storedAreas = areas;
  } else {
    areas = storedAreas;
  }
  exchange.ExchangeUnlessDefault("AutoListenEnabled", autoListenEnabled);
  if (highPassFrequency) {
    exchange.ExchangeUnlessDefault("HighPassF", *highPassFrequency, Band::kMinX);
    ExchangeEnum(exchange, "HighPassType", highPassType);
  }
  if (lowPassFrequency) {
    exchange.ExchangeUnlessDefault("LowPassF", *lowPassFrequency, Band::kMaxX);
    ExchangeEnum(exchange, "LowPassType", lowPassType);
  }
  if (exchange.storing) return;
  for (double* frequency : {highPassFrequency, lowPassFrequency})
    if (frequency) *frequency = std::clamp(*frequency, Band::kMinX, Band::kMaxX);
}

template <class Band>
void MEqualizerBase<Band>::TakeShape(int32_t channel, EqShapeGraphModel& model) const {
  MLockGuard guard(lock);
  model.Clear();
  for (const MFilterCascade* cut : {&m_highPass, &m_lowPass})
    for (int32_t i = 0; i < cut->Count(); ++i) model.Add((*cut)[i]);
  AddBandsTo(channel, model);
}

template <class Band>
void MEqualizerBase<Band>::UpdateCuts() {
  m_highPass.Clear();
  m_lowPass.Clear();
  if (listening || GetSoloBand() >= 0) return;
  const double lowest = highPassFrequency ? std::pow(10, *highPassFrequency) : 0;
  if (lowest >= 21) m_highPass.SetupHighPass(lowest, m_sampleRate, static_cast<int32_t>(highPassType));
  const double highest = lowPassFrequency ? std::pow(10, *lowPassFrequency) : 20000;
  if (highest <= 19999) m_lowPass.SetupLowPass(highest, m_sampleRate, static_cast<int32_t>(lowPassType));
}

template <class Band>
void MEqualizerBase<Band>::AddCutsTo(MFilterChain& chain, CutRunners& first, CutRunners* second) const {
  m_highPass.AddTo(chain, first.highPass.data(), second ? second->highPass.data() : nullptr);
  m_lowPass.AddTo(chain, first.lowPass.data(), second ? second->lowPass.data() : nullptr);
}

template <class Band>
int32_t MEqualizerBase<Band>::GetSoloBand() const {
  return solo && heldBand >= 0 ? std::min(heldBand, Band::kCount - 1) : -1;
}

template class MEqualizerBase<MStaticBandPoint>;
template class MEqualizerBase<MDynamicBandPoint>;
