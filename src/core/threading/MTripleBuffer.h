// Hands the latest state of something from one thread to another. Neither ever waits for the other, or allocates:
//
//   buffer.GetBack() = state;      the writer fills its place ...
//   buffer.Publish();              ... and gives it away for another one
//   show(buffer.GetFront());       the reader gets what was published last, as often as it asks
//
// One thread at a time writes, and one reads.
#pragma once

#include <atomic>
#include <cstdint>

template <class T>
class MTripleBuffer {
 public:
  T& GetBack() { return m_places[m_back]; }
  void Publish() { m_back = m_between.exchange(m_back | kNew, std::memory_order_acq_rel) & ~kNew; }

  const T& GetFront() {
    if (m_between.load(std::memory_order_relaxed) & kNew)
      m_front = m_between.exchange(m_front, std::memory_order_acq_rel) & ~kNew;
    return m_places[m_front];
  }

  // Changes all places, while neither thread uses them.
  template <class Change>
  void ForEach(Change change) {
    for (T& place : m_places) change(place);
  }

 private:
  static constexpr uint8_t kNew = 4;  // nobody has read it yet

  T m_places[3] = {};
  uint8_t m_back = 0;
  uint8_t m_front = 1;
  std::atomic<uint8_t> m_between{2};
};
