// Values that the host has set while the plug-in was busy, and that no parameter has yet: the latest of each. Any
// thread; no operation takes a lock.
#pragma once

#include <atomic>
#include <cmath>
#include <cstdint>
#include <memory>

class MHostValues {
 public:
  // Before there is a host.
  void SetCount(int32_t count) {
    if (count <= m_count) return;
    m_values = std::make_unique<std::atomic<double>[]>(count);
    for (m_count = 0; m_count < count; ++m_count) m_values[m_count] = NAN;
  }

  void Put(int32_t index, double value) {
    if (index < 0 || index >= m_count || std::isnan(value)) return;
    m_waiting += std::isnan(m_values[index].exchange(value));
  }
  // No number when none waits.
  double Find(int32_t index) const {
    return m_waiting > 0 && index >= 0 && index < m_count ? m_values[index].load() : NAN;
  }
  // One thread at a time. Until `set` returns, the value is found here.
  template <class Set>
  void Take(Set set) {
    for (int32_t i = 0; i < m_count && m_waiting > 0; ++i) {
      double value = m_values[i];
      if (std::isnan(value)) continue;
      set(i, value);
      m_waiting -= m_values[i].compare_exchange_strong(value, NAN);
    }
  }

 private:
  std::unique_ptr<std::atomic<double>[]> m_values;
  int32_t m_count = 0;
  std::atomic<int32_t> m_waiting = 0;
};
