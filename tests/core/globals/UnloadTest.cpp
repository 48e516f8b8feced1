#include <dlfcn.h>
#include <gtest/gtest.h>

#include <atomic>
#include <filesystem>
#include <thread>

namespace {

int64_t CountThreads() {
  const std::filesystem::directory_iterator threads("/proc/self/task");
  return std::distance(begin(threads), end(threads));
}

TEST(Module, LeavesNothingBehindWhenItIsUnloaded) {
  const int64_t threads = CountThreads();
  for (int round = 0; round < 100; ++round) {
    void* module = dlopen(SERVICE_MODULE, RTLD_NOW | RTLD_LOCAL);
    ASSERT_NE(module, nullptr) << dlerror();
    std::atomic<int> steps = 0;
    reinterpret_cast<void (*)(std::atomic<int>*)>(dlsym(module, "StartService"))(&steps);
    while (steps == 0) std::this_thread::yield();
    dlclose(module);
    ASSERT_EQ(dlopen(SERVICE_MODULE, RTLD_NOW | RTLD_NOLOAD), nullptr) << "still loaded";
  }
  EXPECT_EQ(CountThreads(), threads);
}

}  // namespace
