// Where a level meter takes its values in. The editor's meters implement it. Called on the audio thread.
#pragma once

#include <cstdint>

class MMeterInput {
 public:
  // The largest value of so many samples.
  virtual void AddPeak(int32_t channel, double value, int32_t samples) = 0;
  // For meters that show a range: its other end.
  virtual void AddSecondPeak(int32_t channel, double value, int32_t samples) = 0;

 protected:
  ~MMeterInput() = default;
};
