// A library loaded from a file, held as a member by its owner and unloaded with it. A module of the same framework also
// answers named service calls.
#pragma once

#include "core/text/MString.h"

class MModule;
struct MPluginArguments;

class MDynamicLibrary {
 public:
  MDynamicLibrary() = default;
  MDynamicLibrary(const MDynamicLibrary&) = delete;
  MDynamicLibrary& operator=(const MDynamicLibrary&) = delete;
  ~MDynamicLibrary() { Unload(); }

  // Answers whether it is there. MModule::DLLLoaded then makes the acquaintance of a module of the framework.
  bool Load(const MString& file);
  void Unload();

  // These throw while nothing is loaded.
  void CheckLoaded() const;
  void* GetFunction(const MString& function) const;  // null when the library has none of that name
  // Throws for libraries that are no module of the framework.
  int32_t ServiceAccess(const MString& service, MPluginArguments* arguments) const;

  MString path;
  void* handle = nullptr;
  MModule* module = nullptr;  // belongs to the library
};
