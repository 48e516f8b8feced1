// The lock that guards nearly everything two threads share, and the guard that takes it for a scope:
//
//   MLockGuard guard(&m_lock, -1);   waits as long as it takes
//   MLockGuard guard(&m_lock, 0);    throws at once when another thread holds it
//   MTryLockGuard guard(&m_lock);    the same without throwing
#pragma once

#include <cstdint>
#include <mutex>

#include "core/MException.h"
#include "core/threading/lockChecks.h"

// What can be locked. Nobody deletes through it.
class CAPABILITY("lock") MSynchronizer {
 public:
  // 0 when it was acquired. The timeout is in milliseconds, -1 waits without limit.
  virtual int32_t Lock(int32_t timeoutMs) TRY_ACQUIRE(0) = 0;
  virtual void Unlock() RELEASE() = 0;
  // For the compiler alone: this thread holds it, though the compiler can't see that.
  void AssertHeld() const ASSERT_CAPABILITY(this) {}

 protected:
  ~MSynchronizer() = default;
};

// Recursive: the thread that holds it may take it again, and releases it as often. A global one is ready before the
// first constructor runs, and stays so after the last destructor.
class MLock final : public MSynchronizer {
 public:
  constexpr MLock() = default;

  // Timeout 0 tries once; any other waits as long as it takes.
  int32_t Lock(int32_t timeoutMs) override TRY_ACQUIRE(0) {
    if (timeoutMs == 0) return m_mutex.try_lock() ? 0 : 1;
    m_mutex.lock();
    return 0;
  }
  void Unlock() override RELEASE() { m_mutex.unlock(); }

 private:
  std::recursive_mutex m_mutex;
};

// Holds a lock for its scope; with a null lock it does nothing. Throws "Could not acquire mutex.".
class SCOPED_CAPABILITY MLockGuard {
 public:
  explicit MLockGuard(MSynchronizer* lock, int32_t timeoutMs = -1) ACQUIRE(lock) : m_lock(lock) {
    if (lock && lock->Lock(timeoutMs) != 0) throw MException("", "Could not acquire mutex.", MExceptionGeneral);
  }
  ~MLockGuard() RELEASE() {
    if (m_lock) m_lock->Unlock();
  }
  MLockGuard(const MLockGuard&) = delete;
  MLockGuard& operator=(const MLockGuard&) = delete;

 private:
  MSynchronizer* m_lock;
};

// Holds a lock for its scope if it was free: test it. For the audio thread, which neither waits nor throws.
class SCOPED_CAPABILITY MTryLockGuard {
 public:
  explicit MTryLockGuard(MSynchronizer* lock) EXCLUDES(lock) : m_lock(lock->Lock(0) == 0 ? lock : nullptr) {}
  ~MTryLockGuard() RELEASE() {
    if (m_lock) m_lock->Unlock();
  }
  MTryLockGuard(const MTryLockGuard&) = delete;
  MTryLockGuard& operator=(const MTryLockGuard&) = delete;

  explicit operator bool() const TRY_ACQUIRE(true) { return m_lock != nullptr; }

 private:
  MSynchronizer* m_lock;
};
