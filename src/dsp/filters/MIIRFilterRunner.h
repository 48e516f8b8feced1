// What a filter remembers of one channel from block to block: the latest two samples that went in and came out. It
// starts from silence, needs no memory besides itself, and stays as it is when the filter is designed anew. The sound
// then goes on from where it was, without a step.
#pragma once

#include <array>
#include <cstdint>

struct MIIRFilterRunner {
  double x1 = 0, x2 = 0;
  double y1 = 0, y2 = 0;

  void Reset() { *this = {}; }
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

  MIIRFilterRunner* Data() { return m_runners.data(); }
  MIIRFilterRunner& operator[](int32_t index) { return m_runners[index]; }

 private:
  std::array<MIIRFilterRunner, kCapacity> m_runners;
  uint64_t m_used = 0;
};
