// The pseudo-random numbers behind everything that the user randomises: parameters, presets, waveforms. One sequence
// for the whole module; threads that draw at the same time may get the same number.
#pragma once

#include <atomic>
#include <cstdint>

// Starts at the millisecond clock when the module is loaded.
extern std::atomic<uint32_t> g_RandomState;

class MRandom {
 public:
  // 0 to 65535. Many callers use the lowest 15 bits.
  static uint32_t Next() {
    const uint32_t state = g_RandomState.load(std::memory_order_relaxed) * 214013 + 2531011;
    g_RandomState.store(state, std::memory_order_relaxed);
    return state >> 16;
  }
  // 0 to 1, from the lowest 15 bits.
  static double NextFraction() { return (Next() & 0x7FFF) / 32767.0; }
};
