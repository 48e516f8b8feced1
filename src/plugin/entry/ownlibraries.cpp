// The module holds its own copies of the libraries that it stands on, see tessivar_module in src/CMakeLists.txt. This
// is what they need for it.
#include <dlfcn.h>

struct _IO_FILE;

// libpng's archive is made for programs: it expects `stderr` near its own code. The module has one there, which is the
// C library's.
extern "C" {
[[gnu::visibility("hidden")]] _IO_FILE* stderr;
}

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
