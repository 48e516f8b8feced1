/*
 * Paints simple display controls, reads single pixels back and compares them with what the
 * settings call for. The expected spots are counted from the client or inner rectangle of a
 * control, which the tests read after opening the window.
 */
#include "widgets/WidgetTest.h"
#include "widgets/labels/MColorBox.h"
#include "widgets/labels/MPanelGradient.h"
#include "widgets/labels/MProgressBar.h"
#include "widgets/labels/MStaticAxis.h"

namespace {

using LabelsTest = WidgetTest;

TEST_F(LabelsTest, ColorBoxFillsWhatItsInsetLeaves) {
  constexpr MColor kOrange(250, 120, 10);
  auto& box = column.Add<MColorBox>("box");
  box.minClientSizeY = 20;
  box.ownColor = kOrange;
  box.inset = 3;
  Open(window);
  // The inset of 3 makes left + 3 the first filled column, while left + 2 still lies outside.
  const int32_t left = box.clientRect.left;
  EXPECT_EQ(PixelAt({box, left + 3, 10}), kOrange);
  EXPECT_NE(PixelAt({box, left + 2, 10}), kOrange);
}

TEST_F(LabelsTest, GradientLiesWithinItsLinesAndTellsOfPresses) {
  auto& panel = column.Add<MPanelGradientRed>("panel");
  panel.minClientSizeY = 40;
  panel.topLine = {MStdColor::Red, 0};
  const int& presses = Count(panel.changeEvent);
  Open(window);

  const MRect inner = panel.innerRect;
  EXPECT_EQ(PixelAt({panel, 50, inner.top}), MColor(0, 0, 0));
  EXPECT_NEAR(PixelAt({panel, 50, inner.top + 1}).red, 128, 2);
  EXPECT_NEAR(PixelAt({panel, 50, inner.bottom}).red, 64, 2);
  Click(panel);
  EXPECT_EQ(presses, 1);
}

TEST_F(LabelsTest, ProgressBarHasARatioForAnyRange) {
  auto& bar = Load<MProgressBar>(Element("progressbar", {{"value", "5.5"}, {"mmax", "4"}, {"mmin", "1"}}));
  // (5.5 - 1) / (4 - 1) = 1.5: the ratio itself isn't limited to the range, but the look is. A
  // range without width gives 1 instead of a division by zero.
  EXPECT_EQ(bar.GetPositionRatio(), 1.5);
  EXPECT_EQ(bar.GetValueLook().position, 1);
  bar.SetRange(2, 2, 0);
  EXPECT_EQ(bar.GetPositionRatio(), 1);
}

TEST_F(LabelsTest, ProgressBarRepaintsAllThatASmallStepChanges) {
  window.SetMinClientSize(900, 0);
  auto& bar = column.Add<MProgressBar>("bar", 0.0, 1.0);
  Open(window);
  // On a bar about 900 pixels wide these values end some 7 pixels apart, near column 180, which
  // lies within the columns 150 to 219 read below.
  for (const double value : {0.196, 0.204}) {
    bar.SetValue(value);
    Settle();
  }
  const auto readRow = [&] {
    std::vector<MColor> row;
    for (int32_t x = 150; x < 220; ++x) row.push_back(PixelAt({bar, x, bar.GetHeight() / 2}));
    return row;
  };
  const auto stepped = readRow();
  // Repaints the whole bar, to compare it with what the small step has left on the screen.
  bar.Invalidate();
  Settle();
  EXPECT_EQ(stepped, readRow());
}

// One label, ten pixels into the strip.
struct OneLabel : MAxisRenderer {
  MAxisRenderResult Render(MDrawer&, const MRect& strip, MOrientation orientation, const MAxisParameters&, double,
                           double) override {
    label.pixel = 10 + (orientation == MOrientation::Horizontal ? strip.left : strip.top);
    MAxisRenderResult result;
    // The result holds a pointer to the member, so the renderer has to live as long as the result
    // is used.
    result.labels = {&label};
    return result;
  }

  MAxisLabel label;
};

TEST_F(LabelsTest, AxisPutsItsTicksAtTheEdgeThatFacesTheMeter) {
  OneLabel scale;
  auto& wide = column.Add<MStaticAxis>("wide", &scale);
  auto& tall = column.Add<MStaticAxis>("tall", &scale);
  tall.SetMinClientSize(30, 100);
  tall.layoutRatioX = 0;
  tall.parameters.mirrored = true;
  Open(window);

  MRect strip = wide.clientRect;
  // The label sits 10 pixels into the strip, so the tick is in column left + 10 and its neighbor
  // has another color.
  EXPECT_NE(PixelAt({wide, strip.left + 10, strip.bottom}), PixelAt({wide, strip.left + 11, strip.bottom}));
  strip = tall.clientRect;
  EXPECT_NE(PixelAt({tall, strip.left + 1, strip.top + 10}), PixelAt({tall, strip.left + 2, strip.top + 10}));
}

}  // namespace
