// What a filter remembers of one channel from block to block. It starts from silence, needs no memory besides itself,
// and stays as it is when the filter is designed anew.
#pragma once

#include <array>
#include <cstdint>

struct MIIRFilterRunner {
  // Transposed direct form II. A form that remembers samples instead turns treble into rumble when the gain of a high
  // shelf moves.
  double z1 = 0, z2 = 0;

  void Reset() { z1 = z2 = 0; }
};

// One channel's runners for a cascade that is designed anew while it runs, and then may need others of them.
class MIirStageList {
 public:
  static constexpr int32_t kCapacity = 40;

  // Answers them all, for a cascade that uses those whose bit is set. The others fall silent.
  MIIRFilterRunner* Prepare(uint64_t used) {
    if (const uint64_t left = m_used & ~used)
      for (int32_t i = 0; i < kCapacity; ++i)
        if (left >> i & 1) m_runners[i].Reset();
    m_used = used;
    return Data();
  }
  void Reset() { *this = {}; }
  // As if all that was heard had been so many times as loud.
  void Scale(double factor) {
    for (MIIRFilterRunner& runner : m_runners) {
      runner.z1 *= factor;
      runner.z2 *= factor;
    }
  }

  MIIRFilterRunner* Data() { return m_runners.data(); }
  MIIRFilterRunner& operator[](int32_t index) { return m_runners[index]; }

 private:
  std::array<MIIRFilterRunner, kCapacity> m_runners;
  uint64_t m_used = 0;
};
