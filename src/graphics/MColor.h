// A colour, and a pixel as bitmaps store it: straight, not multiplied by its alpha. Alpha 255 is opaque.
#pragma once

#include <cstdint>

class MBitmap;
class MString;
enum class MColorOp : int32_t;

class MColor {
 public:
  constexpr MColor() = default;
  constexpr MColor(uint8_t redPart, uint8_t greenPart, uint8_t bluePart, uint8_t alphaPart = 255)
      : blue(bluePart), green(greenPart), red(redPart), alpha(alphaPart) {}

  // Each from 0 to 255; hue 0 is red, 85 green and 170 blue.
  void ToHSV(uint8_t& hue, uint8_t& saturation, uint8_t& value) const;
  // These leave the alpha as it is. The second takes numbers from 0 to 1, and for a hue of 1 does nothing.
  void FromHSV(uint8_t hue, uint8_t saturation, uint8_t value);
  void FromHSVFloat(float hue, float saturation, float value);

  // RRGGBBAA. Any other length than 8 is read as RRGGBB, opaque.
  void FromHexText(const MString& text);
  MString ToHexText() const;

  // The same colour with its alpha scaled by an opacity from 0 to 255.
  constexpr MColor Faded(int32_t opacity) const {
    return {red, green, blue, static_cast<uint8_t>(opacity * (alpha + 1) >> 8)};
  }
  // The opposite colour, with the same alpha.
  constexpr MColor Inverted() const {
    return {static_cast<uint8_t>(~red), static_cast<uint8_t>(~green), static_cast<uint8_t>(~blue), alpha};
  }

  // Black or white, whichever can be read on this colour.
  MColor GetContrastColor() const;

  // Draws this colour over one pixel, which must lie inside the bitmap. Coverage 255 is all of it. Include
  // graphics/pixelops/blend.h to use it.
  template <MColorOp op>
  void BlendPixel(MBitmap& target, int32_t x, int32_t y, uint8_t coverage = 255) const;

  bool operator==(const MColor&) const = default;

  uint8_t blue = 0;
  uint8_t green = 0;
  uint8_t red = 0;
  uint8_t alpha = 0;

 private:
  // The circle of hues has six sectors. In each, one part is the value, one is low, and one rises or falls.
  void SetFromSector(int sector, uint8_t value, uint8_t low, uint8_t falling, uint8_t rising);
};
static_assert(sizeof(MColor) == 4);
