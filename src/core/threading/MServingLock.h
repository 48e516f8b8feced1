// A fair lock for those who may not wait for it, too. They leave a request, and whoever holds the lock sees to that:
// when it has taken it, and before it lets it go.
//
//   MServingLock lock{MLockOrder::Processing, [this] { SetWhatWaits(); }};
//   m_waiting = value;
//   lock.Request();
#pragma once

#include <atomic>
#include <cassert>
#include <functional>
#include <thread>

#include "core/threading/MFairLock.h"

class MServingLock final : public MFairLock {
 public:
  // What a request asks for. Runs under the lock, on any thread.
  MServingLock(MLockOrder place, std::function<void()> serve) : MFairLock(place), m_serve(std::move(serve)) {}

  int32_t Lock(int32_t timeoutMs) override TRY_ACQUIRE(0) {
    if (MFairLock::Lock(timeoutMs) != 0) return 1;
    if (++m_depth == 1) {
      m_holder = std::this_thread::get_id();
      Serve();
    }
    return 0;
  }
  void Unlock() override RELEASE() {
    const bool isLast = m_depth == 1;
    if (isLast) {
      Serve();
      m_holder = std::thread::id();
    }
    --m_depth;
    MFairLock::Unlock();
    // One may have come at the last moment, and found the lock taken.
    if (isLast && m_isRequested) Request();
  }

  // For what must be done under it, or must not. Debug and sanitized builds end the process where that isn't so.
  void AssertHeld() const ASSERT_CAPABILITY(this) { Assert(true); }
  void AssertNotHeld() const EXCLUDES(this) { Assert(false); }

  // Never waits. When the lock is free, it is done on return.
  void Request() {
    m_isRequested = true;
    if (Lock(0) == 0) Unlock();
  }

 private:
  void Assert([[maybe_unused]] bool isHeld) const {
#ifdef TESSIVAR_DEBUG
    assert((m_holder == std::this_thread::get_id()) == isHeld);
#endif
  }
  void Serve() REQUIRES(this) {
    if (m_isRequested.load(std::memory_order_relaxed) && m_isRequested.exchange(false)) m_serve();
  }

  std::function<void()> m_serve;
  std::atomic<bool> m_isRequested = false;
  int32_t m_depth GUARDED_BY(this) = 0;  // how often its holder has taken it
  std::atomic<std::thread::id> m_holder;
};
