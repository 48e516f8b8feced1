// The parameters of a band that hosts can automate, in their order.
#pragma once

#include <cstdint>

namespace BandParameter {
enum Index : int32_t {
  Enable,
  Frequency,
  Gain,
  Q,
  Type,
  Harmonics,
  HarmonicsSemitones,
  Dynamics,  // this one and the following ones only for bands with dynamics
  Attack,
  Release,
  Threshold,
  Count,
};
}
