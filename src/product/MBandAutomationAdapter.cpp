/*
 * Maps a flat parameter index to a band and one of its settings, and converts between the field's
 * own value and the host's range of 0 to 1. With seven parameters for each band, index 9 is the
 * third setting of the second band. Changes come in two ways: the host's through SetParameter, and
 * edits through SendBandAutomation. Both record the value in `m_known`, and an edit sends only
 * what differs from it. Both also update the filters.
 */
#include "product/MBandAutomationAdapter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/rounding.h"
#include "core/text/words.h"
#include "dsp/equalizer/bandSettings.h"
#include "dsp/filters/FilterType.h"
#include "plugin/MAudioPlugin.h"
#include "plugin/effect/MPluginParameter.h"

namespace {

// With the order or without it.
template <class Type>
double ParseType(Type, int32_t order, const MString& text) {
  constexpr int32_t last = kMemberCount<Type> - 1;
  // Tries the name with the band's present slope, then with the lowest one, then the bare name.
  // The answer is the type's place in the list: with five types, the third gives 2 / 4 = 0.5.
  for (const int32_t orderCount : {order + 1, 1, 0}) {
    for (int32_t i = 0; i <= last; ++i) {
      const MFilterTypeInfo& info = GetFilterTypeInfo(static_cast<Type>(i));
      const MString name = orderCount > 0 ? FormatFilterTypeName(info, orderCount, " ") : MString(info.name);
      if (MLocale::CompareNoCase(name, text.Trimmed()) == 0) return static_cast<double>(i) / last;
    }
  }
  return std::nan("");
}

struct Parameter {
  const MBandSetting& setting;
  double value;
};

template <class Band>
Parameter ReadParameter(const Band& band, int32_t parameter) {
  // `parameter` has to be one of the settings that the visit passes for this band, since the
  // result refers to the one found.
  const MBandSetting* found = nullptr;
  double value = 0;
  ForEachBandSetting(band, [&]<class T>(const MBandSetting& setting, const T& field) {
    if (setting.parameter != parameter) return;
    found = &setting;
    value = static_cast<double>(static_cast<MUnshared<T>>(field));
  });
  return {*found, value};
}

template <class Value>
Value FromNormalized(const MBandSetting& setting, double normalized) {
  const double value = setting.FromNormalized(normalized);
  if constexpr (std::is_floating_point_v<Value>) {
    return value;
  } else {
    // Whole-number fields take the nearest step, with halves going up: 2.5 becomes 3. Clamping
    // after the rounding keeps the result within the setting's range.
    return static_cast<Value>(std::clamp(static_cast<double>(RoundHalfUp(value)), setting.low, setting.high));
  }
}

}  // namespace

template <class Equalizer>
MBandAutomationAdapter<Equalizer>::MBandAutomationAdapter(Equalizer& equalizer) : m_equalizer(equalizer) {
  parameterCount = static_cast<int32_t>(m_known.size());
  RememberValues();
}

template <class Equalizer>
const MBandSetting& MBandAutomationAdapter<Equalizer>::SettingOf(int32_t index) {
  return ReadParameter(BandOf(index), index % kPerBand).setting;
}

template <class Equalizer>
void MBandAutomationAdapter<Equalizer>::SetParameter(int32_t index, double value, bool noNotify) {
  MLockGuard guard(m_equalizer.lock);
  ForEachBandSetting(BandOf(index), [&]<class T>(const MBandSetting& setting, T& field) {
    if (setting.parameter == index % kPerBand) field = FromNormalized<MUnshared<T>>(setting, value);
  });
  // With `noNotify` only the field is written; what the host is known to have, the filters and the
  // editor stay as they are.
  if (noNotify) return;
  // Read back instead of taken from `value`, because the field may have rounded it. Otherwise the
  // next edit of the band would send the host a change that nobody made.
  m_known[index] = GetParameter(index);
  m_equalizer.UpdateFilters();
  if (owner) owner->NeedUpdateEditor(this);
}

template <class Equalizer>
double MBandAutomationAdapter<Equalizer>::GetParameter(int32_t index) {
  const Parameter parameter = ReadParameter(BandOf(index), index % kPerBand);
  return parameter.setting.ToNormalized(parameter.value);
}

template <class Equalizer>
MString MBandAutomationAdapter<Equalizer>::GetParameterName(int32_t index) {
  const MString number = " " + MString::FromInt64(index / kPerBand + 1);
  return JoinWithDash("Equalizer band" + number, SettingOf(index).parameterName + number);
}

template <class Equalizer>
MString MBandAutomationAdapter<Equalizer>::GetParameterValueName(int32_t index) {
  if (IsType(index)) return GetParameterValueNameFrom01(index, GetParameter(index));
  const Parameter parameter = ReadParameter(BandOf(index), index % kPerBand);
  return parameter.setting.texts.format(parameter.value);
}

template <class Equalizer>
MString MBandAutomationAdapter<Equalizer>::GetParameterValueNameFrom01(int32_t index, double value) {
  const MBandSetting& setting = SettingOf(index);
  if (IsType(index)) {
    const auto type = FromNormalized<typename BandPoint::Type>(setting, value);
    // The value stands for the type alone, so the slope in the text is the band's present one.
    return FormatFilterTypeName(GetFilterTypeInfo(type), BandOf(index).order + 1, " ");
  }
  return setting.texts.format(setting.FromNormalized(value));
}

template <class Equalizer>
double MBandAutomationAdapter<Equalizer>::ParseParameterValueName(int32_t index, const MString& text) {
  // Most texts are rounded, and some are names: those of the present value must not change it.
  const double present = GetParameter(index);
  // The two texts can differ, since one is formatted from the field and the other from the value
  // after its way through the 0 to 1 range. Either one gives back the exact present value.
  if (text == GetParameterValueName(index) || text == GetParameterValueNameFrom01(index, present)) return present;
  if (IsType(index)) return ParseType(BandOf(index).type.Get(), BandOf(index).order, text);
  const MBandSetting& setting = SettingOf(index);
  // Numbers beyond the setting's range end at its nearest limit.
  return setting.ToNormalized(std::clamp(setting.texts.parse(text), setting.low, setting.high));
}

template <class Equalizer>
bool MBandAutomationAdapter<Equalizer>::IsParameterInterpolated(int32_t index) {
  return SettingOf(index).course == MBandSetting::Glides;
}

template <class Equalizer>
bool MBandAutomationAdapter<Equalizer>::IsJump(int32_t index, double from, double to) {
  if (GetParameterType(index) != MPluginParameter::Continuous) return true;
  if (index % kPerBand != BandParameter::Frequency) return false;
  const MBandSetting& frequency = SettingOf(index);
  // The frequency is held as a base-ten logarithm, so an octave is log10(2), about 0.301. From
  // 1000 Hz (3) to 2100 Hz (3.322) is a jump; to 1900 Hz (3.279) is not.
  return std::fabs(frequency.FromNormalized(to) - frequency.FromNormalized(from)) >
         std::numbers::ln2 / std::numbers::ln10;
}

template <class Equalizer>
int32_t MBandAutomationAdapter<Equalizer>::GetParameterType(int32_t index) {
  if (index % kPerBand == BandParameter::Enable) return MPluginParameter::Switch;
  return IsType(index) ? MPluginParameter::List : MPluginParameter::Continuous;
}

template <class Equalizer>
void MBandAutomationAdapter<Equalizer>::KeepEdit(int32_t index) {
  // NaN equals nothing, so the next SendBandAutomation over this index sends the value even if it
  // is back at what the host had.
  m_known[index] = NAN;
  AutomationAdapter::KeepEdit(index);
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
  // Band 2 with seven parameters covers 14 to 20. Without an owner nothing is sent or recorded,
  // but the filters and the editor below still follow the edit.
  for (int32_t index = band * kPerBand + first; owner && index <= band * kPerBand + last; ++index) {
    const double value = GetParameter(index);
    if (value == m_known[index]) continue;
    // Recorded before it is sent, so that the value already counts as known should sending lead
    // back here.
    m_known[index] = value;
    SendAutomationValue(index, value);
  }
  // Needed even when the host had every value already, because the edit was written straight into
  // the band.
  m_equalizer.UpdateFilters();
  if (!m_equalizer.editor) return;
  m_equalizer.editor->RefreshBand(band);
  m_equalizer.editor->Invalidate();
}

template <class Equalizer>
void MBandAutomationAdapter<Equalizer>::RememberValues() {
  // Without this after a load, the next edit of a band would send its loaded values to the host as
  // changes.
  for (int32_t index = 0; index < parameterCount; ++index) m_known[index] = GetParameter(index);
}

// The member templates are defined in this source, so another equalizer type needs a line here and
// its extern counterpart in the header.
template class MBandAutomationAdapter<OmbrellProcessor>;
template class MBandAutomationAdapter<MEqualizerProcessor>;
