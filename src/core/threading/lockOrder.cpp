/*
 * Keeps a list of the locks that each thread holds, and aborts the process when a thread is about
 * to wait for one whose place comes before that of a lock it holds.
 */
#include "core/threading/lockOrder.h"

#ifdef TESSIVAR_DEBUG
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <span>

namespace {

// Audio threads come here, too, so it allocates nothing. Locks are recursive: one may stand here more than once.
struct HeldLock {
  MLockOrder place;
  const void* lock;
};
constexpr int32_t kMost = 64;
thread_local HeldLock t_held[kMost];
thread_local int32_t t_count = 0;

}  // namespace

void NoteLockWait(MLockOrder place, const void* lock) {
  if (place == MLockOrder::Any) return;
  const std::span held(t_held, t_count);
  // A thread can't block on a lock that it already holds, so taking it again is right in any
  // order.
  if (std::ranges::find(held, lock, &HeldLock::lock) != held.end()) return;
  // With Processing (4) held, waiting for State (2) aborts; an equal place passes.
  const auto behind = std::ranges::find_if(held, [&](const HeldLock& other) { return other.place > place; });
  if (behind == held.end()) return;
  std::fprintf(stderr, "A thread waits for lock %d while it holds lock %d: see core/threading/lockOrder.h\n",
               static_cast<int>(place), static_cast<int>(behind->place));
  std::abort();
}

void NoteLockHeld(MLockOrder place, const void* lock) {
  if (place != MLockOrder::Any && t_count < kMost) t_held[t_count++] = {place, lock};
}

void NoteLockReleased(const void* lock) {
  // Searches from the newest entry back, so a recursive lock loses its latest one.
  for (int32_t i = t_count - 1; i >= 0; --i) {
    if (t_held[i].lock != lock) continue;
    std::copy(t_held + i + 1, t_held + t_count, t_held + i);
    --t_count;
    return;
  }
}
#endif
