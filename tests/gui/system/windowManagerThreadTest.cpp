// Controls on a real display, with the test's thread as the host's.
#include <gtest/gtest.h>

#include <atomic>

#include "Probe.h"
#include "gui/controls/MWindow.h"
#include "gui/system/MWindows.h"
#include "gui/system/nativeTypes.h"
#include "gui/system/windowManagerThread.h"
#include "platform/windows/windowThread.h"
#include "support/UserFolder.h"
#include "support/VirtualDisplay.h"
#include "widgets/InstallWidgets.h"

namespace {

// Carries a result back from the window thread. The answer is captured by reference, so this
// relies on RunOnWindowThread returning after ask has run. When the call is refused, the
// expectation fails and the caller gets a value-initialised answer.
template <class Ask>
auto OnWindowThread(Ask ask) {
  decltype(ask()) answer{};
  EXPECT_TRUE(RunOnWindowThread([&] { answer = ask(); }));
  return answer;
}

// An editor in a host's window. A click on it opens a modal window: a dialog, or one that behaves as a menu.
class HostedEditorTest : public testing::TestWithParam<bool> {
 protected:
  void SetUp() override {
    InstallWidgets();
    ASSERT_TRUE(StartWindowManager(nullptr));
    RunOnWindowThread([&] {
      editor = std::make_unique<MWindow>(nullptr, "editor", "Editor");
      editor->flags.autoSaveState = false;
      probe = &editor->AddClient<Probe>("probe");
      // The click handler stays inside ShowModal for as long as the modal window is open, so
      // isInHandler tells the test's thread whether the modal loop is still running.
      probe->leftClickEvent.Connect(probe, [&](MOnClickParams*) { RunModalWindow(); });
      editor->AttachToHostWindow(host);
      editor->OpenWindow();
      handle = g_Windows->GetWindowSystem().GetNativeWindowHandle(*editor);
    });
  }
  void TearDown() override {
    // The modal window is a local of RunModalWindow and a child of the editor, so its loop has to
    // end before the editor is destroyed.
    if (editor) LeaveModalLoops(*editor);
    EXPECT_FALSE(isInHandler);
    RunOnWindowThread([&] { editor.reset(); });
    StopWindowManager();
    EXPECT_EQ(g_Windows, nullptr);
  }

  void RunModalWindow() {
    isInHandler = true;
    MWindow window(editor.get(), "modal", "Modal");
    window.flags.autoSaveState = false;
    window.flags.inputWhileInactive = window.flags.closeOnFocusLoss = isMenu;
    window.AddClient<Probe>("probe");
    // The handle is fetched before ShowModal, which does not return until the window closes; the
    // test's thread needs it meanwhile.
    modal = g_Windows->GetWindowSystem().GetNativeWindowHandle(window);
    window.ShowModal(editor.get());
    isInHandler = false;
  }
  void OpenModalWindow(bool asMenu) {
    isMenu = asMenu;
    // The middle of the probe at its minimum size of 120 by 80.
    const POINT middle = OnWindowThread([&] { return POINT{probe->originX + 60, probe->originY + 40}; });
    display.User("sleep 0.15 " + display.MoveTo(handle, middle) + "click 1");
    // isInHandler is set before the window shows, so the screen and the focus are checked too. A
    // menu should leave the focus on the editor, a dialog should take it.
    ASSERT_TRUE(Eventually([&] { return isInHandler && IsInFront(modal, asMenu ? handle : modal.load()); }));
  }
  // Menus leave the display's focus with their owner.
  bool IsInFront(HWND window, HWND withFocus) { return display.IsOnScreen(window) && display.GetFocus() == withFocus; }

  UserFolder userFolder;
  // Declared before host, whose initialiser uses it.
  VirtualDisplay display{GetParam()};
  const xcb_window_t host = display.CreateHostWindow({50, 50, 450, 350});
  std::unique_ptr<MWindow> editor;
  Probe* probe = nullptr;
  HWND handle = 0;
  // Written on the window thread and read on the test's thread, hence atomic, as are the two
  // flags.
  std::atomic<HWND> modal = 0;
  std::atomic<bool> isMenu = false;
  std::atomic<bool> isInHandler = false;
};
INSTANTIATE_TEST_SUITE_P(, HostedEditorTest, testing::Bool(),
                         [](const auto& info) { return info.param ? "Managed" : "Bare"; });

TEST_P(HostedEditorTest, TheServerShowsWhatWasPainted) {
  ASSERT_TRUE(display.IsOnScreen(handle));
  EXPECT_EQ(display.GetRect(handle).left, display.GetRect(host).left);
  MBitmap image;
  const RECT area = OnWindowThread([&] {
    g_Windows->GetWindowSystem().CopyWindowImage(*editor, image);
    return RECT{8, 8, image.GetWidth() - 8, image.GetHeight() - 8};  // the corners may be round
  });
  std::vector<uint32_t> expected;
  for (int32_t y = area.top; y < area.bottom; ++y) {
    const uint32_t* row = ViewPixels(image).pixels + y * image.GetWidth();
    expected.insert(expected.end(), row + area.left, row + area.right);
  }
  const RECT rect = display.GetRect(handle);
  // The area is relative to the window, so it is moved by the window's place on the screen: with a
  // left edge at 50, the comparison starts at 58.
  EXPECT_EQ(display.ReadScreen(area.MovedTo({rect.left + area.left, rect.top + area.top})), expected);
}

TEST_P(HostedEditorTest, TheHostIsAnsweredWhileADialogIsOpen) {
  OpenModalWindow(false);
  // An answer at all shows that the modal loop still serves calls from the host's thread.
  EXPECT_FALSE(OnWindowThread([&] { return editor->IsInputAllowed(); }));
  display.User(display.MoveTo(handle, {60, 60}) + "click 1 sleep 0.2");
  EXPECT_EQ(display.GetFocus(), modal);
  display.User("key Escape");
  EXPECT_TRUE(Eventually([&] { return !isInHandler && display.GetFocus() == handle; }));
}

TEST_P(HostedEditorTest, DialogsThatCloseWithTheFocusOutliveTheOnesTheyOpen) {
  OpenModalWindow(false);
  std::atomic<int32_t> cancelled = 0;
  std::atomic<HWND> inner = 0;
  MControl* dialog = OnWindowThread([&] { return editor->FindBlockingWindow(); });
  RunOnWindowThread([&] {
    dialog->flags.closeOnFocusLoss = true;
    dialog->changeEvent.Connect(dialog, [&] {
      MWindow window(dialog, "inner", "Inner");
      window.flags.closeOnFocusLoss = true;
      // Even rounds open a dialog that takes the focus, odd ones a menu that leaves it with the
      // outer dialog. In round 1 cancelled is 1, so the flag is set.
      window.flags.inputWhileInactive = cancelled % 2;
      window.AddClient<Probe>("probe");
      inner = g_Windows->GetWindowSystem().GetNativeWindowHandle(window);
      window.ShowModal(dialog);
      ++cancelled;
    });
  });
  for (int32_t round = 0; round < 4; ++round) {
    RunOnWindowThread([&] { dialog->PostChangeEvent(); });
    ASSERT_TRUE(Eventually([&] { return IsInFront(inner, round % 2 ? modal : inner); }));
    display.User("sleep 0.2");
    // The inner window must still be open after the wait. The count rises when ShowModal returns,
    // so it equals the round until Escape is pressed.
    EXPECT_EQ(cancelled, round);
    display.User("key Escape sleep 0.2");
    ASSERT_TRUE(Eventually([&] { return cancelled == round + 1 && display.GetFocus() == modal; }));
    // The outer dialog closes on focus loss too, but losing the focus to its own child must not
    // close it.
    ASSERT_TRUE(isInHandler);
  }
}

TEST_P(HostedEditorTest, AMenuStaysUntilAClickElsewhere) {
  OpenModalWindow(true);
  display.User("sleep 0.3");
  EXPECT_TRUE(isInHandler);
  // The press alone has to close the menu; no release follows.
  display.User(display.MoveTo(host, {390, 290}) + "mousedown 1");
  EXPECT_TRUE(Eventually([&] { return !isInHandler; }));
}

TEST_P(HostedEditorTest, TheHostDestroysItsWindowUnderAMenu) {
  OpenModalWindow(true);
  // The checks are left to TearDown: the handler must have returned and the window manager must
  // stop as usual.
  display.DestroyHostWindow(host);
}

TEST_P(HostedEditorTest, TheHostDestroysItsWindowUnderADialog) {
  OpenModalWindow(false);
  display.DestroyHostWindow(host);
  EXPECT_TRUE(Eventually([&] { return !OnWindowThread([&] { return editor->IsWindowVisible(); }); }));
}

TEST_P(HostedEditorTest, TheServerGoesUnderADialog) {
  OpenModalWindow(false);
  display.KillServer();
  EXPECT_TRUE(Eventually([&] { return !isInHandler; }));
  // Without a server a new modal window has to return by itself, or this call would block the
  // test.
  RunOnWindowThread([&] { RunModalWindow(); });
}

// Runs in a child process. Exit code 2 means that the window manager did not start, 3 that the
// dialog did not open, and 0 that the process got through its exit with the dialog still open.
TEST(WindowManagerThreadDeathTest, TheProcessExitsWithADialogOpen) {
  const UserFolder userFolder;
  const VirtualDisplay display(false);
  const auto openAndExit = [] {
    InstallWidgets();
    if (!StartWindowManager(nullptr)) std::exit(2);
    // Static, so that the lambdas need no capture, and not deleted, so that the window still
    // exists during exit.
    static MWindow* editor;
    RunOnWindowThread([] {
      editor = new MWindow(nullptr, "editor", "Editor");
      editor->changeEvent.Connect(editor,
                                  [](MOnNotifyParams*) { MWindow(editor, "modal", "Modal").ShowModal(editor); });
      editor->OpenWindow();
      // Posted rather than called, so that this lambda can return before the dialog starts its
      // loop.
      editor->PostChangeEvent();
    });
    const bool isOpen = Eventually([] { return OnWindowThread([] { return !editor->IsInputAllowed(); }); });
    StopWindowThreadFirstAtExit();  // a test program is no module
    std::exit(isOpen ? 0 : 3);
  };
  EXPECT_EXIT(openAndExit(), testing::ExitedWithCode(0), "");
}

}  // namespace
