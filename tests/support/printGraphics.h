// Lets GoogleTest print colours and places.
#pragma once

#include <ostream>

#include "graphics/MColor.h"
#include "graphics/MRect.h"

inline std::ostream& operator<<(std::ostream& out, MColor c) {
  // The unary plus makes each channel an int; as a uint8_t it would be streamed as a character, 65
  // as "A".
  return out << "(" << +c.red << ", " << +c.green << ", " << +c.blue << ", " << +c.alpha << ")";
}

inline std::ostream& operator<<(std::ostream& out, const MRect& r) {
  return out << "(" << r.left << ", " << r.top << ")-(" << r.right << ", " << r.bottom << ")";
}
