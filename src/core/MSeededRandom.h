// Random numbers that a stored seed brings back: the same seed always gives the same sequence.
#pragma once

#include <cstdint>

class MSeededRandom {
 public:
  explicit MSeededRandom(uint64_t seed) : m_state((seed + 1) * (seed * 0xABCDEF12)) {}

  uint64_t Next() { return m_state = m_state * 214013 + 2531011; }

 private:
  uint64_t m_state;
};

// A seed for something new. Different each time, from any thread.
uint64_t DrawSeed();
