// For its scope, a command of the user changes many parameters, by whatever way. Then the host hears the new values,
// all at once: those that have changed, since it may be recording.
//
//   const MToldChanges changes(plugin);
//   modulator.Store({false, &pasted});
#pragma once

#include <memory>
#include <vector>

#include "plugin/MAudioPlugin.h"

class MToldChanges {
 public:
  explicit MToldChanges(MAudioPlugin& plugin) EXCLUDES(plugin.stateLock, plugin.editorLock, plugin.processingLock);
  ~MToldChanges();

 private:
  std::vector<double> ReadValues() const;

  MAudioPlugin& m_plugin;
  const std::weak_ptr<void> m_life;  // the command may show a window, and the host may delete the plug-in meanwhile
  const std::vector<double> m_before;
};
