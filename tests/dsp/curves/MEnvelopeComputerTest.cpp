/*
 * Checks the evaluation of an envelope's curve: the shapes between two points, rounded corners,
 * jumps, and what lies beyond the ends. A computer is built from an envelope and keeps its own
 * data, so later changes to the envelope need another Build. It also remembers a position: the
 * tests ask GetValue for rising x and call SetPosition before going back, while GetValueAt is
 * asked in any order. The block fills have to agree with single values.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <random>
#include <vector>

#include "dsp/curves/MEnvelope.h"
#include "dsp/curves/MEnvelopeComputer.h"
#include "support/CountAllocations.h"
#include "support/throws.h"

namespace {

using Point = MEnvelope::Point;

MEnvelope Envelope(std::initializer_list<Point> points) {
  MEnvelope envelope;
  for (const Point& point : points) envelope.points.Append(new Point(point));
  return envelope;
}

// The type is a plain number so that tests can loop over the kinds 0 to 11, and can also pass 12,
// which Build refuses.
Point Typed(int32_t type, double x, double y, double c = 0, double cx = 0) {
  Point point(x, y, c);
  point.type = static_cast<MEnvelopePointType>(type);
  point.cx = cx;
  return point;
}

Point Smoothed(double x, double y, double smoothing) {
  Point point(x, y);
  point.smoothX1 = point.smoothX2 = smoothing;
  return point;
}

TEST(MEnvelopeComputer, ShapesASegmentByItsType) {
  // Indexed by type, for a curvature of 0.5. Type 7, for example, makes 16 stairs there: 0.3 * 16
  // = 4.8 lies on the fifth, at 4 / 16 = 0.25. Type 9 makes 16 teeth, and 0.3 is 0.8 of the way up
  // the fifth.
  const double atThird[] = {0.195, 0.15405, 0.00101378, 0.405, 0.1824, 0.216, 0.216, 0.25, 0, 0.8, 0.7, 0.793893};
  for (int32_t type = 0; type < 12; ++type) {
    SCOPED_TRACE(type);
    const MEnvelope envelope = Envelope({Typed(type, 0, 0, 0.5), {1, 1}});
    EXPECT_NEAR(envelope.GetValueAt(0.3), atThird[type], 1e-6);
    EXPECT_EQ(envelope.GetValueAt(-1), 0);
    EXPECT_EQ(envelope.GetValueAt(1), 1);
  }
}

TEST(MEnvelopeComputer, TurnsRepeatingShapesRoundByTheSignOfTheirCurvature) {
  // Six periods in each.
  const double early = 0.3 / 6;
  // The sample lies at 0.3 of the first period. A positive curvature starts the pulse high and
  // lets the tooth rise to 0.3; a negative one turns both over, to 0 and 1 - 0.3.
  EXPECT_EQ(Envelope({Typed(8, 0, 0, 0.3), {1, 1}}).GetValueAt(early), 1);
  EXPECT_EQ(Envelope({Typed(8, 0, 0, -0.3), {1, 1}}).GetValueAt(early), 0);
  EXPECT_NEAR(Envelope({Typed(9, 0, 0, 0.3), {1, 1}}).GetValueAt(early), 0.3, 1e-12);
  EXPECT_NEAR(Envelope({Typed(9, 0, 0, -0.3), {1, 1}}).GetValueAt(early), 0.7, 1e-12);
  // 0.64 stairs are one, which is flat.
  EXPECT_EQ(Envelope({Typed(7, 0, 0.2, 0.1), {1, 1}}).GetValueAt(0.999), 0.2);
}

TEST(MEnvelopeComputer, RoundsCorners) {
  const MEnvelope envelope = Envelope({{0, 0}, Smoothed(0.5, 1, 1), {1, 0}});
  // The rounding reaches half way to both neighbours, from 0.25 to 0.75, as a parabola that the
  // corner pulls up. At 0.3 it is a tenth along: 0.81 * 0.5 + 0.18 * 1 + 0.01 * 0.5 = 0.59, where
  // the straight line has 0.6.
  EXPECT_NEAR(envelope.GetValueAt(0.3), 0.59, 1e-9);
  EXPECT_NEAR(envelope.GetValueAt(0.5), 0.75, 1e-9);
  EXPECT_NEAR(Envelope({{0, 0}, Smoothed(0.5, 1, 0.00001), {1, 0}}).GetValueAt(0.5), 1, 1e-5);
  // So small a smoothing counts as none, and the corner is met exactly.
  EXPECT_EQ(Envelope({{0, 0}, Smoothed(0.5, 1, 0.000009), {1, 0}}).GetValueAt(0.5), 1);
}

TEST(MEnvelopeComputer, GoesOnSmoothlyFromWhatEndsUpright) {
  Point corner = Typed(2, 0.5, 1, -0.5);
  // Without LockSides the two sides are independent, so just the left one is rounded, and it has
  // to join a segment that starts upright.
  corner.flags = 0;
  corner.smoothX1 = 1;
  for (const MEnvelope& envelope :
       {Envelope({Typed(2, 0, 0, 0.5), Typed(5, 0.5, 1), {1, 0.5}}),
        Envelope({Typed(5, 0, 0), Typed(2, 0.5, 1, -0.5), {1, 0.5}}), Envelope({{0, 0}, corner, {1, 0}})}) {
    MEnvelopeComputer computer(envelope);
    // The wide tolerance is enough, because the fault to catch is an endless slope that throws the
    // curve far out of its range.
    for (double x = 0; x < 1; x += 0.01) EXPECT_NEAR(computer.GetValue(x), 0.5, 1.5) << x;
  }
}

TEST(MEnvelopeComputer, HoldsTheValueAtJumpsAndBeyondTheEnds) {
  MEnvelopeComputer computer(Envelope({{0.2, 0.3}, {0.5, 0.6}, {0.5, 0.1}, {0.8, 0.4}}));
  EXPECT_EQ(computer.GetValue(0), 0.3);
  EXPECT_NEAR(computer.GetValue(0.5 - 1e-9), 0.6, 1e-6);
  // At the jump itself the later of the two points counts; just before it, the earlier one.
  EXPECT_EQ(computer.GetValue(0.5), 0.1);
  EXPECT_EQ(computer.GetValue(std::numeric_limits<double>::infinity()), 0.4);
  // The computer has gone to infinity, so it is set back before a smaller x is asked for.
  computer.SetPosition(0.35);
  EXPECT_NEAR(computer.GetValue(0.35), 0.45, 1e-12);

  EXPECT_EQ(MEnvelopeComputer().GetValue(1), 0);
  MEnvelope envelope;
  envelope.minY = -1;
  envelope.maxY = 2;
  // Without points the value is the middle of the range, (-1 + 2) / 2.
  EXPECT_EQ(envelope.GetValueAt(0.7), 0.5);
  envelope.points.Append(new Point(0.5, 0.9));
  EXPECT_EQ(envelope.GetValueAt(0.7), 0.9);
}

// The level of a broken sample must not spoil the ones that follow it.
TEST(MEnvelopeComputer, FindsItsWayBackAfterWhatIsNoNumber) {
  MEnvelopeComputer computer(Envelope({{0, 0}, {0.5, 1}, {1, 0}}));
  computer.GetValueAt(0.9);
  computer.GetValueAt(std::numeric_limits<double>::quiet_NaN());
  // Comparisons with NaN are false, so a position searched with it says nothing about the next x.
  // Two values are read to check the first call after it and the one that goes on from there.
  for (const double x : {0.1, 0.2}) EXPECT_NEAR(computer.GetValueAt(x), 2 * x, 1e-12);
}

TEST(MEnvelopeComputer, KnowsWhereTheCurveStaysAtZero) {
  EXPECT_EQ(MEnvelopeComputer(Envelope({{0, 1}, {0.7, 0}, {1, 0}})).GetEndX(), 0.7);
  // The rounded corner still lies above zero until half way to the next point: 0.7 + 0.3 / 2 =
  // 0.85.
  EXPECT_NEAR(MEnvelopeComputer(Envelope({{0, 1}, Smoothed(0.7, 0, 1), {1, 0}})).GetEndX(), 0.85, 1e-12);
  EXPECT_EQ(MEnvelopeComputer(Envelope({{0, 0}, {0.5, 1}, {0.5, 0}, {1, 0}})).GetEndX(), 0.5);
  // A curve that doesn't end at zero gives 1.7e308, which stands for no end at all.
  EXPECT_EQ(MEnvelopeComputer(Envelope({{0, 0}, {1, 1}})).GetEndX(), 1.7e308);
}

// Modulators count x in samples: a short segment far from 0 keeps its shape.
TEST(MEnvelopeComputer, KeepsItsPrecisionFarFromZero) {
  for (int32_t type = 0; type < 12; ++type) {
    SCOPED_TRACE(type);
    constexpr double kFar = 441000;
    const MEnvelope near = Envelope({{0, 0}, Typed(type, 8, 1, 0.5, 0.3), Smoothed(52, 0.5, 0.3), {90, 0}});
    MEnvelope far = near;
    far.Offset(kFar, 0, true);
    // A cubic in the full x would have terms of about 8.6e16, where neighbouring doubles are 16
    // apart. The shapes agree only if they are computed from a place near the segment.
    for (double x = 0.47; x < 95; x += 0.7) EXPECT_NEAR(far.GetValueAt(x + kFar), near.GetValueAt(x), 1e-4) << x;
  }
}

// The cases the block fill divides into runs: every kind, corners, jumps, and blocks that start and end anywhere.
TEST(MEnvelopeComputer, FillsBlocksWithTheSameValues) {
  std::mt19937 random(1);
  const auto draw = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
  for (int32_t round = 0; round < 300; ++round) {
    SCOPED_TRACE(round);
    MEnvelope envelope;
    for (int32_t i = 0; i <= 20; ++i) {
      auto point = std::make_unique<Point>(Typed(random() % 12, i / 20.0, draw(0, 1), draw(-1, 1), draw(-1, 1)));
      point->Set(Point::LockSides, random() % 2);
      point->Set(Point::Proportional, random() % 2);
      point->smoothX1 = random() % 2 * draw(0, 1);
      point->smoothX2 = random() % 2 * draw(0, 1);
      point->smoothingType = static_cast<MEnvelopeSmoothingType>(random() % 2);
      envelope.points.Append(std::move(point));
    }
    const int32_t count = 1 + random() % 500;
    // Starting between -0.2 and 0.8, blocks can begin before the first point and run past the last
    // one. Every third round takes a step that a double holds exactly.
    const double start = draw(-0.2, 0.8), step = round % 3 ? draw(0, 0.01) : 1 / 512.0;
    std::vector<double> doubles(count);
    std::vector<float> floats(count);
    MEnvelopeComputer filled(envelope), single(envelope);
    filled.FillDouble(doubles.data(), start, step, count);
    // The first fill has left the computer at the end of the block.
    filled.SetPosition(start);
    filled.FillFloat(floats.data(), start, step, count);
    for (int32_t k = 0; k < count; ++k) {
      const double value = single.GetValue(start + k * step);
      // Rounding decides the side of a jump that a sample meets exactly.
      if (std::fabs(single.GetValue(start + k * step + 1e-12) - value) > 1e-3) continue;
      const double size = std::max(1.0, std::fabs(value));
      // The tolerance grows with values beyond 1, as their rounding errors do, and is ten times
      // wider for floats, which hold about seven digits.
      ASSERT_NEAR(doubles[k], value, size * 1e-7) << k;
      ASSERT_NEAR(floats[k], value, size * 1e-6) << k;
    }
  }
}

TEST(MEnvelopeComputer, IsIndependentOfItsCopies) {
  MEnvelopeComputer original(Envelope({{0, 0}, {1, 1}}));
  MEnvelopeComputer copy;
  copy = original;
  original.Build(Envelope({{0, 1}, {1, 1}}));
  EXPECT_EQ(copy.GetValue(0.25), 0.25);
  EXPECT_EQ(original.GetValue(0.25), 1);

  EXPECT_THROWS(original.Build(Envelope({Typed(12, 0, 0), {1, 1}})), "Invalid control point type.", MExceptionGeneral);
  // The failed Build leaves neither the old curve, which had 1 here, nor a part of the new one.
  EXPECT_EQ(original.GetValue(0.25), 0);
}

TEST(MEnvelopeComputer, AllocatesNothingForNoMorePointsThanBefore) {
  if (!kCountsAllocations) GTEST_SKIP();
  MEnvelope envelope;
  for (int32_t type = 0; type < 12; ++type) {
    Point point = Typed(type, type / 11.0, type % 2, 0.3, 0.4);
    point.smoothX1 = point.smoothX2 = 0.5;
    envelope.points.Append(new Point(point));
  }
  // This build may allocate. The ones counted below need the same room or less.
  MEnvelopeComputer computer(envelope);
  for (const int32_t count : {12, 5}) {
    envelope.points.Truncate(count);
    g_Allocations = 0;
    computer.Build(envelope);
    EXPECT_EQ(g_Allocations, 0);
  }
}

}  // namespace
