/*
 * One function mirrors a colour's brightness through HSV, so a value of 200 becomes 55; the other
 * blends a mirrored gradient between a colour and its shifted shade.
 */
#include "richtext/shading.h"

#include "graphics/ShiftBrightness.h"
#include "graphics/pixelops/MColorOp.h"

MColor InvertBrightness(MColor color) {
  uint8_t hue, saturation, value;
  color.ToHSV(hue, saturation, value);
  color.FromHSV(hue, saturation, 255 - value);
  return color;
}

void FillShaded(MDrawer& drawer, const MRect& rect, MColor color) {
  constexpr uint8_t kDepth = 16;
  drawer.FillRectangleGradientMirrored(rect, color, ShiftBrightness(color, kDepth), MGradient::Down,
                                       MColorOp::Alphablend);
}
