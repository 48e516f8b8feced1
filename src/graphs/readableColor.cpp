/*
 * Takes a text value of 128 or more as the sign of dark plots; then caps saturation at 160 and
 * lifts value to at least 235.
 */
#include "graphs/readableColor.h"

#include <algorithm>

#include "graphics/drawer/MDrawer.h"

MColor GetReadableColor(MColor deep, MDrawer& drawer) {
  uint8_t hue, saturation, value;
  drawer.GetColor(MStdColor::Text).ToHSV(hue, saturation, value);
  if (value < 128) return deep;
  deep.ToHSV(hue, saturation, value);
  deep.FromHSV(hue, std::min<uint8_t>(saturation, 160), std::max<uint8_t>(value, 235));
  return deep;
}
