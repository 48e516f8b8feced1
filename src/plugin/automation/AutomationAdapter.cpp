/*
 * Carries calls between an adapter's local indices and the plug-in's numbering by adding
 * firstIndex. Edits and sends go to the owner and do nothing without one.
 */
#include "plugin/automation/AutomationAdapter.h"

#include <algorithm>
#include <cmath>

#include "core/MRandom.h"
#include "core/ShieldEntry.h"
#include "plugin/MAudioPlugin.h"

void AutomationAdapter::SetParameterIfChanged(int32_t index, double value, bool noNotify) {
  // So small a limit lets only equal values, and NaN, count as unchanged.
  if (std::fabs(value - GetParameter(index)) >= 1e-50) SetParameter(index, value, noNotify);
}

void AutomationAdapter::Randomize(double amount) {
  ShieldEntry("MAudioPlugin::AutomationAdapter::Randomize", [&] {
    if (!IsRandomizable()) return;
    for (int32_t i = 0; i < parameterCount; ++i) {
      double value = MRandom::NextFraction();
      // With amount 0.2, a present 0.95 and a drawn 0.75 give 0.95 + 0.1, which is clamped to 1.
      if (amount < 1) value = std::clamp(GetParameter(i) + (value - 0.5) * 2 * amount, 0.0, 1.0);
      SetParameter(i, value, true);
    }
  });
}

void AutomationAdapter::Notify(bool noNotify) {
  // The owner of the values hears of quiet changes too; `noNotify` only spares the editor.
  if (onSet) onSet();
  if (onShow && !noNotify) owner->NeedUpdateEditor(this);
}

void AutomationAdapter::KeepEdit(int32_t index) {
  if (owner) owner->KeepEdit(firstIndex + index);
}

void AutomationAdapter::SendAutomation(int32_t index) {
  ShieldEntry("MAudioPlugin::AutomationAdapter::SendAutomation", [&] {
    if (owner) owner->SendAutomation(firstIndex + index, owner->GetBaseValue(firstIndex + index));
  });
}

void AutomationAdapter::SendAutomationValue(int32_t index, double value) {
  ShieldEntry("MAudioPlugin::AutomationAdapter::SendAutomationValue", [&] {
    if (owner) owner->SendAutomation(firstIndex + index, value);
  });
}

void AutomationAdapter::SendAutomationValueWithChange(int32_t index, double value) {
  constexpr double kNudge = 1e-10;
  // The nudge points inwards, so both values stay within 0..1: 1 is preceded by 1 - 1e-10, and 0
  // by 1e-10.
  SendAutomationValue(index, value > kNudge ? value - kNudge : value + kNudge);
  SendAutomationValue(index, value);
}

int32_t AutomationAdapter::SendAllAutomation() {
  return ShieldEntry("MAudioPlugin::AutomationAdapter::SendAllAutomation", 0, [&] {
    if (!owner) return 0;
    for (int32_t i = 0; i < parameterCount; ++i) SendAutomation(i);
    return parameterCount;
  });
}
