// The adapter of one parameter record. Effects get theirs from BuildEffectParameters; whoever owns other records makes
// them, in the order in which the host is to number them:
//
//   auto* adapter =
//       plugin.AddAutomationAdapter(std::make_unique<MPluginParameterAdapter>(plugin, frequency, "LFO 1", 75));
//   adapter->onShow = [this] { UpdateEditors(); };
#pragma once

#include "plugin/automation/AutomationAdapter.h"
#include "plugin/effect/MPluginParameter.h"

class MPluginParameterAdapter : public AutomationAdapter {
 public:
  // The record outlives its adapter.
  MPluginParameterAdapter(MAudioPlugin& plugin, MPluginParameter& parameter, const MString& prefix, int32_t key);

  void SetParameter(int32_t, double value, bool noNotify) override;
  double GetParameter(int32_t) override;
  MString GetParameterName(int32_t) override { return parameter.name; }
  MString GetParameterValueName(int32_t) override;
  MString GetParameterValueNameFrom01(int32_t, double value) override;
  double ParseParameterValueName(int32_t, const MString& text) override;
  bool IsParameterInterpolated(int32_t) override;
  void SetParameterInterpolating(int32_t, bool on) override { parameter.SetInterpolating(on); }
  int32_t GetParameterType(int32_t) override;
  double GetParameterDefaultValue(int32_t) override;
  bool IsRandomizable() override { return parameter.isRandomizable; }

 protected:
  MPluginParameter& parameter;
};
