/*
 * Tests the scroll bar by itself and then the two controls that scroll with it, the scroller and
 * the text viewer. A bar's range is inclusive and its position is that of the page's first unit,
 * so the last position is max - pageSize + 1. The bar tests share one horizontal bar in an open
 * window, while the scroller tests add their controls first and open the window afterwards.
 */
#include <set>

#include "widgets/WidgetTest.h"
#include "widgets/buttons/MButton.h"
#include "widgets/labels/MStatic.h"
#include "widgets/scrolling/MScrollBar.h"
#include "widgets/scrolling/MViewer.h"

namespace {

class ScrollBarTest : public WidgetTest {
 protected:
  ScrollBarTest() { Open(window); }

  void PressWithArrows(int32_t arrowSize, int32_t x) {
    // The thumb is laid out for the same arrow size that the press is then judged by.
    bar.UpdateThumb(arrowSize, 10);
    bar.HandleMouse(arrowSize, {.type = MSystemEvent::LeftDown, .x = bar.originX + x});
  }
  // Along the bar, where the style's cursor says that the thumb is.
  int32_t FindThumb() {
    int32_t x = 0;
    while (x < bar.GetWidth() && bar.GetCursorAt(x, 3, nullptr) != MStdCursor::Move) ++x;
    return x;
  }

  MScrollBar& bar =
      column.Add<MScrollBar>("bar", MOrientation::Horizontal,
                             MScrollRange{.min = 5, .max = 1004, .position = 500, .pageSize = 100, .increment = 16});
  const int& changes = Count(bar.changeEvent);
};

TEST_F(ScrollBarTest, LimitsPageAndPositionToTheRange) {
  const struct {
    const char* name;
    int32_t min, max, position, page;
    int32_t keptPosition, keptPage;
    bool enabled;
  } cases[] = {
      {"past the end", 0, 99, 95, 10, 90, 10, true},
      {"all fits", 0, 9, 5, 10, 0, 10, false},
      {"empty range", 7, 2, 5, 10, 7, 0, false},
      {"widest range", INT32_MIN, INT32_MAX, INT32_MAX, INT32_MAX, 1, INT32_MAX, true},
  };
  for (const auto& test : cases) {
    bar.SetRange(test.min, test.max, test.position, test.page);
    EXPECT_EQ(bar.GetScrollPosition(), test.keptPosition) << test.name;
    EXPECT_EQ(bar.GetRange().pageSize, test.keptPage) << test.name;
    EXPECT_EQ(bar.IsEnabled(), test.enabled) << test.name;
  }
}

TEST_F(ScrollBarTest, KeysWheelArrowsAndTrackMoveIt) {
  const std::tuple<const char*, std::function<void()>, int32_t> cases[] = {
      {"page up", [&] { PressKey(VK_PRIOR); }, 400},
      {"page down", [&] { PressKey(VK_NEXT); }, 600},
      {"home", [&] { PressKey(VK_HOME); }, 5},
      {"end", [&] { PressKey(VK_END); }, 905},
      {"left", [&] { PressKey(VK_LEFT); }, 516},
      {"up", [&] { PressKey(VK_UP); }, 484},
      {"wheel", [&] { Wheel(bar, -3); }, 452},
      {"arrow, of a style that has them", [&] { PressWithArrows(12, 11); }, 484},
      {"track, at press and release", [&] { Click(Spot::Across(bar, 0.9, 0.5)); }, 700},
  };
  for (const auto& [name, act, position] : cases) {
    bar.SetPosition(500);
    // Delivers the changes caused by SetPosition, so that only those of the action are counted
    // below.
    Settle();
    const int before = changes;
    act();
    Settle();
    EXPECT_EQ(bar.GetScrollPosition(), position) << name;
    EXPECT_GT(changes, before) << name;
  }
}

TEST_F(ScrollBarTest, ThumbFollowsThePointer) {
  // In the second range a position multiplied by a pixel count exceeds 32 bits, and one pixel
  // stands for a great many positions.
  for (const int32_t last : {1004, (1 << 30) - 1}) {
    bar.SetRange(5, last, last / 2, last / 10);
    Settle();
    const int32_t start = FindThumb();
    // Grabs the thumb four pixels inside, and it must keep that distance to the pointer. Rounding
    // to whole pixels may cost one.
    DragBy({bar, start + 4, 3}, -60, 0);
    EXPECT_NEAR(FindThumb(), start - 60, 1) << last;
  }
}

TEST_F(ScrollBarTest, ShortThumbGrowsButStaysOnTheTrack) {
  const int32_t end = bar.GetWidth() - 10;
  // One unit in 100000 would be less than a pixel, so the minimum of 21 applies: 10 to 30, both
  // included. At the other end it must grow backwards, off the arrow.
  bar.SetRange(0, 99999, 0, 1);
  EXPECT_EQ(bar.UpdateThumb(10, 21).start, 10);
  EXPECT_EQ(bar.UpdateThumb(10, 21).end, 30);
  bar.ToEnd(false);
  EXPECT_EQ(bar.UpdateThumb(10, 21).start, end - 20);
  EXPECT_EQ(bar.UpdateThumb(10, 21).end, end);
}

TEST_F(ScrollBarTest, IgnoresADragWithoutATrack) {
  // Two arrows of 12 use up all 24 pixels. The distance for the thumb is zero, and nothing may be
  // divided by it.
  bar.sizeX = 24;
  PressWithArrows(12, 12);
  bar.HandleMouse(12, {.type = MSystemEvent::MouseMove, .x = bar.originX});
  EXPECT_EQ(bar.GetScrollPosition(), 500);
}

TEST_F(ScrollBarTest, IsDescribedAndRemembered) {
  auto& other = Load<MScrollBar>(Element("scrollbar", {{"vertical", "0"}, {"mmax", "50"}, {"increase", "7"}}));
  EXPECT_TRUE(other.IsHorizontal());
  Restore(other, {{"pos", "99"}});
  other.StepBack(false);
  // The saved 99 was first limited to 41, and a step of 7 back gives 34.
  EXPECT_EQ(Saved(other, "pos"), "34");
}

class ScrollerTest : public WidgetTest {
 protected:
  // Most of them don't show.
  MScroller& AddRows() {
    auto& scroller = column.Add<MScroller>("scroller");
    scroller.minClientSizeY = 120;
    auto& rows = scroller.GetContainer().AddLayout<MLayoutVertical>();
    for (int i = 0; i < 30; ++i) rows.Add<MButton>("row", "Row");
    rows.Add<MButton>("last", "Last");
    return scroller;
  }
};

TEST_F(ScrollerTest, TabScrollsToWhatItReaches) {
  AddRows();
  Open(window);
  std::set<const MControl*> stops;
  for (int i = 0; i < 40; ++i) {
    // Goes 35 stops forward, more than the 31 buttons, and then five back, so both directions have
    // to scroll.
    PressKey(VK_TAB, i < 35 ? 0 : MModifierShift);
    const MControl& stop = *window.focusedControl;
    // The focused control must be visible in its full height, not just touched by the view.
    EXPECT_EQ(stop.visibleRect.Height(), stop.GetHeight()) << i;
    stops.insert(&stop);
  }
  EXPECT_GE(stops.size(), 31u);
}

TEST_F(ScrollerTest, WheelBringsHiddenControlsIntoReach) {
  MScroller& scroller = AddRows();
  auto& last = Find<MButton>(scroller, "last");
  const int& clicks = Count(last.clickEvent);
  Open(window);
  EXPECT_LT(scroller.GetHeight(), 200);
  EXPECT_FALSE(scroller.GetHorizontalBar().IsEnabled());

  const int32_t before = last.originY;
  Wheel(scroller, -2);
  // A notch scrolls 16 pixels. The rows move up, so their origin gets smaller.
  EXPECT_EQ(last.originY, before - 32);
  // Far more than the content has, so it must stop at the end with the last button in reach.
  Wheel(scroller, -100);
  Click(last);
  EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollerTest, ViewerScrollsOnlyALongText) {
  MString words;
  for (int i = 0; i < 6000; ++i) words.Append("word ");
  // Sixty words, which fit without scrolling; the other viewer gets all 6000.
  auto& brief = column.Add<MViewer>("brief", MContentDataRef(words.Mid(0, 300), MContentDataRef::kWrapped));
  Open(window);
  EXPECT_FALSE(brief.GetVerticalBar().IsEnabled());

  MWindow& other = MakeWindow("other");
  auto& lengthy = other.AddClient<MViewer>("long", MContentDataRef(words, MContentDataRef::kWrapped));
  Open(other);
  EXPECT_TRUE(lengthy.GetVerticalBar().IsEnabled());
  EXPECT_FALSE(lengthy.GetHorizontalBar().IsEnabled());
  // The long text must scroll instead of stretching its window over the screen.
  EXPECT_LT(other.GetHeight(), other.GetScreenWorkArea().Height() * 2 / 3);
}

}  // namespace
