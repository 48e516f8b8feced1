#include "richtext/shading.h"

#include "graphics/pixelops/MColorOp.h"

MColor InvertBrightness(MColor colour) {
  uint8_t hue, saturation, value;
  colour.ToHSV(hue, saturation, value);
  colour.FromHSV(hue, saturation, 255 - value);
  return colour;
}

void FillShaded(MDrawer& drawer, const MRect& rect, MColor colour) {
  const int32_t value = std::max({colour.red, colour.green, colour.blue});
  const int32_t shaded = value >= 128 ? value - 16 : value + 16;
  const auto shade = [&](uint8_t part) { return static_cast<uint8_t>(value > 0 ? part * shaded / value : shaded); };
  drawer.FillRectangleGradientMirrored(rect, colour,
                                       {shade(colour.red), shade(colour.green), shade(colour.blue), colour.alpha},
                                       MGradient::Down, MColorOp::Alphablend);
}
