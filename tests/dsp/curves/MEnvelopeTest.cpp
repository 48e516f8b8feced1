/*
 * Checks the envelope as a list of points: keeping it in order, finding segments, limiting the
 * rounding of corners, deleting, and storing as XML. Points can be appended in any order and
 * place, and Validate then moves, sorts or removes them until they fit. Store works both ways, its
 * first argument choosing between writing and reading. Reading has to cope with attributes that
 * are missing, old or out of range.
 */
#include <gtest/gtest.h>

#include <vector>

#include "dsp/curves/MEnvelope.h"
#include "io/xml/MXMLExchange.h"
#include "support/print.h"

namespace {

using Point = MEnvelope::Point;

// The points are appended as given, without sorting or limiting, so that tests can start from a
// disordered list.
MEnvelope Envelope(std::initializer_list<std::pair<double, uint8_t>> points) {
  MEnvelope envelope;
  for (const auto& [x, flags] : points) {
    auto point = std::make_unique<Point>(x, 0.5);
    point->flags = flags;
    envelope.points.Append(std::move(point));
  }
  return envelope;
}

std::vector<double> Xs(const MEnvelope& envelope) {
  std::vector<double> xs;
  for (const Point* point : envelope.points) xs.push_back(point->x);
  return xs;
}

// A free point gives way to its neighbour by 1e-10. If it would have to leave the range for that,
// it is removed: a free point behind a fixed one at 1 has nowhere to go. Points that may not be
// moved are sorted instead.
TEST(MEnvelope, ValidatesPointsIntoOrder) {
  const struct {
    const char* name;
    std::initializer_list<std::pair<double, uint8_t>> points;
    std::vector<double> expected;
  } cases[] = {
      {"limits", {{-3, 0}, {0.5, 0}, {7, 0}}, {0, 0.5, 1}},
      {"stops beside the neighbour", {{0.8, 0}, {0.2, 0}}, {0.2 - 1e-10, 0.2}},
      {"same place", {{0.3, 0}, {0.3, 0}, {0.6, 0}}, {0.3 - 1e-10, 0.3, 0.6}},
      {"no room at the end", {{1, Point::FixedX}, {1, 0}}, {1}},
      {"no room at the start", {{0, 0}, {0, Point::FixedX}}, {0}},
      {"fixed and locked points are reordered", {{0.9, Point::FixedX}, {0.4, Point::Locked}}, {0.4, 0.9}},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.name);
    MEnvelope envelope = Envelope(test.points);
    envelope.Validate();
    EXPECT_EQ(Xs(envelope), test.expected);
  }
}

TEST(MEnvelope, FindsSegments) {
  const MEnvelope envelope = Envelope({{0.2, 0}, {0.5, 0}, {0.8, 0}});
  // The result is the index of the point in front of x, or -1 before the first one. From the last
  // point on it is the number of points, here 3 and not 2, which is also why an empty envelope
  // gives 0.
  EXPECT_EQ(envelope.FindSegment(0.1), -1);
  EXPECT_EQ(envelope.FindSegment(0.2), 0);
  EXPECT_EQ(envelope.FindSegment(0.6), 1);
  EXPECT_EQ(envelope.FindSegment(0.8), 3);
  EXPECT_EQ(MEnvelope().FindSegment(0.5), 0);
}

TEST(MEnvelope, LimitsTheRoundingOfCorners) {
  const auto bounds = [](const MEnvelope& envelope, int32_t index) {
    double left, right;
    envelope.GetSmoothingBounds(index, left, right);
    return std::pair(left, right);
  };
  MEnvelope envelope = Envelope({{0, 0}, {0.25, Point::Proportional}, {1, 0}});
  // An end point has one neighbour, so its bound is mirrored to the outer side.
  EXPECT_EQ(bounds(envelope, 0), std::pair(-0.125, 0.125));
  // The neighbours are 0.25 and 0.75 away. Proportional takes half of the shorter distance for
  // both sides, 0.125; without the flag each side gets its own half, and the right bound becomes
  // 0.25 + 0.375.
  EXPECT_EQ(bounds(envelope, 1), std::pair(0.125, 0.375));
  EXPECT_EQ(bounds(envelope, 2), std::pair(0.625, 1.375));
  envelope.points[1]->flags = 0;
  EXPECT_EQ(bounds(envelope, 1), std::pair(0.125, 0.625));
  // A single point has no neighbours and therefore no limit.
  EXPECT_EQ(bounds(Envelope({{0.5, Point::Proportional}}), 0), std::pair(-1.7e308, 1.7e308));

  envelope.points[1]->smoothX1 = 1;
  double start, end;
  envelope.GetSmoothingRange(1, start, end);
  // The right side has no smoothing, so the range ends at the point itself.
  EXPECT_EQ(std::pair(start, end), std::pair(0.125, 0.25));
}

TEST(MEnvelope, DeletesSelectedAndDuplicatePoints) {
  MEnvelope envelope = Envelope({{0, Point::FixedX}, {0.3, Point::Locked}, {0.6, Point::FixedY}, {0.9, 0}, {0.9, 0}});
  envelope.RemoveDuplicatePoints();
  EXPECT_EQ(Xs(envelope), (std::vector{0.0, 0.3, 0.6, 0.9}));
  envelope.SelectAll();
  EXPECT_EQ(envelope.CountSelected(), 4);
  envelope.DeleteSelected();
  // FixedX and FixedY protect a point from being deleted, but Locked doesn't, so 0.3 goes along
  // with the free point.
  EXPECT_EQ(Xs(envelope), (std::vector{0.0, 0.6}));
}

TEST(MEnvelope, NamesItsCurvatures) {
  const struct {
    int32_t type;
    double c;
    const char* text;
  } cases[] = {{0, -0.5, "-50%"},    {3, -0.5, "25% x -50%"}, {5, 0.5, ""},        {7, 0.1, "1 stair"},
               {7, 0.2, "3 stairs"}, {9, 0.5, "16 teeth"},    {11, -1, "64 waves"}};
  for (const auto& test : cases) {
    Point point(0, 0, test.c);
    point.cx = 0.254;
    point.type = static_cast<MEnvelopePointType>(test.type);
    EXPECT_EQ(point.GetCurvatureText(), MString(test.text));
  }
}

TEST(MEnvelope, StoresItselfAndLoadsAgain) {
  MEnvelope envelope = Envelope({{0.1, 0}, {0.4, Point::LockSides | Point::Selected}, {0.7, 0}});
  envelope.points[0]->c = 0.5;
  envelope.points[0]->type = MEnvelopePointType::Mode3;
  envelope.points[0]->smoothX1 = 0.25;
  envelope.points[0]->smoothX2 = 0.75;
  envelope.points[1]->smoothX1 = 0.25;
  envelope.points[1]->type = MEnvelopePointType::Mode3;
  envelope.points[1]->smoothingType = MEnvelopeSmoothingType::Mode2;
  envelope.snapToGridX = true;
  envelope.overrideUnitsY = 8;
  envelope.maxY = 2;

  MXMLItem item;
  envelope.Store({true, &item});
  // Storing again into the same item has to replace the points, or there would be six.
  envelope.Store({true, &item});
  ASSERT_EQ(item.GetSubItems().Count(), 3);
  EXPECT_FALSE(item.HasAttribute("DrawingMode"));
  // The ranges are left out unless storeRanges is set, even though maxY was changed.
  EXPECT_FALSE(item.HasAttribute("MaxY"));
  // Mode3 is what a curved point without a Type is read as, so it is written just for the second
  // point, which has no curvature.
  EXPECT_FALSE(item.GetSubItems()[0]->HasAttribute("Type"));
  EXPECT_EQ(item.GetSubItems()[1]->GetRequiredAttribute("Type"), "Mode 3");
  // With LockSides the right side is read from SmoothX1, which is why it comes back as 0.25 below.
  EXPECT_FALSE(item.GetSubItems()[1]->HasAttribute("SmoothX2"));

  MEnvelope loaded;
  // Both are set to values that loading has to treat differently: a missing MaxY leaves the range
  // alone, while a missing DrawingMode means off.
  loaded.maxY = 3;
  loaded.drawingMode = true;
  loaded.Store({false, &item});
  EXPECT_EQ(Xs(loaded), (std::vector{0.1, 0.4, 0.7}));
  EXPECT_EQ(loaded.maxY, 3);
  EXPECT_FALSE(loaded.drawingMode);
  EXPECT_TRUE(loaded.snapToGridX);
  EXPECT_EQ(loaded.overrideUnitsY, 8);
  EXPECT_EQ(loaded.points[0]->type, MEnvelopePointType::Mode3);
  EXPECT_EQ(loaded.points[0]->smoothX2, 0.75);
  EXPECT_EQ(loaded.points[1]->smoothX2, 0.25);
  EXPECT_EQ(loaded.points[1]->smoothingType, MEnvelopeSmoothingType::Mode2);
  EXPECT_EQ(loaded.points[1]->flags, Point::LockSides | Point::Selected);

  // An edge that moves by the last digit turns the slopes beside it round.
  envelope.points[0]->x = 29 / 373.0;
  envelope.points[0]->c = 1 / 3.0;
  envelope.Store({true, &item});
  loaded.Store({false, &item});
  EXPECT_TRUE(loaded.HasSamePoints(envelope));

  envelope.storeRanges = loaded.storeRanges = true;
  envelope.Store({true, &item});
  // Even with the ranges stored, a limit at its default is left out.
  EXPECT_FALSE(item.HasAttribute("MaxX"));
  loaded.Store({false, &item});
  EXPECT_EQ(loaded.maxY, 2);
}

TEST(MEnvelope, LoadsOlderAndStrangePoints) {
  const struct {
    std::initializer_list<std::pair<const char*, const char*>> attributes;
    Point expected;
  } cases[] = {
      {{{"fixed", "1"}},
       [] {
         Point p;
         p.flags = 0x0D;
         return p;
       }()},
      {{{"Flags", "0"}, {"Type", "stairs"}},
       [] {
         Point p;
         p.flags = 0;
         p.type = MEnvelopePointType::Stairs;
         return p;
       }()},
      {{{"c", "7"}, {"cx", "-7"}},
       [] {
         Point p(0, 0, 1);
         p.cx = -1;
         p.type = MEnvelopePointType::Mode3;
         return p;
       }()},
      {{{"SmoothX1", "5"}, {"Type", "no such"}},
       [] {
         Point p;
         p.smoothX1 = p.smoothX2 = 1;
         p.type = {};
         return p;
       }()},
      {{{"Flags", "0"}, {"SmoothX2", "-5"}, {"x", "nan"}},
       [] {
         Point p;
         p.flags = 0;
         return p;
       }()},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.attributes.begin()->first);
    MXMLItem item;
    MXMLItem* point = item.AddSubItem("Point");
    for (const auto& [name, value] : test.attributes) point->SetAttribute(name, value);
    MEnvelope envelope;
    envelope.Store({false, &item});
    ASSERT_EQ(envelope.points.Count(), 1);
    const Point& loaded = *envelope.points[0];
    EXPECT_EQ(loaded.flags, test.expected.flags);
    EXPECT_EQ(loaded.type, test.expected.type);
    EXPECT_EQ(std::tuple(loaded.x, loaded.c, loaded.cx), std::tuple(0.0, test.expected.c, test.expected.cx));
    EXPECT_EQ(loaded.smoothX1, test.expected.smoothX1);
    EXPECT_EQ(loaded.smoothX2, test.expected.smoothX2);
  }
}

// A preset from a stranger may have any number of points, and must not take for ever.
TEST(MEnvelope, CopesWithHundredsOfThousandsOfPoints) {
  MEnvelope envelope;
  for (int32_t i = 0; i < 400000; ++i) {
    // The first 200000 points lie close together below 0.02, and all others sit at 1. Comparing
    // every point with every other would take 1.6e11 steps.
    auto point = std::make_unique<Point>(i < 200000 ? i * 1e-7 : 1, i % 2);
    point->smoothX1 = 1;
    point->Set(Point::FixedX, i == 200000);  // which leaves no room for those behind it
    envelope.points.Append(std::move(point));
  }
  envelope.Validate();
  // The 200000 in front and the fixed one remain.
  EXPECT_EQ(envelope.points.Count(), 200001);
  // The long last segment falls from 1 to 0 and is at about 0.51 here.
  EXPECT_NEAR(envelope.GetValueAt(0.5), 1, 0.5);
}

}  // namespace
