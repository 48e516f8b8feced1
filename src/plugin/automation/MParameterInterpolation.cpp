/*
 * Keeps an entry for each parameter that can glide or jump, with the value that it starts from.
 * Prepare compares the starts with the present values and sets those that changed back, Process
 * moves them along a straight line, and Finish restores the targets. TakeValues makes the present
 * values the next starts. The change counters let whole adapters be passed over.
 */
#include "plugin/automation/MParameterInterpolation.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/ShieldEntry.h"
#include "plugin/MAudioPlugin.h"

namespace {

// In a block of 4096 samples the targets are reached after a quarter.
constexpr int32_t kLongestWay = 1024;  // samples

}  // namespace

void MParameterInterpolation::Rebuild() {
  m_entries.Clear();
  m_adapters.Clear();
  for (AutomationAdapter* adapter : m_plugin.GetAutomationAdapters()) {
    const int32_t first = m_entries.Count();
    for (int32_t i = 0; i < adapter->parameterCount; ++i) {
      // Parameters that can only jump are listed too, because their jump has to stop the others
      // from gliding.
      const bool takesPart = adapter->IsParameterInterpolated(i) || adapter->IsJump(i, 0, 1);
      if (takesPart) m_entries.Append({adapter, i, adapter->GetParameter(i)});
    }
    if (m_entries.Count() > first) m_adapters.Append({adapter, first, m_entries.Count()});
  }
}

template <class Visitor>
void MParameterInterpolation::VisitChanged(Visitor visit) {
  for (AdapterEntries& entries : m_adapters) {
    if (const std::atomic<uint32_t>* counter = entries.adapter->GetChangeCounter()) {
      const uint32_t changes = counter->load(std::memory_order_acquire);
      // The counter is read before the values, so a change that comes in between shows up as a new
      // count next time. Prepare and TakeValues share this mark.
      if (std::exchange(entries.seenChanges, changes) == changes) continue;
    }
    for (int32_t i = entries.first; i < entries.end; ++i) visit(m_entries[i]);
  }
}

bool MParameterInterpolation::Prepare(int32_t n) {
  return ShieldEntry("MAudioPlugin::InterpolationPrepare", false, [&] {
    // A single sample leaves no room for a way, and after a restart the old values no longer
    // count.
    if (m_plugin.restartInterpolation || n <= 1) {
      TakeValues();
      return false;
    }
    bool isJumping = false;
    VisitChanged([&](InterpolationEntry& entry) {
      entry.target = entry.adapter->GetParameter(entry.index);
      entry.isChanging = std::fabs(entry.target - entry.start) > 1e-5;
      m_isRunning |= entry.isChanging;
      isJumping |= entry.isChanging && entry.adapter->IsJump(entry.index, entry.start, entry.target);
      // Differences of up to 1e-5 are taken over at once.
      if (!entry.isChanging) entry.start = entry.target;
    });
    if (isJumping) {
      // Nothing has been moved back yet, so the parameters already have their targets; only the
      // entries need settling.
      for (InterpolationEntry& entry : m_entries)
        if (std::exchange(entry.isChanging, false)) entry.start = entry.target;
      m_isRunning = false;
    }
    if (!m_isRunning) return false;

    m_length = std::min(n, kLongestWay);
    m_passed = 0;
    for (InterpolationEntry& entry : m_entries) {
      if (!entry.isChanging) continue;
      // Switched on before the start value is written, which would otherwise replace the target.
      entry.adapter->SetParameterInterpolating(entry.index, true);
      entry.adapter->SetParameter(entry.index, entry.start, true);
    }
    m_plugin.Actualise();
    return true;
  });
}

void MParameterInterpolation::Process(int32_t n) {
  ShieldEntry("MAudioPlugin::InterpolationProcess", [&] {
    m_passed = std::min(m_passed + n, m_length);
    for (InterpolationEntry& entry : m_entries) {
      if (!entry.isChanging) continue;
      // From 0.2 to 0.6, with 256 of 1024 samples passed, this gives 0.3. Once m_passed reaches
      // m_length the target is held.
      const double value = std::lerp(entry.start, entry.target, static_cast<double>(m_passed) / m_length);
      entry.adapter->SetParameter(entry.index, value, true);
    }
    m_plugin.Actualise();
  });
}

void MParameterInterpolation::Finish() {
  if (!std::exchange(m_isRunning, false)) return;
  ShieldEntry("MAudioPlugin::InterpolationFinish", [&] {
    for (InterpolationEntry& entry : m_entries) {
      if (!std::exchange(entry.isChanging, false)) continue;
      entry.start = entry.target;
      // Switched off first, so that the target is written as the parameter's real value again.
      entry.adapter->SetParameterInterpolating(entry.index, false);
      entry.adapter->SetParameter(entry.index, entry.target, true);
    }
    m_plugin.Actualise();
  });
}

void MParameterInterpolation::TakeValues() {
  m_plugin.restartInterpolation = false;
  VisitChanged([](InterpolationEntry& entry) { entry.start = entry.adapter->GetParameter(entry.index); });
}
