#include "richtext/shading.h"

#include "graphics/ShiftBrightness.h"
#include "graphics/pixelops/MColorOp.h"

MColor InvertBrightness(MColor colour) {
  uint8_t hue, saturation, value;
  colour.ToHSV(hue, saturation, value);
  colour.FromHSV(hue, saturation, 255 - value);
  return colour;
}

void FillShaded(MDrawer& drawer, const MRect& rect, MColor colour) {
  constexpr uint8_t kDepth = 16;
  drawer.FillRectangleGradientMirrored(rect, colour, ShiftBrightness(colour, kDepth), MGradient::Down,
                                       MColorOp::Alphablend);
}
