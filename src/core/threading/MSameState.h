// Whether the settings with which something began are still there, or another slot, preset or project was loaded
// meanwhile. Whoever would change them in the end asks under the lock that loading takes:
//
//   const MSameState same(&plugin.stateLoads);
//   ...
//   if (same) modulator.Store({false, &backup}, false);
#pragma once

#include <atomic>
#include <cstdint>

class MSameState {
 public:
  // Null when nobody loads any.
  explicit MSameState(const std::atomic<uint32_t>* loads) : m_loads(loads), m_count(loads ? loads->load() : 0) {}

  explicit operator bool() const { return !m_loads || *m_loads == m_count; }

 private:
  const std::atomic<uint32_t>* m_loads;
  uint32_t m_count;
};
