/*
 * Drives a window full of controls with simulated clicks, keys and mouse moves, then checks names,
 * enabled and collapsed state, labels, focus and deletion. A test sets its flags and links first,
 * opens the window, and then acts on it. Much of this concerns pointers between controls: once a
 * control is deleted, the label link, the focus, the collapse links and the default button must
 * not lead to it any more.
 */
#include "gui/content/MControlContent.h"
#include "gui/controls/ControlTest.h"
#include "gui/controls/MCaptionButton.h"
#include "widgets/buttons/MButton.h"

namespace {

using ControlTree = ControlTest;

TEST_F(ControlTree, Names) {
  EXPECT_EQ(b.GetFullName(), "main_panel_b");
  // The argument limits the length of each part of the name, so main_panel_b becomes ma_pa_b.
  EXPECT_EQ(b.GetFullName(2), "ma_pa_b");
  // An unnamed control is named with a number, and the next unnamed one gets that number plus one.
  // The first is read here because the count may start anywhere.
  const int64_t first = MLocale::ParseInt64(window.Add<MControl>("").name, 10);
  EXPECT_EQ(window.Add<MControl>("").name, MString::FromInt64(first + 1));
}

TEST_F(ControlTree, AnEnableButtonDisablesTheChildrenOfItsPanelButNotItself) {
  bool isOn = true;
  panel.SetCaption("Panel");
  panel.AddCaptionButton<MCaptionButtonEnable>(&isOn, &panel);
  c.flags.keepsEnabled = true;
  Open(window);
  Click(FindCaptionButton(panel, "Enable"));
  EXPECT_FALSE(isOn);
  EXPECT_FALSE(b.IsEnabled());
  EXPECT_TRUE(c.IsEnabled());
  Click(FindCaptionButton(panel, "Enable"));
  EXPECT_TRUE(b.IsEnabled());
  // The flag spares a control from the caption button only; disabling the panel itself still
  // reaches it.
  panel.SetEnabled(false);
  EXPECT_FALSE(c.IsEnabled());
}

TEST_F(ControlTree, ALabelFollowsItsControlForAsLongAsItLives) {
  MWindow& form = MakeWindow("form");
  Box& gain = form.Add<Box>("gain");
  MControl& label = form.AddLabeledControl("Gain", gain);
  Open(form);
  EXPECT_EQ(label.name, "gainLabel");
  EXPECT_LT(label.GetRect().right, gain.GetX());
  gain.SetEnabled(false);
  gain.SetVisible(false);
  EXPECT_FALSE(label.IsEnabled() || label.IsShowing());
  delete &label;
  EXPECT_EQ(gain.linkedLabel, nullptr);
}

TEST_F(ControlTree, TheHelpButtonShowsOnlyWhereThereIsHelp) {
  panel.SetCaption("Panel");
  b.SetHelpText("What b does.");
  Open(window);
  EXPECT_TRUE(panel.captionButtons & MCaptionHelp);
  EXPECT_FALSE(window.captionButtons & MCaptionHelp);
}

TEST_F(ControlTree, DeletingChildrenSparesPermanentOnesAndTellsOfTheFocus) {
  panel.flags.permanentChild = true;
  Open(window);
  Click(b);
  // Deletion starts at index 1, so the first child stays. The permanent panel stays as well, which
  // makes the result false.
  EXPECT_FALSE(window.DeleteChildren(1));
  EXPECT_EQ(window.children[0], &a);
  EXPECT_EQ(window.children[1], &panel);
  EXPECT_THROW(Find(window, "d"), std::runtime_error);
  EXPECT_TRUE(window.DeleteChildren());
  EXPECT_TRUE(window.children.IsEmpty());
  EXPECT_EQ(window.focusedControl, nullptr);
}

TEST_F(ControlTree, AWindowThatIsFilledAnewCanStillBeResizedAndClosed) {
  Open(window);
  window.DeleteChildren();
  window.AddClient<Box>("new");
  window.UpdateMinimalSize();
  const int32_t width = window.GetWidth();
  Drag({window, width - 1, window.GetHeight() / 2}, {window, width + 40, 0});
  EXPECT_EQ(window.GetWidth(), width + 40);
  Click(Find(window, "Close"));
  EXPECT_FALSE(IsOpen("main"));
}

TEST_F(ControlTree, ControlsThatCollapseTogetherStillDoWhenOneIsGone) {
  // The links form a ring from a over b and d back to a. Deleting the panel takes b out, so the
  // ring has to close over the gap for a to reach d.
  a.collapseLink = &b;
  b.collapseLink = &d;
  d.collapseLink = &a;
  Open(window);
  delete &panel;
  a.SetCollapsed(true);
  EXPECT_TRUE(d.flags.collapsed);
}

TEST_F(ControlTree, AClickHandlerDeletesItsOwnButton) {
  MButton& button = inner.Add<MButton>("gone", "Gone");
  button.clickEvent.Connect(&window, [&] { delete &button; });
  button.SetDefaultButton();
  Open(window);
  Click(button);
  ASSERT_THROW(Find(window, "gone"), std::runtime_error);
  // The deleted button was the default button and had just been clicked, so neither Enter nor Tab
  // may still find it.
  PressKey(VK_RETURN);
  PressKey(VK_TAB);
  EXPECT_TRUE(a.IsFocused());
  MoveMouse(d);
  PressKey(VK_ESCAPE);
  EXPECT_FALSE(IsOpen("main"));
}

// The sanitizers see most of what could go wrong here.
TEST_F(ControlTree, AControlMayDeleteItselfItsPanelOrItsWindowInAnyEvent) {
  using enum MSystemEvent::Type;
  enum Victim { Itself, ItsPanel, ItsWindow };
  for (const auto type : {MouseEnter, MouseMove, FocusGained, LeftDown, LeftUp, LeftDoubleClick, MouseWheel, KeyDown,
                          MouseLeave, FocusLost}) {
    for (const Victim victim : {Itself, ItsPanel, ItsWindow}) {
      SCOPED_TRACE(testing::Message() << "event " << type << ", victim " << victim);
      auto owned = std::make_unique<MWindow>(nullptr, "doomed", "Doomed");
      owned->flags.autoSaveState = false;
      MLayout& rows = owned->AddLayout<MLayoutVertical>();
      Box& other = rows.Add<Box>("other");
      MPanel& group = rows.Add<MPanel>("group");
      Box& box = group.AddClient<Box>("box");
      MoveMouse({*owned, 0, 0});
      Open(*owned);
      const MLifeGuard alive(box);
      box.onEvent = [&](const MSystemEvent& event) {
        if (event.type != type) return false;
        // The closure is stored in the box, so nothing captured may be read once the deletion is
        // done; only a constant is returned. The cast gives both pointers the common type that the
        // inner conditional needs.
        victim == ItsWindow ? owned.reset() : delete (victim == Itself ? static_cast<MControl*>(&box) : &group);
        return true;
      };

      DoubleClick(box);
      // Each further input is sent only while the box lives, because its reference dangles
      // afterwards. The click on the other box brings the leave and focus loss events.
      if (alive) Wheel(box, 1);
      if (alive) PressKey('A');
      if (alive) Click(other);
      ASSERT_FALSE(alive);
      if (!owned) continue;
      const int32_t clicks = other.clicks;
      // If only the box or its panel went, the window must still take keys and clicks.
      PressKey(VK_TAB);
      Click(other);
      EXPECT_EQ(other.clicks, clicks + 1);
    }
  }
}

}  // namespace
