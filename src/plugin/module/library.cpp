/*
 * Counts the uses of the module object and makes or deletes it under one lock.
 */
#include "plugin/module/library.h"

#include "core/ShieldEntry.h"
#include "core/events/MEventLock.h"
#include "plugin/module/Module.h"

MModule* g_Module = nullptr;

namespace {

// Also guards the making and deleting of the module object.
constinit MLock g_LibraryLock;
int32_t g_Uses GUARDED_BY(g_LibraryLock) = 0;

// Later uses try again when it fails.
void MInitializeLibrary() REQUIRES(g_LibraryLock) {
  if (g_Module) return;
  g_Module = ShieldEntry("MCreateModuleInstance", static_cast<MModule*>(nullptr), [] { return new Module; });
  // Runs with g_Module already set, so code called from here can use it.
  if (g_Module) g_Module->Initialize();
}

}  // namespace

MModuleUse::MModuleUse() {
  MLockGuard guard(&g_LibraryLock);
  ++g_Uses;
  MInitializeLibrary();
}

MModuleUse::~MModuleUse() {
  MLockGuard guard(&g_LibraryLock);
  // DeleteModuleInstance takes the same lock again, so this relies on a lock that its holder may
  // take twice.
  if (--g_Uses == 0) DeleteModuleInstance();
}

void DeleteModuleInstance() {
  MLockGuard guard(&g_LibraryLock);
  delete std::exchange(g_Module, nullptr);
}

MModule* ShareLibrary(const MLibraryParameters& parameters) {
  // Both are set first, so that a module made below starts with the shared functions and lock.
  if (parameters.functions) g_LibraryFunctions = *parameters.functions;
  if (parameters.eventLock) g_EventLock = parameters.eventLock;

  MLockGuard guard(&g_LibraryLock);
  ++g_Uses;
  MInitializeLibrary();
  return g_Module;
}
