// How many threads the test's process has.
#pragma once

#include <filesystem>

inline int64_t CountThreads() {
  const std::filesystem::directory_iterator threads("/proc/self/task");
  return std::distance(begin(threads), end(threads));
}
