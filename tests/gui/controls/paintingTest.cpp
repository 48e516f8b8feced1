/*
 * Tests when controls are painted. Boxes count their own paints, and TakePaints lets pending work
 * finish, returns the counts as letters and sets them back to zero, so each expectation covers
 * just the time since the one before. The constructor takes the paints of the opening. Timers and
 * invalidator ticks run when a test lets time pass or calls Tick; the last test starts the real
 * thread instead.
 */
#include <thread>

#include "graphics/MBitmap.h"
#include "gui/controls/ControlTest.h"
#include "gui/controls/MControlInvalidator.h"
#include "support/Eventually.h"

namespace {

class ControlPainting : public ControlTest {
 protected:
  ControlPainting() {
    Open(window);
    TakePaints();
  }

  // The names of the boxes, each as often as it was painted since the last call.
  std::string TakePaints() {
    Settle();
    std::string names;
    for (Box* box : FindAll<Box>(window)) names.append(std::exchange(box->paints, 0), Utf8(box->name)[0]);
    return names;
  }
};

TEST_F(ControlPainting, OnlyWhatHasChangedIsPaintedAndOnlyOnce) {
  PassTime(200);
  EXPECT_EQ(TakePaints(), "");
  b.Invalidate();
  b.Actualise();
  EXPECT_EQ(TakePaints(), "b");
  panel.Invalidate();
  EXPECT_EQ(TakePaints(), "bc");
  // The rectangle is in the panel's coordinates, as is that of its child c.
  panel.InvalidateRect(c.GetRect());
  EXPECT_EQ(TakePaints(), "c");
  // This area starts one row below the last row of b, so nothing of b is in it.
  b.InvalidateRect({0, b.GetHeight(), 50, 500});
  EXPECT_EQ(TakePaints(), "");
  b.SetEnabled(false);
  EXPECT_EQ(TakePaints(), "b");
}

TEST_F(ControlPainting, AnAreaThatWasInvalidWhenItsControlWentAwayDoesNotSwallowLaterOnes) {
  b.Invalidate();
  panel.SetVisible(false);
  b.Invalidate();
  // The boxes a and d are painted since they take over the panel's room. The request for b, which
  // is not visible, must leave nothing behind that would hold back its later ones.
  EXPECT_EQ(TakePaints(), "ad");
  panel.SetVisible(true);
  EXPECT_EQ(TakePaints(), "abcd");
  b.Invalidate();
  EXPECT_EQ(TakePaints(), "b");

  b.Invalidate();
  window.HideWindow();
  Open(window);
  EXPECT_EQ(TakePaints(), "abcd");
  b.Invalidate();
  EXPECT_EQ(TakePaints(), "b");
}

TEST_F(ControlPainting, NothingIsLaidOutOrPaintedUnderARedrawGuard) {
  const MRect before = a.GetRect();
  {
    const MRootRedrawGuard guard(b);
    d.SetVisible(false);
    b.Repaint();
  }
  // The guard is gone by now, and still nothing is painted or moved: what was asked for under it
  // is not made up for.
  EXPECT_EQ(TakePaints(), "");
  EXPECT_EQ(a.GetRect(), before);
}

TEST_F(ControlPainting, AControlIsDrawnAsTheMouseLeavesIt) {
  b.flags.highlightOnHover = true;
  MoveMouse(b);
  EXPECT_EQ(b.GetDrawState(), MDrawEnabled | MDrawHighlighted);
  EXPECT_EQ(TakePaints(), "b");
  Press(b);
  EXPECT_EQ(b.GetDrawState(), MDrawEnabled | MDrawHighlighted | MDrawFocused | MDrawPressed);
  Release();
  TakePaints();
  MoveMouse(d);
  EXPECT_EQ(b.GetDrawState(), MDrawEnabled | MDrawFocused);
  EXPECT_EQ(TakePaints(), "b");
}

TEST_F(ControlPainting, ATimerRepaintsUntilItIsStoppedOrItsControlDeleted) {
  b.SetTimer(30);
  c.SetTimer(30);
  delete &c;
  PassTime(100);
  // Ticks at 30, 60 and 90 fall into the 100 ms. The timer of c ended with c, and the reference c
  // must not be used after the delete.
  EXPECT_EQ(TakePaints(), "bbb");
  b.KillTimer();
  PassTime(100);
  EXPECT_EQ(TakePaints(), "");
}

TEST_F(ControlPainting, AnInvalidatorRepaintsOnceATickHoweverOftenAnotherThreadAsks) {
  MControlInvalidator invalidator(&b);
  std::jthread([&] {
    for (int i = 0; i < 1000; ++i) invalidator.InvalidateAll();
  }).join();
  EXPECT_EQ(TakePaints(), "");
  PassTime(3 * MControlInvalidatorThread::kTickMs);
  EXPECT_EQ(TakePaints(), "b");
}

TEST_F(ControlPainting, AQueuedNoticeOutlivesNeitherItsInvalidatorNorItsControl) {
  auto goesFirst = std::make_unique<MControlInvalidator>(&b);
  MControlInvalidator goesLast(&c);
  goesFirst->InvalidateAll();
  goesLast.InvalidateAll();
  MControlInvalidatorThread::Get().Tick();
  // The tick has queued both notices but they are not handled yet. One then loses its invalidator
  // and the other its control, before TakePaints handles the queue.
  goesFirst.reset();
  delete &c;
  EXPECT_EQ(TakePaints(), "");
}

TEST_F(ControlPainting, TheInvalidatorsThreadTicksByItself) {
  MControlInvalidator invalidator(&b);
  MControlInvalidatorThread::Get().Start();
  invalidator.InvalidateAll();
  // Settle comes first because the paints happen on this thread, while it runs.
  EXPECT_TRUE(Eventually([&] { return Settle(), b.paints > 0; }));
  EXPECT_EQ(TakePaints(), "b");
}

}  // namespace
