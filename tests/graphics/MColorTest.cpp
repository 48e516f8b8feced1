/*
 * Pins how MColor converts to and from hue, saturation and value, how it reads and writes
 * hexadecimal text, and which contrast colour it picks. The first test runs through a grid of
 * colours and compares one checksum, so any change in rounding shows; the others go through single
 * cases.
 */
#include <gtest/gtest.h>
#include <zlib.h>

#include "graphics/MColor.h"
#include "support/print.h"
#include "support/printGraphics.h"

namespace {

// Every fifth level of red, green and blue, there and back.
TEST(MColor, KeepsItsColorsThroughHueAndSaturation) {
  std::string colors;
  for (int i = 0; i < 52 * 52 * 52; ++i) {
    // Levels run from 0 to 51 * 5 = 255, with blue changing fastest.
    const auto part = [](int level) { return static_cast<uint8_t>(level % 52 * 5); };
    const MColor color(part(i / 52 / 52), part(i / 52), part(i));
    uint8_t hue, saturation, value;
    color.ToHSV(hue, saturation, value);
    // Hue, saturation and value say nothing about alpha, so the 7 must survive.
    MColor back(0, 0, 0, 7);
    back.FromHSV(hue, saturation, value);
    EXPECT_EQ(back.alpha, 7);
    for (const uint8_t byte : {back.red, back.green, back.blue}) colors.push_back(static_cast<char>(byte));
  }
  EXPECT_EQ(crc32(0, reinterpret_cast<const Bytef*>(colors.data()), static_cast<uInt>(colors.size())), 0xE14B6FBE);

  uint8_t hue, saturation, value;
  MColor(255, 0, 10).ToHSV(hue, saturation, value);
  EXPECT_EQ(hue, 255);  // just below red
}

TEST(MColor, TakesHueAndSaturationAsNumbers) {
  const struct {
    float hue, saturation, value;
    MColor result;
  } cases[] = {
      {0, 1, 1, {255, 0, 0}},       {1 / 3.0f, 1, 1, {0, 255, 0}}, {0, 0, 0.5f, {127, 127, 127}},
      {0, 1, 0.5f, {128, 0, 0}},    {1, 1, 1, {1, 2, 3}},          {0.5f, 0.5f, 1, {128, 255, 255}},
      {0.25f, 1, 1, {128, 255, 0}}, {-1, 1, 1, {1, 2, 3}},
  };
  for (const auto& c : cases) {
    MColor color(1, 2, 3);
    // Hues of 1 and -1 are out of range and leave the colour as it was. Half of 255 becomes 127 in
    // grey but 128 in red.
    color.FromHSVFloat(c.hue, c.saturation, c.value);
    EXPECT_EQ(color, c.result) << c.hue << " " << c.saturation << " " << c.value;
  }
}

TEST(MColor, IsStoredAsText) {
  const struct {
    const char* text;
    MColor color;
    const char* stored;
  } cases[] = {{"FF8000", {255, 128, 0}, "FF8000FF"},
               {"ff800080", {255, 128, 0, 128}, "FF800080"},
               {"8000", {0, 128, 0}, "008000FF"},
               {"", {0, 0, 0}, "000000FF"},
               {"01020304", {1, 2, 3, 4}, "01020304"}};
  for (const auto& c : cases) {
    MColor color;
    // The digits form one number, so "8000" has no red; up to six of them give an opaque colour.
    color.FromHexText(c.text);
    EXPECT_EQ(color, c.color) << c.text;
    EXPECT_EQ(color.ToHexText(), MString(c.stored));
  }
}

TEST(MColor, ContrastsWithBlackOrWhite) {
  EXPECT_EQ(MColor(255, 255, 0).GetContrastColor(), MColor(0, 0, 0));
  // The alpha of 9 isn't passed on: the result is opaque.
  EXPECT_EQ(MColor(0, 0, 255, 9).GetContrastColor(), MColor(255, 255, 255));
}

}  // namespace
