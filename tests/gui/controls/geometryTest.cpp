/*
 * Tests how controls get their size and place: in a cell, in a window, without a layout, and when
 * a neighbour collapses or is hidden. The boxes and the panel come from ControlTest, whose window
 * is not open at first, so a test can still change flags or add controls before it calls Open.
 * Most expectations compare rectangles before and after a change, or use the minimal sizes that
 * the controls report.
 */
#include "gui/controls/ControlTest.h"
#include "gui/controls/MSpacer.h"
#include "support/throws.h"

namespace {

using ControlGeometry = ControlTest;

TEST_F(ControlGeometry, PlacesInACell) {
  // The cell is 100 by 100 and the border leaves 15 to 104 by 25 to 114. Centred, a box of 40 by
  // 20 starts at 10 + (100 - 40) / 2 = 40 and 20 + (100 - 20) / 2 = 60. With a ratio of 100 it
  // fills what the border leaves, whatever its alignment.
  const struct {
    int32_t ratio;
    MAlignment placement;
    MRect expected;
  } cases[] = {
      {0, MAlignment::LeftTop, {15, 25, 54, 44}},
      {0, MAlignment::RightBottom, {64, 94, 103, 113}},  // a pixel further in than the border asks for
      {0, MAlignment::CenterCenter, {40, 60, 79, 79}},
      {100, MAlignment::RightBottom, {15, 25, 104, 114}},
  };
  a.SetLayoutBorder(5, 5);
  for (const auto& test : cases) {
    // Set anew for each case, because PlaceInRect may leave the box with another size.
    a.SetSize({40, 20});
    a.SetLayoutRatio(test.ratio, test.ratio);
    a.layoutPlacement = test.placement;
    a.PlaceInRect({10, 20, 109, 119});
    EXPECT_EQ(a.GetRect(), test.expected);
  }
}

TEST_F(ControlGeometry, AWindowKeepsMoreThanItNeedsOnlyWhereItCanStretch) {
  MWindow& strip = MakeWindow("strip");
  Box& box = strip.AddClient<Box>("box");
  box.stretches = MStretchX;
  strip.SetSize({500, 400});
  Open(strip);
  // The box stretches across but not down, so the width of 500 stays and the height of 400 shrinks
  // to the minimum.
  EXPECT_EQ(strip.GetSize(), (MSize{500, strip.minimalSizeY}));
  EXPECT_EQ(box.GetHeight(), box.minimalSizeY);
  EXPECT_TRUE(strip.flags.resizableX);
  EXPECT_FALSE(strip.flags.resizableY);
}

TEST_F(ControlGeometry, AChildWithoutALayoutCountsFromTheInnerAreaAndMakesRoomForItself) {
  MWindow& board = MakeWindow("board");
  Box& box = board.Add<Box>("box");
  box.posX = 10;
  box.posY = 70;
  box.SetSize({200, 50});
  Open(board);
  EXPECT_EQ(box.GetPosition(), (MPoint{board.innerRect.left + 10, board.innerRect.top + 70}));
  EXPECT_EQ(box.visibleRect, box.GetOwnRect());

  box.scrollOffsetY = -80;
  board.Relayout();
  // Scrolled by -80, the box starts at 70 - 80 = -10, ten above the inner area, and is cut off at
  // the client area. visibleRect is in the box's own coordinates, hence the + 10.
  EXPECT_EQ(box.visibleRect.top, board.clientRect.top - board.innerRect.top + 10);
}

TEST_F(ControlGeometry, ACollapsedPanelShowsItsCaptionAloneAndComesBackAsItWas) {
  panel.SetCaption("Panel");
  panel.flags.collapsable = true;
  Open(window);
  const MRect before = panel.GetRect();
  const int32_t below = d.GetY();
  Click(Find(panel, "Collapse"));
  EXPECT_LT(panel.GetHeight(), b.minimalSizeY);
  EXPECT_TRUE(b.visibleRect.IsEmpty());
  EXPECT_LT(d.GetY(), below);
  // Collapsed, the panel is no more than its caption, so half its height is sure to hit the
  // caption.
  DoubleClick({panel, 20, panel.GetHeight() / 2});
  EXPECT_EQ(panel.GetRect(), before);
}

TEST_F(ControlGeometry, AHiddenControlIsToldAndLeavesItsRoomToTheOthers) {
  Open(window);
  const int32_t height = a.GetHeight();
  panel.SetVisible(false);
  // The event reaches the boxes inside, although only the panel was hidden.
  EXPECT_EQ(b.Count(MSystemEvent::Hidden), 1);
  EXPECT_GT(a.GetHeight(), height);
  panel.SetVisible(true);
  EXPECT_EQ(a.GetHeight(), height);
}

TEST_F(ControlGeometry, ASpacerKeepsItsSizeAndTakesNoFocus) {
  MSpacer& spacer = column.Add<MSpacer>("gap", MSize{10, 25});
  Open(window);
  Resize(window, {500, 500});
  EXPECT_EQ(spacer.GetSize(), (MSize{10, 25}));
  EXPECT_FALSE(spacer.CanTakeFocus());
}

TEST_F(ControlGeometry, OnlyPlasticKindsTradeWidthForHeight) {
  EXPECT_THROWS(a.ComputePlasticExtent(MPlasticGiven::Width, 100),
                "Service \"compute plastic control size\" is not implemented.", MExceptionNotImplemented);
}

}  // namespace
