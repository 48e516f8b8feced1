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

// What an edit has changed, as far as hosts care: one BandParameter, or one of these.
inline constexpr int32_t kWholeBand = -1;
inline constexpr int32_t kNoBandParameter = -2;
