/*
 * Gives callers with the same group number a common phase and speed. A caller whose speed differs
 * may claim the group, and its place in the order of calls is remembered so that the claim lapses
 * when that place comes round again.
 */
#include "modulation/modulators/MPhaseSyncTable.h"

#include <cmath>

void MPhaseSyncTable::Advance() {
  for (LFOSyncEntry& entry : m_entries) {
    if (entry.calls < entry.claimPosition) entry.isClaimed = false;
    entry.startPhase = entry.endPhase;
    entry.calls = 0;
  }
}

void MPhaseSyncTable::SyncPhase(int32_t group, double& phase, double& speed, int32_t n) {
  if (group < 1 || group > kGroupCount) return;
  LFOSyncEntry& entry = m_entries[group - 1];
  if (entry.calls == entry.claimPosition) {
    entry.claimPosition = 0;
    entry.isClaimed = false;
  }
  const bool isClaiming = entry.speed != speed && !entry.isClaimed;
  if (isClaiming) {
    entry.isClaimed = true;
    entry.claimPosition = entry.calls;
    entry.speed = speed;
  }
  speed = entry.speed;
  if (isClaiming || entry.calls == 0) {
    entry.startPhase = phase;
    // The phase wraps after n samples: 100 * 0.001 + 0.95 = 1.05 leaves 0.05.
    entry.endPhase = std::fmod(n * speed + phase, 1);
  } else {
    phase = entry.startPhase;
  }
  ++entry.calls;
}
