// The module holds its own copies of the libraries that it stands on, see tessivar_module in src/CMakeLists.txt. This
// is what they need for it.
#include <dlfcn.h>
#include <unistd.h>

#include <memory>

#include "core/globals/globals.h"
#include "platform/windows/windowThread.h"
#include "plugin/entry/process.h"

struct _IO_FILE;

// libpng's archive is made for programs: it expects `stderr` near its own code. The module has one there, which is the
// C library's. libbz2's expects the other two, for functions that nobody calls.
extern "C" {
[[gnu::visibility("hidden")]] _IO_FILE* stderr;
[[gnu::visibility("hidden")]] _IO_FILE *stdin, *stdout;
}

// The linker sends every static object of the module here with its destructor.
//
// When the process exits, they stay: a plug-in may be loading on its own thread, and the host may use it to the end.
// They go when the module is unloaded, and the window thread has to end before any of them does, also those that it
// made itself, late. It ends at an exit, too, but for a process that the host has forked: that has none of our threads,
// so nothing there may wait for one.
extern "C" int __real___cxa_atexit(void (*destructor)(void*), void* object, void* module);
extern "C" int __wrap___cxa_atexit(void (*destructor)(void*), void* object, void* module) {
  struct Destruction {
    void (*destructor)(void*);
    void* object;
  };
  const auto destroy = [](void* record) {
    const std::unique_ptr<Destruction> destruction(static_cast<Destruction*>(record));
    const bool isDue = destruction->object ? g_ModuleUnloading.load() : IsProcessOfModule();
    if (isDue) destruction->destructor(destruction->object);
  };
  const int result = __real___cxa_atexit(destroy, new Destruction{destructor, object}, module);
  if (object) StopWindowThreadFirstAtExit();  // which comes here too, without an object
  return result;
}

#ifdef __SANITIZE_THREAD__
// That sanitizer's own forgets the module, and would call into it after it is unloaded.
extern "C" void* __dso_handle;
extern "C" int atexit(void (*function)()) noexcept {
  return __real___cxa_atexit(reinterpret_cast<void (*)(void*)>(function), nullptr, &__dso_handle);
}
#endif

namespace __gnu_cxx {
void __freeres();
}

namespace {

[[gnu::constructor(101)]] void TakeStandardError() {
  if (void* original = dlsym(RTLD_DEFAULT, "stderr")) stderr = *static_cast<_IO_FILE**>(original);
}

// The memory that the C++ library keeps for exceptions when there is no other. Goes when nothing throws any more.
[[gnu::destructor(101)]] void FreeReserves() { __gnu_cxx::__freeres(); }

}  // namespace
