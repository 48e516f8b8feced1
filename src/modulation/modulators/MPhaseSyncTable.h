// Lets the modulators of a group run together: the first one leads, the others have its phase and speed.
#pragma once

#include <array>
#include <cstdint>

class MPhaseSyncTable {
 public:
  static constexpr int32_t kGroupCount = 4;

  // Before the modulators process a part of a block.
  void Start() { m_leaders = {}; }
  // A modulator of a group, 1 to 4, processes the part: may give it another phase and speed, unless it runs with the
  // host. Any other number is no group.
  void Join(int32_t group, bool runsWithHost, double& phase, double& speed) {
    if (group < 1 || group > kGroupCount) return;
    Leader& leader = m_leaders[group - 1];
    if (!leader.exists) {
      leader = {true, phase, speed};
    } else if (!runsWithHost) {
      phase = leader.phase;
      speed = leader.speed;
    }
  }

 private:
  struct Leader {
    bool exists = false;
    double phase = 0, speed = 0;
  };
  std::array<Leader, kGroupCount> m_leaders;
};
