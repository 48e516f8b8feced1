// A recursive lock for what the audio thread shares with others. Whoever waits for it gets it next, the most urgent
// thread first, although another may ask for it again and again. Meanwhile the holder is as urgent as who waits.
#pragma once

#include "core/threading/MLock.h"
#include "core/threading/lockOrder.h"
#include "platform/threads.h"

class MFairLock : public MSynchronizer {
 public:
  explicit MFairLock(MLockOrder place = MLockOrder::Any) : m_place(place) {}

  // Timeout 0 tries once; any other waits as long as it takes.
  int32_t Lock(int32_t timeoutMs) override TRY_ACQUIRE(0) {
    if (timeoutMs != 0) NoteLockWait(m_place, this);
    if (!(timeoutMs == 0 ? m_mutex.TryLock() : m_mutex.Lock())) return 1;
    NoteLockHeld(m_place, this);
    return 0;
  }
  void Unlock() override RELEASE() {
    NoteLockReleased(this);
    m_mutex.Unlock();
  }

 private:
  const MLockOrder m_place;
  FairMutex m_mutex;
};
