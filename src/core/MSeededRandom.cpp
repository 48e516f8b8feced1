/*
 * Draws seeds from a single generator, started from the clock at the first call; a mutex makes
 * threads take turns.
 */
#include "core/MSeededRandom.h"

#include <chrono>
#include <mutex>

uint64_t DrawSeed() {
  static std::mutex mutex;
  std::lock_guard lock(mutex);
  using std::chrono::microseconds;
  static MSeededRandom seeds(
      std::chrono::duration_cast<microseconds>(std::chrono::system_clock::now().time_since_epoch()).count());
  return seeds.Next();
}
