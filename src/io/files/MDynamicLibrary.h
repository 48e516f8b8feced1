// A library loaded from a file, held as a member by its owner and unloaded with it.
#pragma once

#include "core/text/MString.h"

class MDynamicLibrary {
 public:
  MDynamicLibrary() = default;
  MDynamicLibrary(const MDynamicLibrary&) = delete;
  MDynamicLibrary& operator=(const MDynamicLibrary&) = delete;
  ~MDynamicLibrary() { Unload(); }

  // Answers whether it is there.
  bool Load(const MString& file);
  void Unload();

  void CheckLoaded() const;                          // throws
  void* GetFunction(const MString& function) const;  // null when the library has none of that name

  MString path;
  void* handle = nullptr;
  void* entry = nullptr;  // the function that the owner calls it by
};
