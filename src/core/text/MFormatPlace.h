// One numbered place of a format, such as "{0:04}", as the formatter and the parser of formatted text read it.
#pragma once

#include "core/text/MString.h"

struct MFormatPlace {
  static constexpr int32_t kCount = 32;  // the numbers are below this; places with others are ignored

  int32_t number = 0;
  bool isHexadecimal = false;
  bool hasPlus = false;
  int32_t width = 0;
  char16_t pad = ' ';
  int32_t precision = 4;

  // Reads on from behind the '{', and moves `at` behind the '}'. Throws when the format ends before.
  static MFormatPlace Read(const MString& format, int32_t& at);

  bool HasValidNumber() const { return number >= 0 && number < kCount; }
};
