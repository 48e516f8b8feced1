/*
 * Turns a modulation into a parameter's value, and teaches and stores the settings for that.
 * Compute bends the modulation with the optional curve and passes it to MapToTargetRange, with the
 * target's own range or that of the first target. Learning goes from StartLearning over
 * RecordLearnValue to EndLearning, which decides whether the target stays. Index and name belong
 * together, and a state holds only the name.
 */
#include "modulation/targets/MParameterTarget.h"

#include <algorithm>
#include <cmath>

#include "io/xml/MXMLExchange.h"
#include "modulation/MModulationOwner.h"
#include "values/textcallbacks.h"

namespace {

constexpr double kSame = 1e-50;

void ExchangeSetting(const MXMLExchange& exchange, const MString& attribute, MPluginParameter& setting,
                     double defaultValue) {
  exchange.ExchangeUnlessDefault(attribute, setting.continuous.value, defaultValue);
  if (!exchange.storing) setting.Clamp();
}

}  // namespace

double MapToTargetRange(double modulation, double value, double maxValue, double range, MRangeMode mode, bool invert) {
  if (invert) modulation = -modulation;
  const double fraction = (modulation + 1) / 2;
  switch (mode) {
    // The nearer end of 0..1 limits both directions, so the swing stays even: value 0.8 with range
    // 1 gives 0.6 to 1.
    case MRangeMode::UpAndDown: return value + modulation * std::min({range / 2, value, 1 - value});
    // Shifts the centre instead of cutting the swing: value 0.9 with range 0.6 is centred at 0.7
    // and covers 0.4 to 1.
    case MRangeMode::FullRange: return std::max(range / 2, std::min(value, 1 - range / 2)) + modulation * range / 2;
    case MRangeMode::UpOnly: return value + fraction * std::min(range, 1 - value);
    case MRangeMode::DownOnly: return value - fraction * std::min(range, value);
    // maxValue may lie below value; the parameter then falls while the modulation rises.
    case MRangeMode::Interval: return value + (maxValue - value) * fraction;
  }
  return value;
}

MParameterTarget::MParameterTarget() {
  value.DefineContinuous("Value", {}, "", 0, 1, 0.5);
  maxValue.DefineContinuous("MaxValue", {}, "", 0, 1, 0.5);
  range.DefineContinuous("Range", {}, "", 0, 1, 1, TextCallbackPercent);
  shape.Reset(0, 1);
  UpdateShape();
}

void MParameterTarget::CopyFrom(const MParameterTarget& other) {
  index = other.index;
  name = other.name;
  value.CopyValue(other.value);
  maxValue.CopyValue(other.maxValue);
  range.CopyValue(other.range);
  rangeMode = other.rangeMode;
  invert = other.invert;
  useFirstRange = other.useFirstRange;
  enabled = other.enabled;
  loadedBaseValue = other.loadedBaseValue;
  shapeEnabled = other.shapeEnabled;
  shape = other.shape;
  m_shapeComputer = other.m_shapeComputer;
  // RemoveTarget may copy the second target into the first while learning ends, and EndLearning
  // then judges the copy by these.
  m_learnMin = other.m_learnMin;
  m_learnMax = other.m_learnMax;
  m_learnsAfresh = other.m_learnsAfresh;
}

void MParameterTarget::Assign(int32_t parameter, MAudioPlugin& plugin) {
  index = parameter;
  name = plugin.GetParameterID(parameter);
}

void MParameterTarget::AssignRandomParameter(MAudioPlugin& plugin) {
  MStringList excluded;
  for (const char* word :
       {"LFO", "MultiParameter", "Shape", "Synchronization", "MIDI controllers", "MIDI note controllers"}) {
    excluded.Append(word);
  }
  if (const int32_t parameter = plugin.GetRandomParameterIndex(excluded); parameter >= 0) Assign(parameter, plugin);
  enabled = true;
}

// A parameter that exists but fails CanRandomizeParameter counts as gone, too. Number and ID then
// both change to the first parameter, so that they still agree.
bool MParameterTarget::Resolve(MAudioPlugin& plugin) {
  const int32_t found = plugin.FindParameterByID(name);
  const bool isUsable = found >= 0 && plugin.CanRandomizeParameter(found);
  index = isUsable ? found : 0;
  if (!isUsable) name = plugin.GetParameterID(0);
  return isUsable;
}

double MParameterTarget::Compute(double modulation, const MParameterTarget& first) {
  // The curve works on 0..1: modulation 0 reads it at 0.5, and a result of 0.75 there means
  // modulation 0.5.
  if (shapeEnabled) modulation = 2 * m_shapeComputer.GetValueAt((modulation + 1) / 2) - 1;
  const MParameterTarget& source = useFirstRange ? first : *this;
  // Curve and inversion remain the target's own, even when the range is the first one's.
  const double result = MapToTargetRange(modulation, source.value.continuous.value, source.maxValue.continuous.value,
                                         source.range.continuous.value, source.rangeMode, invert);
  // Curves may leave their range.
  return std::clamp(result, 0.0, 1.0);
}

// --- Learning

void MParameterTarget::StartLearning(bool afresh) {
  m_learnMin = m_learnMax = -1;
  m_learnsAfresh = afresh;
}

// The first value is only a starting point and leaves the settings alone. After 0.4, 0.6 and 0.3,
// the interval is 0.3 to 0.6 and the range 0.3.
void MParameterTarget::RecordLearnValue(double parameterValue) {
  if (m_learnMin < 0) {
    m_learnMin = m_learnMax = parameterValue;
    return;
  }
  if (parameterValue == m_learnMin && parameterValue == m_learnMax) return;
  m_learnMin = std::min(m_learnMin, parameterValue);
  m_learnMax = std::max(m_learnMax, parameterValue);
  rangeMode = MRangeMode::Interval;
  value.continuous.value = m_learnMin;
  maxValue.continuous.value = m_learnMax;
  range.continuous.value = m_learnMax - m_learnMin;
}

// A target whose parameter really moved stays. Otherwise it goes when learning began afresh, or
// when it got a value while its interval is empty. That is so for one added during learning: both
// its ends are still 0.5.
bool MParameterTarget::SmartLearnKeepTest() const {
  if (m_learnMax > m_learnMin) return true;
  return !m_learnsAfresh && (m_learnMin < 0 || std::fabs(value.continuous.value - maxValue.continuous.value) >= kSame);
}

bool MParameterTarget::EndLearning() {
  const bool stays = SmartLearnKeepTest();
  enabled = stays && (enabled || m_learnMin >= 0);
  return stays;
}

// --- Storage

void MParameterTarget::Store(const MXMLExchange& exchange, MModulationOwner& owner) {
  exchange.ExchangeUnlessDefault("ParameterEnabled", enabled, true);
  // Without this, a state that lacks the attribute could leave the former name in place.
  if (!exchange.storing) name.Clear();
  exchange.ExchangeValue("ParameterName", name);
  if (!exchange.storing) {
    index = owner.ResolveParameterReference(name);
    // An older version may have called it otherwise.
    if (index >= 0 && !name.IsEmpty()) name = owner.plugin.GetParameterID(index);
  }
  ExchangeSetting(exchange, "Value", value, 0.5);
  ExchangeSetting(exchange, "MaxValue", maxValue, 1);
  ExchangeSetting(exchange, "Range", range, 1);
  // The attribute holds the number of any mode, not just a yes or no, so the order of MRangeMode
  // is part of the stored format.
  auto mode = exchange.storing ? static_cast<int32_t>(rangeMode) : 0;
  exchange.ExchangeValue("FullRange", mode);
  if (!exchange.storing) rangeMode = static_cast<MRangeMode>(mode);
  exchange.ExchangeUnlessDefault("Invert", invert);
  exchange.ExchangeUnlessDefault("UseFirstRange", useFirstRange);
  if (exchange.storing) {
    exchange.ExchangeUnlessDefault("ShapeEnabled", shapeEnabled);
    shape.Store({true, exchange.item->GetOrAddSubItem("Shape")});
  } else if (exchange.item->HasSubItem("Shape")) {
    exchange.ExchangeUnlessDefault("ShapeEnabled", shapeEnabled);
    shape.Store({false, exchange.item->GetSubItem()});
    UpdateShape();
  }
}

void MMultiParameterParameter::CopyFrom(const MMultiParameterParameter& other) {
  MParameterTarget::CopyFrom(other);
  bankValues = other.bankValues;
  interpolate = other.interpolate;
}

void MMultiParameterParameter::StoreBanks(const MXMLExchange& exchange, int32_t bankCount) {
  exchange.ExchangeUnlessDefault("Interpolate", interpolate, true);
  const auto size = static_cast<int32_t>(bankCount * sizeof(float));
  if (exchange.storing) {
    exchange.item->SetBinaryValue(bankValues.data(), size, false);
    return;
  }
  if (exchange.item->GetBinaryValue(bankValues.data(), size, false) < size) {
    throw MException("", "Value doesn't have correct format.", MExceptionGeneral);
  }
  // Written so that NaN, which fails the comparison, becomes 0 as negative values do; std::clamp
  // would let it through.
  for (float& bankValue : bankValues) bankValue = bankValue >= 0 ? std::min(bankValue, 1.0f) : 0;
}
