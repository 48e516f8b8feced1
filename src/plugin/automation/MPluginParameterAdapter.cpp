/*
 * Translates between the normalised values of hosts and the real values of one record, which does
 * the converting, formatting and parsing. The local index is ignored, as there is just one
 * parameter.
 */
#include "plugin/automation/MPluginParameterAdapter.h"

#include <algorithm>

#include "plugin/MAudioPlugin.h"

MPluginParameterAdapter::MPluginParameterAdapter(MAudioPlugin& plugin, MPluginParameter& record, const MString& prefix,
                                                 int32_t key)
    : parameter(record) {
  owner = &plugin;
  idPrefix = prefix;
  pathText = record.section;
  orderKey = key;
  // The record points back to its adapter, so the latest one made for it counts.
  record.adapter = this;
}

void MPluginParameterAdapter::SetParameter(int32_t, double value, bool noNotify) {
  // Compares the unclamped value: if the user has set what amounts to 1.3, the host reads 1, and
  // its writing 1 back is dropped, while 0.9 is taken.
  if (IsWrittenBack(parameter.ToNormalized(parameter.GetValue()), value)) return;
  parameter.SetValue(parameter.FromNormalized(value));
  Notify(noNotify);
}

double MPluginParameterAdapter::GetParameter(int32_t) {
  // Hosts get the limit for a value that lies beyond their range.
  return std::clamp(parameter.ToNormalized(parameter.GetValue()), 0.0, 1.0);
}

MString MPluginParameterAdapter::GetParameterValueName(int32_t) { return parameter.FormatValue(parameter.GetValue()); }

MString MPluginParameterAdapter::GetParameterValueNameFrom01(int32_t, double value) {
  return parameter.FormatValue(parameter.FromNormalized(value));
}

double MPluginParameterAdapter::ParseParameterValueName(int32_t, const MString& text) {
  return parameter.ToNormalized(parameter.ParseValue(text));
}

// The moving value of lists and switches would be none of theirs.
bool MPluginParameterAdapter::IsParameterInterpolated(int32_t) {
  // Integers may glide, since values in between still lie on their scale.
  return parameter.isInterpolated &&
         (parameter.kind == MPluginParameter::Continuous || parameter.kind == MPluginParameter::Integer);
}

// Hosts know the group's switch as any other.
int32_t MPluginParameterAdapter::GetParameterType(int32_t) {
  return parameter.kind == MPluginParameter::Group ? MPluginParameter::Switch : parameter.kind;
}

double MPluginParameterAdapter::GetParameterDefaultValue(int32_t) { return parameter.GetNormalizedDefault(); }
