#include "core/threading/MSemaphore.h"

#include <chrono>

int32_t MSemaphore::Lock(int32_t timeoutMs) {
  std::unique_lock lock(m_mutex);
  const auto isReleased = [this] { return m_count > 0; };
  if (timeoutMs < 0) {
    m_changed.wait(lock, isReleased);
  } else if (!m_changed.wait_for(lock, std::chrono::milliseconds(timeoutMs), isReleased)) {
    return 1;
  }
  --m_count;
  return 0;
}

void MSemaphore::Unlock() {
  // Notified under the lock: the thread that wakes may be about to destroy this.
  std::lock_guard lock(m_mutex);
  if (m_count < INT32_MAX) ++m_count;
  m_changed.notify_one();
}
