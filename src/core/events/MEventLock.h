// The one lock behind all events: handler lists, queued parameters, processor queues. It is taken innermost and never
// held while a handler runs.
#pragma once

#include <atomic>
#include <utility>

#include "core/threading/MLock.h"

// This module's own lock, until a module of the framework that loaded this one hands over its own: all of them then
// share one.
extern std::atomic<MLock*> g_EventLock;

inline MLock& GetEventLock() { return *g_EventLock.load(std::memory_order_acquire); }

// Holds the event lock for its scope.
class SCOPED_CAPABILITY MEventLock {
 public:
  MEventLock() ACQUIRE(GetEventLock()) : m_lock(&GetEventLock()) { m_lock->Lock(-1); }
  ~MEventLock() RELEASE() { Release(); }
  MEventLock(const MEventLock&) = delete;
  MEventLock& operator=(const MEventLock&) = delete;

  // Gives the lock back before the scope ends.
  void Release() RELEASE() {
    if (m_lock) std::exchange(m_lock, nullptr)->Unlock();
  }

 private:
  MLock* m_lock;
};
