/*
 * Tests how mouse, keyboard and dropped files reach a control. Input is simulated and passes
 * through the window to the boxes, which log the events they see and count their clicks. A press
 * ties the mouse to one control until the release, while keys go to the focused control. The
 * constructor opens the window, so each test starts with it shown and the focus on the first box;
 * controls added later need a new layout before they are used.
 */
#include "core/containers/MStringList.h"
#include "gui/controls/ControlTest.h"

namespace {

using enum MSystemEvent::Type;

class ControlInput : public ControlTest {
 protected:
  ControlInput() { Open(window); }

  // Presses the key and returns the name of the control that then has the focus, or an empty name
  // if there is none.
  MString FocusAfter(int32_t key, uint8_t keys = 0) {
    PressKey(key, keys);
    return window.focusedControl ? window.focusedControl->name : "";
  }
};

TEST_F(ControlInput, AClickIsAPressAndAReleaseOnTheSameControl) {
  Click(b);
  EXPECT_EQ(b.clicks, 1);
  Drag(b, c);
  // One release belongs to the click and one to the drag: b gets the second although the mouse is
  // over c by then, but it does not count as a click.
  EXPECT_EQ(b.Count(LeftUp), 2);
  EXPECT_EQ(b.clicks, 1);
  EXPECT_EQ(c.Count(LeftUp) + c.clicks, 0);
  EXPECT_FALSE(b.flags.leftPressed);
}

TEST_F(ControlInput, EachButtonHasItsOwnEvent) {
  std::string log;
  b.rightClickEvent.Connect(&b, [&] { log += "right "; });
  b.middleClickEvent.Connect(&b, [&] { log += "middle "; });
  b.leftDoubleClickEvent.Connect(&b, [&] { log += "double "; });
  b.leftPressEvent.Connect(&b, [&] { log += "press "; });
  RightClick(b);
  MiddleClick(b);
  EXPECT_EQ(b.clicks, 0);
  DoubleClick(b);
  // Without this flag a press raises no leftPressEvent, which is why the double click above adds
  // only "double " to the log.
  b.flags.clickable = true;
  Press(b);
  EXPECT_EQ(log, "right middle double press ");
}

TEST_F(ControlInput, ADoubleClickLeavesNobodyPressed) {
  DoubleClick(b);
  EXPECT_EQ(b.Count(LeftDown), 2);
  EXPECT_FALSE(b.flags.leftPressed || panel.flags.leftPressed || window.flags.leftPressed);
  // This click would not count if some control still held the mouse.
  Click(d);
  EXPECT_EQ(d.clicks, 1);
}

TEST_F(ControlInput, APressedControlGetsTheMouseWhereverItGoes) {
  Press(b);
  b.seen.clear();
  MoveMouse(d);
  MoveMouse({window, -200, -200});
  // The second move lies outside the window and still arrives.
  EXPECT_EQ(b.seen, (std::vector{MouseMove, MouseMove}));
  EXPECT_EQ(d.Count(MouseMove), 0);
  Release();
  MoveMouse(d);
  EXPECT_EQ(d.Count(MouseMove), 1);
  EXPECT_FALSE(b.flags.mouseInside);
}

TEST_F(ControlInput, ThePressedControlKeepsTheMouseUntilTheLastButtonIsUp) {
  constexpr MouseButton kButtons[] = {MouseButton::Left, MouseButton::Right, MouseButton::Middle};
  for (const MouseButton held : kButtons) {
    for (const MouseButton clicked : kButtons) {
      if (clicked == held) continue;
      // Six pairs of buttons are tried. The press on d while b holds the mouse must not reach d:
      // in the two pairs where it is the left button it would add a click, and the total would no
      // longer be 6.
      Press(b, 0, held);
      Press(d, 0, clicked);
      Release(0, clicked);
      MoveMouse(a);
      b.seen.clear();
      Release(0, held);
      // The release of the held button is the one event left for b. If the other button's release
      // had freed the mouse already, b would see nothing here.
      EXPECT_EQ(b.seen.size(), 1u);
      Click(d);
    }
  }
  EXPECT_EQ(d.clicks, 6);
}

TEST_F(ControlInput, APressOnADisabledControlGoesToItsParent) {
  b.SetEnabled(false);
  Press(b);
  EXPECT_EQ(b.Count(LeftDown), 0);
  EXPECT_TRUE(panel.flags.leftPressed);
}

TEST_F(ControlInput, TheCursorIsThatOfTheControlOrOfTheBorder) {
  const auto cursorAt = [&](Spot spot) {
    MoveMouse(spot);
    return GetBackend().GetCursorImage(GetBackend().GetShownWindows().back());
  };
  b.flags.clickable = true;
  const auto *arrow = cursorAt(a), *link = cursorAt(b);
  // The last column of the window belongs to its border, where the resize cursor shows.
  const auto* side = cursorAt({window, window.GetWidth() - 1, window.GetHeight() / 2});
  EXPECT_NE(link, arrow);
  EXPECT_NE(side, arrow);
  EXPECT_NE(side, link);
  Press(b);
  // While b is pressed its cursor stays, even over a.
  EXPECT_EQ(cursorAt(a), link);
}

TEST_F(ControlInput, TabGoesRoundAndSkipsWhatCannotTakeTheFocus) {
  EXPECT_TRUE(a.IsFocused());
  EXPECT_EQ(FocusAfter(VK_TAB), "b");
  EXPECT_EQ(FocusAfter(VK_DOWN), "c");
  EXPECT_EQ(FocusAfter(VK_RIGHT), "d");
  EXPECT_EQ(FocusAfter(VK_TAB), "a");
  EXPECT_EQ(FocusAfter(VK_TAB, MModifierShift), "d");
  c.SetEnabled(false);
  b.flags.tabStop = false;
  // Going back from d, c is disabled and b is no tab stop, so a comes next. With d hidden too, a
  // is the only one left and keeps the focus.
  EXPECT_EQ(FocusAfter(VK_UP), "a");
  d.SetVisible(false);
  EXPECT_EQ(FocusAfter(VK_TAB), "a");
}

TEST_F(ControlInput, AControlThatCameLaterHasItsPlaceInTheRing) {
  Box& late = inner.Add<Box>("late");
  panel.Relayout();
  Click(late);
  // The ring follows the order in the layouts and not the order of creation: the new box comes
  // after c and before d.
  EXPECT_EQ(FocusAfter(VK_TAB), "d");
  EXPECT_EQ(FocusAfter(VK_LEFT), "late");
}

TEST_F(ControlInput, TheFocusLeavesWhatIsHiddenOrDisabled) {
  Click(b);
  panel.SetEnabled(false);
  // The next box, c, is disabled along with its panel, so the focus goes on to d.
  EXPECT_TRUE(d.IsFocused());
  EXPECT_EQ(b.Count(FocusLost), 1);
  d.SetVisible(false);
  EXPECT_TRUE(a.IsFocused());
}

TEST_F(ControlInput, ADisabledControlThatIsLeftWithTheFocusGetsNoKeys) {
  Click(b);
  panel.SetChildrenEnabled(false);
  PressKey('X');
  EXPECT_EQ(b.Count(KeyDown) + b.Count(Character), 0);

  Click(a);
  d.SetEnabled(false);
  a.SetEnabled(false);  // the last one that could have it
  PressKey('X');
  EXPECT_EQ(a.Count(KeyDown), 0);
  // With nothing left to focus, the window itself still handles the key.
  PressKey(VK_ESCAPE);
  EXPECT_FALSE(IsOpen("main"));
}

TEST_F(ControlInput, ShortcutsSeeAKeyOnItsWayDownAndOnItsWayBack) {
  struct Listener : MEventTarget {
    void OnKey(MOnKeyboardShortcutParams* params) { log.Append(params->control->name + " "); }
    MString log;
  } listener;
  window.shortcuts.Connect({.key = 'E', .forDescendant = true}, &listener, &Listener::OnKey);
  window.shortcuts.Connect({.key = 'L'}, &listener, &Listener::OnKey);
  panel.shortcuts.Connect({.key = 'L'}, &listener, &Listener::OnKey);
  Click(b);
  PressKey('E');
  // A shortcut marked forDescendant takes the key before the focused control sees it. The others
  // get it after the control has let it pass, from the inside out, and the first one ends its way:
  // the panel logs 'L', the window does not.
  EXPECT_EQ(b.Count(KeyDown), 0);
  PressKey('L');
  EXPECT_EQ(b.Count(KeyDown), 1);
  EXPECT_EQ(listener.log.Trimmed(), "main panel");
}

TEST_F(ControlInput, F1AsksForTheHelpOfWhatIsUnderTheMouse) {
  struct Helpful : MWindow {
    using MWindow::MWindow;
    void ShowHelp(MHelpMode, MControl* target) override { asked = target; }
    MControl* asked = nullptr;
  };
  auto& helpful = Make<Helpful>(nullptr, "helpful", "");
  MLayout& rows = helpful.AddLayout<MLayoutVertical>();
  // The first box has the focus and the second the mouse, so the test can tell which of them
  // decides.
  rows.Add<Box>("focused");
  Box& pointedAt = rows.Add<Box>("pointedAt");
  Open(helpful);
  MoveMouse(pointedAt);
  PressKey(VK_F1);
  EXPECT_EQ(helpful.asked, &pointedAt);
}

TEST_F(ControlInput, DroppedFilesRiseToTheFirstControlThatAcceptsThem) {
  struct Basket : MPanel {
    using MPanel::MPanel;
    bool DropFiles(const MStringList& files) override { return dropped += files.Count(); }
    int32_t dropped = 0;
  };
  auto& basket = column.Add<Basket>("basket");
  Box& inside = basket.AddClient<Box>("inside");
  window.flags.acceptsDroppedFiles = basket.flags.acceptsDroppedFiles = true;
  window.UpdateMinimalSize();
  // The window takes this file, so it must not show up in the basket's count. The two files below
  // rise from the box inside, which accepts none, to the basket.
  Drop(a, {"C:/a.wav"});
  Drop(inside, {"C:/b.wav", "C:/c.wav"});
  EXPECT_EQ(basket.dropped, 2);
}

}  // namespace
