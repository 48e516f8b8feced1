/*
 * Turns a colour into hue, saturation and value and back, into hex text and back, and finds black
 * or white to contrast with it. Both ways back from a hue cut the circle into six sectors and
 * leave the placing of the parts to one shared table.
 */
#include "graphics/MColor.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "core/rounding.h"
#include "io/xml/ExchangeColor.h"

void MColor::ToHSV(uint8_t& hue, uint8_t& saturation, uint8_t& value) const {
  const int largest = std::max({red, green, blue});
  const int range = largest - std::min({red, green, blue});
  value = static_cast<uint8_t>(largest);
  // A grey has no hue, and black would divide by zero below.
  if (range == 0) {
    hue = saturation = 0;
    return;
  }
  saturation = static_cast<uint8_t>(range * 255 / largest);
  // Red 255, green 0 and blue 10 give (0 - 10) * 255 / 1530 = -1, which the cast to uint8_t turns
  // into 255.
  const auto sixth = [&](int from, int to) { return (to - from) * 255 / (6 * range); };
  // A hue below red comes in again from above.
  hue = static_cast<uint8_t>(largest == red     ? sixth(blue, green)
                             : largest == green ? 85 + sixth(red, blue)
                                                : 170 + sixth(green, red));
}

void MColor::SetFromSector(int sector, uint8_t value, uint8_t low, uint8_t falling, uint8_t rising) {
  const uint8_t parts[6][3] = {{value, rising, low},  {falling, value, low}, {low, value, rising},
                               {low, falling, value}, {rising, low, value},  {value, low, falling}};
  red = parts[sector][0];
  green = parts[sector][1];
  blue = parts[sector][2];
}

void MColor::FromHSV(uint8_t hue, uint8_t saturation, uint8_t value) {
  // Hue 43 gives 258: sector 1, fraction 2. With saturation and value 255 the parts become 253,
  // 255 and 0.
  const int place = hue * 6;
  const int fraction = place & 255;
  // The + 1 lets value 255 count as 256, so that dimming by 0 gives the value back.
  const auto dim = [&](int by) { return static_cast<uint8_t>((255 - by) * (value + 1) >> 8); };
  if (saturation == 0) {
    red = green = blue = value;
  } else {
    SetFromSector(place >> 8, value, dim(saturation), dim((saturation + 1) * fraction >> 8),
                  dim((saturation + 1) * (255 - fraction) >> 8));
  }
}

void MColor::FromHSVFloat(float hue, float saturation, float value) {
  const float place = hue * 6;
  if (saturation == 0) {
    red = green = blue = static_cast<uint8_t>(RoundHalfUp(std::floor(value * 255.0)));
  } else if (place > -1 && place < 6) {
    const int sector = static_cast<int>(place);
    const double fraction = place - sector;
    const auto dim = [&](double by) {
      return static_cast<uint8_t>(RoundHalfUp(static_cast<float>(value * (1 - by)) * 255.0));
    };
    SetFromSector(sector, dim(0), dim(saturation), dim(saturation * fraction), dim(saturation * (1 - fraction)));
  }
}

void MColor::FromHexText(const MString& text) { *this = std::bit_cast<MColor>(ColorFromHexText(text)); }

MString MColor::ToHexText() const { return ColorToHexText(std::bit_cast<uint32_t>(*this)); }

MColor MColor::GetContrastColor() const {
  // The weights add up to 65535. Pure green comes to 149 and gets black, pure red to 76 and gets
  // white.
  const bool isBright = (19595 * red + 38469 * green + 7471 * blue) / 65536 >= 128;
  return isBright ? MColor(0, 0, 0) : MColor(255, 255, 255);
}
