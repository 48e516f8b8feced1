// How a text lies in its box. When nothing else is said, the lines start at the left and the first one at the top.
#pragma once

#include <cstdint>

enum MTextFlags : int32_t {
  MTextCenter = 1,
  MTextRight = 2,
  MTextJustify = 3,  // lines that go on are spread over the width
  MTextBottom = 4,
  MTextMiddle = 8,
  MTextSingleLine = 16,  // up to the first line feed, however wide
};
