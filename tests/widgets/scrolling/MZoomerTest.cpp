/*
 * Drives a zoomer through its buttons, its methods and its scrollbar, and reads the visible range
 * from the two variables bound to it. Binding happens before the window opens, and changes counts
 * the events that user actions raise.
 */
#include "widgets/WidgetTest.h"
#include "widgets/scrolling/MScrollBar.h"
#include "widgets/scrolling/MZoomer.h"

namespace {

class ZoomerTest : public WidgetTest {
 protected:
  ZoomerTest() {
    zoomer.Bind(&from, &to, nullptr);
    Open(window);
  }

  double from = -1;
  double to = -1;
  MZoomer& zoomer = column.Add<MZoomer>("zoomer", MOrientation::Horizontal);
  const int& changes = Count(zoomer.changeEvent);
};

TEST_F(ZoomerTest, ButtonsZoomUntilTheyCannot) {
  MControl& in = Find(zoomer, "ZoomIn");
  MControl& out = Find(zoomer, "ZoomOut");
  EXPECT_GT(in.GetX(), zoomer.GetScrollBar()->GetX());
  EXPECT_FALSE(out.IsEnabled());

  Click(in);
  EXPECT_DOUBLE_EQ(from, 0.1);
  EXPECT_DOUBLE_EQ(to, 0.9);
  EXPECT_EQ(changes, 1);
  // Each click keeps 0.8 of the view. Eleven clicks would give about 0.086, so the view stops at
  // its smallest size, 0.1; zooming out then gives 0.1 / 0.8 = 0.125.
  for (int i = 0; i < 10; ++i) Click(in);
  EXPECT_EQ(zoomer.GetViewSize(), 0.1);
  EXPECT_FALSE(in.IsEnabled());

  Click(out);
  EXPECT_DOUBLE_EQ(zoomer.GetViewSize(), 0.125);
  Click(Find(zoomer, "ZoomDefault"));
  EXPECT_EQ(from, 0);
  EXPECT_EQ(to, 1);
}

TEST_F(ZoomerTest, KeepsAPointInItsPlaceAndFollowsItsBar) {
  zoomer.SetRange(10, 30, 10, 20, false);
  zoomer.SetZoom(0.5, false);
  EXPECT_EQ(from, 15);
  // The view shrinks from 10 to 8 around 20, giving 16 to 24. Zooming out at 16 holds that edge
  // and gives 16 to 26.
  zoomer.ZoomInAt(20, false);
  EXPECT_DOUBLE_EQ(from, 16);
  zoomer.ZoomOutAt(16, false);
  EXPECT_DOUBLE_EQ(to, 26);
  Settle();
  EXPECT_EQ(changes, 0);

  DragBy(*zoomer.GetScrollBar(), 200, 0);
  EXPECT_NEAR(from, 20, 1e-6);
  EXPECT_NEAR(to, 30, 1e-6);
}

TEST_F(ZoomerTest, SurvivesRangesShorterThanItsSmallestView) {
  for (const char* max : {"0", "1e-30", "-5"}) {
    Restore(zoomer, {{"mmax", max}, {"pos", "1e300"}});
    EXPECT_EQ(from, 0) << max;
    EXPECT_EQ(to, 0.1) << max;
  }
}

TEST_F(ZoomerTest, GetsItsPartsFromItsDescription) {
  auto& other =
      Load<MZoomer>(Element("zoomer", {{"vertical", "1"}, {"mmax", "8"}, {"pagesize", "2"}, {"position", "7"}}));
  EXPECT_FALSE(other.GetScrollBar()->IsHorizontal());
  EXPECT_TRUE(Find(other, "ZoomDefault").IsEnabled());
  // A page of 2 in a range up to 8 can start at 6 at the latest, so the 7 is limited.
  EXPECT_EQ(Saved(other, "pos"), "6");
}

}  // namespace
