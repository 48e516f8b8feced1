/*
 * Draws through MDrawer into small bitmaps and compares pixels, or logs which picture operations a
 * call comes down to. DrawAll runs a broad set of drawing calls with one operation, so the tests
 * for nested drawers, invalid operations and clipping can compare whole bitmaps. PictureLog stands
 * in for the drawing of pictures where the chosen rectangles matter and not the pixels. The later
 * tests fix exact levels: a usual blend loses one level, while a bitmap with direct access must
 * not.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "graphics/MAlphaMask.h"
#include "graphics/MBitmap.h"
#include "graphics/drawer/MDrawer.h"
#include "graphics/drawer/MDrawerToMBitmap.h"
#include "support/BlockFont.h"
#include "support/printGraphics.h"

namespace {

using testing::ElementsAre;

constexpr MColor kRed(200, 20, 10, 180), kBlue(10, 30, 220, 255);

// The row one past the last gives the end of the range, which needs rows that follow each other
// without padding.
std::vector<MColor> Pixels(const MBitmap& bitmap) { return {bitmap.GetRow(0), bitmap.GetRow(bitmap.GetHeight())}; }

template <class Point>
MList<Point> List(std::initializer_list<Point> points) {
  MList<Point> list;
  for (const Point& point : points) list.Append(point);
  return list;
}

// A bitmap whose every pixel is another colour.
MBitmap MakePicture(int32_t width, int32_t height) {
  MBitmap bitmap(width, height);
  for (int32_t y = 0; y < height; ++y) {
    for (int32_t x = 0; x < width; ++x) {
      // The casts wrap, yet 10 x repeats only after 128 columns, as 1280 is 5 * 256. Pictures of
      // up to 128 by 128 pixels therefore have no colour twice.
      bitmap.GetRow(y)[x] = {static_cast<uint8_t>(10 * x), static_cast<uint8_t>(10 * y), 100, 255};
    }
  }
  return bitmap;
}

// Everything that can be drawn, within 80 by 80 pixels from a place on.
void DrawAll(MDrawer& drawer, MPoint origin, MColorOp op) {
  const auto [x, y] = origin;
  // Rectangles include their right and bottom edges: at(0, 0, 5, 4) covers 6 by 5 pixels, the size
  // of the picture.
  const auto at = [&](int32_t left, int32_t top, int32_t right, int32_t bottom) {
    return MRect{x + left, y + top, x + right, y + bottom};
  };
  const MBitmap picture = MakePicture(6, 5);
  const MRect part = {1, 1, 4, 3};
  drawer.BitBlt(at(0, 0, 5, 4), picture, {0, 0}, 200, op);
  drawer.StretchBlt(at(10, 0, 19, 9), picture, part, 200, op);
  drawer.PatBlt(at(20, 0, 29, 9), picture, part, 200, op);
  drawer.StretchBltH(at(30, 0, 39, 9), picture, part, 200, op);
  drawer.StretchBltV(at(40, 0, 49, 9), picture, part, 200, op);
  drawer.DrawBitmapFitted(at(50, 0, 79, 9), picture, {0, 0, 5, 4}, 0, 200, op);

  BlockFont font;
  drawer.FillAlphaMask(at(0, 10, 8, 12), *font.GetGlyph('a').mask, {0, 0}, kRed, op);
  drawer.AlignedTextOut(font, at(10, 10, 79, 29), "ab c", MTextCenter, kRed, op);

  drawer.MoveTo({x, y + 30});
  drawer.LineTo({x + 9, y + 35}, kRed, op);
  drawer.MoveToD({x + 10.5, y + 30.25});
  drawer.LineToD({x + 19.5, y + 35.75}, kRed, op);
  drawer.PolyLine(List<MPoint>({{x + 20, y + 30}, {x + 29, y + 32}, {x + 22, y + 39}}), kRed, op);
  drawer.PolyLineD(List<MPointD>({{x + 30.5, y + 30.5}, {x + 39.0, y + 32.0}, {x + 32.0, y + 39.0}}), kRed, op);

  drawer.Rectangle(at(0, 40, 9, 49), kRed, op);
  drawer.FillRectangle(at(10, 40, 19, 49), kBlue, op);
  drawer.FillRectangleGradient(at(20, 40, 29, 49), kRed, kBlue, MGradient::Across, op);
  drawer.FillRectangleGradientMirrored(at(30, 40, 39, 49), kRed, kBlue, MGradient::Down, op);
  drawer.RoundRectangle(at(40, 40, 55, 55), 4, kRed, op);
  drawer.FillRoundRectangle(at(60, 40, 75, 55), 4, kRed, op);
  drawer.Circle({x + 10, y + 70}, 8, kRed, op);
  drawer.FillCircle({x + 30, y + 70}, 8, kRed, op);
  drawer.FillPolygon(List<MPoint>({{x + 40, y + 60}, {x + 59, y + 65}, {x + 45, y + 79}}), kRed, op);
}

TEST(MDrawer, DrawsIntoAPartOfAnotherDrawer) {
  MBitmap direct(100, 100), shifted(100, 100);
  for (MBitmap* bitmap : {&direct, &shifted}) bitmap->Fill({90, 90, 90});
  MDrawerToMBitmap directDrawer(&direct), parent(&shifted);
  MDrawer part(parent, {10, 20});
  EXPECT_EQ(part.GetWidth(), 90);
  EXPECT_EQ(part.GetHeight(), 80);
  // This is the parent's clip rectangle, (0, 0)-(99, 99), seen from the new origin. It reaches
  // into negative coordinates, since an origin alone doesn't cut off what lies left of it or
  // above.
  EXPECT_EQ(part.GetClipRect(), MRect(-10, -20, 89, 79));
  EXPECT_EQ(MDrawer(parent, {10, 20}, 30, 40).GetWidth(), 30);

  DrawAll(directDrawer, {10, 20}, MColorOp::Alphablend);
  directDrawer.SetPixel({99, 99}, kBlue);
  DrawAll(part, {0, 0}, MColorOp::Alphablend);
  // With the origin at (10, 20) this is pixel (99, 99) of the bitmap, the one set directly above.
  part.SetPixel({89, 79}, kBlue);
  EXPECT_EQ(part.GetPixel({89, 79}), kBlue);
  EXPECT_EQ(Pixels(shifted), Pixels(direct));
}

TEST(MDrawer, DrawsOnlyWithAnOperation) {
  MBitmap bitmap = MakePicture(100, 100);
  const std::vector<MColor> before = Pixels(bitmap);
  MDrawerToMBitmap drawer(&bitmap);
  // The operations that draw are numbered 1 to 16, so these values lie just outside on both sides.
  // Each drawing call has to cope with them and change nothing.
  for (const int32_t op : {0, 17, -1}) DrawAll(drawer, {0, 0}, static_cast<MColorOp>(op));
  EXPECT_EQ(Pixels(bitmap), before);
  // Shows that the same calls do change this picture once the operation is valid; without it the
  // comparison above could hold for the wrong reason.
  DrawAll(drawer, {0, 0}, MColorOp::AddAndOverflow);
  EXPECT_NE(Pixels(bitmap), before);
}

TEST(MDrawer, IsClippedForAScope) {
  MBitmap bitmap(20, 20);
  MDrawerToMBitmap drawer(&bitmap);
  drawer.SetClipRect({2, 2, 9, 9});
  {
    // With true, the new rectangle is intersected with the current one: left becomes 5, while top,
    // right and bottom stay 2, 9 and 9.
    MDrawerClipGuard clip(drawer, {5, 0, 30, 30}, true);
    EXPECT_EQ(drawer.GetClipRect(), MRect(5, 2, 9, 9));
    // This doesn't overlap (5, 2)-(9, 9), so the clip rectangle is empty and none of the 20 * 20 =
    // 400 pixels may change.
    MDrawerClipGuard nothing(drawer, {12, 12, 15, 15}, true);
    DrawAll(drawer, {0, 0}, MColorOp::Copy);
    EXPECT_EQ(Pixels(bitmap), std::vector<MColor>(400));
    drawer.SetPixel({12, 12}, kBlue);
    EXPECT_EQ(drawer.GetPixel({12, 12}), MColor(0, 0, 0));
    // With false, the rectangle replaces the current one, so a pixel outside the enclosing clip
    // can be drawn again.
    MDrawerClipGuard other(drawer, {12, 12, 15, 15}, false);
    drawer.SetPixel({12, 12}, kBlue);
    EXPECT_EQ(drawer.GetPixel({12, 12}), kBlue);
  }
  // The guards end in reverse order, the last one first, which leads back to the rectangle set
  // before the scope.
  EXPECT_EQ(drawer.GetClipRect(), MRect(2, 2, 9, 9));
}

// Writes down the pictures that are drawn.
class PictureLog : public MDrawerToMBitmap {
 public:
  // The four overrides ignore the picture, opacity and operation, so the drawer needs no bitmap
  // and an empty picture will do.
  void BitBlt(const MRect& to, const MBitmap&, MPoint from, uint8_t, MColorOp) override {
    Add("copy", to) << " from " << from.x << "," << from.y;
  }
  void StretchBlt(const MRect& to, const MBitmap&, const MRect& part, uint8_t, MColorOp) override {
    Add("stretch", to) << " from " << part;
  }
  void StretchBltH(const MRect& to, const MBitmap&, const MRect& part, uint8_t, MColorOp) override {
    Add("across", to) << " from " << part;
  }
  void StretchBltV(const MRect& to, const MBitmap&, const MRect& part, uint8_t, MColorOp) override {
    Add("down", to) << " from " << part;
  }

  // Taking the text also empties the log, so the next case starts with nothing in it.
  std::string Take() { return std::exchange(m_text, {}).str(); }

 private:
  std::ostream& Add(const char* operation, const MRect& to) {
    // The line break goes before each entry but the first, so the text has none at its end.
    return m_text << (m_text.tellp() > 0 ? "\n" : "") << operation << " " << to;
  }

  std::stringstream m_text;
};

TEST(MDrawer, FitsPicturesIntoAreas) {
  const struct {
    MRect to, part;
    int32_t flags;
    const char* drawn;
  } kCases[] = {
      {{0, 0, 100, 100}, {0, 0, 20, 10}, 0, "copy (40, 45)-(60, 55) from 0,0"},
      {{0, 0, 100, 100}, {0, 0, 20, 10}, MFitWidth, "stretch (0, 45)-(100, 55) from (0, 0)-(20, 10)"},
      {{0, 0, 100, 100}, {0, 0, 20, 10}, MFitWidth | MFitHeight, "stretch (0, 0)-(100, 100) from (0, 0)-(20, 10)"},
      {{0, 0, 100, 100}, {3, 4, 23, 14}, MFitLeft | MFitBottom, "copy (0, 90)-(20, 100) from 3,4"},
      {{0, 0, 100, 100}, {0, 0, 20, 10}, MFitRight | MFitTop, "copy (80, 0)-(100, 10) from 0,0"},
      {{0, 0, 50, 50}, {0, 0, 100, 50}, 0, "stretch (0, 12)-(50, 37) from (0, 0)-(100, 50)"},
      {{0, 0, 50, 50}, {0, 0, 50, 100}, 0, "stretch (12, 0)-(37, 50) from (0, 0)-(50, 100)"},
      {{0, 0, 0, 50}, {0, 0, 20, 10}, 0, ""},
  };
  PictureLog drawer;
  for (const auto& test : kCases) {
    // Width here is right minus left. A part of 20 by 10 is centred in 100 by 100 at (100 - 20) /
    // 2 = 40 and (100 - 10) / 2 = 45. One of 100 by 50 is too wide for 50 by 50, so it is halved
    // to 50 by 25 and starts at 25 / 2 = 12. An area without width draws nothing.
    drawer.DrawBitmapFitted(test.to, {}, test.part, test.flags, 255, MColorOp::Alphablend);
    EXPECT_EQ(drawer.Take(), test.drawn);
  }
}

TEST(MDrawer, KeepsTheCornersOfPictures) {
  PictureLog drawer;
  const MBitmap picture(32, 20);
  const auto draw = [&](const MRect& to, MPoint corner) {
    drawer.DrawBitmapNinePart(to, picture, {0, 0, 31, 19}, corner, MBitmapFill::Stretch, MBitmapFill::HPattern,
                              MBitmapFill::VPattern, 255, MColorOp::Alphablend);
    return drawer.Take();
  };
  // Corners of 8 by 6 leave source columns 8 to 23 and rows 6 to 13 for the middle, and target
  // columns 8 to 91 and rows 6 to 23. The corners are copied at their size. The top and bottom
  // edges go through StretchBltV, which repeats across, and the sides through StretchBltH, which
  // repeats downwards.
  EXPECT_EQ(draw({0, 0, 99, 29}, {8, 6}),
            "copy (0, 0)-(7, 5) from 0,0\n"
            "down (8, 0)-(91, 5) from (8, 0)-(23, 5)\n"
            "copy (92, 0)-(99, 5) from 24,0\n"
            "across (0, 6)-(7, 23) from (0, 6)-(7, 13)\n"
            "stretch (8, 6)-(91, 23) from (8, 6)-(23, 13)\n"
            "across (92, 6)-(99, 23) from (24, 6)-(31, 13)\n"
            "copy (0, 24)-(7, 29) from 0,14\n"
            "down (8, 24)-(91, 29) from (8, 14)-(23, 19)\n"
            "copy (92, 24)-(99, 29) from 24,14");
  // The target has the picture's own size of 32 by 20, so one copy replaces the nine parts.
  EXPECT_EQ(draw({5, 5, 36, 24}, {8, 6}), "copy (5, 5)-(36, 24) from 0,0");
  // Without corners there are no edges either, and the middle is all that is left.
  EXPECT_EQ(draw({0, 0, 99, 29}, {0, 0}), "stretch (0, 0)-(99, 29) from (0, 0)-(31, 19)");
}

// The red parts of a row or column.
std::vector<int> Reds(const MBitmap& bitmap, bool isColumn, int32_t count) {
  std::vector<int> reds;
  for (int32_t i = 0; i < count; ++i) reds.push_back((isColumn ? bitmap.GetPixel(0, i) : bitmap.GetPixel(i, 0)).red);
  return reds;
}

TEST(MDrawer, FillsWithGradients) {
  const MColor black(0, 0, 0), white(255, 255, 255);
  MBitmap bitmap(11, 11);
  MDrawerToMBitmap drawer(&bitmap);
  drawer.FillRectangleGradient({0, 0, 10, 10}, black, white, MGradient::Across, MColorOp::Copy);
  // Step i of 10 has level 255 * i / 10, cut to a whole number, less the one level that mixing
  // costs: step 1 gives 25 and shows 24, step 10 gives 255 and shows 254.
  EXPECT_THAT(Reds(bitmap, false, 11), ElementsAre(0, 24, 50, 75, 101, 126, 152, 177, 203, 228, 254));
  EXPECT_EQ(bitmap.GetPixel(5, 10), MColor(126, 126, 126, 254));

  drawer.FillRectangleGradientMirrored({0, 0, 10, 4}, black, white, MGradient::Down, MColorOp::Copy);
  EXPECT_THAT(Reds(bitmap, true, 5), ElementsAre(0, 126, 254, 254, 0));

  // Only what can be seen takes time.
  drawer.FillRectangleGradient({-2000000000, 0, 2000000000, 0}, black, white, MGradient::Across, MColorOp::Copy);
  // Column 0 is the middle of a width of four billion, which is more than an int32_t can hold, and
  // must still get the middle level.
  EXPECT_EQ(bitmap.GetPixel(0, 0).red, 126);
}

TEST(MDrawer, BlendsExactlyIntoWhatTheScreenShows) {
  MBitmap source(1, 1);
  for (const bool isShown : {false, true}) {
    MBitmap bitmap(1, 1, isShown);
    MDrawerToMBitmap drawer(&bitmap);
    drawer.SetPixel({0, 0}, {255, 100, 7});
    // Even a fully transparent source costs each part one level in a plain bitmap: 255, 100, 7
    // become 254, 99, 6. With direct access the pixel stays as it is.
    source.Fill({1, 2, 3, 0});
    drawer.BitBlt({0, 0, 0, 0}, source, {0, 0}, 255, MColorOp::Alphablend);
    EXPECT_EQ(drawer.GetPixel({0, 0}), isShown ? MColor(255, 100, 7) : MColor(254, 99, 6));
    source.Fill({255, 2, 3, 255});
    drawer.BitBlt({0, 0, 0, 0}, source, {0, 0}, 255, MColorOp::Alphablend);
    EXPECT_EQ(drawer.GetPixel({0, 0}).red, isShown ? 255 : 254);
  }

  // Stretched too: nothing gets lost, and the colour of transparent pixels doesn't show.
  MBitmap shown(9, 5, true);
  shown.Fill({200, 100, 50});
  source.SetSize(3, 1);
  source.Fill({0, 0, 0, 0});
  source.GetRow(0)[2] = {255, 101, 7};
  // Three source pixels over nine columns make steps of 2 / 8 = 0.25. Columns 0 to 4 fall on
  // transparent pixels. Column 5 takes a quarter of the last one: red is 200 + 55 / 4, rounded to
  // 214. The black of the transparent pixels must not darken it.
  MDrawerToMBitmap(&shown).StretchBlt({0, 0, 8, 4}, source, {0, 0, 2, 0}, 255, MColorOp::Alphablend);
  const MColor expected[] = {{200, 100, 50}, {200, 100, 50}, {200, 100, 50}, {200, 100, 50}, {200, 100, 50},
                             {214, 100, 39}, {227, 100, 28}, {241, 100, 18}, {255, 101, 7}};
  for (int32_t x = 0; x < 9; ++x) EXPECT_EQ(shown.GetPixel(x, 3), expected[x]) << x;

  // Copies leave out the opacity, and opaque areas are not blended at all.
  MBitmap bitmap(1, 1);
  MDrawerToMBitmap drawer(&bitmap);
  source.Fill({9, 8, 7, 128});
  // The opacity is 0 here, and the copy still brings over the whole pixel with its alpha.
  drawer.BitBlt({0, 0, 0, 0}, source, {0, 0}, 0, MColorOp::Copy);
  EXPECT_EQ(drawer.GetPixel({0, 0}), MColor(9, 8, 7, 128));
  // A blend would give 254; an opaque colour is written straight in.
  drawer.FillRectangle({0, 0, 0, 0}, {255, 255, 255, 255}, MColorOp::Alphablend);
  EXPECT_EQ(drawer.GetPixel({0, 0}), MColor(255, 255, 255));
}

TEST(MDrawer, DrawsShadowsBehindText) {
  const auto draw = [](MFont& font, uint8_t alpha) {
    MBitmap bitmap(12, 12);
    MDrawerToMBitmap drawer(&bitmap);
    drawer.textShadowAlpha = 100;
    // The shadow has the inverted text colour and the alpha set above: 255, 250, 0 becomes 0, 5,
    // 255 with 100.
    drawer.AlignedTextOut(font, {0, 0, 11, 11}, "a", 0, {255, 250, 0, alpha}, MColorOp::Copy);
    return bitmap;
  };
  BlockFont font;
  const MBitmap bitmap = draw(font, 255);
  EXPECT_EQ(bitmap.GetPixel(0, 7), MColor(255, 250, 0));
  EXPECT_EQ(bitmap.GetPixel(9, 10), MColor(0, 5, 255, 100));  // one pixel right and down of the last one
  // Text with alpha 0 draws no shadow either, so all 12 * 12 pixels stay untouched.
  EXPECT_EQ(Pixels(draw(font, 0)), std::vector<MColor>(144));

  MFont small;
  small.LoadSystemFont("DejaVu Sans", false, false, false);
  small.SetSizeD(7, 0);
  ASSERT_LE(small.GetLineHeight(), 10);
  // Text with such a low line height gets no shadow. The text has no blue but its shadow would
  // have 255, so blue gives it away.
  for (const MColor pixel : Pixels(draw(small, 255))) EXPECT_EQ(pixel.blue, 0);
}

}  // namespace
