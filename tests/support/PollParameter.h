// What hosts ask a plug-in again and again, on whichever thread they like, to keep their own controls up to date.
#pragma once

#include <gtest/gtest.h>

#include <cmath>

#include "plugin/MAudioPlugin.h"

inline void PollParameter(MAudioPlugin& plugin, int32_t index) {
  const double value = plugin.GetParameter(index);
  EXPECT_TRUE(std::isfinite(value)) << index;
  EXPECT_FALSE(plugin.GetParameterName(index).IsEmpty()) << index;
  plugin.GetParameterID(index);
  plugin.GetParameterUnitsName(index);
  plugin.GetParameterType(index);
  plugin.GetParameterDefaultValue(index);
  plugin.GetParameterValueNameFrom01(index, value);
  plugin.ParseParameterValueName(index, plugin.GetParameterValueName(index));
  EXPECT_GE(plugin.GetLatency(), 0);
  EXPECT_GT(plugin.GetHostTailLength(), 0);
}
