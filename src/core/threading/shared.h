// Numbers that are written under a lock, while others who only want to know them read them without:
//
//   WriteShared(band.gain, gain);   under the lock
//   ReadShared(band.gain)           anywhere
//
// Hosts ask for hundreds of values whenever they like, and neither they nor the audio thread shall wait for the other.
#pragma once

#include <atomic>

template <class T>
T ReadShared(const T& number) {
  return std::atomic_ref(const_cast<T&>(number)).load(std::memory_order_relaxed);
}

template <class T>
void WriteShared(T& number, T value) {
  std::atomic_ref(number).store(value, std::memory_order_relaxed);
}
