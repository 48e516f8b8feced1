#include "core/text/MFormatPlace.h"

#include <algorithm>

#include "core/MException.h"
#include "core/text/MLocale.h"

MFormatPlace MFormatPlace::Read(const MString& format, int32_t& at) {
  const auto readNumber = [&](int32_t most) {
    int32_t used = 0;
    const int64_t number = MLocale::ParseInt64(format, at, most, 10, &used);
    at += used;
    return static_cast<int32_t>(number);
  };

  constexpr int32_t kWidest = 62;  // what number texts hold
  MFormatPlace place;
  place.number = readNumber(3);
  for (;;) {
    if (at >= format.Length()) {
      throw MException("", "Formatting string ends in an argument specification.", MExceptionGeneral);
    }
    const char16_t specifier = format[at++];
    if (specifier == '}') return place;
    switch (specifier & 0xFF) {
      case 'x': place.isHexadecimal = true; break;
      case '+': place.hasPlus = true; break;
      case ' ':
      case '0':
        place.pad = specifier & 0xFF;
        place.width = std::clamp(readNumber(2), 0, kWidest);
        break;
      case '.': place.precision = std::max(readNumber(2), 0); break;
      default: break;
    }
  }
}
