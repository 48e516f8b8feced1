/*
 * Turns the value of a MIDI controller, or the pitch of a note, into a place in a parameter's
 * range, and reads and writes the records that hold these ranges. One Store method serves both
 * directions, and exchange.storing tells which. A record knows its parameter by name; the index is
 * derived from that through the owner, so the two are set together.
 */
#include "modulation/midi/MController.h"

#include <algorithm>
#include <cmath>

#include "modulation/MModulationOwner.h"
#include "modulation/targets/MParameterTarget.h"
#include "values/ExchangeEnum.h"
#include "values/textcallbacks.h"
#include "values/units.h"

namespace {

void DefineFraction(MPluginParameter& setting, const char* name, double defaultValue) {
  setting.DefineContinuous(name, {}, "", 0, 1, defaultValue, TextCallbackPercent);
}

// What a missing attribute stands for may be another value than that of a new record.
void ExchangeFraction(const MXMLExchange& exchange, const char* name, MPluginParameter& setting, double missing) {
  exchange.ExchangeUnlessDefault(name, setting.continuous.value, missing);
  // What was read may lie outside 0 to 1.
  if (!exchange.storing) setting.Clamp();
}

void ExchangeParameterName(const MXMLExchange& exchange, MMIDIRecord& record, MModulationOwner& owner) {
  if (exchange.storing) {
    exchange.ExchangeValue("ParameterName", record.parameterName);
  } else {
    // Reading goes through the setter, so that parameterIndex follows the name.
    record.SetParameterName(exchange.GetAttribute("ParameterName"), owner);
  }
}

}  // namespace

MMIDIRecord::MMIDIRecord() {
  enabled.DefineSwitch("Enabled", {}, "", false);
  DefineFraction(value, "Value", 0);
  DefineFraction(maxValue, "MaxValue", 1);
}

void MMIDIRecord::Resolve(MModulationOwner& owner) { parameterIndex = owner.ResolveParameterReference(parameterName); }

void MMIDIRecord::SetParameterName(const MString& id, MModulationOwner& owner) {
  parameterName = id;
  Resolve(owner);
}

// --- Controllers

MController::MController() {
  DefineFraction(range, "Range", 1);
  invert.DefineSwitch("Invert", {}, "", false);
}

void MController::Assign(const MString& id, MModulationOwner& owner) {
  SetParameterName(id, owner);
  value.continuous.value = 0;
  maxValue.continuous.value = 1;
  rangeMode = MRangeMode::Interval;
}

double MController::Map(double controllerValue) const {
  // The controller's 0 to 1 is spread to -1 to 1 first: 0 becomes -1, 0.5 becomes 0, and 1 stays
  // 1.
  return MapToTargetRange(2 * controllerValue - 1, value.continuous.value, maxValue.continuous.value,
                          range.continuous.value, rangeMode, invert.toggle.value);
}

void MController::Store(const MXMLExchange& exchange, MModulationOwner& owner) {
  exchange.ExchangeUnlessDefault("Enabled", enabled.toggle.value);
  ExchangeParameterName(exchange, *this, owner);
  ExchangeFraction(exchange, "Value", value, 0);
  ExchangeFraction(exchange, "MaxValue", maxValue, 0);
  ExchangeFraction(exchange, "Range", range, 1);
  exchange.ExchangeUnlessDefault("Channel", channel);
  exchange.ExchangeUnlessDefault("Controller", controller, 1);
  // When reading, the mode starts as UpOnly, although a new record has Interval.
  auto mode = static_cast<int32_t>(exchange.storing ? rangeMode : MRangeMode::UpOnly);
  exchange.ExchangeValue("FullRange", mode);
  if (!exchange.storing) rangeMode = static_cast<MRangeMode>(mode);
  exchange.ExchangeUnlessDefault("Invert", invert.toggle.value);
}

// --- Notes

// From 20 Hz to 20 kHz.
double MNoteController::MapPitch(double pitch) const {
  const double frequency = kNoteReferenceFrequency * std::exp2((pitch - 60) / 12);
  // Both scales put 20 Hz at 0 and 20 kHz at 1. For 200 Hz the linear one gives 180 / 19980, about
  // 0.009, and the logarithmic one log10(10) / 3, about 0.33.
  const double place = mode == MNoteControllerMode::Linear ? (frequency - 20) / 19980 : std::log10(frequency / 20) / 3;
  const double low = value.continuous.value, high = maxValue.continuous.value;
  // Pitches beyond either end stay at that end. A maximal value below the value makes the
  // parameter fall as the pitch rises.
  return low + std::clamp(place, 0.0, 1.0) * (high - low);
}

bool MNoteController::HearsNote(int32_t playedNote) const {
  const bool inAllOctaves =
      mode == MNoteControllerMode::OnOffAllOctaves || mode == MNoteControllerMode::SwitchAllOctaves;
  // With note 48, the modes for all octaves also hear 36 and 60, since each leaves 0 when divided
  // by 12.
  return inAllOctaves ? playedNote % 12 == note % 12 : playedNote == note;
}

void MNoteController::Store(const MXMLExchange& exchange, MModulationOwner& owner) {
  exchange.ExchangeUnlessDefault("Enabled", enabled.toggle.value);
  ExchangeParameterName(exchange, *this, owner);
  // The record may hold another mode from before, so it is reset ahead of reading.
  if (!exchange.storing) mode = MNoteControllerMode::Logarithmic;
  ExchangeEnum(exchange, "Mode", mode);
  // Old settings only had these two.
  if (bool isLogarithmic = false; !exchange.storing && exchange.item->HasAttribute("Logarithmic")) {
    exchange.ExchangeValue("Logarithmic", isLogarithmic);
    mode = isLogarithmic ? MNoteControllerMode::Logarithmic : MNoteControllerMode::Linear;
  }
  exchange.ExchangeUnlessDefault("Channel", channel);
  exchange.ExchangeUnlessDefault("Note", note, 48);
  ExchangeFraction(exchange, "Value", value, 0);
  ExchangeFraction(exchange, "MaxValue", maxValue, 1);
}
