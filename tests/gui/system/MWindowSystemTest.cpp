/*
 * Runs the window system on an in-memory backend and checks the way from native messages to
 * control events, painting, modal runs and window placement. Input is put into the backend or
 * posted as raw messages, pumping the queue turns it into events, and a probe control records what
 * arrives. The backend's clock is moved by hand, and its idle callback acts whenever the main loop
 * has nothing to do. Tests clear that callback where the loop has to be woken by the message
 * itself.
 */
#include <gmock/gmock.h>

#include <future>
#include <thread>

#include "Probe.h"
#include "core/events/PostToUI.h"
#include "graphics/MAlphaMask.h"
#include "gui/system/MCursor.h"
#include "gui/system/MWindowSystemMSWindows.h"
#include "gui/system/MWindows.h"
#include "gui/system/ShowWarningMessage.h"
#include "gui/system/nativeTypes.h"
#include "platform/windows/windows.h"
#include "support/windows/WindowTest.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class MWindowSystemTest : public WindowTest {
 protected:
  MWindowSystemTest() {
    window.flags.acceptsDroppedFiles = probe.flags.acceptsDroppedFiles = true;
    Open(window);
    backend.AdvanceClock(1000);
  }

  // Without the harness, which waits for the hide guard.
  void ClickNow() {
    // The click lands 10 pixels inside the probe. It only fills the queue, so a test has to pump
    // before it looks at the events.
    const MPoint corner = probe.GetScreenPosition();
    backend.MoveMouse({corner.x + 10, corner.y + 10});
    backend.PressButton(MouseButton::Left);
    backend.ReleaseButton(MouseButton::Left);
  }
  void Pump() {
    // One call handles a limited number of messages, so this repeats until a call finds none.
    while (system.ProcessMessages() > 0) {
    }
  }
  void Post(uint32_t message, int32_t count, WPARAM wParam = 0) {
    while (count-- > 0) PostMessageW(handle, message, wParam, 0);
  }

  MemoryBackend& backend = GetBackend();
  MWindowSystem& system = g_Windows->GetWindowSystem();
  MWindow& window = MakeWindow();
  Probe& probe = window.AddClient<Probe>("probe");
  // Declared last because it needs both the system and the window.
  const HWND handle = system.GetNativeWindowHandle(window);
};

TEST_F(MWindowSystemTest, OneCallOfThePumpIsLimitedAndLosesNothing) {
  system.SetFlags(false, true);
  Post(WM_MOUSEMOVE, 2000);
  // One call stops at 1024 messages, and the next handles the remaining 976.
  EXPECT_EQ(system.ProcessMessages(), 1024);
  EXPECT_EQ(system.ProcessMessages(), 976);

  // The message carries the address of the control whose timer has fired.
  Post(WM_TIMER, 12, reinterpret_cast<WPARAM>(&probe));
  // Timer messages have a limit of their own: the call ends with the eleventh and leaves one over.
  EXPECT_EQ(system.ProcessMessages(), 11);
  EXPECT_EQ(system.ProcessMessages(), 1);
  EXPECT_EQ(probe.ticks, 12);

  Post(WM_TIMER, 1);
  Post(WM_MOUSEMOVE, 1);
  Post(WM_PAINT, 10);
  // One timer message, one movement and ten paint messages stay below both limits, so one call
  // takes all twelve.
  EXPECT_EQ(system.ProcessMessages(), 12);
}

TEST_F(MWindowSystemTest, AWorkerShowsAWindowAndTheMainLoopStillTakesClicks) {
  MWindow& other = MakeWindow("other");
  int32_t step = 0;
  backend.onIdle = [&] {
    if (++step == 1) {
      // Joining the worker ensures that its calls have returned. The window is still not visible
      // then, since showing it is left to the thread that runs the loop.
      std::thread([&] { system.ShowWindow(other), system.SetTimer(other, 0); }).join();
      EXPECT_FALSE(system.IsWindowVisible(other));
    } else if (step == 2) {
      ClickNow();
    } else {
      // The third idle call comes after the click has been handled, so the events are complete
      // when the loop ends.
      system.Quit();
    }
    return true;
  };
  system.RunMainLoop();
  EXPECT_TRUE(system.IsWindowVisible(other));
  EXPECT_THAT(probe.TakeTypes(), ElementsAre(MSystemEvent::LeftDown, MSystemEvent::LeftUp));
}

TEST_F(MWindowSystemTest, AnEventFromAnotherThreadWakesTheLoopAndOneThatThrowsDoesNotEndIt) {
  // Without an idle callback, only the posted events can wake the loop before the backend's time
  // runs out.
  backend.onIdle = nullptr;
  probe.changeEvent.Connect(&probe, [](MOnNotifyParams*) { throw MException("", "Failed.", 0); });
  window.changeEvent.Connect(&window, [&](MOnNotifyParams*) { system.Quit(); });
  // The future has to be kept: a temporary one would wait for the worker right here, and this one
  // waits at the end of the test.
  const auto worker = std::async(std::launch::async, [&] {
    // The handler of this event throws. The loop must survive that to reach the second event,
    // which ends it.
    PostToUI(probe.changeEvent, {});
    PostToUI(window.changeEvent, {});
  });
  system.RunMainLoop();
  EXPECT_FALSE(backend.HasTimedOut());
}

TEST_F(MWindowSystemTest, ClicksAreSwallowedForAMomentAfterAWindowIsHidden) {
  // The clock starts 16 below the 32-bit limit, so the next 50 carry it past that point. The time
  // since hiding has to come out right across it.
  backend.SetClock(0xFFFFFFF0);
  system.HideWindow(MakeWindow("other"));
  backend.AdvanceClock(50);
  ClickNow();
  Pump();
  EXPECT_EQ(probe.events.size(), 1u);  // the movement
  // The list of types leaves out movements, so it is empty although one event was recorded.
  EXPECT_THAT(probe.TakeTypes(), IsEmpty());

  // A total of 100 has now passed since the window was hidden, and clicks get through again.
  backend.AdvanceClock(50);
  ClickNow();
  Pump();
  EXPECT_THAT(probe.TakeTypes(), testing::Contains(MSystemEvent::LeftDown));
}

TEST_F(MWindowSystemTest, InputBecomesEvents) {
  DoubleClick(probe);
  EXPECT_THAT(probe.TakeTypes(), ElementsAre(0, 3, 6, 0, 3));

  Wheel({probe, 5, 6}, -2, MModifierAlt);
  // Searches for the wheel event because other events may have been recorded before it.
  const auto wheel = std::ranges::find(probe.events, MSystemEvent::MouseWheel, &MSystemEvent::type);
  ASSERT_NE(wheel, probe.events.end());
  EXPECT_EQ(probe.ToOwn(*wheel), (MPoint{5, 6}));
  EXPECT_EQ(wheel->GetWheelSteps(), -2);
  EXPECT_EQ(wheel->modifiers, MModifierAlt);

  probe.events.clear();
  backend.PressKey('E', u"é");
  Pump();
  // One key press arrives as two events, the first with the key and the second with the character
  // it produces.
  ASSERT_EQ(probe.events.size(), 2u);
  EXPECT_EQ(probe.events[0].key, 'E');
  EXPECT_EQ(probe.events[1].character, u'é');

  probe.events.clear();
  // With the second flag off, neither clicks nor keys become events.
  system.SetFlags(false, false);
  ClickNow();
  backend.PressKey('E', u"e");
  Pump();
  EXPECT_THAT(probe.events, IsEmpty());
}

TEST_F(MWindowSystemTest, AnInactiveWindowTakesAPressButNoMovement) {
  LeaveProgram();
  MoveMouse({probe, 3, 3});
  EXPECT_THAT(probe.events, IsEmpty());
  EXPECT_EQ(system.GetActiveControl(), nullptr);
  Click(probe);
  // The press that activates the window is also delivered to the control.
  EXPECT_THAT(probe.TakeTypes(), ElementsAre(MSystemEvent::LeftDown, MSystemEvent::LeftUp));
  EXPECT_EQ(system.GetActiveControl(), &window);
}

TEST_F(MWindowSystemTest, AWindowThatKeepsActiveTakesTheFocusBackFromAMixerOnly) {
  window.flags.keepActive = true;
  backend.CreateHostWindow({0, 0, 50, 50}, u"Big MIXER");
  backend.CreateHostWindow({50, 0, 100, 50}, u"Arrangement");
  // The two positions lie over the two host windows. Only leaving to the one titled as a mixer
  // gives the activity back to this window.
  for (const auto& [x, active] : {std::pair<int32_t, MControl*>{10, &window}, {60, nullptr}}) {
    backend.MoveMouse({x, 10});
    LeaveProgram();
    EXPECT_EQ(system.GetActiveControl(), active);
  }
}

TEST_F(MWindowSystemTest, DroppedFilesComeTogetherAndWhole) {
  // Far longer than the classic Windows path limit of 260, so a fixed buffer of that size would
  // cut it.
  const std::string longName = "/" + std::string(1500, 'x');
  MoveMouse(probe);
  backend.DropFiles({"/a/one.wav", "/a/folder/", longName});
  Pump();
  ASSERT_EQ(probe.drops.size(), 1u);
  ASSERT_EQ(probe.drops[0].Count(), 3);
  EXPECT_EQ(probe.drops[0][0], MString("C:/a/one.wav"));
  // The closing slash of a folder is dropped.
  EXPECT_EQ(probe.drops[0][1], MString("C:/a/folder"));
  // The slash and 1500 letters make 1501, and the drive adds two more.
  EXPECT_EQ(probe.drops[0][2].Length(), 1503);
}

TEST_F(MWindowSystemTest, TheScreenShowsTheBackBufferEvenWhenPaintingThrows) {
  const auto expectSamePixels = [&] {
    const std::vector<uint32_t> screen = backend.FindWindow(handle)->pixels;
    MBitmap image;
    // The assertion leaves only this lambda, not the test.
    ASSERT_TRUE(system.CopyWindowImage(window, image));
    const PixelView view = ViewPixels(image);
    EXPECT_EQ(std::vector(view.pixels, view.pixels + view.width * view.height), screen);
  };
  expectSamePixels();
  Resize(window, {400, 300});
  expectSamePixels();
  EXPECT_EQ(PixelAt(Spot::Across(probe, 1, 1)), probe.color);

  probe.throwsInPaint = true;
  probe.Invalidate();
  // The paint message counts as handled and the exception stays inside the call. The repaint
  // further down shows that drawing still works afterwards.
  EXPECT_EQ(system.ProcessMessages(), 1);
  probe.throwsInPaint = false;
  probe.color = {1, 2, 3};
  probe.Repaint();
  EXPECT_EQ(PixelAt(probe), probe.color);
}

TEST_F(MWindowSystemTest, WhatIsPostedForAControlGoesWithIt) {
  const int32_t paints = probe.paints;
  system.InvalidateControl(probe, {}, false);
  Pump();
  EXPECT_EQ(probe.paints, paints + 1);

  // Leaves both an invalid area and a due timer behind for a control that is then deleted.
  system.InvalidateControl(probe, {}, false);
  probe.SetTimer(10);
  backend.AdvanceClock(10);
  window.DeleteChildren();
  // Only paint messages may remain in the queue. A timer message would carry the address of the
  // deleted probe.
  for (MSG message; PeekMessageW(message); DispatchMessageW(message)) ASSERT_EQ(message.message, WM_PAINT);
}

TEST_F(MWindowSystemTest, TheFirstModalResultStaysAndDoesNotEndTheNextRun) {
  MWindow& dialog = MakeWindow("dialog");
  // The second call must neither replace the first result nor stay behind to end the following
  // run.
  WhenModal([&](MControl&) { dialog.Close(MModalValue::Yes), dialog.Close(MModalValue::No); });
  EXPECT_EQ(dialog.ShowModal(&window), MModalValue::Yes);
  WhenModal([&](MControl&) { dialog.Close(MModalValue::Ok); });
  EXPECT_EQ(dialog.ShowModal(&window), MModalValue::Ok);

  backend.onIdle = nullptr;
  // The request is made before the run starts and waits for it; the run then ends as cancelled.
  backend.RequestClose(system.GetNativeWindowHandle(dialog));
  EXPECT_EQ(dialog.ShowModal(&window), MModalValue::Cancel);
  EXPECT_FALSE(backend.HasTimedOut());
  backend.RequestClose(handle);
  Pump();
  EXPECT_THAT(backend.GetShownWindows(), IsEmpty());
}

TEST_F(MWindowSystemTest, MaximizeAndRestoreComeBackToTheSamePlace) {
  backend.monitors = {{0, 0, 1000, 800}, {1000, 30, 2200, 900}};
  const MRect place = {1100, 100, 1399, 299};
  system.SetWindowRect(window, place);
  // Restoring a window that isn't maximized must change nothing, and the second maximizing must
  // not store the full size as the place to return to.
  system.Restore(window);
  system.Maximize(window);
  system.Maximize(window);
  // Monitor bounds exclude their right and bottom edge, while window rectangles include it: 2200
  // becomes 2199.
  EXPECT_EQ(system.GetWindowRect(window), (MRect{1000, 30, 2199, 899}));
  EXPECT_EQ(window.GetWidth(), 1200);
  system.Restore(window);
  EXPECT_EQ(system.GetWindowRect(window), place);
  EXPECT_FALSE(system.IsMaximized(window));

  system.Minimize(window);
  EXPECT_TRUE(system.IsMinimized(window));
  system.Restore(window);
  EXPECT_THAT(backend.GetShownWindows(), ElementsAre(handle));

  RECT proposed = {10, 10, 12, 5000};
  window.flags.resizableY = true;
  window.maximalSizeY = 600;
  // The handler corrects the proposed rectangle in place: the width of 2 grows to the minimum, and
  // the height is cut to the maximum.
  DispatchMessageW({handle, WM_SIZING, 0, reinterpret_cast<LPARAM>(&proposed)});
  EXPECT_EQ(proposed, (RECT{10, 10, 11 + window.minimalSizeX, 611}));
}

TEST_F(MWindowSystemTest, ShapesCursorsAndFramesReachTheScreen) {
  MAlphaMask mask;
  mask.SetSize(3, 3);
  for (int32_t y = 0; y < 3; ++y) std::ranges::copy(std::array<uint8_t, 3>{99, 100, uint8_t(y * 99)}, mask.GetRow(y));
  system.SetWindowRegion(window, mask);
  // Values from 100 upward belong to the shape. Rows 0 and 1 both have only the middle pixel and
  // merge into one rectangle; in row 2 the last value is 198, so two pixels count.
  EXPECT_THAT(*backend.FindWindow(handle)->shape, ElementsAre(RECT{1, 0, 2, 2}, RECT{1, 2, 3, 3}));

  MCursor cursor;
  cursor.image = std::make_unique<MBitmap>(2, 1);
  cursor.image->GetRow(0)[0] = {1, 2, 3, 127};
  cursor.image->GetRow(0)[1] = {4, 5, 6, 128};
  cursor.minAlpha = 128;
  system.SetCursor(cursor);
  // An alpha of 127 lies below the minimum and becomes fully transparent; 128 reaches it and
  // becomes opaque.
  EXPECT_THAT(backend.GetCursorImage(handle)->pixels, ElementsAre(0, 0xFF040506));

  const auto before = backend.ReadScreen({0, 0, 40, 40});
  system.DrawScreenFrame(5, 5, 20, 20);
  // The frame is a square of 21 with a hole of 13, so its border is 4 wide.
  EXPECT_EQ(std::ranges::count(backend.ReadScreen({0, 0, 40, 40}), 0xFFFFFFFF), 21 * 21 - 13 * 13);
  // Drawing the same frame again removes it, so each call needs an equal second one to restore the
  // screen.
  system.DrawScreenFrame(5, 5, 20, 20);
  EXPECT_EQ(backend.ReadScreen({0, 0, 40, 40}), before);
}

TEST_F(MWindowSystemTest, AWarningStaysUntilItIsDismissed) {
  int32_t step = 0;
  backend.onIdle = [&] {
    EXPECT_EQ(backend.GetShownWindows().size(), 2u);
    if (const char* folder = std::getenv("TESSIVAR_PICTURES")) {
      const MemoryBackend::Window& box = *backend.FindWindow(backend.GetShownWindows().back());
      MBitmap picture(box.rect.Width(), box.rect.Height());
      // Copies all pixels at once, which relies on the rows of the bitmap following each other
      // without padding.
      std::memcpy(static_cast<void*>(picture.GetRow(0)), box.pixels.data(), box.pixels.size() * sizeof(uint32_t));
      picture.SaveToFile(MString::CopyCString(folder) + "/warning.png");
    }
    // The first key must not dismiss the warning; Enter does, so the callback runs exactly twice.
    backend.PressKey(++step == 1 ? VK_F5 : VK_RETURN);
    return true;
  };
  ShowWarningMessage(
      "Could not load required resources. The software hasn't been installed correctly. Please "
      "reinstall the software and contact our support if it won't help.");
  EXPECT_EQ(step, 2);
  EXPECT_THAT(backend.GetShownWindows(), ElementsAre(handle));
}

}  // namespace
