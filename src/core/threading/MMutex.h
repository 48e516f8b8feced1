// A recursive lock that keeps to its timeout, and that passes on when the thread that holds it ends.
#pragma once

#include "core/threading/MLock.h"
#include "platform/threads.h"

class MMutex final : public MSynchronizer {
 public:
  int32_t Lock(int32_t timeoutMs) override TRY_ACQUIRE(0) { return m_mutex.Lock(timeoutMs) ? 0 : 1; }
  void Unlock() override RELEASE() { m_mutex.Unlock(); }

 private:
  RobustMutex m_mutex;
};
