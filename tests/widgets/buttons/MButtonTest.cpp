/*
 * Drives buttons through simulated mouse, keyboard and time, and checks what reaches the outside:
 * handlers, bound variables, modal answers, saved state and painted pixels. Most tests add their
 * buttons to the column first, then open the window and act on it. The repeater tests also count
 * clicks against a clock that moves only when PassTime is called.
 */
#include <gmock/gmock.h>

#include "widgets/WidgetTest.h"
#include "widgets/buttons/MButton.h"
#include "widgets/buttons/MRepeaterButton.h"
#include "widgets/buttons/buttonRows.h"

namespace {

using ButtonTest = WidgetTest;

TEST_F(ButtonTest, ClicksWhenReleasedOnItOrByEnter) {
  int clicks = 0;
  auto& button = column.Add<MButton>("button", "Go", [&] { ++clicks; });
  Open(window);

  Press(button);
  // Pressing alone changes the look; the click comes with the release.
  EXPECT_TRUE(button.GetDrawState() & MDrawPressed);
  EXPECT_EQ(clicks, 0);
  Release();
  EXPECT_EQ(clicks, 1);

  // The release lands outside the button, which cancels the click.
  Drag(button, {button, -3, -3});
  EXPECT_FALSE(button.GetDrawState() & MDrawPressed);
  EXPECT_EQ(clicks, 1);

  PressKey(VK_RETURN);
  EXPECT_EQ(clicks, 2);
}

TEST_F(ButtonTest, HandlerMayDeleteIt) {
  bool hasRun = false;
  auto& button = column.Add<MButton>("button", "Go", [&] {
    delete &Find(window, "button");
    // Runs after the button is gone and still reads a captured reference, so the button must not
    // destroy the handler while it is being called.
    hasRun = true;
  });
  Open(window);
  Click(button);
  EXPECT_TRUE(hasRun);
}

TEST_F(ButtonTest, SwitchTogglesItsFlagAndContent) {
  bool solo = false;
  auto& button = column.Add<MButton>("solo", "Off", &solo);
  button.SetSwitchedContent("On");
  const int& changes = Count(button.changeEvent);
  Open(window);

  Click(button);
  EXPECT_TRUE(solo);
  EXPECT_EQ(changes, 1);
  EXPECT_EQ(TextOf(button), "On");
  EXPECT_EQ(Saved(button, "switched"), "1");
  // The button is still switched on, but without a second content it falls back to the first.
  button.ClearSwitchedContent();
  EXPECT_EQ(TextOf(button), "Off");

  // A state without the attribute leaves the bound flag as it is, unlike one that stores "0".
  Restore(button, {});
  EXPECT_TRUE(solo);
  Restore(button, {{"switched", "0"}});
  EXPECT_FALSE(solo);
}

TEST_F(ButtonTest, GroupHoldsOneSelected) {
  int32_t tool = 1;
  // The buttons share one variable that holds the id of the selected one, so pen starts out
  // selected.
  auto& pen = column.Add<MButton>("pen", "Pen");
  auto& eraser = column.Add<MButton>("eraser", "Eraser");
  pen.JoinGroup(&tool, 1);
  eraser.JoinGroup(&tool, 2);
  eraser.unswitchable = true;
  Open(window);
  const Spot besideText(pen, 10, pen.GetHeight() / 2);
  // Taken while pen is selected, beside its text, so that a later difference comes from the
  // background.
  const MColor selected = PixelAt(besideText);

  Click(eraser);
  EXPECT_EQ(tool, 2);
  EXPECT_NE(PixelAt(besideText), selected) << "the button that was selected is painted again";

  Restore(eraser, {{"switched", "1"}});
  EXPECT_EQ(tool, 2) << "restoring is no second click";
  // A second click on an unswitchable button clears the selection to -1. Pen lacks the flag, so
  // its second click below changes nothing.
  Click(eraser);
  EXPECT_EQ(tool, -1);

  Click(pen);
  Click(pen);
  EXPECT_EQ(tool, 1);
}

TEST_F(ButtonTest, StandardButtonsAnswerTheirDialog) {
  const std::tuple<MStdButton, const char*, MModalValue> cases[] = {{MStdButton::Ok, "Ok", MModalValue::Ok},
                                                                    {MStdButton::Close, "Close", MModalValue::Cancel},
                                                                    {MStdButton::Yes, "Yes", MModalValue::Yes},
                                                                    {MStdButton::No, "No", MModalValue::No}};
  for (const auto& [type, text, value] : cases) column.Add<MButton>(text, type);
  for (const auto& [type, text, value] : cases) {
    // The answer is arranged beforehand, as ShowModal returns only once the dialog has been
    // answered.
    AnswerModal(text);
    EXPECT_EQ(window.ShowModal(nullptr), value) << text;
  }
}

TEST_F(ButtonTest, EnterThatNobodyWantsGoesToOk) {
  for (const bool icons : {false, true}) {
    MWindow& dialog = MakeWindow("dialog");
    const auto buttons = icons ? AddOkCancelIconButtons(dialog) : MOkCancelButtons::Create(dialog);
    auto& field = dialog.AddLayout<MLayoutTop>().Add<MControl>("field");
    field.SetMinClientSize(100, 20);

    WhenModal([&](MControl&) {
      // Clicking the field takes the focus away from the buttons, so Enter starts at a control
      // that has no use for it.
      Click(field);
      PressKey(VK_RETURN);
    });
    EXPECT_EQ(dialog.ShowModal(nullptr), MModalValue::Ok);
    WhenModal([&](MControl&) { Click(*buttons.cancel); });
    EXPECT_EQ(dialog.ShowModal(nullptr), MModalValue::Cancel);
  }
}

TEST_F(ButtonTest, ReadsItsDescription) {
  auto& button = Load<MButton>(
      Element("Button",
              {{"text", "A"}, {"switchable", "1"}, {"switched", "1"}, {"modalvalue", "YES"}, {"showbackground", "0"}}));
  EXPECT_TRUE(button.switchable && button.IsSwitched());
  EXPECT_EQ(button.modalValue, MModalValue::Yes);
  EXPECT_EQ(button.controlType, MControlType::NoBackground);
}

// The members are made before the constructor's body runs, so the repeater comes before "other" in
// the column and its clicks are counted from the start. The second button gives Tab somewhere to
// go.
class RepeaterTest : public WidgetTest {
 protected:
  RepeaterTest() {
    column.Add<MButton>("other", "Other");
    Open(window);
  }

  MRepeaterButton& button = column.Add<MRepeaterButton>("repeater", "More");
  const int& clicks = Count(button.clickEvent);
};

TEST_F(RepeaterTest, ClicksFasterUntilReleased) {
  Press(button);
  // The press itself clicks at once, which gives the entry for time 0.
  std::vector<int> times(clicks, 0);
  for (int now = 1; now <= 1650; ++now) {
    PassTime(1);
    // Fills each new entry with the current millisecond, so the list holds the time of every
    // click.
    times.resize(clicks, now);
  }
  // The gaps begin at 200 and shrink to nine tenths, rounded down: 180, 162, 145 and so on to 43,
  // after which they stay at 40.
  EXPECT_THAT(times, testing::ElementsAre(0, 200, 380, 542, 687, 817, 934, 1039, 1133, 1217, 1292, 1359, 1419, 1473,
                                          1521, 1564, 1604, 1644));
  Release();
  PassTime(500);
  EXPECT_EQ(clicks, 18);
}

TEST_F(RepeaterTest, StopsWhenTheReleaseCanNoLongerArrive) {
  const std::pair<const char*, std::function<void()>> cases[] = {{"tab", [&] { PressKey(VK_TAB); }},
                                                                 {"other window", [&] { LeaveProgram(); }}};
  for (const auto& [name, leave] : cases) {
    button.SetFocus();
    const int before = clicks;
    GetBackend().PressKey(VK_RETURN);
    // Long enough for the click of the press and the repeat at 200, but short of the next one at
    // 380.
    PassTime(250);
    ASSERT_EQ(clicks, before + 2) << name;

    leave();
    PassTime(1000);
    EXPECT_EQ(clicks, before + 2) << name;
    EXPECT_FALSE(button.GetDrawState() & MDrawPressed) << name;
  }
}

}  // namespace
