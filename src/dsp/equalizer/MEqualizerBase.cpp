/*
 * Keeps the bands, cuts and listening state that both equalizers share, and brings them to and
 * from presets. Derived classes make the filters: Prepare sets the rate and the amount and calls
 * their UpdateFilters, which asks GetHighPass, GetLowPass and GetSoloBand what is to be heard.
 * ExchangeSettings doesn't rebuild the filters, so UpdateFilters has to follow a load.
 */
#include "dsp/equalizer/MEqualizerBase.h"

#include <algorithm>
#include <cmath>

#include "dsp/equalizer/EqShapeGraphModel.h"
#include "io/xml/HasSameContent.h"
#include "values/ExchangeEnum.h"

namespace {

template <class Band>
Band MakeFirstBand(int32_t index) {
  Band band;
  // Dividing by one more than the count keeps the bands off both limits. With seven bands the
  // steps are 0.375, so the fourth stands at 2.801, about 632 Hz.
  band.x = Band::kMinX + (Band::kMaxX - Band::kMinX) * (index + 1) / (Band::kCount + 1);
  band.enabled = index == 3;
  if (index == 0) band.type = Band::kFirstType;
  if (index == Band::kCount - 1) band.type = Band::kLastType;
  return band;
}

}  // namespace

template <class Band>
MEqualizerBase<Band>::MEqualizerBase() {
  areas.SetAttributeInt("MaximizeRows", 1);
  ResetBands();
}

template <class Band>
void MEqualizerBase<Band>::Prepare(double sampleRate, double amount) {
  // UpdateFilters takes the lock again, so it must be one that a thread can enter twice.
  MLockGuard guard(lock);
  m_sampleRate = sampleRate;
  m_amount = amount;
  UpdateFilters();
}

template <class Band>
void MEqualizerBase<Band>::ResetBands() {
  for (int32_t i = 0; i < Band::kCount; ++i) bands[i] = MakeFirstBand<Band>(i);
}

template <class Band>
bool MEqualizerBase<Band>::IsBandTuned(int32_t band) const {
  // Works on a copy, and compares what would be stored. Frequency and the on switch are made equal
  // first, so neither counts as tuning.
  const auto store = [](Band settings) {
    settings.x = 0;
    settings.enabled = false;
    MXMLItem item;
    settings.Store({true, &item});
    return item;
  };
  const MXMLItem settings = store(bands[band]);
  // A plain new band counts as untuned too: the first and last places start as shelves, but a
  // default peak there is no tuning either.
  return !HasSameContent(settings, store({})) && !HasSameContent(settings, store(MakeFirstBand<Band>(band)));
}

template <class Band>
void MEqualizerBase<Band>::InvertBands() {
  for (Band& band : bands) band.y = InvertGain(band.y);
}

template <class Band>
void MEqualizerBase<Band>::ExchangeSettings(const MXMLExchange& exchange) {
  MLockGuard guard(lock);
  // A preset may hold fewer points than there are bands. Those it doesn't reach must end up at
  // their first settings and off, so this comes before the exchange.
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
    // Nothing lies below an area's limits. In a slot it would lie one level deeper, where it may be too deep to load.
    for (const MXMLItem* area : areas.GetSubItems())
      for (MXMLItem* limit : area->GetSubItems()) limit->ClearSubItems();
  }
  exchange.ExchangeUnlessDefault("AutoListenEnabled", autoListenEnabled);
  // An owner without this cut has neither its frequency nor its slope stored.
  if (highPassFrequency) {
    exchange.ExchangeUnlessDefault("HighPassF", *highPassFrequency, Band::kMinX);
    ExchangeEnum(exchange, "HighPassType", highPassType);
  }
  if (lowPassFrequency) {
    exchange.ExchangeUnlessDefault("LowPassF", *lowPassFrequency, Band::kMaxX);
    ExchangeEnum(exchange, "LowPassType", lowPassType);
  }
  if (exchange.storing) return;
  for (MShared<double>* frequency : {highPassFrequency, lowPassFrequency})
    if (frequency) *frequency = std::clamp<double>(*frequency, Band::kMinX, Band::kMaxX);
}

template <class Band>
void MEqualizerBase<Band>::TakeShape(EqShapeGraphModel& model, int32_t side) const {
  MLockGuard guard(lock);
  model.Clear();
  AddFiltersTo(model, side);
}

template <class Band>
double MEqualizerBase<Band>::GetHighPass() const {
  if (!highPassFrequency || listening || GetSoloBand() >= 0) return 0;
  const double frequency = std::pow(10, *highPassFrequency);
  // The limit lies a hertz above the end of the range, so that 20 Hz counts as off however the
  // power is rounded. 20.5 Hz is off as well.
  return frequency >= 21 ? frequency : 0;
}

template <class Band>
double MEqualizerBase<Band>::GetLowPass() const {
  if (!lowPassFrequency || listening || GetSoloBand() >= 0) return 0;
  const double frequency = std::pow(10, *lowPassFrequency);
  return frequency <= 19999 ? frequency : 0;
}

template <class Band>
int32_t MEqualizerBase<Band>::GetSoloBand() const {
  // A held index beyond the last band means the last one: 9 becomes 5 with six bands.
  return solo && heldBand >= 0 ? std::min(heldBand, Band::kCount - 1) : -1;
}

template class MEqualizerBase<MStaticBandPoint>;
template class MEqualizerBase<MDynamicBandPoint>;
