// A recursive lock for what the audio thread shares with others. Whoever waits for it gets it next, the most urgent
// thread first, although another may ask for it again and again. Meanwhile the holder is as urgent as who waits.
#pragma once

#include "core/threading/MLock.h"
#include "platform/threads.h"

class MFairLock : public MSynchronizer {
 public:
  // Timeout 0 tries once; any other waits as long as it takes.
  int32_t Lock(int32_t timeoutMs) override TRY_ACQUIRE(0) {
    return (timeoutMs == 0 ? m_mutex.TryLock() : m_mutex.Lock()) ? 0 : 1;
  }
  void Unlock() override RELEASE() { m_mutex.Unlock(); }

 private:
  FairMutex m_mutex;
};
