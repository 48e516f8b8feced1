// A number, flag or enumeration that is written under a lock, while others who only want to know it read it without:
//
//   MShared<double> gain = 0;
//   band.gain = 3;          under the lock; so is band = {}
//   Show(band.gain);        anywhere
//
// Hosts ask for hundreds of values whenever they like, and neither they nor the audio thread shall wait for the other.
// It costs no more than the plain number. Each read stands for itself: who needs several values that fit together, or
// one that is sure to be within its limits while settings are loaded, takes the lock.
#pragma once

#include <atomic>

template <class T>
class MShared {
 public:
  MShared() = default;  // has no value yet, like the plain number
  constexpr MShared(T value) : m_value(value) {}
  MShared(const MShared& other) : m_value(other.Get()) {}
  MShared& operator=(const MShared& other) { return *this = other.Get(); }
  MShared& operator=(T value) {
    std::atomic_ref(m_value).store(value, std::memory_order_relaxed);
    return *this;
  }

  T Get() const { return std::atomic_ref(const_cast<T&>(m_value)).load(std::memory_order_relaxed); }
  operator T() const { return Get(); }

 private:
  static_assert(std::atomic_ref<T>::is_always_lock_free && std::atomic_ref<T>::required_alignment == alignof(T));

  T m_value;
};

// The type of its value, for templates that take shared and plain numbers alike.
template <class T>
struct MUnsharedOf {
  using Type = T;
};
template <class T>
struct MUnsharedOf<MShared<T>> {
  using Type = T;
};
template <class T>
using MUnshared = typename MUnsharedOf<T>::Type;
