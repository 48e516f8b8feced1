// Moves parameters smoothly from the values that they had in the last block to those that were set since. The block is
// processed in parts:
//
//   if (interpolation.Prepare(n)) { ...part... Process(part's length); ...part... Finish(); }
//
// In a very long block they arrive long before its end. Where one of them goes so far that it had better jump, they all
// do: they were set together, and one may make up for the other.
//
// Runs on the audio thread under the processing lock.
#pragma once

#include "core/containers/MList.h"

class AutomationAdapter;
class MAudioPlugin;

class MParameterInterpolation {
 public:
  explicit MParameterInterpolation(MAudioPlugin& plugin) : m_plugin(plugin) {}

  // Looks through the adapters for parameters that take part.
  void Rebuild();

  // Before a block of n samples: takes the parameters that changed back to their old values. False when there are none.
  bool Prepare(int32_t n);
  // Between two parts: n samples have passed.
  void Process(int32_t n);
  // Behind the block, or what became of it: gives the parameters the values that were set.
  void Finish();
  // Behind every block: what modulators have set was heard, and the next block starts from there.
  void TakeValues();

 private:
  struct InterpolationEntry {
    AutomationAdapter* adapter;
    int32_t index;  // the adapter's number for the parameter
    double start;   // what it was at the end of the last block
    double target = 0.0;
    bool isChanging = false;
  };
  // The entries of one adapter.
  struct AdapterEntries {
    AutomationAdapter* adapter;
    int32_t first;
    int32_t end;
    uint32_t seenChanges = 0;
  };

  // Looks at the parameters of the adapters that may have changed since the last time.
  template <class Visitor>
  void VisitChanged(Visitor visit);

  MAudioPlugin& m_plugin;
  MList<InterpolationEntry> m_entries;
  MList<AdapterEntries> m_adapters;
  bool m_isRunning = false;
  int32_t m_length = 0;  // of the way, in samples
  int32_t m_passed = 0;
};
