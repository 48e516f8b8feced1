/*
 * Tests the window layer on a desktop in memory, where the tests move the mouse, press keys and
 * advance the clock themselves. Input and timers wait in a queue until Pump or a message loop
 * dispatches them; the logging windows then write down what reached them, and the order of these
 * lines is what most tests compare.
 */
#include <gmock/gmock.h>

#include <future>

#include "MessageLog.h"
#include "platform/windows/MemoryBackend.h"
#include "platform/windows/windowThread.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class WindowCoreTest : public testing::Test {
 protected:
  // Showing the windows causes messages of its own, which are fetched here so that each test
  // starts with an empty log.
  WindowCoreTest() {
    ShowWindow(a, SW_SHOWNORMAL);
    ShowWindow(b, SW_SHOWNORMAL);
    Pump();
  }

  // Handles what is waiting and returns without waiting for more.
  MessageLog::Lines Pump() {
    for (MSG message; PeekMessageW(message);) {
      TranslateMessage(message);
      DispatchMessageW(message);
    }
    return log.Take();
  }

  void Click() {
    desktop.PressButton(MouseButton::Left);
    desktop.ReleaseButton(MouseButton::Left);
  }

  // The order matters: the windows need the desktop and the log when they are made.
  MemoryBackend desktop;
  MessageLog log;
  const HWND a = log.MakeWindow('a', {100, 100, 200, 200});
  const HWND b = log.MakeWindow('b', {300, 100, 400, 200});
};

// Caused in nearly the opposite order to the expected one. Both areas unite to 500x30, cut to the
// window's width of 100, and the 35 ms that have passed give one timer message, not three.
TEST_F(WindowCoreTest, PostedMessagesComeBeforeInputPaintAndTimers) {
  SetTimer(a, 7, 10);
  desktop.AdvanceClock(35);
  const RECT first = {0, 0, 10, 10}, second = {20, 5, 500, 30};
  InvalidateRect(a, &first);
  InvalidateRect(a, &second);
  desktop.MoveMouse({105, 107});
  PostMessageW(a, WM_USER, 1, 0);
  EXPECT_THAT(Pump(), ElementsAre("a user 1", "a move 5,7", "a paint 100x30", "a timer 7"));
}

TEST_F(WindowCoreTest, NothingComesOfAKilledTimerOrADestroyedWindow) {
  SetTimer(a, 7, 10);
  SetTimer(b, 8, 10);
  PostMessageW(a, WM_TIMER, 7, 0);
  PostMessageW(b, WM_USER, 0, 0);
  SetFocus(b);
  SetCapture(b);
  log.Take();
  desktop.AdvanceClock(10);

  // The timer message is already in the queue and must vanish along with the timer.
  KillTimer(a, 7);
  DestroyWindow(b);
  // The destroyed window had the capture, too. The mouse reaches the other one again.
  desktop.MoveMouse({101, 101});
  EXPECT_THAT(Pump(), ElementsAre("a move 1,1"));
  EXPECT_EQ(GetForegroundWindow(), 0u);
  EXPECT_FALSE(PostMessageW(b, WM_USER, 0, 0));
}

TEST_F(WindowCoreTest, TheFocusIsStoredBeforeItIsToldAndReturnsToTheOwner) {
  SetFocus(a);
  HWND focusWhenLost = 0;
  log.onMessage = [&](const MSG& m) {
    if (m.message == WM_KILLFOCUS) focusWhenLost = GetForegroundWindow();
    // Asking for the focus while being told of it changes nothing, so it must not start over.
    if (m.message == WM_SETFOCUS) SetFocus(m.hwnd);
    return true;
  };
  SetWindowRole(b, {.owner = a});
  SetFocus(b);
  EXPECT_EQ(focusWhenLost, b);
  // The owner gets the focus back, and a hidden window can't take it again.
  ShowWindow(b, SW_HIDE);
  SetFocus(b);
  EXPECT_THAT(Pump(), ElementsAre("a focus", "a blur", "b focus", "b blur", "a focus"));
}

TEST_F(WindowCoreTest, TheCaptureKeepsTheMouseAndHoldsBackTheOneLeave) {
  desktop.MoveMouse({150, 150});
  Pump();
  TrackMouseEvent(a);
  SetCapture(a);
  desktop.MoveMouse({310, 90});
  EXPECT_THAT(Pump(), ElementsAre("a move 210,-10"));

  ReleaseCapture();
  // The leave held back by the capture comes now. The second way out, to 0,0, tells nothing, as a
  // request is good for one leave.
  for (const POINT point : {POINT{310, 110}, {150, 150}, {0, 0}}) desktop.MoveMouse(point);
  EXPECT_THAT(Pump(), ElementsAre("a capture lost", "a leave", "b move 10,10", "a move 50,50"));
}

TEST_F(WindowCoreTest, OnlyAQuickSecondClickIsADoubleClick) {
  desktop.MoveMouse({101, 101});
  Click();
  Pump();
  // One millisecond over the time for a double click, so the next click counts as a first one.
  desktop.AdvanceClock(501);
  for (int i = 0; i < 3; ++i) {
    Click();
    desktop.AdvanceClock(450);
  }
  // The third click follows just as quickly, but the second has used up the pair.
  EXPECT_THAT(Pump(), ElementsAre("a down 1,1", "a up 1,1", "a double 1,1", "a up 1,1", "a down 1,1", "a up 1,1"));
}

TEST_F(WindowCoreTest, OnlyAChangedSizeIsTold) {
  SetWindowPos(a, {0, 0, 100, 100});
  // The window has moved but kept its size. Take is enough here, as sizes are told at once and not
  // through the queue.
  EXPECT_THAT(log.Take(), IsEmpty());
  SetWindowPos(a, {5, 5, 45, 35}, SWP_NOMOVE);
  EXPECT_THAT(log.Take(), ElementsAre("a size 40,30"));
  Pump();
  EXPECT_EQ(desktop.ReadScreen({0, 0, 40, 30}), MessageLog::GetPicture(40, 30));
}

TEST_F(WindowCoreTest, AKeyGoesOnToTheHostWhenNeitherItNorItsCharacterIsWanted) {
  SetParent(a, desktop.CreateHostWindow({0, 0, 200, 200}));
  SetWindowRole(b, {.owner = a});
  SetFocus(b);
  // Tab is wanted as a key and x as a character, so neither goes on to the host. Space is wanted
  // as neither, F5 has no character, and Shift alone isn't passed on.
  log.onMessage = [](const MSG& m) {
    return (m.message == WM_KEYDOWN && m.wParam == VK_TAB) || (m.message == WM_CHAR && m.wParam == 'x');
  };
  desktop.PressKey(VK_TAB, u"\t");
  desktop.PressKey('X', u"x");
  desktop.PressKey(VK_SPACE, u" ");
  desktop.PressKey(VK_SHIFT);
  desktop.PressKey(VK_F5);
  Pump();
  EXPECT_THAT(desktop.GetForwardedKeys(), ElementsAre(VK_SPACE, VK_F5));
}

TEST_F(WindowCoreTest, ALoopServesOtherThreadsAndHandsBackWhatTheyThrow) {
  // The worker waits for the window thread in each call, so the loop has to run here meanwhile.
  // The exception must come out on the worker's side, not in the loop.
  auto worker = std::async(std::launch::async, [&] {
    bool isThere = false;
    EXPECT_TRUE(RunOnWindowThread([&] { isThere = IsWindowThread(); }));
    EXPECT_TRUE(isThere);
    EXPECT_THROW(RunOnWindowThread([] { throw std::range_error(""); }), std::range_error);
    EXPECT_EQ(GetWindowRect(a), (RECT{100, 100, 200, 200}));
    PostQuitMessage();
  });
  RunMessageLoop();
  // The loop ended because the worker told it to, not because its patience ran out.
  EXPECT_FALSE(desktop.HasTimedOut());
}

TEST_F(WindowCoreTest, ALoopWithoutAUserEnds) {
  // Nobody posts a quit message, so without this limit a forgotten one would hang the tests.
  desktop.patienceMs = 20;
  RunMessageLoop();
  EXPECT_TRUE(desktop.HasTimedOut());
}

}  // namespace
