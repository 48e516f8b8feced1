// A place in the range of a parameter of the plug-in, from 0 to 1, which is shown and typed in the parameter's units.
#pragma once

#include <cmath>
#include <functional>

#include "plugin/MAudioPlugin.h"
#include "values/MValueNumber.h"

class MTargetValue final : public MValueNumber<double> {
 public:
  // `parameter` answers its number, which may be another each time.
  MTargetValue(MAudioPlugin& plugin, double defaultPlace, std::function<int32_t()> parameter)
      : MValueNumber(defaultPlace, 0, 1), m_plugin(plugin), m_parameter(std::move(parameter)) {}

 protected:
  MString TextOf(double place) const override { return m_plugin.GetParameterValueNameFrom01(m_parameter(), place); }
  bool Read(const MString& text, double& place) const override {
    place = m_plugin.ParseParameterValueName(m_parameter(), text);
    return !std::isnan(place);
  }

 private:
  MAudioPlugin& m_plugin;
  std::function<int32_t()> m_parameter;
};

// The help of the controls that choose a range mode.
inline constexpr const char* kRangeModeHelp =
    "<name>Range mode</name> defines from which range the values are taken."
    "<p><value>Up and down</value> goes above and below the Value, which is the centre, and compresses the interval "
    "when necessary: Value 10% and Depth 100% give 0% to 20%."
    "<p><value>Full range</value> never compresses the interval, so the Value may stop being the centre: Value 10% and "
    "Depth 50% give 0% to 50%."
    "<p><value>Up only</value> and <value>Down only</value> go from the Value in one direction: up, Value 10% and "
    "Depth 50% give 10% to 60%."
    "<p><value>Interval</value> goes from the Value to the Maximal value.";
