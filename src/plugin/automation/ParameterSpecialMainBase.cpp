/*
 * Translates between a host's 0..1 and the values inside a larger object, which subclasses supply
 * by index through GetValue, SetValue and GetScale. Setting and randomizing hold the processing
 * lock and notify afterwards; the readers here take no lock, so a subclass whose values can vanish
 * adds its own. HasValue is asked before a value is touched, as subclasses index their arrays
 * without checks.
 */
#include "plugin/automation/ParameterSpecialMainBase.h"

#include <algorithm>
#include <cmath>

#include "core/text/words.h"
#include "plugin/MAudioPlugin.h"
#include "values/units.h"

const ParameterSpecialMainBase::Scale ParameterSpecialMainBase::kFraction = {0, 1, FormatPercents, ParsePercents};
const ParameterSpecialMainBase::Scale ParameterSpecialMainBase::kBipolar = {-1, 1, FormatPercents, ParsePercents};

double ParameterSpecialMainBase::Scale::ToNormalized(double value) const {
  const double x = (value - low) / (high - low);
  // A value below the range would make the root NaN, hence the limit at 0. One above it gives more
  // than 1, which GetParameter clamps.
  return isFourthPower ? std::sqrt(std::sqrt(std::max(x, 0.0))) : x;
}

double ParameterSpecialMainBase::Scale::FromNormalized(double x) const {
  // The inverse of ToNormalized: on a fourth-power scale from 0 to 10, 0.5 gives 0.625, and its
  // fourth root leads back to 0.5.
  return low + (high - low) * (isFourthPower ? x * x * x * x : x);
}

ParameterSpecialMainBase::ParameterSpecialMainBase(MAudioPlugin& plugin, int32_t count, const MString& objectName,
                                                   const char* part) {
  owner = &plugin;
  parameterCount = count;
  pathText = JoinWithDash(objectName, part);
}

void ParameterSpecialMainBase::SetParameter(int32_t index, double value, bool) {
  MLockGuard guard(&owner->processingLock);
  // Compared on the host's scale, before the conversion: a value that counts as written back
  // neither changes the object nor notifies.
  if (!HasValue(index) || IsWrittenBack(GetScale(index).ToNormalized(GetValue(index)), value)) return;
  SetValue(index, GetScale(index).FromNormalized(std::clamp(value, 0.0, 1.0)));
  Notify(false);
}

// Settings may hold more than hosts can set.
double ParameterSpecialMainBase::GetParameter(int32_t index) {
  return HasValue(index) ? std::clamp(GetScale(index).ToNormalized(GetValue(index)), 0.0, 1.0) : 0.0;
}

MString ParameterSpecialMainBase::GetParameterName(int32_t index) {
  // Asks for the range only, so a parameter keeps its name while its value is absent.
  return IsInRange(index) ? GetValueName(index) : MString();
}

MString ParameterSpecialMainBase::GetParameterValueName(int32_t index) {
  return HasValue(index) ? GetScale(index).format(GetValue(index)) : MString();
}

MString ParameterSpecialMainBase::GetParameterValueNameFrom01(int32_t index, double value) {
  if (!HasValue(index)) return {};
  const Scale& scale = GetScale(index);
  return scale.format(scale.FromNormalized(value));
}

double ParameterSpecialMainBase::ParseParameterValueName(int32_t index, const MString& text) {
  if (!IsInRange(index)) return 0.0;
  // Some texts are names, and most are rounded: the value's own must not change it.
  if (text == GetParameterValueName(index)) return GetParameter(index);
  const Scale& scale = GetScale(index);
  // Not clamped here: text beyond the scale gives a result outside 0..1, which SetParameter
  // limits.
  return scale.ToNormalized(scale.parse(text));
}

void ParameterSpecialMainBase::Randomize(double amount) {
  MLockGuard guard(&owner->processingLock);
  // The lock spans the whole draw, so subclasses can write several fields without taking it.
  if (RandomizeObject(amount)) Notify(false);
}
