/*
 * Wraps one platform library handle: loading first drops what was held before, function lookups
 * need the handle, and service calls also need the module pointer, which MModule::DLLLoaded fills
 * in.
 */
#include "plugin/module/MDynamicLibrary.h"

#include "core/MException.h"
#include "core/text/paths.h"
#include "platform/libraries.h"
#include "plugin/module/MModule.h"

bool MDynamicLibrary::Load(const MString& file) {
  Unload();
  // Kept when loading fails too, until the next Load or Unload.
  path = file;
  handle = LoadSharedLibrary(PathToNative(file));
  return handle != nullptr;
}

void MDynamicLibrary::Unload() {
  if (handle) FreeSharedLibrary(handle);
  // Cleared so that another call, such as the destructor's, frees nothing twice.
  handle = nullptr;
  module = nullptr;
  path.Clear();
}

void MDynamicLibrary::CheckLoaded() const {
  if (!handle) throw MException("", "Dynamic link library has not been loaded.", MExceptionGeneral);
}

void* MDynamicLibrary::GetFunction(const MString& function) const {
  CheckLoaded();
  return FindSharedFunction(handle, PathToNative(function));
}

int32_t MDynamicLibrary::ServiceAccess(const MString& service, MPluginArguments* arguments) const {
  CheckLoaded();
  if (!module) throw MException("", "The library does not support Vantorel service access.", MExceptionGeneral);
  return module->ServiceAccess(service, arguments);
}
