// What the drawing routines draw: which pixels, how often, and how much of them is covered.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "graphics/MAlphaMask.h"
#include "graphics/MBitmap.h"
#include "support/BlendPlainly.h"
#include "support/printGraphics.h"

namespace {

using testing::ElementsAre;
using Line = std::vector<int>;

constexpr int32_t kSize = 32;
// Must differ from 0, because a pixel can be drawn with a coverage of 0, and the tests tell that
// from an untouched one.
constexpr int kNothing = -1;

// The right and lower edges of a clip rectangle are inclusive, hence kSize - 1.
MBitmap Canvas(const MRect& clip = {0, 0, kSize - 1, kSize - 1}) {
  MBitmap bitmap(kSize, kSize);
  bitmap.SetClipRect(clip);
  return bitmap;
}

// A shape in any operation.
struct Shape {
  // The text of the call. StayInsideTheClipRectangle searches it for DrawLine and FillCircle, so
  // it is more than a label for messages.
  const char* name;
  std::function<void(MBitmap&, MColorOp, MColor)> draw;
};

// Makes a Shape from a member call on MBitmap. WithColorOp hands the operation on to the inner
// lambda, whose own op hides the outer one and can be used as a template argument. The call has to
// use the names op and color, and its commas must stand inside parentheses, or the macro would see
// several arguments.
#define SHAPE(call)                                                                                  \
  Shape {                                                                                            \
#call, [](MBitmap & b, MColorOp op, MColor color) { WithColorOp(op, [&](auto op) { b.call; }); } \
  }

// The coverage of the pixel, or kNothing.
class Coverage {
 public:
  // Draws at once, so a shape may capture local variables by reference as long as they live until
  // the constructor returns.
  explicit Coverage(const Shape& shape, const MRect& clip = {0, 0, kSize - 1, kSize - 1}) : m_bitmap(Canvas(clip)) {
    shape.draw(m_bitmap, MColorOp::Copy, {1, 2, 3});
  }
  int At(int32_t x, int32_t y) const {
    // Copy leaves the coverage in alpha and the colour as it was. Red is 1 in the colour and 0 on
    // a fresh canvas, so red tells whether the pixel was touched, even where the coverage is 0.
    const MColor pixel = m_bitmap.GetPixel(x, y);
    return pixel.red == 0 ? kNothing : pixel.alpha;
  }
  // A row from x on, without the untouched pixels at its end.
  Line Row(int32_t y, int32_t x = 0) const {
    // Untouched pixels before the shape stay in the row as kNothing, so an index is still the
    // distance from x.
    Line row;
    for (; x < kSize; ++x) row.push_back(At(x, y));
    while (!row.empty() && row.back() == kNothing) row.pop_back();
    return row;
  }
  int Count() const {
    int count = 0;
    // Pixels drawn with a coverage of 0 are counted too.
    for (int32_t i = 0; i < kSize * kSize; ++i) count += At(i % kSize, i / kSize) != kNothing;
    return count;
  }

 private:
  MBitmap m_bitmap;
};

// How often a pixel is drawn.
int Visits(const Shape& shape, int32_t x, int32_t y) {
  MBitmap bitmap = Canvas();
  // Red starts at 0 and grows by 1 with each fully covered drawing, so its final value is the
  // number of visits.
  shape.draw(bitmap, MColorOp::AddAndOverflow, {1, 0, 0});
  return bitmap.GetPixel(x, y).red;
}

// Shapes for the two tests that go through all routines. Each has to touch more than 15 pixels.
// The expected picture blends a pixel once, so a shape that draws some pixels twice would not
// match under operations that add up.
const Shape kShapes[] = {
    SHAPE(FillRectangle<op>({3, 5, 20, 9}, color)),
    SHAPE(RectangleOutline<op>({3, 5, 20, 9}, color)),
    SHAPE(HLine<op>(25, 7, 2, color)),
    SHAPE(VLine<op>(7, 25, 2, color)),
    SHAPE(DrawLine<op>({2, 3}, {29, 14}, color)),
    SHAPE(DrawLine<op>({14, 29}, {3, 2}, color)),
    SHAPE(CircleOutline<op>({15, 16}, 9, color)),
    SHAPE(FillCircle<op>({15, 16}, 9, color)),
    SHAPE(RoundRectangle<op>({2, 3, 27, 20}, 6, color)),
    SHAPE(FillRoundRectangle<op>({2, 3, 27, 20}, 6, color)),
};

// --- All routines

TEST(Shapes, FollowTheRulesOfEveryOperation) {
  // The fixed seed gives the same picture in each run, so a failure can be repeated.
  std::mt19937 random(1);
  MBitmap below(kSize, kSize);
  for (int32_t i = 0; i < kSize * kSize; ++i) {
    const uint32_t bits = random();
    // Every third pixel gets an alpha of 0, a value that random bits alone would rarely produce.
    below.GetRow(0)[i] = MColor(bits & 255, bits >> 8 & 255, bits >> 16 & 255, i % 3 ? bits >> 24 : 0);
  }
  const MColor color(200, 30, 90, 170);
  for (const Shape& shape : kShapes) {
    SCOPED_TRACE(shape.name);
    // Taken once with Copy, this coverage is the one expected under the other operations as well.
    const Coverage coverage(shape);
    EXPECT_GT(coverage.Count(), 15);
    // Operations 0 and 17 lie just outside the valid range of 1 to 16 and have to leave the bitmap
    // unchanged.
    for (int op = 0; op <= 17; ++op) {
      MBitmap bitmap = below;
      shape.draw(bitmap, MColorOp(op), color);
      for (int32_t y = 0; y < kSize; ++y) {
        for (int32_t x = 0; x < kSize; ++x) {
          const bool isDrawn = coverage.At(x, y) != kNothing && op >= 1 && op <= 16;
          ASSERT_EQ(bitmap.GetPixel(x, y),
                    isDrawn ? BlendPlainly(MColorOp(op), below.GetPixel(x, y), color, coverage.At(x, y))
                            : below.GetPixel(x, y))
              << "operation " << op << " at " << x << ", " << y;
        }
      }
    }
  }
}

TEST(Shapes, StayInsideTheClipRectangle) {
  // Besides ordinary parts of the canvas there is a single column (14 to 14), a rectangle whose
  // right side lies left of its left side (20 to 10), and one wholly outside the bitmap (from 40
  // on).
  const MRect clips[] = {{8, 6, 19, 12},  {0, 0, 12, 31},   {14, 0, 14, 31},
                         {0, 15, 31, 31}, {20, 20, 10, 31}, {40, 0, 50, 31}};
  for (const Shape& shape : kShapes) {
    const Coverage whole(shape);
    for (const MRect& clip : clips) {
      const Coverage part(shape, clip);
      // Lines are cut before they are walked, and discs draw the row at the lower edge more finely.
      const bool isExact = !std::strstr(shape.name, "DrawLine") && !std::strstr(shape.name, "FillCircle");
      for (int32_t y = 0; y < kSize; ++y) {
        for (int32_t x = 0; x < kSize; ++x) {
          // Outside the clip rectangle the rule is strict for each shape. Inside it, the exempted
          // shapes may differ from the whole drawing.
          if (!clip.Contains(x, y)) {
            ASSERT_EQ(part.At(x, y), kNothing) << shape.name << clip << " at " << x << ", " << y;
          } else if (isExact) {
            ASSERT_EQ(part.At(x, y), whole.At(x, y)) << shape.name << clip << " at " << x << ", " << y;
          }
        }
      }
    }
  }
}

TEST(Shapes, SurviveAnyCoordinates) {
  // The smallest integer has no positive counterpart, and sums or differences of these values can
  // leave the 32-bit range. 31 is the last column of the canvas and 32 the first one beyond it.
  constexpr int32_t kFar[] = {INT32_MIN, INT32_MIN + 1, -1'000'000, -1, 0, 31, 32, 1'000'000, INT32_MAX};
  MBitmap bitmap = Canvas();
  MAlphaMask mask;
  mask.SetSize(5, 5);
  MBitmap source(5, 5);
  for (const int32_t a : kFar) {
    for (const int32_t b : kFar) {
      for (const int32_t c : kFar) {
        // Three values fill the four sides, so the loops also produce rectangles that are
        // reversed, flat or of extreme size. Nothing is compared afterwards: the calls only have
        // to return.
        const MRect rect = {a, b, c, a};
        constexpr auto op = MColorOp::Add;
        bitmap.FillRectangle<op>(rect, {});
        bitmap.DrawLine<op>({a, b}, {c, a}, {});
        bitmap.CircleOutline<op>({a, b}, c, {});
        bitmap.FillCircle<op>({a, b}, c, {});
        bitmap.RoundRectangle<op>(rect, b, {});
        bitmap.FillRoundRectangle<op>(rect, b, {});
        bitmap.FillAlphaMask<op>(rect, mask, {c, b}, {});
        bitmap.BitBlt<op>(rect, source, {c, b});
        bitmap.CopyRect(rect, source, {c, b});
        bitmap.PatBlt<op>({0, 0, 31, 31}, source, rect, 255, {c, b});
        bitmap.StretchBlt<op>(rect, source, {b, c, a, b});
        bitmap.StretchBltH<op>({b, c, a, b}, source, rect);
        bitmap.StretchBltV<op>({b, c, a, b}, source, rect);
      }
    }
  }
  // Infinity, NaN and 1e300 have no integer value, so they must be dealt with before a coordinate
  // is converted to a pixel.
  for (const double far : {1e300, -1e300, double{INFINITY}, double{NAN}}) {
    bitmap.DrawLineD<MColorOp::Add>({far, 3}, {5, 9}, {});
    bitmap.DrawLineD<MColorOp::Add>({1, far}, {-far, 9}, {});
  }
}

// --- Rectangles

TEST(Shapes, OutlineRectangles) {
  // The rectangle is 5 wide and 4 high: two rows of 5 and two sides of 2 between them make 14.
  EXPECT_EQ(Coverage(SHAPE(RectangleOutline<op>({2, 2, 6, 5}, color))).Count(), 14);
  // A flat one has no sides: nothing is drawn above and below it.
  EXPECT_EQ(Coverage(SHAPE(RectangleOutline<op>({2, 7, 6, 7}, color))).Count(), 5);
  EXPECT_EQ(Coverage(SHAPE(RectangleOutline<op>({2, 7, 6, 8}, color))).Count(), 10);
  // Left and right side fall on the same column here, so the pixels between the ends are drawn
  // twice, while the top row covers its single pixel once.
  const Shape narrow = SHAPE(RectangleOutline<op>({4, 1, 4, 6}, color));
  EXPECT_EQ(Visits(narrow, 4, 1), 1);
  EXPECT_EQ(Visits(narrow, 4, 2), 2);
}

// --- Lines

TEST(Shapes, ShareTheCoverageOfLines) {
  // A line that passes between two pixels splits 255 among them. On the way to (3, 1) the height
  // at column 1 is a third, so row 0 gets 170 and row 1 gets 85. An exact diagonal has no
  // neighbours to share with.
  const struct {
    MPoint to;
    std::vector<Line> rows;
  } cases[] = {
      {{2, 1}, {{255, 128}, {kNothing, 127, 255}}},
      {{3, 1}, {{255, 170, 85}, {kNothing, 85, 170, 255}}},
      {{1, 3}, {{255}, {170, 85}, {85, 170}, {kNothing, 255}}},
      {{3, 3}, {{255}, {kNothing, 255}, {kNothing, kNothing, 255}, {kNothing, kNothing, kNothing, 255}}},
      {{0, 0}, {{255}}},
  };
  for (const auto& c : cases) {
    // Both directions have to give the same pixels, including which one gets 128 and which 127 at
    // an exact half.
    for (const bool isBack : {false, true}) {
      const MPoint a = isBack ? c.to : MPoint(), b = isBack ? MPoint() : c.to;
      const Shape line = {
          "line", [&](MBitmap& bitmap, MColorOp, MColor color) { bitmap.DrawLine<MColorOp::Copy>(a, b, color); }};
      const Coverage coverage(line);
      // Rows past the end of the table are expected to be empty, which catches pixels drawn below
      // the line.
      for (size_t y = 0; y < 5; ++y)
        EXPECT_EQ(coverage.Row(y), y < c.rows.size() ? c.rows[y] : Line()) << c.to.x << c.to.y;
    }
  }
}

TEST(Shapes, CutLinesWhereTheyCross) {
  // The line follows x = 4 + y / 5 and meets column 5 exactly at y = 5. Its neighbouring steps
  // would also give column 5 some coverage, but the line is cut to that one point first.
  const Coverage crossing(SHAPE(DrawLine<op>({4, 0}, {6, 10}, color)), {5, 0, 5, 31});
  EXPECT_EQ(crossing.Count(), 1);
  EXPECT_EQ(crossing.At(5, 5), 255);
  // Points of a graph that is zoomed in.
  const Coverage far(SHAPE(DrawLine<op>({-1'000'000, -999'995}, {1'000'000, 1'000'005}, color)));
  // The line is y = x + 5, so it enters at (0, 5) and leaves at (26, 31), which makes 27 pixels.
  // The cut has to be exact at this length, or the line would slip off the diagonal.
  EXPECT_EQ(far.Count(), 27);
  EXPECT_EQ(far.At(10, 15), 255);
}

TEST(Shapes, DrawLinesFromThePen) {
  // Counts visits to show where segments overlap. An empty list draws nothing, and a segment
  // without length is skipped, although DrawLine with two equal points draws a dot.
  const Shape lines = {"lines", [](MBitmap& bitmap, MColorOp, MColor color) {
                         MList<MPoint> points;
                         bitmap.PolyLine<MColorOp::AddAndOverflow>(points, color);
                         for (const MPoint point : {MPoint(0, 0), MPoint(0, 0), MPoint(4, 0), MPoint(4, 3)})
                           points.Append(point);
                         bitmap.PolyLine<MColorOp::AddAndOverflow>(points, color);
                         bitmap.LineTo<MColorOp::AddAndOverflow>({4, 3}, color);
                         // The pen moves on to (500, 3) although only the part up to column 31 is
                         // drawn. The last call below starts from such an outside point and still
                         // reaches (31, 9).
                         bitmap.LineTo<MColorOp::AddAndOverflow>({500, 3}, color);
                         bitmap.LineTo<MColorOp::AddAndOverflow>({500, 9}, color);
                         bitmap.LineTo<MColorOp::AddAndOverflow>({31, 9}, color);
                       }};
  // Drawn once, because the repeated first point adds nothing.
  EXPECT_EQ(Visits(lines, 0, 0), 1);
  // A joint is drawn twice: as the end of one segment and as the start of the next.
  EXPECT_EQ(Visits(lines, 4, 0), 2);
  EXPECT_EQ(Visits(lines, 4, 3), 2);
  EXPECT_EQ(Visits(lines, 31, 3), 1);
  EXPECT_EQ(Visits(lines, 31, 9), 1);
}

TEST(Shapes, DrawLinesBetweenPixels) {
  const auto draw = [](MPointD a, MPointD b) {
    return Coverage({"line", [=](MBitmap& bitmap, MColorOp, MColor color) {
                       bitmap.MoveToD(a);
                       bitmap.LineToD<MColorOp::Copy>(b, color);
                       bitmap.LineToD<MColorOp::Copy>(b, color);  // no way to go
                     }});
  };
  EXPECT_THAT(draw({2, 3}, {6, 3}).Row(3, 2), ElementsAre(255, 255, 255, 255, 255));
  // Each dot lies in the middle of four pixels and gives each about a quarter, 64 above and 63
  // below. Four dots from 0.5 to 3.5 reach five columns. Copy replaces what is there, so the
  // shares of two neighbouring dots do not add up.
  const Coverage half = draw({0.5, 0.5}, {3.5, 0.5});
  EXPECT_THAT(half.Row(0), ElementsAre(64, 64, 64, 64, 64));
  EXPECT_THAT(half.Row(1), ElementsAre(63, 63, 63, 63, 63));
  // The line ends with its last whole step, so 3.7 reaches column 3 but not 4. The 255 is split
  // into 254 and 1, and under Copy the 1 of the next dot replaces the 254 before it.
  EXPECT_THAT(draw({0, 0}, {3.7, 0}).Row(0), ElementsAre(1, 1, 1, 254));

  EXPECT_EQ(draw({3, 9}, {3, 1}).Count(), 9);
  for (int32_t y = 1; y <= 9; ++y) EXPECT_EQ(draw({3, 9}, {3, 1}).At(3, y), 255);
  const Coverage steep = draw({3, 9}, {3.4, 1}), back = draw({3.4, 1}, {3, 9});
  // At the end the line is 0.4 to the right of column 3, which keeps 0.6 * 255 = 153.
  EXPECT_EQ(steep.At(3, 1), 153);  // the last dot lies just before the end
  for (int32_t y = 0; y < 12; ++y) EXPECT_EQ(steep.Row(y), back.Row(y));
  // An offset of 0.01 already costs the column 2 of its 255.
  EXPECT_EQ(draw({2, 15}, {2.01, 0}).At(2, 0), 253);

  // Unlike LineToD, DrawLineD with two equal ends draws a dot, shared here by four pixels.
  const Shape dot = SHAPE(DrawLineD<op>({2.5, 3.5}, {2.5, 3.5}, color));
  EXPECT_THAT(Coverage(dot).Row(3, 2), ElementsAre(64, 64));
  EXPECT_THAT(Coverage(dot).Row(4, 2), ElementsAre(63, 63));
  EXPECT_EQ(Coverage(dot, {2, 0, 2, 31}).Count(), 0);  // too narrow
  // Only one end touches the clip rectangle, and rounding turns the rest of the line round.
  const Shape touching = SHAPE(DrawLineD<op>({69, 4}, {6.5, 6}, color));
  EXPECT_THAT(Coverage(touching, {2, 6, 29, 29}).Row(6, 6), ElementsAre(128, 127));
}

TEST(Shapes, DrawPatternLines) {
  MBitmap bitmap = Canvas();
  bitmap.Fill({100, 100, 100, 7});
  bitmap.DrawPatternLine({0, 0}, {4, 0}, {255, 0, 0}, {0, 0, 255, 0});
  for (int32_t x = 0; x < 5; ++x) {
    // The second colour has an alpha of 0, so odd pixels keep the background apart from a rounding
    // loss of 1. The alpha of the bitmap stays at 7 under both colours.
    EXPECT_EQ(bitmap.GetPixel(x, 0), x % 2 ? MColor(99, 99, 99, 7) : MColor(254, 0, 0, 7));
  }
  // A neighbour that shares the coverage is drawn as strongly.
  bitmap.DrawPatternLine({0, 5}, {8, 8}, {255, 0, 0}, {255, 0, 0});
  EXPECT_EQ(bitmap.GetPixel(1, 5), MColor(254, 0, 0, 7));
  EXPECT_EQ(bitmap.GetPixel(1, 6), MColor(254, 0, 0, 7));
}

// --- Round shapes

TEST(Shapes, DrawCircles) {
  // Rows of the lower right quarter, from the centre on.
  const auto draw = [](int32_t radius) {
    return Coverage({"circle", [=](MBitmap& bitmap, MColorOp, MColor color) {
                       bitmap.CircleOutline<MColorOp::Copy>({15, 15}, radius, color);
                     }});
  };
  EXPECT_EQ(draw(1).Count(), 8);
  // The 0 is the corner pixel, touched without any coverage. With it, radius 1 touches the 8
  // pixels around the centre.
  EXPECT_THAT(draw(1).Row(16, 15), ElementsAre(255, 0));
  EXPECT_EQ(draw(2).Count(), 16);
  // One row below the centre the circle is sqrt(4 - 1) = 1.73 away. The outer pixel gets 0.73 *
  // 255 = 186 and the inner one the remaining 69.
  EXPECT_THAT(draw(2).Row(16, 15), ElementsAre(kNothing, 69, 186));
  EXPECT_EQ(draw(3).Count(), 32);
  EXPECT_THAT(draw(3).Row(17, 15), ElementsAre(kNothing, 44, 195, 60));
  EXPECT_THAT(draw(3).Row(18, 15), ElementsAre(255, 211, 60));
  EXPECT_EQ(draw(4).Count(), 40);
  EXPECT_THAT(draw(4).Row(18, 15), ElementsAre(kNothing, 33, 137, 164));
  // Four rows down the distance is sqrt(25 - 16) = 3 exactly, so column 3 gets 255 and the next
  // one is drawn with 0.
  EXPECT_THAT(draw(5).Row(19, 15), ElementsAre(kNothing, 26, 107, 255, 0));
  EXPECT_EQ(draw(10).Count(), 112);
  EXPECT_THAT(draw(10).Row(22, 20), ElementsAre(kNothing, kNothing, 219, 36));
  // A negative radius draws the same circle as the positive one. FillCircle treats it differently
  // and draws nothing.
  for (int32_t y = 0; y < kSize; ++y) EXPECT_EQ(draw(-3).Row(y), draw(3).Row(y));

  // With radius 0 the four mirrored points fall together on the centre.
  EXPECT_EQ(Visits(SHAPE(CircleOutline<op>({15, 15}, 0, color)), 15, 15), 4);
  EXPECT_EQ(draw(0).Count(), 1);
}

TEST(Shapes, FillCircles) {
  const auto draw = [](int32_t radius) {
    return Coverage({"disc", [=](MBitmap& bitmap, MColorOp, MColor color) {
                       bitmap.FillCircle<MColorOp::Copy>({15, 15}, radius, color);
                     }});
  };
  EXPECT_EQ(draw(1).Count(), 9);
  EXPECT_THAT(draw(1).Row(14, 14), ElementsAre(149, 255, 149));
  // A square of 5 by 5 without its four corners: 25 - 4 = 21.
  EXPECT_EQ(draw(2).Count(), 21);
  EXPECT_THAT(draw(2).Row(13, 14), ElementsAre(194, 255, 194));
  EXPECT_THAT(draw(2).Row(14, 13), ElementsAre(194, 255, 255, 255, 194));
  EXPECT_THAT(draw(3).Row(12, 13), ElementsAre(100, 213, 255, 213, 100));
  EXPECT_THAT(draw(3).Row(13, 12), ElementsAre(100, 255, 255, 255, 255, 255, 100));
  EXPECT_EQ(draw(0).Count() + draw(-5).Count(), 0);

  // The last row that is seen.
  const Coverage cut(SHAPE(FillCircle<op>({10, 100}, 100, color)), {0, 0, 31, 1});
  // Column 25 has 221 when row 1 is the lowest visible row, but 255 without the clip. This
  // difference is why the clip test does not compare discs exactly.
  EXPECT_EQ(cut.At(25, 1), 221);
  EXPECT_EQ(cut.At(26, 1), 182);
  EXPECT_EQ(Coverage(SHAPE(FillCircle<op>({10, 100}, 100, color))).At(25, 1), 255);
}

TEST(Shapes, RoundCorners) {
  const Shape outline = SHAPE(RoundRectangle<op>({0, 0, 12, 10}, 3, color));
  // The corner is a quarter of the circle with radius 3 around (9, 7), so 211 and 60 are the
  // values that DrawCircles expects for that radius.
  EXPECT_THAT(Coverage(outline).Row(10, 8), ElementsAre(255, 255, 211, 60));
  EXPECT_THAT(Coverage(outline).Row(9, 9), ElementsAre(kNothing, 44, 195, 60));
  EXPECT_THAT(Coverage(outline).Row(8, 9), ElementsAre(kNothing, kNothing, 44, 211));
  EXPECT_THAT(Coverage(outline).Row(7, 9), ElementsAre(kNothing, kNothing, kNothing, 255));
  EXPECT_EQ(Coverage(outline).Row(0), Coverage(outline).Row(10));

  // Not more than fits.
  for (int32_t y = 0; y < 6; ++y) {
    // The sides span 9 and 5, and the shorter one leaves room for a radius of 5 / 2 = 2.
    EXPECT_EQ(Coverage(SHAPE(RoundRectangle<op>({0, 0, 9, 5}, 10, color))).Row(y),
              Coverage(SHAPE(RoundRectangle<op>({0, 0, 9, 5}, 2, color))).Row(y));
  }
  const Shape square = SHAPE(RoundRectangle<op>({0, 0, 9, 5}, 0, color));
  // Without rounding, 10 by 6 pixels have an outline of 2 * 10 + 2 * 4 = 28. The corner is visited
  // twice, because a row and a side meet there.
  EXPECT_EQ(Coverage(square).Count(), 28);
  EXPECT_EQ(Visits(square, 9, 5), 2);
  EXPECT_EQ(Visits(square, 9, 4), 1);
}

TEST(Shapes, FillRoundRectangles) {
  const auto draw = [](int32_t radius, const MRect& rect = {1, 1, 12, 12}) {
    return Coverage({"rectangle", [=](MBitmap& bitmap, MColorOp, MColor color) {
                       bitmap.FillRoundRectangle<MColorOp::Copy>(rect, radius, color);
                     }});
  };
  // The rectangle has 12 * 12 = 144 pixels. Radius 3 leaves out one pixel at each corner, which
  // gives 140, while the corner of radius 2 is still drawn with 43. A negative radius acts like 0.
  const struct {
    int32_t radius;
    Line corner;  // the first row
    int count;
  } cases[] = {{1, {149, 255}, 144},
               {2, {43, 194, 255}, 144},
               {3, {kNothing, 100, 213, 255}, 140},
               {0, {255}, 144},
               {-4, {255}, 144}};
  for (const auto& c : cases) {
    const Coverage coverage = draw(c.radius);
    EXPECT_EQ(coverage.Count(), c.count) << c.radius;
    for (int32_t i = 0; i < static_cast<int32_t>(c.corner.size()); ++i) {
      // The corner is symmetric, so one list of values is checked along the row and the column of
      // two opposite corners.
      for (const MPoint corner : {MPoint(1 + i, 1), MPoint(1, 1 + i), MPoint(12 - i, 12), MPoint(12, 12 - i)}) {
        EXPECT_EQ(coverage.At(corner.x, corner.y), c.corner[i]) << c.radius << " at " << i;
      }
    }
    for (int32_t x = 1; x <= 12; ++x) EXPECT_EQ(coverage.At(x, 6), 255);
  }
  EXPECT_THAT(draw(4).Row(2, 1), ElementsAre(0, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 0));
  const Coverage disc = draw(99, {0, 0, 8, 8});
  // Row drops the untouched end, so a size of 7 means that column 6 is the last one drawn. With
  // column 1 untouched, the top row runs from 2 to 6.
  EXPECT_EQ(disc.Row(0).size(), 7u);
  EXPECT_EQ(disc.At(1, 0), kNothing);
  EXPECT_EQ(disc.At(2, 0), disc.At(6, 0));
  // The right side lies left of the left side, so the rectangle is empty.
  EXPECT_EQ(draw(3, {5, 5, 4, 9}).Count(), 0);
}

// --- The picture of a sound

TEST(Shapes, GiveTheOpacityToTheirPixels) {
  MBitmap bitmap = Canvas();
  bitmap.Fill({200, 100, 50, 9});
  // The ends may come in either order: 5 to 2 covers columns 2 to 5. Colours are multiplied, where
  // 255 costs 1 by rounding and 0 gives black. Alpha is set to 240, whatever the colour's own
  // alpha is.
  bitmap.ModulateLineH(5, 1, 2, {255, 255, 255, 0}, 240);
  bitmap.ModulateLineV(8, 1, 2, {255, 0, 255}, 240);
  EXPECT_EQ(bitmap.GetPixel(2, 1), MColor(199, 99, 49, 240));
  EXPECT_EQ(bitmap.GetPixel(5, 1), MColor(199, 99, 49, 240));
  EXPECT_EQ(bitmap.GetPixel(6, 1), MColor(200, 100, 50, 9));
  EXPECT_EQ(bitmap.GetPixel(8, 2), MColor(199, 0, 49, 240));

  // The opacity argument replaces the 77 in the colour.
  bitmap.DrawLineWithOpacity({0, 5}, {10, 5}, {1, 2, 3, 77}, 128);
  EXPECT_EQ(bitmap.GetPixel(10, 5), MColor(1, 2, 3, 128));
  bitmap.MoveTo({0, 7});
  bitmap.LineToWithOpacity({3, 7}, {1, 2, 3}, 5);
  bitmap.LineToWithOpacity({3, 9}, {1, 2, 3}, 5);
  // This pixel lies on the second segment, so it also shows that the pen moved to (3, 7) after the
  // first.
  EXPECT_EQ(bitmap.GetPixel(3, 8), MColor(1, 2, 3, 5));
}

TEST(Shapes, SoftenWhatIsThere) {
  MBitmap bitmap(5, 5);
  bitmap.Fill({200, 200, 200, 200});
  bitmap.Soften(0.2f);
  // An even picture would stay at 200 but for rounding. The loss reaches 2 where softened
  // neighbours lie above and to the left, and the border is left alone.
  constexpr int kExpected[5][5] = {{200, 200, 200, 200, 200},
                                   {200, 199, 199, 199, 200},
                                   {200, 199, 198, 198, 200},
                                   {200, 199, 198, 198, 200},
                                   {200, 200, 200, 200, 200}};
  for (int32_t y = 0; y < 5; ++y) {
    for (int32_t x = 0; x < 5; ++x) {
      const auto level = static_cast<uint8_t>(kExpected[y][x]);
      EXPECT_EQ(bitmap.GetPixel(x, y), MColor(level, level, level, level)) << x << ", " << y;
    }
  }
  // Two columns leave no pixel with neighbours on both sides, so this call only has to return.
  MBitmap narrow(2, 9);
  narrow.Soften(1);
}

}  // namespace
