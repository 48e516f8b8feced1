// Values that the host has set while the plug-in was busy, and that no parameter has yet: the latest of each, and
// before it the one that was furthest from it, so that a trigger is heard that went up and down again. The bypass is
// one of them. Any thread; no operation takes a lock.
#pragma once

#include <atomic>
#include <cmath>
#include <cstdint>
#include <memory>

#include "plugin/MHostLink.h"

class MHostValues {
 public:
  // Before there is a host.
  void SetCount(int32_t count) {
    if (count <= m_end) return;
    m_values = std::make_unique<Value[]>(count - kFirst);
    m_end = count;
  }

  void Put(int32_t index, double value) {
    if (!Has(index) || std::isnan(value)) return;
    auto& [latest, turn] = m_values[index - kFirst];
    const double last = latest, lastTurn = turn;
    if (!(std::fabs(lastTurn - value) >= std::fabs(last - value))) turn = last;
    m_waiting += std::isnan(latest.exchange(value));
  }
  // No number when none waits.
  double Find(int32_t index) const {
    return m_waiting > 0 && Has(index) ? m_values[index - kFirst].latest.load() : NAN;
  }
  // One thread at a time. Until `set` returns, the value is found here.
  template <class Set>
  void Take(Set set) {
    for (int32_t i = kFirst; i < m_end && m_waiting > 0; ++i) {
      auto& [latest, turn] = m_values[i - kFirst];
      double value = latest;
      if (std::isnan(value)) continue;
      if (const double passed = turn.exchange(NAN); !std::isnan(passed)) set(i, passed);
      set(i, value);
      m_waiting -= latest.compare_exchange_strong(value, NAN);
    }
  }

 private:
  static constexpr int32_t kFirst = MHostLink::kBypass;

  struct Value {
    std::atomic<double> latest = NAN;
    std::atomic<double> turn = NAN;
  };

  bool Has(int32_t index) const { return index >= kFirst && index < m_end; }

  std::unique_ptr<Value[]> m_values;
  int32_t m_end = kFirst;
  std::atomic<int32_t> m_waiting = 0;
};
