// Lets the modulators of a group run together: in a block they all have the phase and the speed of one of them.
#pragma once

#include <array>
#include <cstdint>

class MPhaseSyncTable {
 public:
  static constexpr int32_t kGroupCount = 4;

  // Before the modulators process a block.
  void Advance();
  // A modulator of a group, 1 to 4, processes a block of n samples: may give it another phase and speed. Any other
  // number is no group. The speed is in cycles a sample.
  void SyncPhase(int32_t group, double& phase, double& speed, int32_t n);

 private:
  struct LFOSyncEntry {
    bool isClaimed = false;     // by a member with a speed of its own
    int32_t calls = 0;          // in this block
    int32_t claimPosition = 0;  // which call claimed it
    double startPhase = 0;
    double endPhase = 0;
    double speed = 0;
  };
  std::array<LFOSyncEntry, kGroupCount> m_entries;
};
