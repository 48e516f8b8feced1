// What comes out when a bitmap or a mask is drawn into another bitmap, and from where.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "graphics/MAlphaMask.h"
#include "graphics/MBitmap.h"
#include "io/image/MPixelImage.h"
#include "support/BlendPlainly.h"
#include "support/ByteStream.h"
#include "support/printGraphics.h"

namespace {

using testing::Each;
using testing::ElementsAre;

// Pixel (x, y) has red 10 x + 5 and green 10 y + 5.
MBitmap Numbered(int32_t width, int32_t height) {
  MBitmap bitmap(width, height);
  for (int32_t y = 0; y < height; ++y) {
    for (int32_t x = 0; x < width; ++x) {
      // The 5 keeps column and row 0 apart from untouched pixels, which are 0, and lets a part
      // lose a few levels without changing its number. Up to 26 columns fit, as 10 * 25 + 5 = 255.
      bitmap.GetRow(y)[x] = {static_cast<uint8_t>(10 * x + 5), static_cast<uint8_t>(10 * y + 5), 0};
    }
  }
  return bitmap;
}

// The same picture with a palette, as it comes from a file.
MBitmap WithPalette(const MBitmap& bitmap) {
  MPixelImage image;
  image.SetSize(bitmap.GetWidth(), bitmap.GetHeight(), true);
  // Each pixel gets its own palette entry, so the picture may have at most 256 pixels.
  for (int32_t i = 0; i < image.width * image.height; ++i) {
    const MColor color = bitmap.GetRow(0)[i];
    image.palette[i] = {color.blue, color.green, color.red, color.alpha};
    image.pixels[i] = static_cast<uint8_t>(i);
  }
  ByteStream file;
  image.SavePNG(file);
  MBitmap loaded;
  loaded.LoadPNG(file);
  EXPECT_TRUE(loaded.HasPalette());
  return loaded;
}

// The column, or row, of the source that stands at each place; -1 where nothing was drawn.
int NumberOf(uint8_t part) { return part == 0 ? -1 : part / 10; }
std::vector<int> Columns(const MBitmap& bitmap, int32_t y = 0) {
  std::vector<int> columns;
  for (int32_t x = 0; x < bitmap.GetWidth(); ++x) columns.push_back(NumberOf(bitmap.GetPixel(x, y).red));
  return columns;
}
std::vector<int> Rows(const MBitmap& bitmap, int32_t x = 0) {
  std::vector<int> rows;
  for (int32_t y = 0; y < bitmap.GetHeight(); ++y) rows.push_back(NumberOf(bitmap.GetPixel(x, y).green));
  return rows;
}

TEST(Copies, CutWhatLiesOutside) {
  // The clip rectangle spans columns 3 to 7. Whatever is cut off on the left also moves the start
  // in the source: a copy to column 2 from source column 0 shows source column 1 at column 3. The
  // last two cases draw nothing, as one starts behind the source's last column and the other has
  // its right edge before its left.
  const struct {
    MRect to;
    MPoint from;
    std::vector<int> columns;
  } cases[] = {
      {{2, 0, 5, 0}, {0, 0}, {-1, -1, -1, 1, 2, 3, -1, -1, -1}},    // begins left of the clip rectangle
      {{4, 0, 8, 0}, {-2, 0}, {-1, -1, -1, -1, -1, -1, 0, 1, -1}},  // and left of the source
      {{3, 0, 99, 0}, {2, 0}, {-1, -1, -1, 2, 3, -1, -1, -1, -1}},  // reaches behind the source
      {{3, 0, 7, 0}, {4, 0}, {-1, -1, -1, -1, -1, -1, -1, -1, -1}},
      {{7, 0, 3, 0}, {0, 0}, {-1, -1, -1, -1, -1, -1, -1, -1, -1}},
  };
  for (const auto& c : cases) {
    for (const bool hasPalette : {false, true}) {
      const MBitmap source = hasPalette ? WithPalette(Numbered(4, 3)) : Numbered(4, 3);
      MBitmap blended(9, 1), copied(9, 1);
      blended.SetClipRect({3, 0, 7, 0});
      copied.SetClipRect({3, 0, 7, 0});
      blended.BitBlt<MColorOp::Copy>(c.to, source, c.from);
      // CopyRect has to cut in the same way as BitBlt, with and without a palette.
      copied.CopyRect(c.to, source, c.from);
      EXPECT_EQ(Columns(blended), c.columns);
      EXPECT_EQ(Columns(copied), c.columns);
    }
  }
}

TEST(Copies, FollowTheRulesOfEveryOperation) {
  std::mt19937 random(1);
  const auto makePicture = [&](int32_t width) {
    MBitmap bitmap(width, 9);
    for (int32_t i = 0; i < width * 9; ++i) {
      const uint32_t bits = random();
      // One random number supplies all four parts, eight bits each, so alpha takes any value too.
      bitmap.GetRow(0)[i] = MColor(bits & 255, bits >> 8 & 255, bits >> 16 & 255, bits >> 24);
    }
    return bitmap;
  };
  const MBitmap source = makePicture(300), below = makePicture(320);
  const MRect to = {7, 2, 297, 6};
  // All operations but None, each drawn with opacity 77 over the same picture.
  for (int op = 1; op <= 16; ++op) {
    MBitmap copied = below, tiled = below, stretched = below;
    WithColorOp(MColorOp(op), [&](auto op) {
      copied.BitBlt<op>(to, source, {3, 1}, 77);
      tiled.PatBlt<op>(to, source, {5, 3, 9, 4}, 77, {2, 1});
      stretched.StretchBlt<op>(to, source, {1, 0, 280, 8}, 77);
    });
    for (int32_t y = to.top; y <= to.bottom; ++y) {
      for (int32_t x = to.left; x <= to.right; ++x) {
        const auto blend = [&](MColor drawn) { return BlendPlainly(MColorOp(op), below.GetPixel(x, y), drawn, 77); };
        // Target (7, 2) shows source (3, 1), so the source lies 4 columns and 1 row back.
        ASSERT_EQ(copied.GetPixel(x, y), blend(source.GetPixel(x - 4, y - 1))) << op;
        // The tile has 5 by 2 pixels and is counted from the origin (2, 1), not from the target's
        // corner.
        ASSERT_EQ(tiled.GetPixel(x, y), blend(source.GetPixel(5 + (x - 2) % 5, 3 + (y - 1) % 2))) << op;
        // Source columns 1 to 280 make 279 steps over the 290 steps from 7 to 297; rows 0 to 8
        // over 2 to 6 make two per row. The step is rounded to float before it is multiplied, and
        // the place is calculated in double and rounded again. Another order could move a place
        // slightly and change a level.
        const auto step = static_cast<float>(279 / 290.0);
        const auto place = static_cast<float>(1 + (x - 7) * double{step});
        ASSERT_EQ(stretched.GetPixel(x, y), blend(source.GetPixelBilinear(place, static_cast<float>(2 * (y - 2)))))
            << op;
      }
    }
    // These pixels lie one beyond the target's left, right and bottom edges.
    EXPECT_EQ(copied.GetPixel(6, 3), below.GetPixel(6, 3));
    EXPECT_EQ(tiled.GetPixel(298, 3), below.GetPixel(298, 3));
    EXPECT_EQ(stretched.GetPixel(9, 7), below.GetPixel(9, 7));
  }

  // Where nothing may be lost.
  MBitmap screen(2, 1, true);
  screen.Fill({255, 255, 255});
  MBitmap drawn(2, 1);
  drawn.GetRow(0)[1] = {200, 100, 50};
  // The first pixel of the drawn bitmap is left as created and must not take the one level from
  // the white that a usual blend would.
  screen.BitBlt<kAlphablendExact>({0, 0, 1, 0}, drawn, {});
  EXPECT_EQ(screen.GetPixel(0, 0), MColor(255, 255, 255));
  EXPECT_EQ(screen.GetPixel(1, 0), MColor(200, 100, 50));
}

TEST(Copies, MoveWithinOneBitmap) {
  MBitmap bitmap = Numbered(8, 1);
  // Source and target overlap in columns 2 to 4. CopyRect gives the result of reading the whole
  // source first: 0 to 4 arrive unchanged at 2 to 6.
  bitmap.CopyRect({2, 0, 6, 0}, bitmap, {0, 0});
  EXPECT_THAT(Columns(bitmap), ElementsAre(0, 1, 0, 1, 2, 3, 4, 7));
  bitmap = Numbered(1, 8);
  bitmap.CopyRect({0, 2, 0, 6}, bitmap, {0, 0});
  EXPECT_THAT(Rows(bitmap), ElementsAre(0, 1, 0, 1, 2, 3, 4, 7));
  bitmap = Numbered(1, 8);
  // The other way round: moving up must work as well as moving down, though the rows that must be
  // read first are then at the other end.
  bitmap.CopyRect({0, 0, 0, 5}, bitmap, {0, 2});
  EXPECT_THAT(Rows(bitmap), ElementsAre(2, 3, 4, 5, 6, 7, 6, 7));
  // The others read what they have drawn.
  bitmap = Numbered(8, 1);
  // Going from left to right, column 1 takes column 0, column 2 takes the new column 1, and so the
  // first pixel fills the row.
  bitmap.BitBlt<MColorOp::Copy>({1, 0, 7, 0}, bitmap, {0, 0});
  EXPECT_THAT(Columns(bitmap), Each(0));
}

TEST(Copies, RepeatTiles) {
  for (const bool hasPalette : {false, true}) {
    const MBitmap source = hasPalette ? WithPalette(Numbered(8, 4)) : Numbered(8, 4);
    const auto draw = [&](const MRect& tile, MPoint origin) {
      MBitmap bitmap(9, 5);
      bitmap.SetClipRect({4, 1, 8, 4});
      bitmap.PatBlt<MColorOp::Copy>({0, 0, 8, 4}, source, tile, 255, origin);
      return bitmap;
    };
    // The tile holds columns 2 to 4. Counting starts at the origin and not at the clip rectangle,
    // so column 4 has 4 % 3 = 1 and shows source column 3.
    const MBitmap bitmap = draw({2, 1, 4, 2}, {0, 0});
    EXPECT_THAT(Columns(bitmap, 1), ElementsAre(-1, -1, -1, -1, 3, 4, 2, 3, 4));
    EXPECT_THAT(Rows(bitmap, 5), ElementsAre(-1, 2, 1, 2, 1));
    // Column 4 now lies left of the origin. 4 - 6 = -2 has to wrap to 1, where the % of C++ alone
    // would give -2.
    EXPECT_THAT(Columns(draw({2, 1, 4, 2}, {6, 0}), 1), ElementsAre(-1, -1, -1, -1, 3, 4, 2, 3, 4));
    // Style files may ask for more than a picture has.
    EXPECT_THAT(Columns(draw({6, 0, 99, 0}, {0, 0}), 1), ElementsAre(-1, -1, -1, -1, 6, 7, 6, 7, 6));
    // A tile that is inside out, or begins behind the source, draws nothing.
    EXPECT_THAT(Columns(draw({4, 0, 2, 0}, {0, 0}), 1), Each(-1));
    EXPECT_THAT(Columns(draw({8, 0, 9, 0}, {0, 0}), 1), Each(-1));
  }
}

TEST(Copies, Stretch) {
  // Four columns over a source part that is wider than the source.
  MBitmap bitmap(12, 3);
  MBitmap source = Numbered(4, 1);
  // Seven source steps over ten target steps make 0.7 a column. The two source columns left of the
  // picture leave two target columns empty; then the picture starts at exactly source column 0 and
  // lasts for the five places up to 2.8.
  bitmap.StretchBlt<MColorOp::Copy>({0, 0, 10, 0}, source, {-2, 0, 5, 0});
  const auto sample = [&](float x) { return source.GetPixelBilinear(x, 0).red; };
  const int expected[12] = {0, 0, sample(0), sample(0.7f), sample(1.4f), sample(2.1f), sample(2.8f)};
  for (int32_t x = 0; x < 12; ++x) EXPECT_EQ(bitmap.GetPixel(x, 0).red, expected[x]) << x;
  // 0.7 * 255 is cut to 178, which leaves 77 for the left pixel: (385 + 2670) >> 8 = 11. The mix
  // between rows then costs one level, which gives 10.
  EXPECT_EQ(sample(0.7f), ((5 * 77 + 15 * 178) >> 8) * 255 >> 8);

  // Places outside the picture take its nearest edge pixel.
  EXPECT_EQ(sample(99), sample(3));
  EXPECT_EQ(sample(-1), sample(0));

  // Each mix loses one level, and a single column has nothing to be mixed with.
  for (const int32_t width : {3, 1}) {
    for (const bool hasPalette : {false, true}) {
      MBitmap white(width, 3);
      white.Fill({255, 255, 255});
      if (hasPalette) white = WithPalette(white);
      MBitmap target(3, 3);
      target.StretchBlt<MColorOp::Copy>({0, 0, 2, 2}, white, {0, 0, width - 1, 2});
      // Three columns are mixed across and down, 255 to 254 to 253; one column is mixed down only.
      const uint8_t level = width == 1 ? 254 : 253;
      for (int32_t i = 0; i < 9; ++i) EXPECT_EQ(target.GetRow(0)[i], MColor(level, level, level, level));
    }
  }

  // The first is inside out, the second starts right of the bitmap and the third below it.
  for (const MRect& none : {MRect(2, 0, 1, 2), MRect(12, 0, 12, 2), MRect(0, 3, 5, 3)}) {
    MBitmap untouched(12, 3);
    untouched.StretchBlt<MColorOp::Copy>(none, source, {0, 0, 40, 40});
    EXPECT_THAT(Columns(untouched), Each(-1));
  }
}

TEST(Copies, StretchOneWayAndRepeatTheOther) {
  MBitmap down(1, 8);
  down.SetClipRect({0, 2, 0, 7});
  down.StretchBltH<MColorOp::Copy>({0, 0, 0, 7}, Numbered(4, 4), {0, 0, 3, 2});
  // Three source rows repeat from the target's top, so row 2, the first inside the clip rectangle,
  // shows source row 2 and row 3 begins again with 0.
  EXPECT_THAT(Rows(down), ElementsAre(-1, -1, 2, 0, 1, 2, 0, 1));
  MBitmap across(8, 1);
  across.SetClipRect({2, 0, 7, 0});
  // The part is cut to source columns 0 to 2 before it repeats, so the five columns missing on the
  // left don't shift the pattern.
  across.StretchBltV<MColorOp::Copy>({0, 0, 7, 0}, Numbered(4, 4), {-5, 0, 2, 3});
  EXPECT_THAT(Columns(across), ElementsAre(-1, -1, 2, 0, 1, 2, 0, 1));
  across.Fill({});
  // The source ends at column 3, so nothing of this part is left.
  across.StretchBltV<MColorOp::Copy>({0, 0, 7, 0}, Numbered(4, 4), {4, 0, 7, 3});
  EXPECT_THAT(Columns(across), Each(-1));
}

TEST(Copies, Resize) {
  MBitmap bitmap = WithPalette(Numbered(4, 4));
  // Asking for the size it has leaves the bitmap alone, palette included.
  bitmap.Resize(4, 4);
  EXPECT_TRUE(bitmap.HasPalette());
  bitmap.Resize(7, 2);
  EXPECT_FALSE(bitmap.HasPalette());
  EXPECT_EQ(bitmap.GetClipRect(), MRect(0, 0, 6, 1));
  // Four columns over seven make steps of 3 / 6 = 0.5. Column 1 lies between 5 and 15; the mix
  // gives less than 10 and so counts as source column 0.
  EXPECT_THAT(Columns(bitmap), ElementsAre(0, 0, 1, 1, 2, 2, 3));
  MBitmap copy(9, 9);
  copy.ScaleTo(bitmap, 7, 2);
  EXPECT_EQ(copy.GetPixel(6, 1), bitmap.GetPixel(6, 1));
  bitmap.Resize(0, 5);
  EXPECT_TRUE(bitmap.IsEmpty());
}

TEST(Copies, DrawThroughMasks) {
  MAlphaMask mask;
  mask.SetSize(4, 3);
  const uint8_t values[3][4] = {{255, 0, 100, 0}, {0, 0, 0, 0}, {0, 50, 60, 70}};
  for (int y = 0; y < 3; ++y) std::copy_n(values[y], 4, mask.GetRow(y));
  // The alpha of the pixels of a row, 9 where nothing was drawn.
  const auto draw = [&](const MRect& to, MPoint from, int32_t y) {
    MBitmap bitmap(7, 4);
    bitmap.Fill({0, 0, 0, 9});
    bitmap.FillAlphaMask<MColorOp::Copy>(to, mask, from, {1, 2, 3});
    std::vector<int> row;
    for (int32_t x = 0; x < 7; ++x) row.push_back(bitmap.GetPixel(x, y).alpha);
    return row;
  };
  // Without spans each place of the mask is drawn, and a copy with value 0 writes alpha 0.
  EXPECT_THAT(draw({1, 0, 99, 99}, {0, 0}, 0), ElementsAre(9, 255, 0, 100, 0, 9, 9));
  EXPECT_THAT(draw({1, 0, 99, 99}, {0, 0}, 3), ElementsAre(9, 9, 9, 9, 9, 9, 9));
  mask.BuildSpans();
  // With spans the zeros are skipped and keep the 9 from below. The spans are built from the rows,
  // so the values have to be set before.
  EXPECT_THAT(draw({1, 0, 99, 99}, {0, 0}, 0), ElementsAre(9, 255, 9, 100, 9, 9, 9));
  // Starting at -3 puts mask column 0 at target column 3. Its value is 0, so 50, 60 and 70 follow
  // from column 4.
  EXPECT_THAT(draw({0, 0, 9, 9}, {-3, 0}, 2), ElementsAre(9, 9, 9, 9, 50, 60, 70));
  // Target row 1 is mask row 2 here, and the target's width lets through just 60 and 70.
  EXPECT_THAT(draw({2, 0, 3, 2}, {2, 1}, 1), ElementsAre(9, 9, 60, 70, 9, 9, 9));
  EXPECT_THAT(draw({2, 0, 3, 0}, {2, 1}, 1), Each(9));

  MBitmap bitmap(4, 3);
  bitmap.Fill({200, 100, 50, 77});
  // Each sum is 300, which wraps to 44; alpha stays 77. The colour's own alpha of 0 doesn't matter
  // to this operation, and neither does coverage, but places outside the spans are not visited at
  // all.
  bitmap.FillAlphaMask<MColorOp::AddAndOverflow>({0, 0, 3, 2}, mask, {}, {100, 200, 250, 0});
  EXPECT_EQ(bitmap.GetPixel(0, 0), MColor(44, 44, 44, 77));
  EXPECT_EQ(bitmap.GetPixel(1, 0), MColor(200, 100, 50, 77));
}

}  // namespace
