#include "core/events/MEventProcessor.h"

#include "core/events/MEventTarget.h"

void MEventProcessor::ExecuteEvents() {
  for (;;) {
    // The event takes its parameters under the lock that took the entry, so no other thread can destroy it in between.
    MEventLock lock;
    if (m_queue.IsEmpty()) return;
    MEventBase* event = m_queue[0];
    m_queue.Remove(0);
    event->ExecuteQueued(lock);
  }
}

void MEventProcessor::AddEvent(MEventBase* event) {
  MEventLock lock;
  m_queue.Append(event);
}

void MEventProcessor::RemoveEvent(MEventBase* event) {
  MEventLock lock;
  for (int32_t i = 0; i < m_queue.Count();) {
    if (m_queue[i] == event) {
      m_queue.Remove(i);
    } else {
      ++i;
    }
  }
}
