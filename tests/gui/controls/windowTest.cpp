/*
 * Checks how windows that own each other open, block, hide, close and run modally. The fixture
 * builds a chain in which the main window owns the dialog and the dialog owns the question, and it
 * records the name of each window whose close event fires. A modal call returns only when its run
 * ends, so a test registers what shall happen during the run before it starts it.
 */
#include "gui/controls/ControlTest.h"
#include "gui/controls/MWindowData.h"
#include "gui/system/MWindowSystem.h"
#include "gui/system/MWindows.h"

namespace {

class ControlWindow : public ControlTest {
 protected:
  ControlWindow() {
    // The lambda copies the pointer, since the loop variable is gone when an event fires. The
    // window itself is the key under which the destructor disconnects.
    for (MControl* each : {&window, &dialog, &question})
      each->closeEvent.Connect(each, [=, this] { closed += Utf8(each->name) + " "; });
    Open(window);
  }
  ~ControlWindow() override {
    // The handlers write to a string of this class, which is destroyed before the base class is. A
    // window still open by then must not report its closing any more.
    for (MControl* each : OpenWindows()) each->closeEvent.Disconnect(each);
  }

  // Holds the names in the order of closing, each followed by a space.
  std::string closed;
  MWindow& dialog = MakeFilledWindow("dialog", &window);
  MWindow& question = MakeFilledWindow("question", &dialog);
};

TEST_F(ControlWindow, AModalWindowAnswersHowItWasClosedAndCanBeShownAgain) {
  WhenModal([](MControl& shown) { shown.Close(MModalValue::Yes); });
  EXPECT_EQ(dialog.ShowModal(kKeepOwner), MModalValue::Yes);
  WhenModal([&](MControl&) { PressKey(VK_ESCAPE); });
  EXPECT_EQ(dialog.ShowModal(kKeepOwner), MModalValue::Cancel);
  EXPECT_FALSE(IsOpen("dialog"));
  // The end of a modal run raises no close event, so nothing was recorded.
  EXPECT_EQ(closed, "");
  EXPECT_EQ(dialog.GetWindowData().owner, &window);
  PressKey('X');
  EXPECT_EQ(a.Count(MSystemEvent::KeyDown), 1);
}

TEST_F(ControlWindow, AnOpenWindowBlocksItsOwnersUntilItIsClosedOrSetFree) {
  Open(dialog);
  dialog.SetWindowPosition({0, 0});
  Click(a);
  EXPECT_EQ(a.clicks, 0);
  EXPECT_EQ(&TopWindow(), &dialog);
  // Showing the dialog without an owner ends the blocking, and the same click now counts.
  dialog.Show(nullptr);
  Click(a);
  EXPECT_EQ(a.clicks, 1);
}

TEST_F(ControlWindow, OwnedWindowsCloseFirst) {
  Open(dialog);
  Open(question);
  window.CloseTree();
  EXPECT_EQ(closed, "question dialog main ");
  EXPECT_EQ(dialog.GetWindowData().modalResult, MModalValue::Cancel);
  // Windows closed with their owner stay closed when it opens again, unlike those that were hidden
  // with it.
  Open(window);
  EXPECT_EQ(OpenWindows().size(), 1u);
}

TEST_F(ControlWindow, OwnedWindowsHideWithTheirOwnerAndComeBackReadyForUse) {
  Open(dialog);
  dialog.SetWindowPosition({0, 0});
  window.HideWindow();
  EXPECT_TRUE(OpenWindows().empty());
  window.OpenWindow();
  Settle();
  EXPECT_EQ(OpenWindows(), (std::vector<MControl*>{&window, &dialog}));
  Click(Find(dialog, "Close"));
  EXPECT_EQ(closed, "dialog ");
}

TEST_F(ControlWindow, AWindowMayAskBeforeItCloses) {
  window.flags.confirmClose = true;
  AnswerModal("No");
  PressKey(VK_ESCAPE);
  EXPECT_EQ(closed, "");
  AnswerModal("Yes");
  Click(Find(window, "Close"));
  EXPECT_EQ(closed, "main ");
}

TEST_F(ControlWindow, EscapeMayBeSwitchedOff) {
  window.flags.closeOnEscape = false;
  PressKey(VK_ESCAPE);
  EXPECT_TRUE(IsOpen("main"));
}

TEST_F(ControlWindow, APopUpClosesWhenTheFocusLeavesButNotForAWindowOfItsOwn) {
  dialog.flags.closeOnFocusLoss = true;
  Open(dialog);
  Open(question);
  // The question took the focus, but the dialog owns it and therefore stayed open. Escape closes
  // just the question.
  PressKey(VK_ESCAPE);
  EXPECT_EQ(closed, "question ");
  LeaveProgram();
  EXPECT_EQ(closed, "question dialog ");
  EXPECT_EQ(g_Windows->GetWindowSystem().GetActiveControl(), nullptr) << "the other program keeps the keyboard";
}

TEST_F(ControlWindow, NestedModalWindowsAllEndWhenTheirEditorGoes) {
  // Destroying the window comes last because the loop opens it again at the start of each round.
  const std::function<void()> endings[] = {[&] { window.EndModalLoops(); }, [&] { window.HideWindow(); },
                                           [&] { window.CloseTree(); }, [&] { Destroy(window); }};
  for (const auto& end : endings) {
    Open(window);
    // The actions run in the order they were registered: the first starts the question inside the
    // run of the dialog, the second ends everything from inside both runs.
    WhenModal([&](MControl&) { EXPECT_EQ(question.ShowModal(kKeepOwner), MModalValue::Cancel); });
    WhenModal([&](MControl&) { end(); });
    EXPECT_EQ(dialog.ShowModal(kKeepOwner), MModalValue::Cancel);
    EXPECT_FALSE(IsOpen("dialog") || IsOpen("question"));
  }
}

TEST_F(ControlWindow, AModalWindowMayBeDeletedWhileItRuns) {
  const MLifeGuard alive(Find(dialog, "box"));
  WhenModal([&](MControl& shown) { Destroy(shown); });
  EXPECT_EQ(dialog.ShowModal(kKeepOwner), MModalValue::Cancel);
  EXPECT_FALSE(alive);
  // The question outlives its owner, so its pointer to the dialog must be cleared.
  EXPECT_EQ(question.GetWindowData().owner, nullptr);
  Click(a);
  EXPECT_EQ(a.clicks, 1);
}

}  // namespace
