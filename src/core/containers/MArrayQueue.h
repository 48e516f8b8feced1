// A first-in first-out queue of samples: between the host's blocks and the fixed frames of an analyser, and behind
// every latency. It belongs to one thread. Its storage only grows, so after the first blocks nothing is allocated.
#pragma once

#include <algorithm>
#include <cstring>

#include "core/MObject.h"
#include "core/containers/MList.h"
#include "core/text/Translate.h"

template <class T>
class MArrayQueue : public MObject {
  static_assert(std::is_trivially_copyable_v<T>);

 public:
  // How many values are queued.
  int32_t Count() const { return m_count; }

  void Write(const T* source, int32_t n) {
    if (n > 0) std::memcpy(Append(n), source, n * sizeof(T));
  }
  void WriteRepeated(T value, int32_t n) {
    if (n > 0) std::fill_n(Append(n), n, value);
  }

  // Throws when fewer are queued, and then takes nothing.
  void Read(T* destination, int32_t n) {
    if (m_count < n) throw MException("", Translate("Not enough data in the queue."), MExceptionGeneral);
    if (n > 0) std::memcpy(destination, m_storage.Data() + m_first, n * sizeof(T));
    Discard(n);
  }
  // Drops the oldest n values, or all when there are fewer.
  void Discard(int32_t n) {
    n = std::clamp(n, 0, m_count);
    m_count -= n;
    m_first = m_count ? m_first + n : 0;
  }
  void Clear() { Discard(m_count); }

  // Writing up to n values allocates nothing from now on.
  void Reserve(int32_t n) {
    if (n <= 0) return;
    Append(n);
    m_count -= n;
  }

  // Exactly n zeros, whatever was queued.
  void Refill(int32_t n) {
    Clear();
    WriteRepeated(T(), n);
  }

 private:
  // Room for n more values behind the queued ones.
  T* Append(int32_t n) {
    if (m_first + m_count + n > m_storage.Capacity()) {
      std::copy_n(m_storage.Data() + m_first, m_count, m_storage.Data());
      m_first = 0;
    }
    const int32_t end = m_first + m_count;
    m_storage.AppendFill(end + n - m_storage.Count(), T());
    m_count += n;
    return m_storage.Data() + end;
  }

  MList<T> m_storage;
  int32_t m_first = 0;  // where the oldest value stands
  int32_t m_count = 0;
};

// What stands around a processor that works in frames: its queues and its last frame. The output lags the input by one
// frame.
struct MFrameQueuePair {
  MArrayQueue<float> input;
  MArrayQueue<float> output;
  MList<float> frame;

  void Reset(int32_t frameSize) {
    frame.Truncate(0);
    frame.AppendFill(frameSize, 0.0f);
    input.Clear();
    output.Refill(frameSize);
  }
};
