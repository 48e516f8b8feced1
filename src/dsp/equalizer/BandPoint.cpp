/*
 * Moves the settings of one band to and from XML, and works out at which frequencies, widths and
 * parts of the gain the band and its harmonics are filtered. Both kinds of band go through
 * StoreSettings, which walks the rows of bandSettings.h; the dynamic kind then adds its mode,
 * shape and curve. A band's own file wraps the same Store in an item of its own.
 */
#include "dsp/equalizer/BandPoint.h"

#include <algorithm>
#include <cmath>

#include "dsp/equalizer/bandSettings.h"
#include "dsp/filters/FilterType.h"
#include "values/ExchangeEnum.h"
#include "values/units.h"

namespace {

// Whatever is loaded, the settings are within their ranges afterwards.
template <class Band>
void StoreSettings(const MXMLExchange& exchange, Band& band) {
  exchange.ExchangeValue("x", band.x);
  exchange.ExchangeValue("y", band.y);
  // Files hold the Q itself and not the position from 0 to 1, so both directions convert.
  if (exchange.storing) {
    exchange.item->SetAttribute("q", MString::FromDouble(NormalizedToQ(band.width), 6));
  } else {
    band.width = QToNormalized(MString::ToDouble(exchange.GetAttribute("q")));
  }
  ExchangeEnum(exchange, "type", band.type);
  ForEachBandSetting(band, [&]<class T>(const MBandSetting& row, T& setting) {
    using Value = MUnshared<T>;
    // Enumerations went through ExchangeEnum above. Rows without an attribute, such as x and
    // width, are only limited here. An order of 40 is loaded as 9.
    if constexpr (!std::is_enum_v<Value>) {
      if (row.attribute) exchange.ExchangeUnlessDefault(row.attribute, setting, static_cast<Value>(row.initial));
      if (!exchange.storing) setting = static_cast<Value>(std::clamp<double>(setting, row.low, row.high));
    }
  });
  // Loading an item without this element leaves the switches as they are.
  if (exchange.storing || exchange.item->HasSubItem("Harmonics"))
    MXMLExchange{exchange.storing, exchange.item->GetOrAddSubItem("Harmonics")}.ExchangeBoolArray(band.harmonicSwitches,
                                                                                                  "Item", 0, true);
}

bool HasPercentQ(MBandType type) { return GetFilterTypeInfo(type).hasPercentQ; }

// How far the Q of each linear overtone goes on towards 20. They are narrower than the band, unless that makes each of
// them lift what the others lift: those of resonant shelves do so when they are strong, or lie close together, and
// those of resonant passes always.
double GetNarrowing(const MFilterTypeInfo& type, double depth, double semitones) {
  if (!type.isResonant) return 0.1;
  const double weak = 0.6 * std::min(semitones / 12, 1.0);
  // At 12 semitones weak is 0.6: the full 0.1 holds up to a depth of 0.6 either way, 0.7 leaves
  // half of it, and 0.8 nothing.
  return type.hasGain ? 0.1 * std::clamp((weak + 0.2 - std::fabs(depth)) / 0.2, 0.0, 1.0) : 0;
}

}  // namespace

int32_t MBandPoint::GetSections(const MFilterTypeInfo& type, double sampleRate, double gain,
                                std::array<Section, kSections>& sections) const {
  const double first = std::pow(10, x), ratio = std::exp2(harmonicsSemitones / 12);
  Section section{0, first, NormalizedToQ(width), width, 1};
  int32_t count = 0;
  // A band at or above half the sample rate gives no sections at all.
  while (section.frequency < sampleRate / 2) {
    if (section.harmonic == 0 || harmonicSwitches[section.harmonic - 1]) sections[count++] = section;
    section.part *= harmonicsDepth;
    // More than kHarmonics would overrun the switches and the sections. A gain or depth of 0 ends
    // the loop after the band itself; 12 dB at a depth of 0.5 goes on with 6, 3 and 1.5 dB.
    if (++section.harmonic > harmonicsMaxCount || std::fabs(gain * section.part) < 0.001) break;
    if (harmonicsLinear) {
      // At 12 semitones the exponent is 1, so 100 Hz is followed by 200, 300 and 400 Hz; the other
      // branch gives 200, 400 and 800 Hz.
      section.frequency = first * std::pow(section.harmonic + 1, ratio - 1);
      const double q = section.q + (20 - section.q) * GetNarrowing(type, harmonicsDepth, harmonicsSemitones);
      // The width shrinks as the Q grows, so their product stays the same.
      section.width *= section.q / q;
      section.q = q;
    } else {
      section.frequency *= ratio;
    }
  }
  return count;
}

void MStaticBandPoint::Store(const MXMLExchange& exchange) { StoreSettings(exchange, *this); }

void MDynamicBandPoint::Store(const MXMLExchange& exchange) {
  StoreSettings(exchange, *this);
  // Reset first, so that the band's earlier mode and shape can't stand in for missing attributes.
  if (!exchange.storing) {
    dynamics.mode = {};
    dynamics.shape = {};  // although a new band has another
  }
  ExchangeEnum(exchange, "Dynamics.Mode", dynamics.mode);
  ExchangeEnum(exchange, "Dynamics.Shape", dynamics.shape);
  gainShape.Store({exchange.storing, exchange.item->GetOrAddSubItem("DynamicGainShape")});
  if (!exchange.storing && gainShape.points.IsEmpty()) gainShape.Reset(0, 1);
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
  // The file is read completely before the band is touched, so a throw here changes nothing in it.
  item.LoadFromCompressedOrPlainFile(path);
  band.Store({false, &item});
}

template void SaveBand(MStaticBandPoint&, const MString&);
template void SaveBand(MDynamicBandPoint&, const MString&);
template void LoadBand(MStaticBandPoint&, const MString&);
template void LoadBand(MDynamicBandPoint&, const MString&);
