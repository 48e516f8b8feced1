/*
 * Blends a tint into a colour through HSV: the tint takes on the colour's brightness first and is
 * then mixed in channel by channel, weighted by its alpha.
 */
#include "styles/tints.h"

#include <initializer_list>

void TintColor(MColor& color, MColor tint, bool withSaturation) {
  uint8_t hue, saturation, value, tintHue, tintSaturation, tintValue;
  color.ToHSV(hue, saturation, value);
  tint.ToHSV(tintHue, tintSaturation, tintValue);
  tint.FromHSV(tintHue, withSaturation ? tintSaturation : saturation, value);
  for (const auto channel : {&MColor::red, &MColor::green, &MColor::blue}) {
    // A channel of 100 with a tint of 200 at alpha 128 becomes 38300 >> 8 = 149. The colour's own
    // alpha is not changed.
    color.*channel = static_cast<uint8_t>((tint.*channel * tint.alpha + color.*channel * (255 - tint.alpha)) >> 8);
  }
}
