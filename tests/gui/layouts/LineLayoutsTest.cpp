/*
 * Checks layouts that put controls in a line: strips along one side, and columns and rows that
 * fill the area. Across the line, the thickest control decides; along it, fixed controls keep
 * their size and the others share the rest by ratio, with a gap of 4 between neighbours. The tests
 * also cover what happens to a control when it enters a layout, leaves it or is deleted.
 */
#include "gui/layouts/LayoutTest.h"

namespace {

using LineLayouts = LayoutTest;
using Direction = MLayoutSide::Direction;

TEST_F(LineLayouts, AStripIsAsThickAsItsThickestControlAndLeavesTheRest) {
  const struct {
    Direction direction;
    MRect first, second, rest;
    MLayoutNeeds needs;
  } cases[] = {
      {Direction::Left, {0, 0, 49, 47}, {0, 52, 49, 99}, {54, 0, 199, 99}, {54, 0, 0, 44, 4, 0, 0, 0}},
      {Direction::Right, {150, 0, 199, 47}, {150, 52, 199, 99}, {0, 0, 145, 99}, {54, 0, 0, 44, 0, 0, 4, 0}},
      {Direction::Top, {0, 0, 97, 19}, {102, 0, 199, 19}, {0, 24, 199, 99}, {0, 24, 104, 0, 0, 4, 0, 0}},
      {Direction::Bottom, {0, 80, 97, 99}, {102, 80, 199, 99}, {0, 0, 199, 75}, {0, 24, 104, 0, 0, 0, 0, 4}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(static_cast<int>(c.direction));
    auto& strip = MakeLayout<MLayoutSide>(c.direction);
    Block& first = AddBlock(strip, 30, 20, 100, 100);
    Block& second = AddBlock(strip, 50, 10, 100, 100);
    // A hidden control must count for neither size nor gap; at 500 by 500 it would show at once.
    AddBlock(strip, 500, 500).SetVisible(false);
    EXPECT_EQ(NeedsOf(strip), c.needs);
    EXPECT_EQ(strip.Arrange({0, 0, 199, 99}), c.rest);
    EXPECT_EQ(first.GetRect(), c.first);
    EXPECT_EQ(second.GetRect(), c.second);
  }
}

TEST_F(LineLayouts, AStripWithoutThicknessTakesNothing) {
  auto& top = MakeLayout<MLayoutTop>();
  EXPECT_EQ(NeedsOf(top), MLayoutNeeds());
  AddBlock(top, 30, 0);
  // A control of height 0 makes no strip, so there is no gap to pay for either.
  EXPECT_EQ(NeedsOf(top), MLayoutNeeds());
  EXPECT_EQ(top.Arrange({1, 2, 30, 40}), MRect(1, 2, 30, 40));
}

TEST_F(LineLayouts, AStripInsideWhatIsNeededAnywayHasNoSpareGap) {
  auto& left = MakeLayout<MLayoutLeft>();
  AddBlock(left, 30, 20);
  // The strip takes 30 + 4 = 34 out of the inner width of 100, which leaves 66.
  EXPECT_EQ(NeedsOf(left, {0, 10, 100, 0, 0, 4, 0, 0}), MLayoutNeeds(34, 10, 66, 20, 0, 0, 0, 0));
}

TEST_F(LineLayouts, FreeRoomIsSharedByRatioToTheLastPixel) {
  auto& column = MakeLayout<MLayoutVertical>();
  Block& fixed = AddBlock(column, 10, 8, 100, 0);
  Block& one = AddBlock(column, 10, 10, 100, 1);
  Block& two = AddBlock(column, 10, 10, 100, 2);
  fixed.space = 3;
  // Ratios 1 and 2 with a minimum of 10 each need 10 + 20 = 30 to keep their proportion.
  EXPECT_EQ(NeedsOf(column), MLayoutNeeds(14, 0, 0, 8 + 3 + 4 + 30 + 4));
  EXPECT_EQ(column.GetStretchDirections(), MStretchBoth);
  EXPECT_EQ(column.Arrange({0, 0, 9, 101}), MRect());
  // The fixed block, its extra space and the gap end at 15. Of the 87 pixels left, 4 are a gap and
  // 83 are shared: a third is rounded down to 27, and the last control takes the other 56.
  EXPECT_EQ(one.GetRect(), MRect(0, 15, 9, 41));
  EXPECT_EQ(two.GetRect(), MRect(0, 46, 9, 101));

  column.Arrange({0, 0, 9, 5});
  // When room runs out, controls with a ratio shrink to nothing before fixed ones lose any height.
  EXPECT_EQ(one.GetHeight(), 0);
  EXPECT_EQ(fixed.GetHeight(), 8);
}

TEST_F(LineLayouts, ACollapsedControlGivesUpItsShareOfAColumnButNotOfARow) {
  for (const auto orientation : {MLayoutClient::Orientation::Vertical, MLayoutClient::Orientation::Horizontal}) {
    auto& line = MakeLayout<MLayoutClient>(orientation);
    Block& collapsed = AddBlock(line, 10, 50, 100, 100);
    Block& other = AddBlock(line, 10, 10, 100, 100);
    collapsed.SetCollapsed(true);
    collapsed.collapsedSizeY = 12;
    line.Arrange({0, 0, 99, 99});
    const bool vertical = orientation == MLayoutClient::Orientation::Vertical;
    // In the column the collapsed block takes 12 plus the gap, so the other starts at 16. In the
    // row it keeps its half of 48, and the other starts at 52.
    EXPECT_EQ(other.GetRect(), vertical ? MRect(0, 16, 99, 99) : MRect(52, 0, 99, 99));
  }
}

TEST_F(LineLayouts, AWrappingTextMakesItsStripAsThickAsTheWidthNeeds) {
  auto& top = MakeLayout<MLayoutTop>();
  AddBlock(top, 10, 10, 100, 0).flags.plastic = true;
  owner.minClientSizeX = 60;
  // The minimal width of 60 gives a height of 1200 / 60 = 20; arranged at 120 wide, the same text
  // needs only 10.
  EXPECT_EQ(NeedsOf(top).usedHeight, 20 + 4);
  EXPECT_EQ(top.Arrange({0, 0, 119, 99}).top, 10 + 4);
}

TEST_F(LineLayouts, ControlsEnterAndLeave) {
  auto& top = MakeLayout<MLayoutTop>();
  top.defaultBorderX = 3;
  Block& block = MakeBlock();
  block.SetLayoutBorder(1, 1);
  block.space = 9;
  top.AddControl(block);
  // On entering, the block takes the horizontal border of the layout, keeps its own vertical one
  // and loses its extra space.
  EXPECT_EQ(std::tuple(block.layoutBorderX, block.layoutBorderY, block.space), std::tuple(3, 1, 0));
  EXPECT_THROWS(top.RemoveControl(MakeBlock()), "Index out of range.", MExceptionGeneral);

  delete &AddBlock(top);
  EXPECT_EQ(top.GetControls().Count(), 1);
  owner.DeleteLayouts();
  // Deleting the layouts frees the block without deleting it.
  EXPECT_EQ(block.owningLayout, nullptr);
  EXPECT_FALSE(block.flags.placedByLayout);
}

TEST_F(LineLayouts, RatiosThatCancelOutDivideNothing) {
  auto& row = MakeLayout<MLayoutHorizontal>();
  Block& first = AddBlock(row, 10, 10, 5, 0);
  // The ratios add up to 0, which must not become a divisor.
  AddBlock(row, 10, 10, -5, 0);
  row.Arrange({0, 0, 99, 9});
  EXPECT_EQ(first.GetWidth(), 0);
}

}  // namespace
