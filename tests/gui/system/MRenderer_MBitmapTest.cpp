/*
 * Checks how invalid areas are collected and painted, and how a drawer takes font and state from
 * its control. The controls are nested in three levels, with an untyped one in the middle whose
 * invalid areas go to the control around it. Paint counters and the number of presented pixels
 * show how much work a change really caused.
 */
#include "Probe.h"
#include "gui/style/MStyle.h"
#include "gui/system/MDrawerUsingStyle.h"
#include "gui/system/MRenderer.h"
#include "gui/system/MWindows.h"
#include "support/windows/WindowTest.h"

namespace {

// A probe inside a control without a type, inside a probe.
class MRendererTest : public WindowTest {
 protected:
  MRendererTest() {
    // Sizes, types and colors are set before the window opens, so the first painting already uses
    // them.
    empty.controlType = MControlType::Empty;
    outer.controlType = inner.controlType = MControlType::NoBackground;
    empty.posX = 5, empty.posY = 7, empty.sizeX = 200, empty.sizeY = 150;
    inner.posX = 10, inner.posY = 10, inner.sizeX = 130, inner.sizeY = 90;
    inner.color = {0, 0, 0, 0};
    Open(window);
  }

  MWindow& window = MakeWindow();
  // The members depend on each other in this order: each control needs its parent, and the
  // renderer comes from the window.
  Probe& outer = window.AddClient<Probe>("outer");
  MControl& empty = outer.Add<MControl>("empty");
  Probe& inner = empty.Add<Probe>("inner");
  MRenderer& renderer = *window.GetStyle().GetRenderer();
};

TEST_F(MRendererTest, InvalidAreasGrowAndPassThroughControlsWithoutAType) {
  EXPECT_TRUE(renderer.InvalidateRect(inner, {0, 0, 9, 9}));
  // The result tells whether the pending area grew; this one lies inside the first and adds
  // nothing.
  EXPECT_FALSE(renderer.InvalidateRect(inner, {2, 2, 9, 5}));
  EXPECT_TRUE(renderer.InvalidateRect(inner, {20, 30, 21, 31}));
  EXPECT_EQ(inner.GetPendingUpdateRect(), (MRect{0, 0, 21, 31}));
  EXPECT_TRUE(outer.GetPendingUpdateRect().IsEmpty());

  EXPECT_TRUE(renderer.InvalidateRect(empty, {1, 1, 10, 5000}));
  // The area moves by the position of the middle control and is cut at the visible bottom of the
  // outer one, hence not 5000.
  EXPECT_EQ(outer.GetPendingUpdateRect(),
            (MRect{empty.GetX() + 1, empty.GetY() + 1, empty.GetX() + 10, outer.visibleRect.bottom}));
}

TEST_F(MRendererTest, ASmallChangeIsPaintedOverTheParentsPixelsWithoutPaintingTheParent) {
  const MemoryBackend::Window& native =
      *GetBackend().FindWindow(g_Windows->GetWindowSystem().GetNativeWindowHandle(window));
  const int64_t presented = native.presentedPixels;
  const int32_t outerPaints = outer.paints;
  // First an opaque color, then a transparent one. The second must bring back the parent's pixels
  // where the first had covered them.
  for (const MColor color : {MColor(0, 255, 0), MColor(0, 0, 0, 0)}) {
    inner.color = color;
    inner.InvalidateRect({0, 0, 9, 9});
    Settle();
    // Pixel 9 is the last one inside the changed area and pixel 10 the first outside, which still
    // shows the parent.
    EXPECT_EQ(PixelAt({inner, 9, 9}), color.alpha ? color : PixelAt({inner, 10, 10}));
    EXPECT_NEAR(PixelAt({inner, 10, 10}).red, outer.color.red, 2);
  }
  EXPECT_EQ(outer.paints, outerPaints);
  // Two changes of 10 by 10 pixels each reach the screen, and nothing else.
  EXPECT_EQ(native.presentedPixels - presented, 200);
}

TEST_F(MRendererTest, ACollapsedControlHasNoContent) {
  const int32_t paints = inner.paints;
  inner.flags.collapsed = true;
  renderer.RenderControl(inner, {0, 0, 5, 5});
  EXPECT_EQ(inner.paints, paints);
}

TEST_F(MRendererTest, ADrawerAnswersForItsControl) {
  MStyle& style = window.GetStyle();
  inner.font = MStdFont::Bold;
  inner.SetEnabled(false);
  MDrawerUsingStyle drawer(&inner, style);
  EXPECT_EQ(drawer.GetFont(MDrawer::kControlFont), style.GetFont(MStdFont::Bold));
  EXPECT_EQ(drawer.GetStateMetric(), style.GetMetric(MStdMetric::AlphaDisabled));
  drawer.SetState(MDrawEnabled);
  // A state that is set explicitly overrides that of the disabled control.
  EXPECT_EQ(drawer.GetStateMetric(), style.GetMetric(MStdMetric::AlphaEnabled));
}

}  // namespace
