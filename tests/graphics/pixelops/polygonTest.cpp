/*
 * Checks which pixels a polygon fill covers. The tests fill a polygon on a blank 40 by 40 bitmap
 * and read it back as the runs of one row and as a total count. The clip test then compares a
 * clipped fill with the unclipped one, pixel by pixel.
 */
#include <gtest/gtest.h>

#include "graphics/MBitmap.h"

namespace {

using Points = std::vector<MPoint>;

// A picture of 40 by 40 pixels with the polygon in it.
MBitmap Fill(const Points& points, const MRect& clip = {0, 0, 39, 39}) {
  MList<MPoint> list;
  for (const MPoint point : points) list.Append(point);
  MBitmap bitmap(40, 40);
  bitmap.SetClipRect(clip);
  bitmap.FillPolygon<MColorOp::Copy>(list, {1, 2, 3});
  return bitmap;
}

int32_t CountPixels(const MBitmap& bitmap) {
  // GetRow(40) lies one past the last row and serves as the end, so the rows must follow each
  // other without a gap.
  return static_cast<int32_t>(
      std::count_if(bitmap.GetRow(0), bitmap.GetRow(40), [](MColor c) { return c != MColor(); }));
}

// The pixels of a row, as "4-16 20-26".
std::string Row(const MBitmap& bitmap, int32_t y) {
  std::string text;
  for (int32_t x = 0; x < 40; ++x) {
    // Places outside the bitmap count as blank, so a run that touches column 0 or 39 is still
    // opened and closed.
    const auto isDrawn = [&](int32_t place) { return place >= 0 && place < 40 && bitmap.GetRow(y)[place] != MColor(); };
    if (isDrawn(x) && !isDrawn(x - 1)) text += (text.empty() ? "" : " ") + std::to_string(x);
    if (isDrawn(x) && !isDrawn(x + 1)) text += "-" + std::to_string(x);
  }
  return text;
}

TEST(FillPolygon, FillsFromEdgeToEdge) {
  const Points kCurve = {{0, 19}, {0, 10}, {5, 2}, {10, 10}, {14, 6}, {18, 12}, {24, 4}, {29, 15}, {29, 19}};
  const Points kReversed(kCurve.rbegin(), kCurve.rend());
  // Edges belong to the polygon: columns 2 to 8 and rows 1 to 5 give 7 * 5 = 35 pixels. A polygon
  // without height draws nothing.
  const struct {
    Points points;
    int32_t y;
    const char* row;
    int32_t count;
  } kCases[] = {
      {{{2, 1}, {8, 1}, {8, 5}, {2, 5}}, 5, "2-8", 35},
      {{{3, 2}, {15, 6}, {7, 14}}, 6, "4-16", 82},
      {{{7, 14}, {15, 6}, {3, 2}}, 6, "4-16", 82},
      {{{4, 3}, {8, 7}}, 5, "6-6", 5},  // a line
      {{{1, 1}, {6, 1}, {6, 4}, {3, 4}, {3, 6}, {1, 6}}, 4, "1-3 6-6", 28},
      {kCurve, 10, "0-16 20-26", 356},
      {kReversed, 10, "0-16 20-26", 356},
      {{}, 0, "", 0},
      {{{4, 3}}, 3, "", 0},
      {{{4, 3}, {9, 3}, {6, 3}}, 3, "", 0},
  };
  for (const auto& test : kCases) {
    const MBitmap bitmap = Fill(test.points);
    EXPECT_EQ(Row(bitmap, test.y), test.row);
    EXPECT_EQ(CountPixels(bitmap), test.count) << test.row;
  }
}

// Graphs that are zoomed in reach far beyond the bitmap.
TEST(FillPolygon, IsTheSameInsideAClipRectangle) {
  const MRect kClip = {5, 20, 30, 30};
  for (const Points& points :
       {Points{{3, 2}, {35, 6}, {7, 38}}, Points{{-1000000, -999990}, {1000000, 1000010}, {20, 1000000}}}) {
    const MBitmap whole = Fill(points), clipped = Fill(points, kClip);
    // Without this, two empty pictures would pass the comparison below.
    EXPECT_GT(CountPixels(clipped), 0);
    for (int32_t y = 0; y < 40; ++y) {
      for (int32_t x = 0; x < 40; ++x) {
        EXPECT_EQ(clipped.GetPixel(x, y) != MColor(), kClip.Contains(x, y) && whole.GetPixel(x, y) != MColor())
            << x << " " << y;
      }
    }
  }
}

}  // namespace
