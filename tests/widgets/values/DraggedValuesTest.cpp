/*
 * Tests controls that change a number by dragging, wheel, keys and typing, on values that run from
 * 0 to 1000 and start at 500. The hook that would open a text entry is replaced by one that notes
 * which limit was asked for, so typing can be checked without a window. Tests press at a spot near
 * the left edge, since the middle of a knob reacts to clicks as its text, and then compare the
 * value, the pointer and the count of changes.
 */
#include "gui/MGuiServices.h"
#include "gui/style/MStyle.h"
#include "support/xml.h"
#include "widgets/values/ValueControlTest.h"

namespace {

using Which = MControlValue::Which;

// Notes which values the user is asked to type.
class DraggedValues : public ValueControlTest {
 protected:
  DraggedValues() {
    asked.clear();
    // The log is static, so the function needs no captures and can stay in the global services.
    // For the same reason it is cleared for each test. Returning no control means that no entry
    // opens.
    g_GuiServices.openValueEntry = [](MControlValue&, bool second) {
      asked += second ? '2' : '1';
      return std::unique_ptr<MControl>();
    };
  }
  ~DraggedValues() override { g_GuiServices = m_services; }

  static Spot Dial(MControl& control) { return {control, 4, control.GetHeight() / 2}; }

  static inline std::string asked;

 private:
  // Initialised before the constructor's body replaces the hook, so it holds the former services
  // for the destructor to put back.
  const MGuiServices m_services = g_GuiServices;
};

TEST_F(DraggedValues, AllAnswerTheHandAlike) {
  auto& arrow = Add<MArrowSlider>(&value);
  arrow.orientation = MArrowSlider::Orientation::Left;
  // Initialisers in braces run from left to right, so Show comes after every Add.
  MControlValue* const controls[] = {&arrow, &Add<MRotator>(&value), &Add<MKnob>(&value), &Show<MValueButton>(&value)};
  for (MControlValue* control : controls) {
    SCOPED_TRACE(static_cast<int>(control->controlType));
    DragBy(Dial(*control), 0, -10);
    // One pixel upwards is worth 4, so ten pixels lead from 500 to 540. The pointer is back where
    // it was pressed afterwards.
    EXPECT_EQ(value.Get(), 540);
    EXPECT_EQ(control->GetMousePositionInControl(), Dial(*control).point);
    DragBy(Dial(*control), 0, 10, MModifierCtrl);
    Wheel(Dial(*control), -2);
    PressKey(VK_UP);
    // The button is up, so this move must not count; a drag still going on would take 4 away.
    MoveMouseBy(0, 1);
    EXPECT_EQ(value.Get(), 529);
    EXPECT_EQ(TextOf(*control), value.GetText());
    PressKey(VK_END);
    EXPECT_EQ(value.Get(), 1000);
    changes = 0;
    PressKey(VK_RIGHT);
    EXPECT_EQ(changes, 0);
    RightClick(Dial(*control));
    // The right button brings back the default, which also gives the next control in the loop its
    // starting value.
    EXPECT_EQ(value.Get(), 500);
    EXPECT_EQ(changes, 1);

    asked.clear();
    Click(Dial(*control));
    Click(Dial(*control), MModifierShift);
    control->textEntryAllowed = false;
    Click(Dial(*control), MModifierShift);
    // The plain click and the one after typing was forbidden ask for nothing; the Shift click
    // before that does.
    EXPECT_EQ(asked, "1");
  }
}

TEST_F(DraggedValues, ControlsWithoutAValueIgnoreEverything) {
  // Each is made without a value, so every action has to cope with there being nothing to change,
  // ask for or show.
  MControl* const controls[] = {&Add<MTracker>(), &Add<MKnob>(), &Add<MValueButton>(), &Add<MArrowSlider>(),
                                &Show<MSwitcher>()};
  for (MControl* control : controls) {
    Press(Dial(*control));
    MoveMouseBy(3, -3);
    PressKey(VK_BACK);
    Release();
    Wheel(Dial(*control), 1);
    RightClick(Dial(*control));
    Click(Dial(*control), MModifierShift);
    PressKey(VK_UP);
    EXPECT_EQ(TextOf(*control), "");
  }
  EXPECT_EQ(changes, 0);
  EXPECT_EQ(asked, "");
}

TEST_F(DraggedValues, EscapeTakesADragBackWithoutEndingItOrTheWindow) {
  auto& knob = Show<MKnob>(&value);
  Press(Dial(knob));
  MoveMouseBy(0, -10);
  EXPECT_EQ(knob.GetCursorAt(4, 4, nullptr), MStdCursor::Hollow);
  PressKey(VK_ESCAPE);
  EXPECT_EQ(value.Get(), 500);
  // The button is still down and the drag goes on from the restored value: one pixel down makes
  // 500 - 4 = 496.
  MoveMouseBy(0, 1);
  Release();
  EXPECT_EQ(value.Get(), 496);
  // The drag used up the Escape, which did not reach the window.
  EXPECT_TRUE(IsOpen("window"));
}

TEST_F(DraggedValues, ADragEndsHoweverItBegan) {
  auto& knob = Add<MKnob>(&value);
  auto& tracker = Show<MTracker>(&value);
  DoubleClick(Dial(knob));
  EXPECT_FALSE(knob.IsDragging());
  DragBy(Dial(tracker), 0, -5, MModifierCtrl, MouseButton::Right);
  EXPECT_FALSE(tracker.IsDragging());
  DragBy(Dial(tracker), 0, -5, 0, MouseButton::Middle);
  EXPECT_FALSE(tracker.IsDragging());
  EXPECT_EQ(value.Get(), 510);
  Press(Dial(knob));
  // No release will follow, so losing the program has to end the drag by itself.
  LeaveProgram();
  EXPECT_FALSE(knob.IsDragging());
}

TEST_F(DraggedValues, OnATabletThePointerStaysWhereItIs) {
  auto& slider = Show<MArrowSlider>(&value);
  g_TabletMode = true;
  Press(Dial(slider));
  MoveMouseBy(5, 0);
  MoveMouseBy(5, 0);
  Release();
  // The mode is global and has to be reset for the tests that follow.
  g_TabletMode = false;
  EXPECT_EQ(value.Get(), 540);
  // The pointer moved with the drag, 4 + 5 + 5 = 14, instead of being put back, and the cursor
  // stays visible.
  EXPECT_EQ(slider.GetMousePositionInControl().x, 14);
  EXPECT_EQ(slider.GetCursorAt(4, 4, nullptr), MStdCursor::ArrowLR);
}

TEST_F(DraggedValues, TextsAreClickedToTypeTheValue) {
  auto& knob = Add<MKnob>(&value);
  auto& button = Add<MValueButton>(&value);
  auto& tracker = Show<MTracker>(&value, &upper);
  Click(knob);
  EXPECT_EQ(knob.GetCursorAt(knob.GetWidth() / 2, knob.GetHeight() / 2, nullptr), MStdCursor::Link);
  DoubleClick(button);
  Click(tracker, MModifierShift);
  RightClick(tracker, MModifierShift);
  // Three clicks ask for the first value; the right button with Shift asks for the second, the
  // upper limit.
  EXPECT_EQ(asked, "1112");
  EXPECT_EQ(changes, 0);

  tracker.EnterText("900", Which::Second);
  EXPECT_EQ(std::pair(value.Get(), upper.Get()), std::pair(500.0, 900.0));
}

TEST_F(DraggedValues, ATrackerFollowsThePointer) {
  auto& tracker = Show<MTracker>(&value);
  // The style gives the position as a fraction, and the value's range turns it into 0 to 1000.
  const auto valueAt = [&](int32_t x) { return 1000 * tracker.GetStyle().GetTrackerValueAt(tracker, x); };
  Press({tracker, 30, 5});
  EXPECT_DOUBLE_EQ(value.Get(), valueAt(30));
  MoveMouse({tracker, 60, -20});
  EXPECT_DOUBLE_EQ(value.Get(), valueAt(60));
  MoveMouse({tracker, -20, 5});
  // A pointer beyond the left edge is limited to the minimum.
  EXPECT_EQ(value.Get(), 0);
  PressKey(VK_BACK);
  Release();
  MoveMouse({tracker, 90, 5});
  Wheel(tracker, 1);
  DragBy(Dial(tracker), 20, -3, MModifierCtrl);
  // Back returned the value to 500 during the drag. The Ctrl drag adds to the value instead of
  // jumping to the pointer, which at this spot would give a value near 0.
  EXPECT_EQ(value.Get(), 507);
}

TEST_F(DraggedValues, AnIntervalHasTwoLimitsThatStayInOrder) {
  auto& tracker = Show<MTracker>(&value, &upper);
  Wheel(tracker, 1, MModifierAlt);
  EXPECT_EQ(TextOf(tracker), value.GetText() + " .. " + upper.GetText());
  EXPECT_EQ(upper.Get(), 804);

  Press({tracker, 30, 5}, 0, MouseButton::Right);
  // The right button moves the upper limit below the lower one, so the two swap: the pointer's
  // value becomes the lower limit and the former lower limit, 500, the upper. Escape has to
  // restore both.
  EXPECT_EQ(upper.Get(), 500);
  EXPECT_LT(value.Get(), 500);
  PressKey(VK_ESCAPE);
  Release(0, MouseButton::Right);
  EXPECT_EQ(std::pair(value.Get(), upper.Get()), std::pair(500.0, 804.0));
}

TEST_F(DraggedValues, StateHoldsBothLimitsAndIsLimitedWhenItComesBack) {
  auto& tracker = Show<MTracker>(&value, &upper);
  MXMLItem saved;
  EXPECT_TRUE(tracker.SaveState(saved));
  EXPECT_EQ(saved.GetRequiredSubItem("MaxValue")->GetRequiredAttribute("value"), "800");

  struct Listener : MEventTarget {
    void OnLoaded(MOnNotifyParams*) { ++loads; }
    int32_t loads = 0;
  } listener;
  tracker.stateLoadedCallback.Connect(&listener, &Listener::OnLoaded);
  MXMLItem damaged = ParseXml(R"(<t value="100"><MaxValue value="1e9"/></t>)");
  tracker.LoadState(damaged);
  Settle();
  // The limit of 1e9 is cut to the maximum of 1000. Loading is announced once through its own
  // callback and does not count as a change.
  EXPECT_EQ(std::tuple(value.Get(), upper.Get(), listener.loads, changes), std::tuple(100, 1000, 1, 0));
}

TEST_F(DraggedValues, HelpMentionsTypingOnlyWhereItIsAllowed) {
  auto& tracker = Add<MTracker>(&value, &upper);
  for (const bool allowed : {true, false}) {
    tracker.textEntryAllowed = allowed;
    MXMLItem help;
    tracker.FillHelp(help);
    EXPECT_EQ(help.GetRequiredAttribute("controlname"), "Interval tracker");
    // An interval has two limits to type, and two lines go when typing is not allowed.
    EXPECT_EQ(help.GetSubItems().Count(), allowed ? 7 : 5);
  }
}

}  // namespace
