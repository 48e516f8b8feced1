/*
 * Wraps the dynamic loader, and lets this code find and hold the module it was itself loaded from,
 * by asking which file contains one of its own functions.
 */
#include "platform/libraries.h"

#include <dlfcn.h>

#include <filesystem>
#include <memory>

void* LoadSharedLibrary(const std::string& path) { return dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL); }

void* LoadPrivateLibrary(const std::string& path) {
#ifdef TESSIVAR_SANITIZE
  constexpr int kOwnFirst = 0;  // the sanitizers have functions that must come first
#else
  constexpr int kOwnFirst = RTLD_DEEPBIND;
#endif
  return dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL | kOwnFirst);
}

void* FindSharedFunction(void* library, const std::string& name) { return dlsym(library, name.c_str()); }
void FreeSharedLibrary(void* library) { dlclose(library); }

std::string GetOwnLibraryPath() {
  Dl_info info;
  if (!dladdr(reinterpret_cast<void*>(GetOwnLibraryPath), &info) || !info.dli_fname) return {};
  std::error_code error;
  return std::filesystem::absolute(info.dli_fname, error).native();
}

void* OpenOwnLibrary() {
  Dl_info info;
  if (!dladdr(reinterpret_cast<void*>(OpenOwnLibrary), &info) || !info.dli_fname) return nullptr;
  // RTLD_NOLOAD loads nothing: it adds a reference to what is already loaded, which a dlclose has
  // to give back.
  return dlopen(info.dli_fname, RTLD_NOW | RTLD_NOLOAD);
}

std::shared_ptr<void> HoldOwnLibrary() {
  return {OpenOwnLibrary(), [](void* library) {
            // A shared_ptr calls its deleter for a null pointer too, hence the check.
            if (library) dlclose(library);
          }};
}
