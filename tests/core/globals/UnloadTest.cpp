/*
 * Loads a module, starts its service and unloads it a hundred times, and checks that no thread
 * stays behind.
 */
#include <dlfcn.h>
#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "support/CountThreads.h"

namespace {

TEST(Module, LeavesNothingBehindWhenItIsUnloaded) {
  const int64_t threads = CountThreads();
  for (int round = 0; round < 100; ++round) {
    void* module = dlopen(SERVICE_MODULE, RTLD_NOW | RTLD_LOCAL);
    ASSERT_NE(module, nullptr) << dlerror();
    std::atomic<int> steps = 0;
    reinterpret_cast<void (*)(std::atomic<int>*)>(dlsym(module, "StartService"))(&steps);
    while (steps == 0) std::this_thread::yield();
    dlclose(module);
    // RTLD_NOLOAD gives a handle only if the module is still in memory, so null proves that
    // dlclose really removed it.
    ASSERT_EQ(dlopen(SERVICE_MODULE, RTLD_NOW | RTLD_NOLOAD), nullptr) << "still loaded";
  }
  EXPECT_EQ(CountThreads(), threads);
}

}  // namespace
