/*
 * Checks the mouse handling of an envelope graph without any window. The tests send the model
 * inputs in pixels together with a view that maps them to curve values; the model picks what lies
 * under the mouse, edits the shared envelope and posts events. These wait in a queue until Changes
 * runs and counts them. A drag spans several inputs, so the model keeps its state from the button
 * going down until it is released.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <vector>

#include "dsp/curves/MEnvelopeGraphModel.h"
#include "io/xml/MXMLItem.h"
#include "support/seed.h"

namespace {

using Model = MEnvelopeGraphModel;
using Input = Model::Input;
using Point = MEnvelope::Point;
using Numbers = std::vector<double>;

class MEnvelopeGraphModelTest : public MEventTarget, public testing::Test {
 protected:
  MEnvelopeGraphModelTest() {
    envelope.AddEndPoints(0, 1);
    // A unit is 100 pixels in both directions and y grows upwards: column = 10 + 100 * x and row =
    // 105 - 100 * y. Pixel (60, 30) is therefore the point (0.5, 0.75).
    view.x = {0, 1, 0, 1, 10, 110};
    view.y = {0, 1, 0, 1, 105, 5};
    view.left = 10;
    view.top = 5;
    view.right = 110;
    view.bottom = 105;
    model.lock = &lock;
    model.onChange.Connect(this, &MEnvelopeGraphModelTest::OnChange);
    // Both events share one counter, so a single change that posts each of them counts as 2.
    model.onParameterChange.Connect(this, &MEnvelopeGraphModelTest::OnChange);
  }

  void OnChange(MOnNotifyParams*) { ++m_changes; }
  // How many events were posted since the last call.
  int32_t Changes() {
    // Posted events are delivered here, so a call also clears what earlier steps have left behind.
    g_EventProcessor.ExecuteEvents();
    return std::exchange(m_changes, 0);
  }

  Point& Add(double x, double y, uint8_t flags = Point::LockSides | Point::Proportional) {
    auto* point = new Point(x, y);
    point->flags = flags;
    // New points go in front of the last one and aren't sorted, so tests add them by rising x. The
    // envelope owns the point, and the returned reference ends with it.
    envelope.points.Insert(envelope.points.Count() - 1, point);
    return *point;
  }
  bool Send(Input input) { return model.ProcessEvent(view, input); }
  void Drag(int32_t fromX, int32_t fromY, int32_t toX, int32_t toY, Input modifiers = {.kind = {}}) {
    for (const auto& [kind, x, y] : {std::tuple(Input::LeftDown, fromX, fromY), std::tuple(Input::Move, toX, toY),
                                     std::tuple(Input::LeftUp, toX, toY)}) {
      Input input = modifiers;
      input.kind = kind;
      input.x = x;
      input.y = y;
      input.leftPressed = kind != Input::LeftUp;
      Send(input);
    }
  }
  Numbers Xs() const {
    Numbers xs;
    // Rounding lets the lists be compared exactly. Points kept a tiny distance apart come out as
    // equal.
    for (const Point* point : envelope.points) xs.push_back(std::round(point->x * 1e6) / 1e6);
    return xs;
  }

  MLock lock;
  MEnvelope envelope;
  // The model holds a pointer to the envelope, so it is declared after it and destroyed before it.
  Model model{&envelope};
  Model::View view;

 private:
  int32_t m_changes = 0;
};

TEST_F(MEnvelopeGraphModelTest, AddsMovesAndDeletesAPointByDoubleClicks) {
  EXPECT_TRUE(Send({.kind = Input::DoubleClick, .x = 60, .y = 30}));
  ASSERT_EQ(envelope.points.Count(), 3);
  EXPECT_EQ(envelope.points[1]->x, 0.5);
  EXPECT_EQ(envelope.points[1]->y, 0.75);
  EXPECT_EQ(Changes(), 2);
  // The double click that adds a point also begins to drag it, as no LeftDown comes in between.
  Send({.kind = Input::Move, .x = 70, .y = 55, .leftPressed = true});
  EXPECT_NEAR(envelope.points[1]->x, 0.6, 1e-12);
  EXPECT_NEAR(envelope.points[1]->y, 0.5, 1e-12);
  EXPECT_EQ(Changes(), 2);
  Send({.kind = Input::LeftUp, .x = 70, .y = 55});
  EXPECT_TRUE(Send({.kind = Input::DoubleClick, .x = 70, .y = 55}));
  EXPECT_EQ(Xs(), (Numbers{0, 1}));
  EXPECT_EQ(Changes(), 2);

  model.maxPointCount = 2;
  Send({.kind = Input::DoubleClick, .x = 60, .y = 30});
  EXPECT_EQ(envelope.points.Count(), 2);
  // Column 5 is left of the view, which starts at 10, so the input isn't taken.
  EXPECT_FALSE(Send({.kind = Input::DoubleClick, .x = 5, .y = 30}));
}

TEST_F(MEnvelopeGraphModelTest, DragsWhatLiesUnderTheMouse) {
  Point& point = Add(0.5, 0.5);
  Point& other = Add(0.7, 0.5);
  Drag(60, 55, 50, 15);
  EXPECT_NEAR(point.x, 0.4, 1e-12);
  EXPECT_NEAR(point.y, 0.9, 1e-12);
  // With shift the mouse counts for a hundredth: ten pixels move the point by 0.001 instead of
  // 0.1.
  Drag(50, 15, 60, 5, {.kind = {}, .shift = true});
  EXPECT_NEAR(point.x, 0.401, 1e-12);

  // A selection moves together, as far as the dragged point may go.
  Drag(40, 10, 85, 60);
  EXPECT_EQ(envelope.CountSelected(), 2);
  // The mouse goes far below the graph, but the dragged point stops at 0 after falling by 0.5. The
  // other one falls by the same amount, from 0.901 to 0.401, and doesn't go down to 0 as well.
  Drag(80, 55, 90, 300);
  EXPECT_NEAR(point.x, 0.501, 1e-12);
  EXPECT_NEAR(point.y, 0.401, 1e-3);
  EXPECT_EQ(other.y, 0);

  // The handle of the last segment, upwards.
  Drag(100, 55, 100, 45);
  EXPECT_NEAR(other.c, -0.05, 1e-12);
  Send({.kind = Input::DoubleClick, .x = 100, .y = 54});
  EXPECT_EQ(other.c, 0);

  point.Set(Point::Locked, true);
  const MCurvePosition before{point.x, point.y};
  Drag(60, 65, 20, 20);
  EXPECT_EQ(point.x, before.x);
}

// However far the mouse has been, and in however many steps, everything is where it was when the mouse is back.
TEST_F(MEnvelopeGraphModelTest, DragsThereAndBackWithoutATrace) {
  // The seed is part of the trace, so that a failing round can be repeated.
  const uint32_t seed = GetSeed();
  std::minstd_rand random(seed);
  const auto draw = [&](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
  constexpr uint8_t kFlags[] = {0, 0, 0, Point::FixedX, Point::FixedY, Point::Locked};
  for (int32_t round = 0; round < 200; ++round) {
    SCOPED_TRACE("seed " + std::to_string(seed) + ", round " + std::to_string(round));
    envelope.Reset(draw(0, 1), draw(0, 1));
    for (int32_t i = 1; i < 8; ++i) {
      // Neighbours start 0.125 apart and shift by at most 0.04 each, which keeps them in order.
      // Half of the flags are 0, so enough points can move freely.
      Add(i / 8.0 + draw(-0.04, 0.04), draw(0, 1), kFlags[random() % std::size(kFlags)])
          .Set(Point::Selected, random() % 2);
    }
    const MEnvelope before = envelope;
    // On a point, or on the line behind it.
    const Point& at = *envelope.points[random() % 8];
    const double x = at.x + (random() % 2 ? 0 : 0.03);
    const int32_t startX = view.Column(x), startY = view.Row(envelope.GetValueAt(x));

    Send({.kind = Input::LeftDown, .x = startX, .y = startY, .leftPressed = true});
    // Nothing was hit and a selection rectangle began, which moves no points.
    if (model.GetDrag() == Model::Drag::Rectangle) continue;
    const auto move = [&](int32_t toX, int32_t toY) {
      Send({.kind = Input::Move, .x = toX, .y = toY, .leftPressed = true});
    };
    move(startX, startY);  // a point comes to the mouse first
    // The mouse has whole pixels, so the first move can shift a point by up to half a pixel. The
    // way back is therefore compared with this state and not with the one before the click.
    const MEnvelope home = envelope;
    for (int32_t i = 0; i < 5; ++i) {
      // From -100 to 199, which goes beyond the view on either side.
      move(random() % 300 - 100, random() % 300 - 100);
      ASSERT_EQ(envelope.points.Count(), before.points.Count());
      if (model.GetDrag() != Model::Drag::Selection) continue;
      // They keep their places to each other.
      const Point *first = nullptr, *firstBefore = nullptr;
      for (int32_t k = 0; k < envelope.points.Count(); ++k) {
        const Point &now = *envelope.points[k], &then = *before.points[k];
        // Points that are fixed or locked in some way can't follow the others, so their distances
        // may change.
        if (!then.Has(Point::Selected) || then.Has(Point::FixedX | Point::FixedY | Point::Locked)) continue;
        if (!first) first = &now, firstBefore = &then;
        EXPECT_NEAR(now.x - first->x, then.x - firstBefore->x, 1e-9);
        EXPECT_NEAR(now.y - first->y, then.y - firstBefore->y, 1e-9);
      }
    }
    // This relies on the order of the values in Drag: a kind added after Curvature is skipped here
    // unless it is named like Segment.
    if (model.GetDrag() >= Model::Drag::Curvature && model.GetDrag() != Model::Drag::Segment) continue;
    move(startX, startY);
    for (int32_t k = 0; k < envelope.points.Count(); ++k) {
      EXPECT_NEAR(envelope.points[k]->x, home.points[k]->x, 1e-9) << k;
      EXPECT_NEAR(envelope.points[k]->y, home.points[k]->y, 1e-9) << k;
    }
    Send({.kind = Input::LeftUp, .x = startX, .y = startY});
  }
}

TEST_F(MEnvelopeGraphModelTest, TheDraggedLineFollowsTheMouseAlsoWhenOneEndCannot) {
  Drag(50, 65, 50, 25);  // from 0.4 to 0.8, while the right end is at the top
  // The right end stays at 1, so the left one has to rise further than the mouse, to 2 / 3: 0.6 *
  // 2 / 3 + 0.4 * 1 = 0.8.
  EXPECT_NEAR(envelope.GetValueAt(0.4), 0.8, 0.002);
  EXPECT_EQ(envelope.points[1]->y, 1);
}

TEST_F(MEnvelopeGraphModelTest, RoundsCornersWithMouseAndWheel) {
  Point& point = Add(0.5, 0.5);
  // The drag starts on the handle beside the point and ends at column 85, half way to the end
  // point, which is as far as the rounding can reach. Both sides follow, as Add sets LockSides.
  Drag(67, 55, 85, 55);
  EXPECT_NEAR(point.smoothX2, 1, 1e-12);
  EXPECT_EQ(point.smoothX1, point.smoothX2);
  Changes();
  EXPECT_TRUE(Send({.kind = Input::Wheel, .x = 62, .y = 57, .wheelSteps = -3}));
  // One wheel step is 0.05, so three steps down take 1 to 0.85.
  EXPECT_NEAR(point.smoothX1, 0.85, 1e-12);
  EXPECT_EQ(Changes(), 2);
  EXPECT_FALSE(Send({.kind = Input::Wheel, .x = 62, .y = 80, .wheelSteps = 1}));
}

TEST_F(MEnvelopeGraphModelTest, LeavesHandlesAloneThatHaveNoRoom) {
  Point& a = Add(0.4, 0.5);
  Add(0.6, 0.5);
  a.type = MEnvelopePointType::Free1;
  a.c = 0.25;
  Drag(60, 55, 65, 20);
  // Both ends have the same height, so no curvature can lift the handle, and the old value has to
  // survive the upward movement. Sideways there is room: 5 pixels of the half width of 10 give
  // 0.5.
  EXPECT_EQ(a.c, 0.25);
  EXPECT_NEAR(a.cx, 0.5, 1e-12);
}

TEST_F(MEnvelopeGraphModelTest, EndsADragWhosePointIsGone) {
  Add(0.5, 0.5);
  Send({.kind = Input::LeftDown, .x = 60, .y = 55, .leftPressed = true});
  // This deletes the point being dragged. The next move still belongs to the drag, but must not
  // touch that point.
  envelope.Reset(0, 1);
  EXPECT_TRUE(Send({.kind = Input::Move, .x = 80, .y = 20, .leftPressed = true}));
  EXPECT_EQ(Xs(), (Numbers{0, 1}));

  Model::PointList points;
  points.Append(&Add(0.5, 0.5));
  points.Append(&Add(0.6, 0.5));
  // The list still holds the address of the deleted point. ChangePoints has to leave it out, as
  // using it would be undefined, and still reach the other one.
  envelope.points.Delete(1);
  model.ChangePoints(points, [](Point& point) { point.c = 0.5; });
  EXPECT_EQ(envelope.points[1]->c, 0.5);
  EXPECT_EQ(envelope.points[0]->c, 0);
}

TEST_F(MEnvelopeGraphModelTest, DrawsFreehandAndErases) {
  envelope.Reset(0.5, 0.5);
  // A level stroke leaves a point at each end.
  Send({.kind = Input::MiddleDown, .x = 30, .y = 25, .middlePressed = true});
  for (int32_t x = 35; x <= 80; x += 5) Send({.kind = Input::Move, .x = x, .y = 25, .middlePressed = true});
  EXPECT_EQ(Xs(), (Numbers{0.0, 0.2, 0.7, 1.0}));

  for (int32_t i = 0; i < 8; ++i) Add(0.71 + i * 0.03, 0.5);
  // Erasing goes by x alone: row 0 is far from the points, yet those between 0.7 and 0.83
  // disappear. The last of them is 3 pixels from the mouse, while 0.86, at 6 pixels, stays.
  Send({.kind = Input::RightDown, .x = 80, .y = 0, .ctrl = true, .rightPressed = true});
  Send({.kind = Input::Move, .x = 90, .y = 0, .ctrl = true, .rightPressed = true});
  EXPECT_EQ(Xs(), (Numbers{0.0, 0.2, 0.86, 0.89, 0.92, 1.0}));
}

TEST_F(MEnvelopeGraphModelTest, SnapsToTheGrid) {
  for (const double line : {0.25, 0.5, 0.75}) view.gridX.Append(line);
  EXPECT_EQ(SnapToGrid(view.gridX, 0.6), 0.5);
  // Exactly between two lines the upper one wins.
  EXPECT_EQ(SnapToGrid(view.gridX, 0.625), 0.75);
  // The end of the range attracts like a line, although it isn't in the list.
  EXPECT_EQ(SnapToGrid(view.gridX, 0.95), 1);
  // Without lines the value stays as it is.
  EXPECT_EQ(SnapToGrid(view.gridY, 0.6), 0.6);
  envelope.snapToGridX = envelope.snapToGridY = true;
  Send({.kind = Input::DoubleClick, .x = 67, .y = 33});
  EXPECT_EQ(envelope.points[1]->x, 0.5);
  EXPECT_NEAR(envelope.points[1]->y, 0.72, 1e-12);
}

TEST_F(MEnvelopeGraphModelTest, WaitsWithItsEventsWhenAsked) {
  Add(0.5, 0.5);
  model.postsChanges = false;
  Send({.kind = Input::LeftDown, .x = 60, .y = 55, .leftPressed = true});
  Send({.kind = Input::Move, .x = 65, .y = 50, .leftPressed = true});
  EXPECT_EQ(Changes(), 0);
  EXPECT_TRUE(Send({.kind = Input::LeftUp, .x = 65, .y = 50}));
  // The whole drag is reported once, when the button is released.
  EXPECT_EQ(Changes(), 2);
}

TEST_F(MEnvelopeGraphModelTest, ChoosesTheCursor) {
  Add(0.5, 0.5).smoothX1 = 0.9;
  const auto at = [&](int32_t x, int32_t y, Input mouse = {.kind = {}}) {
    mouse.x = x;
    mouse.y = y;
    return model.GetCursorAt(view, mouse);
  };
  EXPECT_EQ(at(62, 53), MStdCursor::Move);
  // The middle of the line from (0, 0) to (0.5, 0.5), where its curvature handle is. Pixel (20,
  // 95) below is on the same line but away from the handle.
  EXPECT_EQ(at(35, 80), MStdCursor::Link);
  EXPECT_EQ(at(75, 52), MStdCursor::ArrowLR);
  EXPECT_EQ(at(20, 95), MStdCursor::ArrowUD);
  EXPECT_EQ(at(30, 20), MStdCursor::Arrow);
  EXPECT_EQ(at(30, 20, {.kind = {}, .ctrl = true}), MStdCursor::Pen);
  EXPECT_EQ(at(62, 53, {.kind = {}, .alt = true}), std::nullopt);
}

TEST_F(MEnvelopeGraphModelTest, ChangesThePointsOfItsMenu) {
  for (const double x : {0.1, 0.2, 0.5, 0.9}) Add(x, 0.5);
  Model::PointList points;
  points.Append(envelope.points[1]);
  points.Append(envelope.points[2]);
  points.Append(envelope.points[4]);
  // The middle one of 0.1, 0.2 and 0.9 belongs at 0.5, where the unlisted point already is. It
  // stops just in front of it, so the order is kept although both round to 0.5.
  model.Distribute(points);  // past the one that isn't listed
  EXPECT_EQ(Xs(), (Numbers{0, 0.1, 0.5, 0.5, 0.9, 1}));
  EXPECT_LT(envelope.points[2]->x, envelope.points[3]->x);

  model.Randomize(points);
  for (const Point* point : points) EXPECT_NEAR(point->y, 0.5, 0.1001);
  model.ClearPoints(points);
  EXPECT_EQ(Xs(), (Numbers{0, 0.5, 1}));

  MStepSequence& steps = model.GetSteps();
  EXPECT_EQ(steps.count, 8);
  steps.count = 4;
  steps.values[1] = 7;
  model.BuildFromSteps();
  // Every step has one point where it starts, a quarter apart, and none is added at 1.
  EXPECT_EQ(Xs(), (Numbers{0, 0.25, 0.5, 0.75}));
  EXPECT_EQ(envelope.points[1]->y, 1);
  EXPECT_EQ(envelope.GetValueAt(0.74), 0);
}

TEST_F(MEnvelopeGraphModelTest, StoresPresetsWithTheRanges) {
  envelope.storeRanges = true;
  envelope.maxX = 10;
  MXMLItem preset;
  model.StorePreset(preset);
  // Both limits are written, also the one that was left at 0.
  EXPECT_EQ(preset.GetRequiredAttribute("minx"), "0");
  EXPECT_EQ(preset.GetRequiredAttribute("maxx"), "10");
  envelope.points.Clear();
  Changes();
  EXPECT_TRUE(model.LoadPreset(preset));
  EXPECT_EQ(envelope.points.Count(), 2);
  EXPECT_EQ(Changes(), 2);
}

}  // namespace
