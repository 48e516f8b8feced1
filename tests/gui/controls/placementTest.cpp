/*
 * Tests where windows stand on the screen and how dragging, maximizing and minimizing change that.
 * The constructor first sets up one monitor of 1920 by 1040, then sizes and opens the window,
 * since its place is worked out on opening. Mouse spots are relative to a control, results are in
 * screen coordinates.
 */
#include "gui/controls/ControlTest.h"
#include "gui/system/MWindows.h"

namespace {

class WindowPlacement : public ControlTest {
 protected:
  WindowPlacement() {
    GetBackend().monitors = {{0, 0, 1920, 1040}};
    window.SetSize({401, 301});
    Open(window);
  }

  static bool IsMinimized(MControl& control) { return g_Windows->GetWindowSystem().IsMinimized(control); }
};

TEST_F(WindowPlacement, AWindowIsCentredOnceAndKeptOnTheScreen) {
  // (1920 - 401) / 2 and (1040 - 301) / 2, both rounded down. Moved too far, the window stops at
  // 1920 - 401 = 1519 and 1040 - 301 = 739, and it is not centred again when it reopens.
  EXPECT_EQ(window.GetScreenPosition(), (MPoint{759, 369}));
  window.MoveWindowOnScreen({1900, 1000});
  EXPECT_EQ(window.GetScreenPosition(), (MPoint{1519, 739}));
  window.CloseTree();
  Open(window);
  EXPECT_EQ(window.GetScreenPosition(), (MPoint{1519, 739}));
}

TEST_F(WindowPlacement, OnlyTheCaptionMovesIt) {
  DragBy(a, 30, 20);
  DragBy({panel, 1, 1}, 30, 20);
  EXPECT_EQ(window.GetScreenPosition(), (MPoint{759, 369}));
  Press({window, 100, 12});
  MoveMouseBy(30, 20);
  MoveMouseBy(-100, 5);
  Release();
  MoveMouseBy(50, 50);
  // The moves add up to -70 and 25, so 759 becomes 689 and 369 becomes 394. The move after the
  // release no longer counts.
  EXPECT_EQ(window.GetScreenPosition(), (MPoint{689, 394}));
  Click(d);
  EXPECT_EQ(d.clicks, 1);
}

TEST_F(WindowPlacement, TheBorderIsGrabbedFromFurtherAwayNearACorner) {
  MWindow& bare = MakeWindow("bare");
  bare.SetCaptionType(MCaptionType::None);
  bare.SetSize({300, 200});
  EXPECT_EQ(bare.HitTestResizeBorder(297, 100), MEdgeRight);
  EXPECT_EQ(bare.HitTestResizeBorder(2, 100), MEdgeLeft);
  // At 20 from the left, the border is hit close to the corner but not halfway down the side.
  // Where the height is fixed, a corner counts as its side edge alone.
  EXPECT_EQ(bare.HitTestResizeBorder(20, 20), MEdgeLeft | MEdgeTop);
  EXPECT_EQ(bare.HitTestResizeBorder(20, 100), MEdgeNone);
  bare.flags.resizableY = false;
  EXPECT_EQ(bare.HitTestResizeBorder(290, 195), MEdgeRight);
}

TEST_F(WindowPlacement, TheOppositeEdgeStaysAlsoAtTheSmallestSize) {
  const MRect before = ScreenRect(window);
  DragBy({window, 0, 150}, 50, 0);
  EXPECT_EQ(ScreenRect(window), (MRect{before.left + 50, before.top, before.right, before.bottom}));
  DragBy({window, 0, 150}, 900, 0);
  // A drag of 900 is more than the window can shrink. The left edge stops at the minimal width,
  // and the right one must not be pushed along.
  EXPECT_EQ(window.GetWidth(), window.minimalSizeX);
  EXPECT_EQ(ScreenRect(window).right, before.right);
  window.maximalSizeY = 350;
  Drag({window, window.GetWidth() - 1, 300}, {window, 500, 600});
  // The height asked for is beyond maximalSizeY and ends at 350, while the width follows the
  // mouse.
  EXPECT_EQ(window.GetSize(), (MSize{500, 350}));
  EXPECT_GT(a.GetWidth(), 450);
}

TEST_F(WindowPlacement, AMaximizedWindowIsNeitherMovedNorResized) {
  const MRect before = ScreenRect(window), screen = {0, 0, 1919, 1039};
  DoubleClick({window, 100, 12});
  EXPECT_EQ(ScreenRect(window), screen);
  // The first drag is on the caption and the second on the left border; neither may have an effect
  // while the window is maximized.
  DragBy({window, 600, 12}, 40, 40);
  DragBy({window, 0, 500}, 40, 0);
  EXPECT_EQ(ScreenRect(window), screen);
  Click(Find(window, "Maximize"));
  EXPECT_EQ(ScreenRect(window), before);
}

TEST_F(WindowPlacement, AMaximizedWindowOpensOnTheMonitorThatIsLeft) {
  window.Maximize();
  window.CloseTree();
  GetBackend().monitors = {{0, 0, 1366, 768}};
  Open(window);
  EXPECT_EQ(ScreenRect(window), (MRect{0, 0, 1365, 767}));
}

TEST_F(WindowPlacement, ADialogIsMinimizedWithTheWindowThatItBlocks) {
  MWindow& other = MakeFilledWindow("other");
  Open(other);
  MWindow& dialog = MakeFilledWindow("dialog", &window);
  Open(dialog);
  Click(Find(dialog, "Minimize"));
  EXPECT_TRUE(IsMinimized(dialog));
  EXPECT_TRUE(IsMinimized(window));
  // Only the dialog's owner goes with it, not just any open window.
  EXPECT_FALSE(IsMinimized(other));
}

TEST_F(WindowPlacement, InTheHostsWindowOnlyTheRightAndTheBottomEdgeMove) {
  MWindow& editor = MakeFilledWindow("editor");
  editor.flags.moveToScreenCenter = false;
  editor.SetSize({300, 200});
  // The host's window starts at 50, 50, and the editor takes its upper left corner, so at 300 by
  // 200 it reaches 349 and 249.
  editor.AttachToHostWindow(GetBackend().CreateHostWindow({50, 50, 650, 350}));
  editor.OpenWindow();
  Settle();
  DragBy({editor, 100, 12}, 20, 20);
  DragBy({editor, 0, 100}, 20, 0);
  EXPECT_EQ(ScreenRect(editor), (MRect{50, 50, 349, 249}));
  // The lower right corner can be dragged; the size becomes 400 by 250 while the upper left corner
  // stays put.
  Drag({editor, 299, 199}, {editor, 400, 250});
  EXPECT_EQ(ScreenRect(editor), (MRect{50, 50, 449, 299}));

  MWindow& dialog = MakeFilledWindow("dialog", &editor);
  Open(dialog);
  dialog.Minimize();
  // A dialog over a window in a host cannot be minimized, and neither can its owner this way.
  EXPECT_FALSE(IsMinimized(dialog));
  EXPECT_FALSE(IsMinimized(editor));
}

}  // namespace
