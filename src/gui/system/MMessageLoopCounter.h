// Counts the message loops and window operations that are running. While one runs, the window procedure leaves the
// posted events to it, and refuses messages that arrive on a thread which has none running.
#pragma once

#include <atomic>
#include <cstdint>

#include "core/MException.h"

class MMessageLoopCounter {
 public:
  // Counts for its scope.
  MMessageLoopCounter() {
    ++s_ofThisThread;
    ++s_total;
  }
  ~MMessageLoopCounter() {
    --s_total;
    --s_ofThisThread;
  }
  MMessageLoopCounter(const MMessageLoopCounter&) = delete;
  MMessageLoopCounter& operator=(const MMessageLoopCounter&) = delete;

  static bool IsAnyRunning() { return s_total > 0; }

  // For the window procedure: throws when only other threads are counted.
  static void CheckNested() {
    if (s_ofThisThread == 0 && IsAnyRunning()) {
      throw MException("", "MessageLoopCounter not available.", MExceptionGeneral);
    }
  }

 private:
  static inline std::atomic<int32_t> s_total = 0;
  static inline thread_local int32_t s_ofThisThread = 0;
};
