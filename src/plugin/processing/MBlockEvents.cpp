/*
 * Gathers events under a lock and gives them to the processing thread by swapping two vectors, so
 * that the lock is held only briefly. StartBlock must come first in each block: it sorts the
 * events by where they start, and FindSliceEnd and Take then walk that list from m_next without
 * the lock.
 */
#include "plugin/processing/MBlockEvents.h"

#include <algorithm>
#include <tuple>

namespace {

bool IsSameParameter(const MBlockEvent& a, const MBlockEvent& b) {
  return a.kind == MBlockEvent::Parameter && b.kind == MBlockEvent::Parameter && a.number == b.number;
}

}  // namespace

MBlockEvents::MBlockEvents() {
  // Add stops at kMost, so with both vectors reserved it doesn't allocate, also after a swap.
  m_coming.reserve(kMost);
  m_events.reserve(kMost);
}

void MBlockEvents::Add(MBlockEvent event) {
  const MLockGuard guard(&m_lock);
  // Points of automation that no slice could tell apart are one.
  Waiting* const last = m_coming.empty() ? nullptr : &m_coming.back();
  // Measured from where the last event starts, so merging can't go on without end: after one at
  // 100, points up to 131 join it and 132 is a new event.
  const bool isClose = last && IsSameParameter(*last, event) && event.offset >= last->offset &&
                       event.offset < last->lineStart + kShortestSlice;
  if (isClose) {
    last->offset = event.offset;
    last->value = event.value;
    return;
  }
  if (m_coming.size() < kMost) {
    m_coming.push_back({event, m_coming.size()});
    return;
  }
  const auto isSame = [&](const Waiting& other) { return IsSameParameter(other, event); };
  const auto found = std::find_if(m_coming.rbegin(), m_coming.rend(), isSame);
  if (found != m_coming.rend()) found->value = event.value;
}

bool MBlockEvents::HasLater() {
  const MLockGuard guard(&m_lock);
  return std::ranges::any_of(m_coming, [](const Waiting& event) { return event.offset > 0; });
}

void MBlockEvents::Postpone() {
  const MLockGuard guard(&m_lock);
  // With both at 0 there is no line left to follow, and the value applies at once.
  for (Waiting& event : m_coming) event.offset = event.lineStart = 0;
}

void MBlockEvents::StartBlock() {
  m_events.clear();
  m_next = 0;
  {
    const MLockGuard guard(&m_lock);
    std::swap(m_events, m_coming);
  }
  const auto isEarlier = [](const Waiting& a, const Waiting& b) {
    return std::tie(a.lineStart, a.order) < std::tie(b.lineStart, b.order);
  };
  if (!std::ranges::is_sorted(m_events, isEarlier)) std::ranges::sort(m_events, isEarlier);
}

int32_t MBlockEvents::FindSliceEnd(int32_t start, int32_t end) const {
  // With start 0 and end 512, a line from 0 to 300 shortens the slice to 64, and an event at 40
  // then cuts it to 40.
  for (size_t i = m_next; i < m_events.size(); ++i) {
    const Waiting& event = m_events[i];
    if (event.isDone) continue;
    if (event.lineStart >= start + kShortestSlice) return std::min(end, event.lineStart);
    // What it changes is heard soon, also in a long block. What comes without a place moves through the whole block.
    if (event.offset > 0 && end > start + kLineSlice + kShortestSlice) end = start + kLineSlice;
  }
  return end;
}
