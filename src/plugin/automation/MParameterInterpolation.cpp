#include "plugin/automation/MParameterInterpolation.h"

#include <cmath>
#include <utility>

#include "core/ShieldEntry.h"
#include "plugin/MAudioPlugin.h"

void MParameterInterpolation::Rebuild() {
  m_entries.Clear();
  for (AutomationAdapter* adapter : m_plugin.GetAutomationAdapters()) {
    for (int32_t i = 0; i < adapter->parameterCount; ++i) {
      if (adapter->IsParameterInterpolated(i)) m_entries.Append({adapter, i, adapter->GetParameter(i)});
    }
  }
}

bool MParameterInterpolation::Prepare(int32_t n) {
  return ShieldEntry("MAudioPlugin::InterpolationPrepare", false, [&] {
    if (std::exchange(m_plugin.restartInterpolation, false)) {
      TakeValues();
      return false;
    }
    bool isAnyChanging = false;
    for (InterpolationEntry& entry : m_entries) {
      entry.target = entry.adapter->GetParameter(entry.index);
      entry.step = entry.target - entry.start;
      entry.isChanging = std::fabs(entry.step) > 1e-5;
      isAnyChanging |= entry.isChanging;
    }
    if (!isAnyChanging || n <= 1) return false;

    m_isRunning = true;
    for (InterpolationEntry& entry : m_entries) {
      if (entry.isChanging) {
        entry.step /= n;
        entry.current = entry.start;
        entry.adapter->SetParameterInterpolating(entry.index, true);
        entry.adapter->SetParameter(entry.index, entry.start, true);
        entry.keepsTarget = entry.adapter->GetParameter(entry.index) == entry.target;
      } else {
        entry.start = entry.target;
      }
    }
    m_plugin.Actualise();
    return true;
  });
}

void MParameterInterpolation::Process(int32_t n) {
  ShieldEntry("MAudioPlugin::InterpolationProcess", [&] {
    for (InterpolationEntry& entry : m_entries) {
      if (!entry.isChanging) continue;
      entry.current += n * entry.step;
      entry.adapter->SetParameter(entry.index, entry.current, true);
    }
    m_plugin.Actualise();
  });
}

void MParameterInterpolation::Finish() {
  if (!std::exchange(m_isRunning, false)) return;
  ShieldEntry("MAudioPlugin::InterpolationFinish", [&] {
    for (InterpolationEntry& entry : m_entries) {
      entry.start = entry.target;
      if (!entry.isChanging) continue;
      entry.adapter->SetParameterInterpolating(entry.index, false);
      // What another thread has set meanwhile stands.
      const double value = entry.keepsTarget ? entry.adapter->GetParameter(entry.index) : entry.target;
      entry.adapter->SetParameter(entry.index, value, true);
    }
    m_plugin.Actualise();
  });
}

void MParameterInterpolation::TakeValues() {
  m_plugin.restartInterpolation = false;
  for (InterpolationEntry& entry : m_entries) entry.start = entry.adapter->GetParameter(entry.index);
}
