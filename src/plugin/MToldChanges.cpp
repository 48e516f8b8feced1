#include "plugin/MToldChanges.h"

#include <cassert>
#include <cmath>

#include "plugin/MAudioPlugin.h"

namespace {

// Settings that go through a text come back with fewer digits, and hosts keep fewer still.
constexpr double kSmallestChange = 1e-7;

}  // namespace

MToldChanges::MToldChanges(MAudioPlugin& plugin) : m_plugin(plugin), m_life(plugin.GetLife()), m_before(ReadValues()) {}

MToldChanges::~MToldChanges() {
  if (m_life.expired() || !m_plugin.hostAdapter) return;
  const MHostPause pause(m_plugin.hostAdapter);
  const std::vector<double> values = ReadValues();
  for (size_t i = 0; i < values.size(); ++i) {
    if (std::fabs(values[i] - m_before[i]) < kSmallestChange) continue;
    m_plugin.hostAdapter->SendAutomation(static_cast<int32_t>(i), values[i]);
  }
}

std::vector<double> MToldChanges::ReadValues() const {
#ifdef TESSIVAR_SANITIZE  // musicians' hosts must not end here
  assert(!m_plugin.processingLock.IsHeldByThisThread());
#endif
  std::vector<double> values(m_plugin.GetParameterCount());
  const MLockGuard processing(&m_plugin.processingLock);
  for (size_t i = 0; i < values.size(); ++i) values[i] = m_plugin.GetParameter(static_cast<int32_t>(i));
  return values;
}
