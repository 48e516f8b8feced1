// The host's tempo and place in the song at the start of a block. Effects read it in place.
#pragma once

#include <cstdint>

struct MHostTimeRecord {
  double tempo = 120.0;    // beats per minute
  double position = -1.0;  // in beats; this and what follows is -1 while the host doesn't play
  double barStart = -1.0;
  int32_t numerator = -1;
  int32_t denominator = -1;
};
static_assert(sizeof(MHostTimeRecord) == 32);
