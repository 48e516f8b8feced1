// What each channel mode does to a pair of channels before and after the effect.
#pragma once

#include "values/Enumerations.h"

// The channels that the effect processes.
enum class MChannelMode : int32_t { LeftRight, Left, Right, Mid, Side, MidSide, LeftRightNegative, Surround };
MEMBER_NAMES(MChannelMode, "Left + Right", "Left", "Right", "Mono", "Stereo", "Mono + Stereo", "Left + Right (neg)",
             "Surround");

struct MChannelModeTraits {
  int32_t channels;           // the mode has
  int32_t processedChannels;  // of them; the others pass through
  bool isMidSide;             // the pair becomes its sum and difference
  bool isSwapped;             // the second channel is the one that is processed
  bool isRightNegated;        // on the way in only

  // Whether the mode has no meaning for other numbers of channels.
  bool NeedsPair() const { return isMidSide || isRightNegated; }
};

inline const MChannelModeTraits& GetTraits(MChannelMode mode) {
  static constexpr MChannelModeTraits kTraits[] = {
      {2, 2, false, false, false},  // LeftRight
      {2, 1, false, false, false},  // Left
      {2, 1, false, true, false},   // Right
      {2, 1, true, false, false},   // Mid
      {2, 1, true, true, false},    // Side
      {2, 2, true, false, false},   // MidSide
      {2, 2, false, false, true},   // LeftRightNegative
      {8, 8, false, false, false},  // Surround
  };
  static_assert(std::size(kTraits) == kMemberCount<MChannelMode>, "each mode has its traits");
  return kTraits[static_cast<int32_t>(mode)];
}
