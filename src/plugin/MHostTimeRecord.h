// The host's tempo and place in the song at the start of a block. Effects read it in place.
#pragma once

#include <cmath>
#include <cstdint>

struct MHostTimeRecord {
  static constexpr double kUnknown = NAN;

  double tempo = 120.0;        // beats per minute
  double position = kUnknown;  // in beats, below 0 in a pick-up; unknown while the host doesn't play
  double barStart = -1.0;      // this and what follows is -1 then
  int32_t numerator = -1;
  int32_t denominator = -1;

  bool HasPosition() const { return !std::isnan(position); }
};
static_assert(sizeof(MHostTimeRecord) == 32);
