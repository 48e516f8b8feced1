// The buttons in captions: which there are, where they stand, and what they do.
#include <algorithm>

#include "core/containers/MStringList.h"
#include "graphics/MBitmap.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MPanel.h"
#include "gui/layouts/layouts.h"
#include "gui/style/MStyle.h"
#include "support/windows/WindowTest.h"
#include "widgets/buttons/MButton.h"

namespace {

// Makes its window resizable.
struct Stretchy : MControl {
  using MControl::MControl;
  uint8_t GetStretchDirections() override { return MStretchBoth; }
};

// Builds a window that holds a framed panel with one stretching control, but leaves it closed, so
// that a test can set flags and add buttons before it calls Open.
class CaptionsTest : public WindowTest {
 protected:
  CaptionsTest() {
    window.SetHelpText("A window");
    panel.SetCaption("Dynamics");
    inner.SetMinClientSize(300, 60);
    panel.AddLayout<MLayoutVertical>().AddControl(inner);
    window.AddLayout<MLayoutVertical>().AddControl(panel);
  }

  // The names of those that show, from left to right.
  static MString ButtonsOf(MControl& control) {
    // The children called CaptionPanel are searched and the rest are skipped, so the answer for
    // the window leaves out the buttons in the caption of the panel inside it.
    std::vector<MControl*> buttons;
    for (MControl* child : control.children) {
      if (child->name != "CaptionPanel") continue;
      for (MButton* button : FindAll<MButton>(*child)) buttons.push_back(button);
    }
    // The names are compared as one text, so the order must come from where the buttons stand and
    // not from the order in which they were made.
    std::ranges::sort(buttons, {}, &MControl::GetX);
    MStringList names;
    for (MControl* button : buttons) names.Append(button->name);
    return names.Join(" ");
  }
  // Searches the window's last child alone, so that child must be the one with the caption's
  // buttons when this is called, which the tests do after Open.
  MControl& WindowButton(const char* name) { return Find(*window.children[window.children.Count() - 1], name); }

  // Members are initialized in the order of their declaration and before the constructor's body,
  // so window must stay before panel, and panel before inner.
  MWindow& window = MakeWindow();
  MPanel& panel = window.Add<MPanel>("panel", MPanel::Framed);
  MControl& inner = panel.Add<Stretchy>("inner");
};

TEST_F(CaptionsTest, EachShowsWhatAppliesToIt) {
  Open(window);
  EXPECT_EQ(ButtonsOf(window), "Help Minimize Maximize Close");
  EXPECT_EQ(ButtonsOf(panel), "");

  // Maximize is asked for, but it also needs a window that can be resized in both directions. With
  // resizableY cleared, Close alone remains.
  window.SetCaptionButtons(MCaptionClose | MCaptionMaximize);
  window.flags.resizableY = false;
  panel.flags.collapsable = true;
  window.Relayout();
  Settle();
  EXPECT_EQ(ButtonsOf(window), "Close");
  EXPECT_EQ(ButtonsOf(panel), "Collapse");

  // The panel is still collapsable, but without a caption there is no place for the button.
  panel.SetCaptionType(MCaptionType::None);
  Settle();
  EXPECT_EQ(ButtonsOf(panel), "");
}

TEST_F(CaptionsTest, NoWindowOfTheHostsCanBeMinimized) {
  MWindow& editor = MakeWindow("editor");
  editor.AttachToHostWindow(GetBackend().CreateHostWindow({50, 50, 650, 350}));
  editor.OpenWindow();
  MWindow& tool = Make<MWindow>(&editor, "tool", "Tool");
  // Minimize is asked for and still missing, because the tool window belongs to an editor that is
  // attached to a window of the host.
  tool.SetCaptionButtons(MCaptionClose | MCaptionMinimize);
  tool.OpenWindow();
  Settle();
  EXPECT_EQ(ButtonsOf(tool), "Close");
}

TEST_F(CaptionsTest, ButtonsFollowTheRightEdgeAndAreNotCutOff) {
  Open(window);
  MControl& close = WindowButton("Close");
  // Measured before the window is resized. The same reference is read again afterwards, so the
  // button has to be moved and not made anew.
  const int32_t fromRight = window.GetWidth() - close.originX;
  Resize(window, {600, 300});
  EXPECT_EQ(600 - close.originX, fromRight);
  // The visible part equals the whole button, so nothing clips it.
  EXPECT_EQ(close.visibleRect, close.GetOwnRect());
  EXPECT_LT(close.originY + close.GetHeight(), panel.originY);
}

TEST_F(CaptionsTest, ALongTextDoesNotRunUnderTheButtons) {
  panel.flags.collapsable = true;
  Open(window);
  const MBitmap before = Picture(Find(panel, "Collapse"));
  panel.SetCaption("A caption that is a good deal longer than the panel that it stands on is wide");
  Settle();
  const MBitmap after = Picture(Find(panel, "Collapse"));
  const int32_t count = before.GetWidth() * before.GetHeight();
  // The rows are read as one block from row 0 on. The count comes from the first picture, so the
  // button must have the same size in both.
  EXPECT_TRUE(std::equal(before.GetRow(0), before.GetRow(0) + count, after.GetRow(0)));
}

TEST_F(CaptionsTest, TheStandardButtonsWork) {
  panel.flags.collapsable = true;
  Open(window);
  Click(Find(panel, "Collapse"));
  EXPECT_TRUE(panel.flags.collapsed);
  // This spot is on the panel's caption, away from the button. A double click there undoes what
  // the button did.
  DoubleClick({panel, 20, 8});
  EXPECT_FALSE(panel.flags.collapsed);

  auto& maximize = static_cast<MButton&>(WindowButton("Maximize"));
  Click(maximize);
  EXPECT_TRUE(window.IsMaximized());
  DoubleClick({window, 40, 12});
  EXPECT_FALSE(window.IsMaximized());
  // The window was restored through its caption and not through the button, whose switched state
  // has to follow all the same.
  EXPECT_FALSE(maximize.IsSwitched());

  Click(WindowButton("Close"));
  EXPECT_TRUE(OpenWindows().empty());
}

TEST_F(CaptionsTest, OwnButtonsStandInTheirOrderWithAGapWhereAsked) {
  MCaptionButton& first = panel.AddCaptionButton("Copy", "Copy");
  MCaptionButton& second = panel.AddCaptionButton("Paste", "Paste");
  MCaptionButton& third = panel.AddCaptionButton("Reset", "Reset");
  first.separated = third.separated = true;
  const MStyle& style = panel.GetStyle();
  // The style has no control for a button before the window is open. Since rectOf below
  // dereferences the answer, it may be called only after Open.
  EXPECT_EQ(style.GetCaptionButtonControl(first), nullptr);

  Open(window);
  EXPECT_EQ(ButtonsOf(panel), "Button0 Button1 Button2");
  const auto rectOf = [&](MCaptionButton& button) { return style.GetCaptionButtonControl(button)->GetRect(); };
  // A separated button has 8 more pixels to its right: the gap from first to second is 8 wider
  // than the one from second to third.
  EXPECT_EQ(rectOf(second).left - rectOf(first).right, rectOf(third).left - rectOf(second).right + 8);
  // The third button is separated too, but as the last one it gets no gap and ends 1 pixel before
  // the edge.
  EXPECT_EQ(rectOf(third).right, Find(panel, "CaptionPanel").GetWidth() - 1);

  const int32_t width = rectOf(third).Width();
  third.content = "Reset all of it";
  second.visible = false;
  panel.Relayout();
  Settle();
  EXPECT_GT(rectOf(third).Width(), width + 20);
  // The names count hidden buttons as well, so the third remains Button2 while Button1 is missing.
  EXPECT_EQ(ButtonsOf(panel), "Button0 Button2");
}

TEST_F(CaptionsTest, EnableStaysUsableInThePanelThatItDisables) {
  bool enabled = true;
  int clicks = 0;
  panel.AddCaptionButton<MCaptionButtonEnable>(&enabled, &panel).clickEvent.Connect(&panel, [&] { ++clicks; });
  Open(window);
  for (const bool expected : {false, true}) {
    // The first round disables the panel. The second can succeed only if the button still takes
    // clicks in the disabled panel.
    Click(FindCaptionButton(panel, "Enable"));
    EXPECT_EQ(enabled, expected);
    EXPECT_EQ(inner.IsEnabled(), expected);
  }
  EXPECT_EQ(clicks, 2);
}

TEST_F(CaptionsTest, AHandlerMayTakeItsButtonOrTheWholePanelAway) {
  panel.AddCaptionButton("Clear", "Clear").clickEvent.Connect(&window, [&] {
    // This removes the button whose click is being handled, and the handler then goes on to add
    // another and to lay out the panel.
    panel.ClearCaptionButtons();
    panel.AddCaptionButton("Empty", "Empty").clickEvent.Connect(&window, [&] { panel.DeleteChildren(); });
    panel.Relayout();
  });
  Open(window);
  Click(FindCaptionButton(panel, "Clear"));
  EXPECT_EQ(ButtonsOf(panel), "Button0");

  // The handler deletes the panel's children, inner included, so inner must not be used from here
  // on. The child counted below is the one that the new layout brings.
  Click(FindCaptionButton(panel, "Empty"));
  panel.Relayout();
  Settle();
  EXPECT_EQ(panel.children.Count(), 1);
  panel.ClearCaptionButtons();
  panel.AddCaptionButton("Delete", "Delete").clickEvent.Connect(&window, [&] { delete &panel; });
  panel.Relayout();
  Settle();
  Click(FindCaptionButton(panel, "Delete"));
  // The panel is deleted by now, so only window may be used. Moving the mouse sends one more event
  // to the place where the button stood.
  MoveMouseBy(3, 3);
  EXPECT_FALSE(ShowsText(window, "Delete"));
}

}  // namespace
