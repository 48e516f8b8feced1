// The module object of a module with windows. Modules of the framework share one window manager: that of the module
// that loaded the others.
#pragma once

#include "core/globals/windowManager.h"
#include "plugin/module/MModule.h"

class MWindowsModule : public MModule {
 public:
  ~MWindowsModule() override {
    if (deleteWindowManager) deleteWindowManager();
  }

  void Initialize() override;
  void DLLLoaded(MDynamicLibrary& library) override;

  // What other modules ask for by service calls, for modules that bring styles.
  virtual int32_t CreateStyle(const MString& /*style*/) { return 0; }
  virtual void RegisterStyle(bool /*isWanted*/) {}

  // Set by whoever makes the window manager for this module.
  void (*deleteWindowManager)() = nullptr;
};
