#include "dsp/equalizer/BandPoint.h"

#include <algorithm>
#include <cmath>

#include "dsp/filters/FilterType.h"
#include "values/ExchangeEnum.h"
#include "values/units.h"

namespace {

void Limit(auto& value, double low, double high) { value = std::clamp<double>(value, low, high); }

bool HasPercentQ(MBandType type) { return GetFilterTypeInfo(type).hasPercentQ; }

}  // namespace

int32_t MBandPoint::GetSections(double sampleRate, double gain, std::array<Section, kSections>& sections) const {
  const double first = std::pow(10, x), ratio = std::exp2(harmonicsSemitones / 12);
  Section section{0, first, NormalizedToQ(width), width, 1};
  int32_t count = 0;
  while (section.frequency < sampleRate / 2) {
    if (section.harmonic == 0 || harmonicSwitches[section.harmonic - 1]) sections[count++] = section;
    section.part *= harmonicsDepth;
    if (++section.harmonic > harmonicsMaxCount || std::fabs(gain * section.part) < 0.001) break;
    if (harmonicsLinear) {
      section.frequency = first * std::pow(section.harmonic + 1, ratio - 1);
      // Overtones are narrower than the band.
      const double q = section.q + (20 - section.q) * 0.1;
      section.width *= section.q / q;
      section.q = q;
    } else {
      section.frequency *= ratio;
    }
  }
  return count;
}

void MBandPoint::Store(const MXMLExchange& exchange, int32_t defaultOrder) {
  exchange.ExchangeValue("x", x);
  exchange.ExchangeValue("y", y);
  exchange.ExchangeUnlessDefault("enabled", enabled, true);
  if (exchange.storing) {
    exchange.item->SetAttribute("q", MString::FromDouble(NormalizedToQ(width), 6));
  } else {
    width = QToNormalized(MString::ToDouble(exchange.GetAttribute("q")));
  }
  exchange.ExchangeUnlessDefault("Order", order, defaultOrder);
  exchange.ExchangeUnlessDefault("Harmonics.Depth", harmonicsDepth);
  exchange.ExchangeUnlessDefault("Harmonics.MaxCount", harmonicsMaxCount, kHarmonics);
  exchange.ExchangeUnlessDefault("Harmonics.Semitones", harmonicsSemitones, 12);
  exchange.ExchangeUnlessDefault("Harmonics.Linear", harmonicsLinear);
  exchange.ExchangeUnlessDefault("L", left, true);
  exchange.ExchangeUnlessDefault("R", right, true);
  if (exchange.storing || exchange.item->HasSubItem("Harmonics"))
    MXMLExchange{exchange.storing, exchange.item->GetOrAddSubItem("Harmonics")}.ExchangeBoolArray(harmonicSwitches,
                                                                                                  "Item", 0, true);
  if (exchange.storing) return;
  Limit(x, kMinX, kMaxX);
  Limit(y, -kMaxGain, kMaxGain);
  order = std::clamp<int32_t>(order, 0, kMaxOrder);
  Limit(harmonicsDepth, -1, 1);
  harmonicsMaxCount = std::clamp(harmonicsMaxCount, 1, kHarmonics);
  Limit(harmonicsSemitones, 1, 48);
}

void MStaticBandPoint::Store(const MXMLExchange& exchange) {
  MBandPoint::Store(exchange, 0);
  ExchangeEnum(exchange, "type", type);
}

void MDynamicBandPoint::Store(const MXMLExchange& exchange) {
  MBandPoint::Store(exchange, kDefaultOrder);
  ExchangeEnum(exchange, "type", type);

  Dynamics& d = dynamics;
  exchange.ExchangeUnlessDefault("Dynamics.Enabled", d.enabled, true);
  exchange.ExchangeUnlessDefault("Dynamics.Depth", d.depth);
  exchange.ExchangeUnlessDefault("Dynamics.Attack", d.attack);
  exchange.ExchangeUnlessDefault("Dynamics.Release", d.release);
  exchange.ExchangeUnlessDefault("Dynamics.Threshold", d.threshold);
  exchange.ExchangeUnlessDefault("Dynamics.LevelGain", d.levelGain);
  exchange.ExchangeUnlessDefault("Dynamics.LinkChannels", d.linkChannels, 1);
  if (!exchange.storing) {
    d.mode = {};
    d.shape = {};  // although a new band has another
  }
  ExchangeEnum(exchange, "Dynamics.Mode", d.mode);
  ExchangeEnum(exchange, "Dynamics.Shape", d.shape);
  exchange.ExchangeUnlessDefault("Dynamics.SideChain", d.sideChain);
  exchange.ExchangeUnlessDefault("Dynamics.BandPassEnabled", d.bandPassEnabled);
  exchange.ExchangeUnlessDefault("Dynamics.HighPass", d.highPass, kMinX);
  exchange.ExchangeUnlessDefault("Dynamics.HighPassQ", d.highPassWidth, kFlatWidth);
  exchange.ExchangeUnlessDefault("Dynamics.LowPass", d.lowPass, kMaxX);
  exchange.ExchangeUnlessDefault("Dynamics.LowPassQ", d.lowPassWidth, kFlatWidth);
  exchange.ExchangeUnlessDefault("Dynamics.GainShapeEnabled", d.gainShapeEnabled);
  exchange.ExchangeUnlessDefault("Dynamics.GainShapeShift", d.gainShapeShift);
  exchange.ExchangeUnlessDefault("Dynamics.GainShapeScale", d.gainShapeScale, 1);
  gainShape.Store({exchange.storing, exchange.item->GetOrAddSubItem("DynamicGainShape")});
  if (exchange.storing) return;
  if (gainShape.points.IsEmpty()) gainShape.Reset(0, 1);
  Limit(d.depth, -kMaxGain, kMaxGain);
  Limit(d.attack, 0, 1);
  Limit(d.release, 0, 10);
  Limit(d.threshold, 0, 1);
  Limit(d.levelGain, -kMaxGain, kMaxGain);
  Limit(d.linkChannels, 0, 1);
  for (double* frequency : {&d.highPass, &d.lowPass}) Limit(*frequency, kMinX, kMaxX);
  for (double* width : {&d.highPassWidth, &d.lowPassWidth}) Limit(*width, 0, 1);
  Limit(d.gainShapeShift, -1, 1);
  Limit(d.gainShapeScale, 0, 4);
}

MString FormatBandQ(MBandType type, double width) {
  return HasPercentQ(type) ? FormatPercents(width) : FormatQFromPosition(width);
}

double ParseBandQ(MBandType type, const MString& text) {
  return HasPercentQ(type) ? ParsePercents(text) : ParseQToPosition(text);
}

template <class Band>
void SaveBand(Band& band, const MString& path) {
  MXMLItem item("EqBand");
  band.Store({true, &item});
  item.SaveToCompressedFile(path, "utf-8");
}

template <class Band>
void LoadBand(Band& band, const MString& path) {
  MXMLItem item;
  item.LoadFromCompressedOrPlainFile(path);
  band.Store({false, &item});
}

template void SaveBand(MStaticBandPoint&, const MString&);
template void SaveBand(MDynamicBandPoint&, const MString&);
template void LoadBand(MStaticBandPoint&, const MString&);
template void LoadBand(MDynamicBandPoint&, const MString&);
