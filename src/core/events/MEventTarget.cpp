#include "core/events/MEventTarget.h"

#include <algorithm>

MEventTarget::~MEventTarget() {
  MEventLock lock;
  while (!m_events.IsEmpty()) m_events[0]->Disconnect(this);
}

void MEventTarget::AddEvent(MEventBase* event) {
  MEventLock lock;
  if (std::find(m_events.begin(), m_events.end(), event) == m_events.end()) m_events.Append(event);
}

void MEventTarget::RemoveEvent(MEventBase* event) {
  MEventLock lock;
  const auto found = std::find(m_events.begin(), m_events.end(), event);
  if (found != m_events.end()) m_events.Remove(static_cast<int32_t>(found - m_events.begin()));
}
