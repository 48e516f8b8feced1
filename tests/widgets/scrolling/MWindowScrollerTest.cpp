// Windows that are larger than their screen.
#include "gui/layouts/layouts.h"
#include "support/windows/WindowTest.h"
#include "widgets/buttons/MButton.h"
#include "widgets/edits/MEdit.h"
#include "widgets/scrolling/MScrollBar.h"

namespace {

// Puts windows on a single screen of 800 x 600, so that a larger content has to scroll. A button
// reports a click by writing its index to pressed, which shows that a scrolled control still gets
// the mouse where it is drawn.
class LargeWindow : public WindowTest {
 protected:
  LargeWindow() { GetBackend().monitors = {{0, 0, 800, 600}}; }

  MButton& AddButton(MWindow& window, int32_t index) {
    return window.AddLayout<MLayoutTop>().Add<MButton>("button" + MString::FromInt64(index), "Press",
                                                       [this, index] { pressed = index; });
  }
  // Checks that the whole window lies on the screen set up in the constructor, and prints its
  // corner and size if it does not.
  static void ExpectOnScreen(MControl& window) {
    const MPoint corner = window.GetScreenPosition();
    EXPECT_TRUE(corner.x >= 0 && corner.x + window.GetWidth() <= 800 && corner.y >= 0 &&
                corner.y + window.GetHeight() <= 600)
        << testing::PrintToString(corner) << " " << testing::PrintToString(window.GetSize());
  }

  int32_t pressed = -1;
};

TEST_F(LargeWindow, ScrollsWithWheelBarAndKeyboard) {
  constexpr int32_t kLast = 49;
  MWindow& window = MakeWindow();
  for (int32_t i = 0; i <= kLast; ++i) AddButton(window, i);
  Open(window);
  ExpectOnScreen(window);
  MControl &first = Find(window, "button0"), &last = Find(window, "button49");
  EXPECT_TRUE(last.visibleRect.IsEmpty());

  // Far more than the content needs, so the view stops at its end, where the last button can be
  // clicked.
  Wheel(first, -100);
  EXPECT_TRUE(first.visibleRect.IsEmpty());
  Click(last);
  EXPECT_EQ(pressed, kLast);
  Find<MScrollBar>(window, "vscrollbar").ToStart(true);
  Settle();
  Click(first);
  EXPECT_EQ(pressed, 0);
  first.SetFocus();
  // Going back from the first button wraps round to the end. The loop passes other controls that
  // take the focus on the way to the last button.
  PressKey(VK_TAB, MModifierShift);
  while (!last.IsFocused()) PressKey(VK_TAB, MModifierShift);
  // Being focused has to bring the whole button into view, not just a part of it.
  EXPECT_EQ(last.visibleRect, last.GetOwnRect());
}

TEST_F(LargeWindow, ScrollsBothWaysAndNoMoreOnceAllFits) {
  MWindow& window = MakeWindow();
  MButton& button = AddButton(window, 0);
  button.SetMinClientSize(1000, 0);
  button.SetLayoutRatio(100, 0);
  auto& tall = window.AddLayout<MLayoutTop>().Add<MButton>("tall", "");
  tall.SetMinClientSize(0, 900);
  tall.SetLayoutRatio(100, 0);
  Open(window);
  ExpectOnScreen(window);
  EXPECT_TRUE(Find(window, "hscrollbar").IsEnabled());
  EXPECT_TRUE(Find(window, "vscrollbar").IsEnabled());
  tall.SetMinClientSize(0, 100);
  button.SetMinClientSize(100, 0);
  // The smaller sizes take effect through this call; the scrollbar is looked at once the pending
  // work has settled.
  window.UpdateMinimalSize();
  Settle();
  EXPECT_FALSE(Find(window, "hscrollbar").IsShowing());
  EXPECT_EQ(tall.visibleRect, tall.GetOwnRect());
}

// What is typed stands there.
TEST_F(LargeWindow, ShowsTheBeginningOfAWideFieldThatTabReaches) {
  MWindow& window = MakeWindow();
  auto& field = window.AddLayout<MLayoutTop>().Add<MEdit>("field");
  field.SetMinClientSize(1000, 0);
  MButton& button = AddButton(window, 0);
  Open(window);
  Find<MScrollBar>(window, "hscrollbar").ToEnd(true);
  Settle();
  // The field is 1000 wide and the window at most 800, so scrolling to the end hides at least its
  // first 200 pixels.
  EXPECT_GT(field.visibleRect.left, 100);
  button.SetFocus();
  PressKey(VK_TAB, MModifierShift);
  EXPECT_TRUE(field.IsFocused());
  EXPECT_EQ(field.visibleRect.left, 0);
}

TEST_F(LargeWindow, TakesRoomFromWhatCanStretchBeforeItScrolls) {
  MWindow& window = MakeWindow();
  MButton& below = AddButton(window, 0);
  auto& graph = window.AddClient<MButton>("graph", "");
  graph.SetMinClientSize(300, 700);
  Open(window);
  // The graph's minimum of 700 exceeds the screen's 600, yet nothing scrolls: the graph gives up
  // height, and both it and the button stay fully visible.
  ExpectOnScreen(window);
  EXPECT_EQ(graph.visibleRect, graph.GetOwnRect());
  EXPECT_GT(graph.GetHeight(), 500);
  EXPECT_EQ(below.visibleRect, below.GetOwnRect());
}

}  // namespace
