// What a filter remembers of one channel from block to block. It starts from silence, needs no memory besides itself,
// and stays as it is when the filter is designed anew.
#pragma once

#include <array>
#include <cstdint>

struct MIIRFilterRunner {
  double z1 = 0, z2 = 0;  // transposed direct form II

  void Reset() { z1 = z2 = 0; }
};

// One channel's runners for a cascade that can change its length.
class MIirStageList {
 public:
  // The most sections that any design makes: both edges of a band shelf, each fading from nine sections to ten.
  static constexpr int32_t kCapacity = 38;

  // Answers the runners for a cascade. Another length than before starts from silence.
  MIIRFilterRunner* Prepare(int32_t count) {
    if (count != m_count) Reset();
    m_count = count;
    return Data();
  }
  void Reset() {
    m_runners = {};
    m_count = 0;
  }

  MIIRFilterRunner* Data() { return m_runners.data(); }
  MIIRFilterRunner& operator[](int32_t index) { return m_runners[index]; }

 private:
  std::array<MIIRFilterRunner, kCapacity> m_runners;
  int32_t m_count = 0;
};
