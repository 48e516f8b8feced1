/*
 * Publishes an ADSR's settings as ten scaled parameters and an eleventh, reserved one. The index
 * picks a row of kSettings, whose member pointer leads reading and writing to the same field,
 * while GetScale splits the same indices into ranges. A write that changes a setting rebuilds the
 * curve, but a random draw writes its fields first and rebuilds once.
 */
#include "plugin/automation/ParameterADSR.h"

#include "core/MRandom.h"
#include "values/units.h"

namespace {

struct Setting {
  const char* name;
  MShared<double> MADSRSettings::*field;
};
// The order is the hosts' numbering, and GetScale relies on it: rows 0 to 4 are times, 5 and 6
// fractions, 7 to 9 bipolar shapes.
constexpr Setting kSettings[] = {
    {"Delay", &MADSRSettings::delay},
    {"Attack", &MADSRSettings::attack},
    {"Hold", &MADSRSettings::hold},
    {"Decay", &MADSRSettings::decay},
    {"Release", &MADSRSettings::release},
    {"Sustain", &MADSRSettings::sustain},
    {"Smoothing", &MADSRSettings::smoothing},
    {"Attack shape", &MADSRSettings::attackShape},
    {"Decay shape", &MADSRSettings::decayShape},
    {"Release shape", &MADSRSettings::releaseShape},
};
constexpr int32_t kReserved = std::size(kSettings);  // behind them

}  // namespace

ParameterADSR::ParameterADSR(MAudioPlugin& plugin, MADSR& adsr, const MString& name)
    : ParameterSpecialMainBase(plugin, kReserved + 1, name), m_adsr(adsr) {}

void ParameterADSR::SetParameter(int32_t index, double value, bool noNotify) {
  // Goes past the base, so it is neither scaled nor clamped. It must not reach SetValue, as
  // kSettings has no row for it.
  if (index == kReserved) {
    m_adsr.reserved = value;
  } else {
    ParameterSpecialMainBase::SetParameter(index, value, noNotify);
  }
}

MString ParameterADSR::GetValueName(int32_t index) const {
  return index == kReserved ? "Reserved" : kSettings[index].name;
}

const ParameterSpecialMainBase::Scale& ParameterADSR::GetScale(int32_t index) const {
  // The fourth power gives short times most of the travel: 0.5 from the host becomes 10 * 0.0625 =
  // 0.625.
  static constexpr Scale kTime = {0, 10, FormatTimeMS, ParseTimeMS, true};
  static constexpr Scale kNumber = {0, 1, [](double value) { return MString::FromDouble(value, 6); },
                                    MString::ToDouble};
  return index < 5 ? kTime : index < 7 ? kFraction : index < kReserved ? kBipolar : kNumber;
}

double ParameterADSR::GetValue(int32_t index) const {
  return index == kReserved ? m_adsr.reserved : m_adsr.settings.*kSettings[index].field;
}

void ParameterADSR::SetValue(int32_t index, double value) {
  MShared<double>& setting = m_adsr.settings.*kSettings[index].field;
  if (setting == value) return;  // building the curve takes time
  setting = value;
  m_adsr.UpdateEnvelope();
}

// Runs under the lock that Randomize holds. The amount has no effect here, and the delay keeps its
// value.
bool ParameterADSR::RandomizeObject(double) {
  const auto drawSquare = [] {
    // Squaring favours small values: a fraction of 0.5 becomes 0.25, which makes an attack of
    // 0.025.
    const double x = MRandom::NextFraction();
    return x * x;
  };
  const auto drawShape = [&] {
    const double square = drawSquare();
    return MRandom::Next() & 1 ? square : -square;
  };
  MADSRSettings& settings = m_adsr.settings;
  settings.attack = 0.1 * drawSquare();
  settings.hold = 0.01 * drawSquare();
  settings.decay = 0.1 * drawSquare();
  settings.release = 10 * drawSquare();
  settings.sustain = MRandom::NextFraction();
  settings.smoothing = drawSquare();
  settings.attackShape = drawShape();
  settings.decayShape = drawShape();
  settings.releaseShape = drawShape();
  m_adsr.UpdateEnvelope();
  return true;
}
