// The module object of a module with windows. Modules of the framework share one window manager: that of the module
// that loaded the others.
#pragma once

#include "plugin/module/MModule.h"

class MWindows;

// The window manager; null while there is none.
extern MWindows* g_Windows;

class MWindowsModule : public MModule {
 public:
  void Initialize() override;
  void DLLLoaded(MDynamicLibrary& library) override;

  // What other modules ask for by service calls, for modules that bring styles.
  virtual int32_t CreateStyle(const MString& /*style*/) { return 0; }
  virtual void RegisterStyle(bool /*isWanted*/) {}
};
