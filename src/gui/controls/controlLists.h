// For the lists in which controls keep each other, and which handlers may change while they are walked.
#pragma once

#include <algorithm>
#include <vector>

#include "gui/controls/MControl.h"

// Does nothing when it isn't there.
inline void RemoveFromList(MList<MControl*>& list, const MControl* control) {
  const auto found = std::ranges::find(list, control);
  if (found != list.end()) list.Remove(static_cast<int32_t>(found - list.begin()));
}

// Visits the controls that are in the list now, as far as they still live when their turn comes.
template <class Visit>
void ForEachAlive(const MList<MControl*>& list, Visit visit) {
  std::vector<std::pair<MControl*, MLifeGuard>> controls;
  controls.reserve(list.Count());
  for (MControl* control : list) controls.emplace_back(control, MLifeGuard(*control));
  for (const auto& [control, alive] : controls) {
    if (alive) visit(*control);
  }
}
