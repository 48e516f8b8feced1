#include "product/MBandAutomationAdapter.h"

#include <algorithm>
#include <cmath>

#include "core/rounding.h"
#include "core/text/MFormat.h"
#include "core/text/words.h"
#include "dsp/filters/FilterType.h"
#include "plugin/MAudioPlugin.h"
#include "values/typedText.h"
#include "values/units.h"

namespace {

MString FormatGain(double decibels) { return Format("{+0.2} dB", decibels); }
double ParseGain(const MString& text) { return ParseTyped(text, {{u"db"}}); }
MString FormatQ(double position) { return MString::FromDouble(NormalizedToQ(position), 6); }
MString FormatSemitones(double semitones) { return Format("{0.02}", semitones); }
double ParseSemitones(const MString& text) { return ParseTyped(text); }

// How a parameter is called, and how its values are spread over 0..1 and written.
struct Scale {
  const char* name;
  bool isInterpolated = false;
  double low = 0, high = 1;
  MString (*format)(double value) = nullptr;
  double (*parse)(const MString& text) = nullptr;
  bool isFourthPower = false;

  double ToNormalized(double value) const {
    const double x = (value - low) / (high - low);
    return isFourthPower ? std::pow(std::clamp(x, 0.0, 1.0), 0.25) : x;
  }
  double FromNormalized(double x) const {
    return low + (high - low) * (isFourthPower ? std::clamp(std::pow(x, 4), 0.0, 1.0) : x);
  }
};

constexpr double kMaxGain = MBandPoint::kMaxGain;
constexpr Scale kScales[] = {
    {"Enable "},
    {"Frequency ", true, MBandPoint::kMinX, MBandPoint::kMaxX, FormatFrequencyLog10, ParseFrequencyLog10},
    {"Gain ", true, -kMaxGain, kMaxGain, FormatGain, ParseGain},
    {"Q ", true, 0, 1, FormatQ, ParseQToPosition},
    {"Type "},
    {"Harmonics ", true, -1, 1, FormatPercents, ParsePercents},
    {"Harmonics semitones ", true, 1, 48, FormatSemitones, ParseSemitones},
    {"Dynamics ", true, -kMaxGain, kMaxGain, FormatGain, ParseGain},
    {"Attack ", false, 0, 1, FormatTimeOrAuto, ParseTimeOrAuto, true},
    {"Release ", false, 0, 10, FormatTimeOrAuto, ParseTimeOrAuto, true},
    {"Threshold ", false, 0, 1, FormatVolumeSqr, ParseVolumeSqr},
};

template <class Type>
int32_t LastType(Type) {
  return static_cast<int32_t>(IdentifiersOf(Type{}).size()) - 1;
}

template <class Type>
Type TypeFromNormalized(double x) {
  const int32_t last = LastType(Type{});
  return static_cast<Type>(std::clamp<int64_t>(RoundHalfUp(x * last), 0, last));
}

// With the order or without it.
template <class Type>
double ParseType(Type, int32_t order, const MString& text) {
  const int32_t last = LastType(Type{});
  for (const int32_t orderCount : {order + 1, 1, 0}) {
    for (int32_t i = 0; i <= last; ++i) {
      const MFilterTypeInfo& info = GetFilterTypeInfo(static_cast<Type>(i));
      const MString name = orderCount > 0 ? FormatFilterTypeName(info, orderCount, " ") : MString(info.name);
      if (MLocale::CompareNoCase(name, text.Trimmed()) == 0) return static_cast<double>(i) / last;
    }
  }
  return std::nan("");
}

template <class Band>
MShared<double>* FindValue(Band& band, int32_t parameter) {
  if constexpr (requires { band.dynamics; }) {
    switch (parameter) {
      case BandParameter::Dynamics: return &band.dynamics.depth;
      case BandParameter::Attack: return &band.dynamics.attack;
      case BandParameter::Release: return &band.dynamics.release;
      case BandParameter::Threshold: return &band.dynamics.threshold;
      default: break;
    }
  }
  switch (parameter) {
    case BandParameter::Frequency: return &band.x;
    case BandParameter::Gain: return &band.y;
    case BandParameter::Q: return &band.width;
    case BandParameter::Harmonics: return &band.harmonicsDepth;
    case BandParameter::HarmonicsSemitones: return &band.harmonicsSemitones;
    default: return nullptr;
  }
}

}  // namespace

template <class Equalizer>
MBandAutomationAdapter<Equalizer>::MBandAutomationAdapter(Equalizer& equalizer) : m_equalizer(equalizer) {
  parameterCount = static_cast<int32_t>(m_known.size());
  RememberValues();
}

template <class Equalizer>
void MBandAutomationAdapter<Equalizer>::SetParameter(int32_t index, double value, bool noNotify) {
  MLockGuard guard(m_equalizer.lock);
  BandPoint& band = m_equalizer.bands[index / kPerBand];
  const int32_t parameter = index % kPerBand;
  if (auto* field = FindValue(band, parameter)) {
    *field = kScales[parameter].FromNormalized(value);
  } else if (parameter == BandParameter::Enable) {
    band.enabled = value >= 0.5;
  } else {
    band.type = TypeFromNormalized<typename BandPoint::Type>(value);
  }
  if (noNotify) return;
  m_known[index] = GetParameter(index);
  m_equalizer.UpdateFilters();
  if (owner) owner->NeedUpdateEditor(this);
}

template <class Equalizer>
double MBandAutomationAdapter<Equalizer>::GetParameter(int32_t index) {
  BandPoint& band = m_equalizer.bands[index / kPerBand];
  const int32_t parameter = index % kPerBand;
  if (const auto* field = FindValue(band, parameter)) return kScales[parameter].ToNormalized(*field);
  if (parameter == BandParameter::Enable) return band.enabled;
  return static_cast<double>(band.type.Get()) / LastType(band.type.Get());
}

template <class Equalizer>
MString MBandAutomationAdapter<Equalizer>::GetParameterName(int32_t index) {
  const MString number = MString::FromInt64(index / kPerBand + 1);
  return JoinWithDash("Equalizer band " + number, kScales[index % kPerBand].name + number);
}

template <class Equalizer>
MString MBandAutomationAdapter<Equalizer>::GetParameterValueName(int32_t index) {
  BandPoint& band = m_equalizer.bands[index / kPerBand];
  const int32_t parameter = index % kPerBand;
  if (const auto* field = FindValue(band, parameter)) return kScales[parameter].format(*field);
  if (parameter == BandParameter::Enable) return band.enabled ? "On" : "Off";
  return FormatFilterTypeName(GetFilterTypeInfo(band.type), band.order + 1, " ");
}

template <class Equalizer>
MString MBandAutomationAdapter<Equalizer>::GetParameterValueNameFrom01(int32_t index, double value) {
  const int32_t parameter = index % kPerBand;
  if (const Scale& scale = kScales[parameter]; scale.format) return scale.format(scale.FromNormalized(value));
  if (parameter == BandParameter::Enable) return value >= 0.5 ? "On" : "Off";
  return FormatFilterTypeName(GetFilterTypeInfo(TypeFromNormalized<typename BandPoint::Type>(value)), 1, " ");
}

template <class Equalizer>
double MBandAutomationAdapter<Equalizer>::ParseParameterValueName(int32_t index, const MString& text) {
  // Most texts are rounded, and some are names: those of the present value must not change it. Hosts may show a value
  // without the band's other settings, which its type tells too.
  const double present = GetParameter(index);
  if (text == GetParameterValueName(index) || text == GetParameterValueNameFrom01(index, present)) return present;
  const int32_t parameter = index % kPerBand;
  if (parameter == BandParameter::Enable) return ParseOnOff(text);
  if (parameter == BandParameter::Type) {
    const BandPoint& band = m_equalizer.bands[index / kPerBand];
    return ParseType(band.type.Get(), band.order, text);
  }
  const Scale& scale = kScales[parameter];
  return scale.ToNormalized(std::clamp(scale.parse(text), scale.low, scale.high));
}

template <class Equalizer>
bool MBandAutomationAdapter<Equalizer>::IsParameterInterpolated(int32_t index) {
  return kScales[index % kPerBand].isInterpolated;
}

template <class Equalizer>
void MBandAutomationAdapter<Equalizer>::UpdateEditor() {
  MEqualizerEditorLink* const editor = m_equalizer.editor;
  if (!editor) return;
  for (int32_t band = 0; band < BandPoint::kCount; ++band) editor->RefreshBand(band);
  editor->Invalidate();
}

template <class Equalizer>
void MBandAutomationAdapter<Equalizer>::SendBandAutomation(int32_t band, int32_t first, int32_t last) {
  for (int32_t index = band * kPerBand + first; owner && index <= band * kPerBand + last; ++index) {
    const double value = GetParameter(index);
    if (value == m_known[index]) continue;
    m_known[index] = value;
    SendAutomationValue(index, value);
  }
  m_equalizer.UpdateFilters();
  if (!m_equalizer.editor) return;
  m_equalizer.editor->RefreshBand(band);
  m_equalizer.editor->Invalidate();
}

template <class Equalizer>
void MBandAutomationAdapter<Equalizer>::RememberValues() {
  for (int32_t index = 0; index < parameterCount; ++index) m_known[index] = GetParameter(index);
}

template class MBandAutomationAdapter<OmbrellProcessor>;
template class MBandAutomationAdapter<MEqualizerProcessor>;
