// For its scope, a command of the user changes many parameters, by whatever way. Then the host hears the new values,
// all at once, and only those that it doesn't know: it may be recording, and each is an edit to it.
//
//   const MToldChanges changes(plugin);
//   modulator.Store({false, &pasted});
//
// A host knows what it could read before, and what it has set or heard since. What SetParameter does isn't the user's:
// MIDI and multiparameters move others with it.
//
// No command shows a window in its scope: the host could delete the plug-in meanwhile. An editor ends its own scope
// when it closes.
#pragma once

#include "plugin/MAudioPlugin.h"

class MToldChanges {
 public:
  explicit MToldChanges(MAudioPlugin& plugin) : MToldChanges(plugin, plugin.hostAdapter) {}
  // Without an adapter that pauses, the host hears other news meanwhile.
  MToldChanges(MAudioPlugin& plugin, MAudioPluginAdapter* paused)
      EXCLUDES(plugin.stateLock, plugin.editorLock, plugin.processingLock);
  ~MToldChanges();
  MToldChanges(const MToldChanges&) = delete;
  MToldChanges& operator=(const MToldChanges&) = delete;

 private:
  MAudioPlugin& m_plugin;
  const MHostPause m_pause;  // a host that asks back finds everything changed
};
