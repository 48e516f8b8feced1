/*
 * Notes what the host knows of each parameter when the outermost scope opens; nested scopes share
 * those notes through a counter kept under the processing lock.
 */
#include "plugin/MToldChanges.h"

#include <cmath>

MToldChanges::MToldChanges(MAudioPlugin& plugin, MAudioPluginAdapter* paused) : m_plugin(plugin), m_pause(paused) {
  plugin.processingLock.AssertNotHeld();
  const MLockGuard processing(&plugin.processingLock);
  const bool hearsAll = !plugin.isHostInformed && paused;
  // The host has yet to hear what another command has changed.
  if (plugin.m_toldChanges++ > 0 && !hearsAll) return;
  for (int32_t i = 0; i < plugin.GetParameterCount(); ++i) {
    plugin.m_notes[i].knownToHost = hearsAll ? NAN : plugin.GetBaseValue(i);
  }
}

// Each scope sends, inner ones too, but the notes last until the outermost ends.
MToldChanges::~MToldChanges() {
  m_plugin.SendAllParametersToHost();
  const MLockGuard processing(&m_plugin.processingLock);
  if (--m_plugin.m_toldChanges > 0) return;
  for (MAudioPlugin::ParameterNote& note : m_plugin.m_notes) note.knownToHost = NAN;
}
