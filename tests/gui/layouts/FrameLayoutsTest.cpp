/*
 * Checks the layouts that frame or fill an area: corner strips, margins and switched pages, and
 * also how a plastic control picks its shape. Each layout test asks first what the layout needs,
 * or arranges it directly, and compares the control positions and the area left over. Rectangles
 * include their last pixel, so 0 to 199 is 200 wide.
 */
#include "gui/layouts/LayoutTest.h"

namespace {

using FrameLayouts = LayoutTest;
using enum MLayoutCorner::Target;

TEST_F(FrameLayouts, StripsKeepAwayFromACorner) {
  auto& frame = MakeLayout<MLayoutCorner>();
  Block &right = MakeBlock(5, 30, 100, 100), &bottom = MakeBlock(40, 5, 100, 100), &corner = MakeBlock(20, 20);
  frame.Place(right, Right);
  frame.Place(bottom, Bottom);
  frame.Place(corner, BottomRight);

  // The corner is 20 thick and the gap is 4, which makes 24 used in both directions. The bottom
  // strip needs 40 of the inner width and the right strip 30 of the inner height.
  EXPECT_EQ(NeedsOf(frame), MLayoutNeeds(24, 24, 40, 30));
  EXPECT_EQ(frame.GetStretchDirections(), MStretchBoth);
  EXPECT_EQ(frame.Arrange({0, 0, 199, 99}), MRect(0, 0, 175, 75));
  EXPECT_EQ(corner.GetRect(), MRect(180, 80, 199, 99));
  // The strip asks for a width of 5 but gets the 20 of the corner, and it ends a gap of 4 above
  // the corner.
  EXPECT_EQ(right.GetRect(), MRect(180, 0, 199, 75));
  EXPECT_EQ(bottom.GetRect(), MRect(0, 80, 175, 99));
}

TEST_F(FrameLayouts, ACornerForgetsAControlThatIsReplacedOrDeleted) {
  auto& frame = MakeLayout<MLayoutCorner>();
  Block &first = MakeBlock(), &second = MakeBlock();
  frame.Place(first, TopRight);
  frame.Place(second, TopRight);
  EXPECT_EQ(first.owningLayout, nullptr);
  delete &second;
  // With its last control gone, the layout takes no room and no gap.
  EXPECT_EQ(frame.Arrange({0, 0, 99, 99}), MRect(0, 0, 99, 99));
}

TEST_F(FrameLayouts, MarginsLeaveAtLeastAPixel) {
  auto& margins = MakeLayout<MLayoutOccupyBorder>(5, 6, 7, 8);
  EXPECT_EQ(margins.Arrange({0, 0, 99, 99}), MRect(5, 6, 92, 91));
  // Margins of 5 and 7 don't fit into 10 pixels; the right edge would land at 2, so it is held at
  // the left edge, 5.
  EXPECT_EQ(margins.Arrange({0, 0, 9, 9}), MRect(5, 6, 5, 6));
  EXPECT_EQ(NeedsOf(margins, {0, 0, 20, 0, 4, 4, 4, 4}), MLayoutNeeds(12, 14, 8, 14));
}

TEST_F(FrameLayouts, PagesAskForTheRoomOfTheLargestAndOneIsPlaced) {
  auto& pages = MakeLayout<MLayoutSwitch>();
  Block& large = AddBlock(pages, 80, 70, 100, 100);
  Block& flat = AddBlock(pages, 10, 20, 100, 0);
  pages.SwitchTo(&flat);
  EXPECT_EQ(NeedsOf(pages), MLayoutNeeds(0, 0, 80, 70));
  EXPECT_EQ(pages.Arrange({0, 0, 99, 99}), MRect(0, 23, 99, 99));
  EXPECT_EQ(flat.GetRect(), MRect(0, 0, 99, 19));

  pages.SwitchTo(&large);
  EXPECT_FALSE(flat.flags.visible);
  // The large page stretches both ways and leaves nothing, while the flat one kept its height of
  // 20.
  EXPECT_EQ(pages.Arrange({0, 0, 99, 99}), MRect());
  pages.SwitchTo(nullptr);
  EXPECT_EQ(pages.Arrange({0, 0, 99, 99}), MRect(0, 0, 99, 99));
}

TEST_F(FrameLayouts, APlasticControlFindsAShapeNearThatOfTheScreen) {
  struct Text : Block {
    using Block::Block;
    int32_t ComputePlasticSize(MPlasticGiven, int32_t extent) override { return 120000 / std::max(extent, 1); }
  };
  auto& text = MakeWindow().Add<Text>("text");
  const MRect screen = GetMonitorWorkArea(text.root);
  const MSize size = text.AdaptPlasticSize({200, 0});
  // Compares the two aspect ratios; 1 means the same shape. On a 4:3 screen, 400 by 300 covers the
  // 120000 pixels and gives exactly 1.
  const double distortion = 1.0 * size.width / size.height * screen.Height() / screen.Width();
  EXPECT_NEAR(distortion, 1, 0.05);
  EXPECT_GE(text.AdaptPlasticSize({200, 900}).height, 900);
  EXPECT_FALSE(text.flags.plastic);
}

}  // namespace
