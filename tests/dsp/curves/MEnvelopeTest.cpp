#include <gtest/gtest.h>

#include <vector>

#include "dsp/curves/MEnvelope.h"
#include "support/print.h"

namespace {

using Point = MEnvelope::Point;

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
  EXPECT_EQ(bounds(envelope, 0), std::pair(-0.125, 0.125));
  EXPECT_EQ(bounds(envelope, 1), std::pair(0.125, 0.375));
  EXPECT_EQ(bounds(envelope, 2), std::pair(0.625, 1.375));
  envelope.points[1]->flags = 0;
  EXPECT_EQ(bounds(envelope, 1), std::pair(0.125, 0.625));
  EXPECT_EQ(bounds(Envelope({{0.5, Point::Proportional}}), 0), std::pair(-1.7e308, 1.7e308));

  envelope.points[1]->smoothX1 = 1;
  double start, end;
  envelope.GetSmoothingRange(1, start, end);
  EXPECT_EQ(std::pair(start, end), std::pair(0.125, 0.25));
}

TEST(MEnvelope, DeletesSelectedAndDuplicatePoints) {
  MEnvelope envelope = Envelope({{0, Point::FixedX}, {0.3, Point::Locked}, {0.6, Point::FixedY}, {0.9, 0}, {0.9, 0}});
  envelope.RemoveDuplicatePoints();
  EXPECT_EQ(Xs(envelope), (std::vector{0.0, 0.3, 0.6, 0.9}));
  envelope.SelectAll();
  EXPECT_EQ(envelope.CountSelected(), 4);
  envelope.DeleteSelected();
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

}  // namespace
