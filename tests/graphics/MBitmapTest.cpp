/*
 * Takes bitmaps through sizing, clipping, copying, loading and colour changes, and checks single
 * pixels after the steps. Pictures with a palette are written as PNG bytes in memory and read back
 * through LoadPNG, so they are in the state a loaded file leaves. Several tests go on with one
 * bitmap, so a step relies on the size, clip rectangle and pixels left by the one before.
 */
#include <gtest/gtest.h>

#include "graphics/MAlphaMask.h"
#include "graphics/MBitmap.h"
#include "graphics/MSysBitmap.h"
#include "io/image/MPixelImage.h"
#include "io/xml/MResourcePackage.h"
#include "io/xml/embeddedResources.h"
#include "support/ByteStream.h"
#include "support/TemporaryFolder.h"
#include "support/printGraphics.h"
#include "support/throws.h"

namespace {

// A picture with a palette, as a file has it: pixel (x, y) has colour 10 y + x, whose red part is that number.
std::string PalettePicture(int32_t width, int32_t height) {
  MPixelImage image;
  image.SetSize(width, height, true);
  // Entries go blue, green, red, alpha, so index 24 reads back as MColor(24, 8, 7).
  for (int32_t i = 0; i < 256; ++i) image.palette[i] = {7, 8, static_cast<uint8_t>(i), 255};
  for (int32_t y = 0; y < height; ++y) {
    for (int32_t x = 0; x < width; ++x) image.Row(y)[x] = static_cast<uint8_t>(10 * y + x);
  }
  ByteStream file;
  image.SavePNG(file);
  return file.bytes;
}

TEST(MBitmap, HasASizeAndAClipRectangle) {
  MBitmap bitmap(100, 50);
  EXPECT_EQ(bitmap.GetClipRect(), MRect(0, 0, 99, 49));
  bitmap.SetClipRect({-5, -5, 1000, 1000});
  EXPECT_EQ(bitmap.GetClipRect(), MRect(0, 0, 99, 49));
  bitmap.SetClipRect({10, 10, 20, 20});
  // The clip rectangle cuts this to (10, 15)-(12, 20); the four points below lie one pixel beyond
  // its edges.
  bitmap.FillRect({-3, 15, 12, 99}, {1, 2, 3});
  EXPECT_EQ(bitmap.GetPixel(12, 20), MColor(1, 2, 3));
  for (const MPoint outside : {MPoint{9, 20}, MPoint{13, 20}, MPoint{12, 14}, MPoint{12, 21}}) {
    EXPECT_EQ(bitmap.GetPixel(outside.x, outside.y), MColor()) << outside.x << " " << outside.y;
  }

  bitmap.SetSize(100, 50, true);  // has this size
  EXPECT_EQ(bitmap.GetPixel(12, 20), MColor(1, 2, 3));
  bitmap.SetSize(50, 100, true);
  EXPECT_TRUE(bitmap.HasDirectAccess());
  EXPECT_EQ(bitmap.GetClipRect(), MRect(0, 0, 49, 99));
  // One negative side empties both: the height of 7 is dropped too.
  bitmap.SetSize(-1, 7);
  EXPECT_EQ(bitmap.GetClipRect(), MRect(0, 0, -1, -1));
  EXPECT_TRUE(bitmap.IsEmpty());

  // 2^30 pixels of four bytes need 2^32 bytes, one more than the largest 32-bit number.
  EXPECT_THROWS(bitmap.SetSize(1 << 15, 1 << 15), "Out of memory.", MExceptionGeneral);
  EXPECT_THROWS(bitmap.SetSize(1 << 15, 1 << 15, true), "Could not create system bitmap with direct access.",
                MExceptionGeneral);
  EXPECT_TRUE(bitmap.IsEmpty());
}

TEST(MBitmap, CopiesPicturesWithPalettes) {
  MBitmap copy;
  {
    ByteStream file(PalettePicture(5, 3));
    MBitmap loaded;
    loaded.LoadPNG(file);
    ASSERT_TRUE(loaded.HasPalette());
    // The copy must not depend on its source, which is inverted and then destroyed before the copy
    // is looked at.
    copy = loaded;
    loaded.InvertColors();
    EXPECT_EQ(loaded.GetPixel(4, 2), MColor(231, 247, 248));
  }
  copy.FlipVertical();
  for (int32_t y = 0; y < 3; ++y) {
    for (int32_t x = 0; x < 5; ++x) EXPECT_EQ(copy.GetPixel(x, y).red, 10 * (2 - y) + x);
  }
  copy.FillRect({0, 0, 4, 2}, {9, 9, 9});  // nothing can be drawn into it
  EXPECT_EQ(copy.GetPixel(0, 0), MColor(20, 8, 7));

  MBitmap taken(2, 2);
  // The target gets the size of 5 by 3 along with the pixels, and the source is left empty.
  taken.TakeOver(copy);
  EXPECT_EQ(taken.GetPixel(1, 2), MColor(1, 8, 7));
  EXPECT_TRUE(copy.IsEmpty());

  TemporaryFolder folder;
  taken.SaveToFile(folder.Path("picture.png"));
  copy.LoadPNGFile(folder.Path("picture.png"));
  EXPECT_TRUE(copy.HasPalette());
  EXPECT_EQ(copy.GetPixel(4, 0), MColor(24, 8, 7));
  // A failed load also drops the picture that was there before.
  EXPECT_THROWS(copy.LoadPNGFile(folder.Write("damaged.png", "PNG")), "Error loading a PNG file.", MExceptionGeneral);
  EXPECT_TRUE(copy.IsEmpty());
}

TEST(MBitmap, LoadsPicturesOfTheModule) {
  MMemoryStream stream(g_EmbeddedResources.data, g_EmbeddedResources.size);
  MResourcePackage package;
  package.AttachMemoryStream(stream);
  MBitmap point;
  point.LoadTGAFromResource(package, "eqeqpoint1", true);
  EXPECT_FALSE(point.IsEmpty());
  EXPECT_TRUE(point.HasDirectAccess());
  const MColor centre = point.GetPixel(point.GetWidth() / 2, point.GetHeight() / 2);
  EXPECT_EQ(centre.alpha, 255);
  EXPECT_EQ(point.GetPixel(0, 0).alpha, 0);
  // Another one replaces it.
  point.LoadTGAFromResource(package, "logo");
  EXPECT_FALSE(point.HasDirectAccess());
}

TEST(MBitmap, TakesPicturesOfTheSystem) {
  // Three bytes of padding behind each row.
  const uint8_t pixels[] = "\1\2\3\0\4\5\6\0___\7\7\7\0\x8\x8\x8\0___", mask[] = {0, 0, 9, 0, 255, 9};
  MBitmap bitmap;
  EXPECT_FALSE(bitmap.CopyFromSysBitmap({}));
  // Rows are 11 bytes apart, 8 of pixels and 3 of padding. As the fourth byte is 0 in every pixel,
  // the picture counts as opaque.
  EXPECT_TRUE(bitmap.CopyFromSysBitmap({pixels, 2, 2, 11}));
  EXPECT_EQ(bitmap.GetPixel(1, 0), MColor(6, 5, 4));
  EXPECT_EQ(bitmap.GetPixel(1, 1), MColor(8, 8, 8));
  // In the icon's mask 0 is opaque and 255 transparent; the 9s are padding.
  EXPECT_TRUE(bitmap.LoadFromIcon({pixels, 2, 2, 11}, {mask, 2, 2, 3}));
  EXPECT_EQ(bitmap.GetPixel(0, 1), MColor(7, 7, 7));
  EXPECT_EQ(bitmap.GetPixel(1, 1), MColor(8, 8, 8, 0));

  const uint8_t faint[] = {1, 2, 3, 0, 4, 5, 6, 1};
  // A single fourth byte other than 0 makes them all count as alpha, so the first pixel is
  // transparent.
  EXPECT_TRUE(bitmap.CopyFromSysBitmap({faint, 2, 1, 8}));
  EXPECT_EQ(bitmap.GetPixel(0, 0), MColor(3, 2, 1, 0));
}

TEST(MBitmap, ChangesTheColorsOfTheWholePicture) {
  const MColor below(40, 200, 120, 90);
  const auto change = [&](auto change) {
    MBitmap bitmap(3, 3);
    bitmap.Fill(below);
    change(bitmap);
    // The first and last pixel must agree, so a change that stops early is noticed.
    EXPECT_EQ(bitmap.GetPixel(0, 0), bitmap.GetPixel(2, 2));
    return bitmap.GetPixel(2, 2);
  };
  const auto hsv = [](MColor color) {
    std::array<uint8_t, 3> parts;
    color.ToHSV(parts[0], parts[1], parts[2]);
    return parts;
  };

  EXPECT_EQ(change([](MBitmap& bitmap) { bitmap.SetAlpha(5); }), MColor(40, 200, 120, 5));
  EXPECT_EQ(change([](MBitmap& bitmap) { bitmap.InvertColors(); }), MColor(215, 55, 135, 90));
  EXPECT_EQ(change([](MBitmap& bitmap) { bitmap.ReplaceHue({255, 0, 0}); }), MColor(199, 39, 39, 90));
  // A colour with alpha 0 leaves the hue alone, but the way through HSV still costs each part one
  // level.
  EXPECT_EQ(change([](MBitmap& bitmap) { bitmap.ReplaceHue({255, 0, 0, 0}); }), MColor(39, 199, 119, 90));
  EXPECT_EQ(change([](MBitmap& bitmap) { bitmap.Colorize({255, 0, 0}); }), MColor(199, 0, 0, 90));
  EXPECT_EQ(change([](MBitmap& bitmap) { bitmap.AdjustSaturation(-255, 0); }), MColor(200, 200, 200, 90));
  // The factor comes first, then the offset.
  EXPECT_EQ(hsv(change([](MBitmap& bitmap) { bitmap.AdjustSaturation(10, 0.5f); }))[1], hsv(below)[1] / 2 + 10);
  EXPECT_EQ(change([](MBitmap& bitmap) { bitmap.ChangeContrastBrightness(255, 0); }), below);
  // Contrast 510 doubles the distance from the middle, then 10 is taken off: 40 and 200 leave the
  // range and are clamped, 120 becomes 103.
  EXPECT_EQ(change([](MBitmap& bitmap) { bitmap.ChangeContrastBrightness(510, -10); }), MColor(0, 255, 103, 90));
}

}  // namespace
