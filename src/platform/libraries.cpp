#include "platform/libraries.h"

#include <dlfcn.h>

void* LoadSharedLibrary(const std::string& path) { return dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL); }
void* FindSharedFunction(void* library, const std::string& name) { return dlsym(library, name.c_str()); }
void FreeSharedLibrary(void* library) { dlclose(library); }
