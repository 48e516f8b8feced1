// The state in which a control, or a part of it, is drawn: a set of these bits in one byte.
#pragma once

#include <cstdint>

enum MDrawState : uint8_t {
  MDrawEnabled = 1,
  MDrawFocused = 2,
  MDrawHighlighted = 4,
  MDrawPressed = 8,
};
