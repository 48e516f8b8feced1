// The settings of modulators are parameter records. A table tells for each of them what the host sees and what presets
// keep, and these walk it:
//
//   constexpr MSetting<MLFORandom> kSettings[] = {{&MLFORandom::speed, "Speed", "Speed", -10, 10, 0, ...
#pragma once

#include <cmath>
#include <span>

#include "core/text/words.h"
#include "io/xml/MXMLExchange.h"
#include "plugin/effect/MPluginParameter.h"

template <class Owner>
struct MSetting {
  MPluginParameter Owner::*setting;
  const char* name;
  const char* attribute;  // null: the owner stores it
  double minimum, maximum;
  double initial;                                                  // also what a missing attribute stands for ...
  MString (*text)(double& value, const MString& typed) = nullptr;  // or the format
  const char* format = "";
  MPluginParameter::Curve curve = MPluginParameter::Linear;
  double missing = NAN;  // ... unless this is given
  bool isInteger = false;
};

// The group's name stands in front of each.
template <class Owner, class Settings>
void DefineSettings(Owner& owner, const Settings& settings, const MString& group) {
  for (const auto& row : settings) {
    MPluginParameter& setting = owner.*row.setting;
    const MString name = JoinWithDash(group, row.name);
    if (row.isInteger) {
      setting.DefineInteger(name, {}, "", static_cast<int32_t>(row.minimum), static_cast<int32_t>(row.maximum),
                            static_cast<int32_t>(row.initial), row.format);
      continue;
    }
    setting.DefineContinuous(name, {}, "", row.minimum, row.maximum, row.initial, row.format);
    if (row.text) setting.valueText = row.text;
    setting.continuous.curve = row.curve;
  }
}

template <class Owner, class Settings>
void StoreSettings(const MXMLExchange& exchange, Owner& owner, const Settings& settings) {
  for (const auto& row : settings) {
    if (!row.attribute) continue;
    MPluginParameter& setting = owner.*row.setting;
    const double missing = std::isnan(row.missing) ? row.initial : row.missing;
    if (row.isInteger) {
      exchange.ExchangeUnlessDefault(row.attribute, setting.integer.value, static_cast<int32_t>(missing));
    } else {
      exchange.ExchangeUnlessDefault(row.attribute, setting.continuous.value, missing);
    }
    if (!exchange.storing) setting.Clamp();
  }
}
