#include "plugin/MToldChanges.h"

#include <cassert>
#include <cmath>
#include <vector>

MToldChanges::MToldChanges(MAudioPlugin& plugin, MAudioPluginAdapter* paused) : m_plugin(plugin), m_pause(paused) {
#ifdef TESSIVAR_SANITIZE  // musicians' hosts must not end here
  assert(!plugin.processingLock.IsHeldByThisThread());
#endif
  const MLockGuard processing(&plugin.processingLock);
  const bool hearsAll = !plugin.isHostInformed && paused;
  // The host has yet to hear what another command has changed.
  if (plugin.m_toldChanges++ > 0 && !hearsAll) return;
  for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) {
    plugin.m_notes[i].knownToHost = hearsAll ? NAN : plugin.GetBaseValue(i);
  }
}

MToldChanges::~MToldChanges() {
  std::vector<int32_t> changed;
  {
    const MLockGuard processing(&m_plugin.processingLock);
    --m_plugin.m_toldChanges;
    for (int32_t i = 0; i < m_plugin.GetParameterCount(); ++i) {
      const double value = m_plugin.GetBaseValue(i);
      if (std::fabs(value - m_plugin.m_notes[i].knownToHost) < MAudioPlugin::kSmallestChange) continue;
      m_plugin.m_notes[i].knownToHost = value;
      changed.push_back(i);
    }
  }
  if (!m_plugin.hostAdapter || changed.empty()) return;
  m_plugin.isHostInformed = true;
  // Another command may have changed it again meanwhile.
  for (const int32_t i : changed) m_plugin.hostAdapter->SendAutomation(i, m_plugin.m_notes[i].knownToHost);
}
