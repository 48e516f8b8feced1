/*
 * Drives a graph editor in a real window with mouse and keys, and checks its view, its graphs and
 * what it paints. The fixture opens the window with one editor; tests add small graphs whose
 * values or curves they can change, act at places given as fractions of the plot, and then read
 * the view, the values or the pixels. Settle lets pending work such as repaints happen before a
 * result is read. The axis renderers are also tested alone, with a drawer that needs no window. A
 * renderer or value that a test hands over by address stays the test's own.
 */
#include <gmock/gmock.h>

#include <random>

#include "core/text/MFormat.h"
#include "core/text/MLocale.h"
#include "graphics/MBitmap.h"
#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"
#include "graphs/axes/axisRenderers.h"
#include "graphs/plots/MBarGraph.h"
#include "graphs/plots/MFunctionGraph.h"
#include "graphs/plots/MLineGraphVertical.h"
#include "graphs/plots/MMovingFunctionGraph.h"
#include "support/RulerDrawer.h"
#include "support/seed.h"
#include "support/windows/WindowTest.h"
#include "support/windows/zooming.h"
#include "widgets/scrolling/MZoomer.h"

using testing::DoubleNear;
using testing::ElementsAre;

namespace {

struct Bars : MBarGraph {
  int32_t GetCount() const override { return static_cast<int32_t>(values.size()); }
  // An index outside the bars throws in at(), so an editor that computes a wrong bar fails the
  // test instead of reading stray memory.
  double GetValue(int32_t bar) const override { return values.at(bar); }
  void SetValue(int32_t bar, double value) override { values.at(bar) = value; }
  std::vector<double> values = {0.2, 0.4, 0.6, 0.8};
};

struct Curve : MFunctionGraph {
  double Evaluate(double x) override { return function(x); }
  std::function<double(double)> function = [](double x) { return 0.5 + 0.3 * std::sin(10 * x); };
};

struct MovingBump : MMovingFunctionGraph {
  // Evaluate reads the height that was taken here, so a later change of height does not alter the
  // curve until the next call. A height of 0 returns false: there is no function to show.
  bool TakeFunction() override { return (taken = height) != 0; }
  double Evaluate(double x) override { return 0.5 + taken * std::exp(-400 * (x - 0.3) * (x - 0.3)); }
  double height = 0.2, taken = 0;
};

// Notes what is painted.
struct PaintedArea : MGraph {
  // Several paints add up to one rectangle, so the area has to be emptied before the step that is
  // to be measured.
  void Paint(MGraphEditor&, MDrawer& drawer) override { area = area.Unite(drawer.GetClipRect()); }
  MRect area;
};

class GraphEditor : public WindowTest {
 protected:
  GraphEditor() {
    editor.SetMinClientSize(447, 223);  // a plot of 400 by 200 steps
    Open(window);
  }
  // Turns fractions of the plot into a pixel, with y counted upwards from the bottom as in the
  // graph, not downwards as on the screen. The fractions refer to what is visible: in a zoomed
  // view, 0.5 is the middle of the view. Values outside 0 to 1 give places beside the plot.
  Spot At(double x, double y) {
    const MRect& plot = editor.GetPlot();
    return {editor, static_cast<int32_t>(plot.left + x * (plot.right - plot.left) + 0.5),
            static_cast<int32_t>(plot.bottom - y * (plot.bottom - plot.top) + 0.5)};
  }
  void ExpectView(MGraphRange x, MGraphRange y) {
    const std::vector<double> view = {editor.GetViewX().min, editor.GetViewX().max, editor.GetViewY().min,
                                      editor.GetViewY().max};
    // A pixel is 1 / 400 of the view in x and 1 / 200 in y, so the tolerance leaves room for the
    // rounding of mouse positions to whole pixels.
    EXPECT_THAT(view, testing::Pointwise(DoubleNear(0.006), {x.min, x.max, y.min, y.max}));
  }

  // The window has to be declared before the editor, because members are initialised in this order
  // and the editor is created inside the window.
  MWindow& window = MakeWindow();
  MGraphEditor& editor = window.AddClient<MGraphEditor>("graph");
};

TEST_F(GraphEditor, ZoomsAndScrollsByMouseAndKeys) {
  Drag(At(0.75, 0.5), At(0.25, 1), MModifierAlt);
  ExpectView({0.25, 0.75}, {0.5, 1});
  // Moving the hand by 0.2 and 0.4 of a view that is 0.5 wide and high shifts it by 0.1 and 0.2,
  // against the direction of the hand: 0.25 becomes 0.15 and 0.5 becomes 0.3.
  Drag(At(0.5, 0.5), At(0.7, 0.9), MModifierAlt | MModifierCtrl);
  ExpectView({0.15, 0.65}, {0.3, 0.8});
  Type("1");
  ExpectView({0, 1}, {0, 1});
  Type("3");
  ExpectView({0.21875, 0.78125}, {0.21875, 0.78125});
  PressKey(VK_RIGHT);
  PressKey(VK_UP);
  EXPECT_GT(editor.GetViewX().min, 0.219);
  EXPECT_GT(editor.GetViewY().min, 0.219);

  Type("1");
  editor.options.zoomY = false;
  editor.Actualise();
  // The wheel keeps the value under the mouse in place. At the right edge that is 1, so only the
  // lower end moves.
  Wheel(At(1, 0.5), 1);
  ExpectView({0.2, 1}, {0, 1});
  EXPECT_FALSE(editor.GetZoomerY().IsShowing());
}

// A rectangle counts once both of its sides have at least 4 pixels; a long but flat one is still a
// click. The ways are in pixels, so the limit is the same at every zoom. The last way is 4 of 400
// pixels wide and leaves a hundredth of the view.
TEST_F(GraphEditor, ZoomsIntoNoRectangleThatTheHandDrawsInAClick) {
  const auto dragBy = [&](MPoint way) {
    const Spot from = At(0.5, 0.5);
    Drag(from, {editor, from.point.x + way.x, from.point.y + way.y}, MModifierAlt);
    return editor.GetViewX().Size();
  };
  for (const double zoom : {1.0, 1e-5}) {
    // Each round sets its own zoom, since the last drag of the round before has changed the view.
    editor.GetZoomerX().SetZoom(zoom, true);
    editor.GetZoomerY().SetZoom(zoom, true);
    for (const MPoint way : {MPoint{1, 1}, {3, -2}, {3, 90}, {-90, 3}}) EXPECT_NEAR(dragBy(way), zoom, zoom / 1000);
    EXPECT_NEAR(dragBy({-4, 4}), zoom / 100, zoom / 1000);
  }
}

TEST_F(GraphEditor, KeepsAClickWithAltFromItsGraphsWhicheverIsReleasedFirst) {
  struct Listener : MGraph {
    bool ProcessEvent(MGraphEditor&, const MSystemEvent& event) override {
      // Moves are left out: the mouse also moves on its way to a place, and that says nothing
      // about the click.
      if (event.type < MSystemEvent::MouseMove) heard.push_back(event.type);
      return false;
    }
    std::vector<int32_t> heard;
  };
  auto& graph = editor.EmplaceGraph<Listener>();
  for (const MouseButton button : {MouseButton::Left, MouseButton::Right}) {
    for (const int32_t keys : {int32_t{MModifierAlt}, MModifierAlt | MModifierCtrl}) {
      // The button goes down with Alt and comes up without it, as when the key is released first.
      // The graph must not hear a release whose press was kept from it.
      Press(At(0.5, 0.5), static_cast<uint8_t>(keys), button);
      Release(0, button);
    }
  }
  EXPECT_THAT(graph.heard, testing::IsEmpty());
  // The other way round, a press that the graph has heard must be followed by its release, even if
  // Alt has been pressed meanwhile.
  Press(At(0.5, 0.5), 0, MouseButton::Right);
  Release(MModifierAlt, MouseButton::Right);
  EXPECT_THAT(graph.heard, ElementsAre(MSystemEvent::RightDown, MSystemEvent::RightUp));
}

TEST_F(GraphEditor, LetsLinesBeDraggedUntilTheMouseIsLost) {
  // The value is the logarithm of the frequency: 3 stands for 1000 Hz. On an axis from 20 Hz to 20
  // kHz it lies at (3 - 1.301) / 3 = 0.566, so the drag from 0.3 misses the line and the one from
  // 0.566 takes it. Beyond the plot the value stops at the end of the axis.
  double frequency = 3;
  auto& line = editor.EmplaceGraph<MLineGraphVerticalLogFrequency>();
  line.value = &frequency;
  Drag(At(0.3, 0.5), At(0.1, 0.5));
  EXPECT_EQ(frequency, 3);
  Drag(At(0.566, 0.5), At(1.2, 0.5));
  EXPECT_DOUBLE_EQ(frequency, std::log10(20000.0));

  Press(At(1, 0.5));
  EXPECT_TRUE(line.IsDragged());
  // Hiding the window takes the mouse away without a release, and the line must not stay in the
  // hand.
  window.HideWindow();
  Settle();
  EXPECT_FALSE(line.IsDragged());
}

TEST_F(GraphEditor, SetsBarsWhereTheMouseIsAlsoWhenZoomed) {
  auto& bars = editor.EmplaceGraph<Bars>();
  // Each of the four bars is a quarter of the plot wide, so the stroke from 0.1 to 0.3 touches the
  // first two. The right click puts the last one back to 0, and the third keeps its value.
  Drag(At(0.1, 0.5), At(0.3, 0.5));
  RightClick(At(0.9, 0.5));
  EXPECT_THAT(bars.values, ElementsAre(DoubleNear(0.5, 0.01), DoubleNear(0.5, 0.01), 0.6, 0));
  // Now the view shows the values from 0.5 to 1, and a click at its top has to give 1.
  Drag(At(0, 0.5), At(1, 1), MModifierAlt);
  Click(At(0.1, 1));
  EXPECT_NEAR(bars.values[0], 1, 0.01);

  // 300 bars on 400 pixels are 1.33 pixels wide, too narrow to aim at, so the click is ignored
  // while zooming in could help. Without zoom in x, it has to work.
  bars.values.assign(300, 0);
  Click(At(0.5, 0.5));
  EXPECT_THAT(bars.values, testing::Each(0)) << "they are too narrow";
  editor.options.zoomX = false;
  Click(At(0.5, 0.5));
  EXPECT_THAT(bars.values, testing::Contains(testing::Gt(0.1))) << "nobody can make them wider";
}

TEST_F(GraphEditor, FillsInTheBarsThatAQuickStrokeJumpsOver) {
  auto& bars = editor.EmplaceGraph<Bars>();
  bars.values.assign(20, 0);
  // Bars are 0.05 wide: the stroke runs from bar 18 at 0.1 to bar 8 at 0.6. The bars between get
  // the values of the straight line, 0.05 more for each step to the left, and the other nine stay
  // at 0.
  Drag(At(0.925, 0.1), At(0.425, 0.6));
  EXPECT_THAT(bars.values, testing::Contains(0).Times(9));
  for (int32_t i = 8; i < 19; ++i) EXPECT_NEAR(bars.values[i], 0.6 - 0.05 * (i - 8), 0.01) << i;
  // The next stroke begins elsewhere.
  Click(At(0.025, 0.9));
  // If the end of the last stroke were remembered, the click on bar 0 would fill the bars up to
  // bar 8, and bar 4 with them.
  EXPECT_EQ(bars.values[4], 0);
}

// Graphs are painted from the last added to the first, so the first lies on top: b, then a. The
// foreground graph c follows, and d with its own layer comes at the end. The test owns the graphs;
// deleting them must take them off the editor's list, or the next paint would use freed memory.
TEST_F(GraphEditor, PaintsTheFirstGraphLastAndForgetsDeletedOnes) {
  struct Named : MGraph {
    void Paint(MGraphEditor&, MDrawer&) override { *log += letter; }
    std::string* log;
    char letter;
  };
  std::string log;
  auto graphs = std::make_unique<Named[]>(4);
  for (int32_t i = 0; i < 4; ++i) {
    graphs[i].log = &log;
    graphs[i].letter = static_cast<char>('a' + i);
    graphs[i].foreground = i == 2;
    graphs[i].ownLayer = i == 3;
    editor.AddGraph(graphs[i]);
  }
  // Adding the graphs may already have caused paints; just the one that follows is to be logged.
  log.clear();
  editor.Repaint();
  EXPECT_EQ(log, "bacd");
  graphs.reset();
  Settle();
  EXPECT_TRUE(editor.GetGraphs().empty());
}

TEST_F(GraphEditor, SnapsToTheGridOfItsRenderers) {
  MAxisRendererFrequencyLog frequencies(std::log10(20.0), std::log10(20000.0));
  MAxisRendererVolumedBValues gains(-24, 24, 12, true);
  editor.bottomAxis.renderer = &frequencies;
  editor.leftAxis.renderer = &gains;
  editor.options.positionReadout = true;
  editor.EmplaceGraph<Curve>();
  MoveMouse(At(0.4, 0.7));
  SavePicture(window, "graph-editor");
  // The nearest grid line to 0.57 is that of 1000 Hz, at 0.566.
  EXPECT_NEAR(editor.SnapX(0.57), (3 - std::log10(20.0)) / 3, 1e-9);
  // 0.55 of the way from -24 to 24 is 2.4 dB. The nearest line is at 3 dB, which is 27 / 48 =
  // 0.5625.
  EXPECT_DOUBLE_EQ(editor.SnapY(0.55), 0.5625);
  // The axes still point to the two renderers, which are gone when the test ends. The window
  // therefore has to go first.
  Destroy(window);
}

TEST_F(GraphEditor, HasALabelWhereverItsTextHasRoom) {
  MAxisRendererVolumedBValues gains(-24, 24, 6, true);
  editor.leftAxis.renderer = &gains;
  editor.leftAxis.subdivisions = 1;
  editor.SetMinClientSize(447, 212);  // as in an editor on a low screen
  window.SetSize({window.GetWidth(), window.GetHeight() - 11});
  editor.Repaint();
  EXPECT_EQ(editor.GetPlot().Height(), 187);
  // From -24 to 24 in steps of 6 there are nine values, seven without the two ends. A label
  // dropped for want of room would lower the count.
  EXPECT_EQ(editor.GetGridY().Count(), 7);  // but for the ends
  Destroy(window);
}

TEST_F(GraphEditor, StaysInsideItselfWhateverTheValuesAndTheZoom) {
  const MColor corner = PixelAt({window, 1, window.GetHeight() - 2});
  auto& curve = editor.EmplaceGraph<Curve>();
  auto& bars = editor.EmplaceGraph<Bars>();
  // INFINITY and NAN are floats; adding 0.0 makes them doubles, since the type of the list can be
  // deduced only if all its values have the same one.
  for (const double value : {1e300, -INFINITY + 0.0, NAN + 0.0}) {
    curve.function = [=](double x) { return x < 0.5 ? value : 0.3; };
    bars.values[1] = value;
    // A strong zoom multiplies the distance of a value from the view, so coordinates get far too
    // large for a pixel number. The watched pixel lies in the corner of the window, outside the
    // plot.
    for (const double zoom : {1.0, 1e-8}) {
      editor.GetZoomerX().SetZoom(zoom, true);
      editor.GetZoomerY().SetZoom(zoom, true);
      Settle();
      EXPECT_EQ(PixelAt({window, 1, window.GetHeight() - 2}), corner);
    }
  }
}

// A patch that is too small leaves remains of the old curve, and one that is too large wastes
// work. So the test measures the painted width and then compares the patched picture with one that
// is painted afresh.
TEST_F(GraphEditor, RepaintsAMovingCurveOnlyWhereItHasMovedAndLeavesNoTrace) {
  auto& bump = editor.EmplaceGraph<MovingBump>();
  auto& painted = editor.EmplaceGraph<PaintedArea>();
  bump.fillBase = 0.5;
  Settle();
  // Moves the curve by one step and returns the area painted for it. Follow is to take the height
  // and invalidate the difference; the paint must then show the height that was taken, not the
  // newer one.
  const auto moveTo = [&](double height) {
    painted.area = {};
    bump.height = height;
    bump.Follow();
    bump.height += 0.1 * height;  // it moves on before the paint
    Settle();
    return painted.area;
  };
  // The bump has stood at 0.2, and a change of 0.0001 is far less than a pixel. Height 0 takes the
  // curve away, which needs a full repaint.
  EXPECT_TRUE(moveTo(0.2001).IsEmpty());
  EXPECT_EQ(moveTo(0), editor.visibleRect);
  // The step from no curve to a curve is not measured; it gives the next height something to move
  // from.
  moveTo(0.1);
  for (const double height : {0.45, 0.4, -0.3, -0.05}) {
    EXPECT_THAT(moveTo(height).Width(), testing::AllOf(testing::Gt(50), testing::Lt(130))) << height;
    const MBitmap patched = Picture(editor);
    // moveTo has left the height a tenth further on. It goes back, so that the full repaint shows
    // the same curve as the patched picture.
    bump.height = height;
    editor.Repaint();
    const MBitmap fresh = Picture(editor);
    int wrong = 0;
    for (int32_t y = 0; y < fresh.GetHeight(); ++y) {
      for (int32_t x = 0; x < fresh.GetWidth(); ++x) {
        wrong += std::abs(fresh.GetPixel(x, y).green - patched.GetPixel(x, y).green) > 60;
      }
    }
    EXPECT_LT(wrong, 5) << height;  // where less than a quarter of a pixel has tipped the fill
  }
}

// Paints the editor into a drawer that collects the texts in the order in which they are written,
// without putting them on the screen.
std::vector<MString> PaintedTexts(MGraphEditor& editor) {
  struct : RulerDrawer {
    void AlignedTextOut(MFont&, const MRect&, const MString& text, int32_t, MColor, MColorOp) override {
      texts.push_back(text);
    }
    std::vector<MString> texts;
  } drawer;
  editor.Paint(drawer);
  return drawer.texts;
}

TEST_F(GraphEditor, WritesNoLabelThatCouldBeMisread) {
  editor.options.labelsLeft = false;
  editor.bottomAxis.text = [](double x) { return Format("{0}Hz", static_cast<int32_t>(1000 + 600 * x + 0.5)); };
  // The two ends are written first, then what fits between them. 1100 and 1500 would touch the
  // ends and are left out.
  EXPECT_THAT(PaintedTexts(editor), ElementsAre("1000Hz", "1600Hz", "1200Hz", "1300Hz", "1400Hz")) << "none touch";

  MAxisRendererIntegers hundreds(100, 300, 100);
  editor.bottomAxis.renderer = &hundreds;
  editor.GetZoomerX().SetRange(0, 1, 0.5, 0.5, true);
  Settle();
  // The view shows the right half, 200 to 300. The label of 200 would be centred on its left edge
  // and be cut.
  EXPECT_THAT(PaintedTexts(editor), ElementsAre("300")) << "half of 200 lies outside";

  // The axis lets go of the local renderer here, before it goes out of scope.
  editor.bottomAxis.renderer = nullptr;
  editor.options = {.labelsBelow = false};
  editor.leftAxis.text = [](double) { return MString("-12 dB"); };
  // Where the text is too wide for the left axis, the unit is dropped as a whole; a text cut in
  // the middle could be read as another value.
  EXPECT_THAT(PaintedTexts(editor), testing::AllOf(testing::Contains("-12"), testing::Each("-12")));
}

std::vector<MString> Texts(const MAxisRenderResult& result) {
  std::vector<MString> texts;
  for (const MAxisLabel* label : result.labels) texts.push_back(label->content.GetText());
  return texts;
}

// With 1200 pixels there are 10 labels and 18 minor lines, 28 in all: 20 to 90, 100 to 900, 1k to
// 9k, 10k and 20k. With 150 pixels two labels remain and there are eight minor lines, as many as
// labels were lost. The labels at the ends are moved inwards to stay within the axis.
TEST(AxisRenderers, TurnLabelsWithoutRoomIntoMinorLines) {
  RulerDrawer drawer;
  MAxisRendererFrequencyLog axis(std::log10(20.0), std::log10(20000.0));
  const MAxisRenderResult wide = axis.Render(drawer, {0, 0, 1199, 19}, MOrientation::Horizontal, {}, 0, 1);
  EXPECT_EQ(wide.labels.size(), 10);
  EXPECT_EQ(wide.labels.front()->rect.left, 0);
  EXPECT_EQ(wide.labels.back()->rect.right, 1199);
  EXPECT_EQ(wide.minorLines.size(), 18);

  const MAxisRenderResult narrow = axis.Render(drawer, {0, 0, 149, 19}, MOrientation::Horizontal, {}, 0, 1);
  EXPECT_THAT(Texts(narrow), ElementsAre("20", "20k"));
  EXPECT_EQ(narrow.minorLines.size(), 8);
}

TEST(AxisRenderers, StandUpFromTheBottomAndHaveALabelAtZero) {
  RulerDrawer drawer;
  const auto render = [&](MAxisRenderer& axis) {
    return axis.Render(drawer, {0, 10, 40, 409}, MOrientation::Vertical, {}, 0, 1);
  };
  // Counting in tens from -25 would give -15, -5, 5 and so on; the labels have to lie on multiples
  // of the step, so that 0 is among them.
  MAxisRendererVolumedBValues odd(-25, 25, 10, false);
  EXPECT_THAT(Texts(render(odd)), ElementsAre("-20", "-10", "0", "10", "20"));
  MAxisRendererPercents percents(0, 2, 0);
  const MAxisRenderResult result = render(percents);
  EXPECT_THAT(Texts(result), ElementsAre("0%", "1%", "2%"));
  EXPECT_EQ(result.labels.front()->rect.bottom, 409);
  EXPECT_EQ(result.labels.back()->rect.top, 10);
}

TEST(AxisRenderers, ShowTheSameAboveAndBelowZero) {
  RulerDrawer drawer;
  MAxisRendererVolumedBValues axis(-24, 24, 6, false);
  for (int32_t height = 260; height < 500; ++height) {  // with room for every second label, and then for all
    std::vector<int64_t> values;
    for (const MString& text : Texts(axis.Render(drawer, {0, 0, 49, height - 1}, MOrientation::Vertical, {}, 0, 1)))
      values.push_back(MLocale::ParseInt64(text, 10));
    // Reading the labels backwards with the opposite sign must give the same list. This fails if
    // labels are thinned out from one end and the choice misses 0.
    std::vector<int64_t> mirrored(values.rbegin(), values.rend());
    for (int64_t& value : mirrored) value = -value;
    EXPECT_EQ(values, mirrored) << height;
  }
}

TEST(AxisRenderers, ZoomedInDecibelsTakeTheFinestStepThatHasRoom) {
  const uint32_t seed = GetSeed();
  std::mt19937 random(seed);
  // Gives a number from "from" up to but not including "to", as the generator returns 0 to
  // 4294967295. The seed is part of the trace, so a failing round can be repeated.
  const auto draw = [&](double from, double to) { return from + (to - from) * random() / 4294967296.0; };
  RulerDrawer drawer;
  for (int round = 0; round < 2000; ++round) {
    SCOPED_TRACE("seed " + std::to_string(seed) + ", round " + std::to_string(round));
    // The declarations in a line are initialised from left to right, so max can build on min. The
    // axis spans at least 12 dB.
    const auto min = std::round(draw(-120, 0)), max = std::round(draw(std::max(min + 12, -6.0), 36));
    const auto fullStep = static_cast<int32_t>(draw(4, 21)), height = static_cast<int32_t>(draw(200, 1200));
    const MAxisParameters parameters = {.labelGap = static_cast<int32_t>(draw(3, 12))};
    const double size = draw(0.1, 0.9), from = draw(0, 1 - size);
    MAxisRendererVolumedBValues axis(min, max, fullStep, true);
    const auto render = [&](double viewFrom, double viewTo) {
      return axis.Render(drawer, {0, 0, 49, height - 1}, MOrientation::Vertical, parameters, viewFrom, viewTo);
    };
    const std::vector<MString> whole = Texts(render(0, 1));

    const MAxisRenderResult zoomed = render(from, from + size);
    ASSERT_GE(zoomed.labels.size(), 2u);
    const double pixelsPerDb = (height - 1) / (size * (max - min));
    const double step = (zoomed.labels[1]->value - zoomed.labels[0]->value) * (max - min);
    EXPECT_NEAR(step, std::round(step), 1e-9);
    for (size_t i = 1; i < zoomed.labels.size(); ++i) {
      const MAxisLabel &lower = *zoomed.labels[i - 1], &upper = *zoomed.labels[i];
      // Labels are listed from the bottom up, so the gap is from the lower edge of the upper one
      // to the upper edge of the lower one. One pixel is granted for rounding.
      EXPECT_GE(lower.rect.top - upper.rect.bottom, parameters.labelGap - 1);
      EXPECT_EQ(MLocale::ParseInt64(upper.content->GetText(), 10), std::lround(min + upper.value * (max - min)));
      EXPECT_NEAR(upper.value - lower.value, step / (max - min), 1e-9);
    }
    // The label at the end of the axis takes half a label more.
    const double needed = zoomed.labels[0]->size * 1.5 + parameters.labelGap + 2;
    if (step > 1) {
      // One decibel less per step must not have had room. At 10 pixels per dB, with labels 12 high
      // and a gap of 5, 12 * 1.5 + 5 + 2 = 25 pixels are needed: a step of 3 passes as 20 < 25, a
      // step of 4 fails as 30 is enough. Below a step of 1 there is nothing finer to try.
      EXPECT_LT((step - 1) * pixelsPerDb, needed);
    }

    // The zoomed render must leave nothing behind in the axis that changes the full view.
    EXPECT_EQ(Texts(render(0, 1)), whole);
  }
}

// --- The curve that a graph is about

struct Ground : MGraph {
  void Paint(MGraphEditor& editor, MDrawer& drawer) override {
    drawer.FillRectangle(editor.GetPlot(), color, MColorOp::Copy);
  }
  MColor color;
};

class ForegroundCurve : public GraphEditor, public testing::WithParamInterface<double> {};

// Looks at one column of pixels through a level curve, at the zoom given by the parameter. The
// curve needs a core in the accent colour and at least two pixels that are neither accent nor
// ground. On a ground of the accent colour itself every such pixel counts as lit, so there just
// the edge shows that the curve is visible.
TEST_P(ForegroundCurve, StandsOutFromEveryGround) {
  ZoomStyle(*this, GetParam());
  auto& curve = editor.EmplaceGraph<Curve>();
  curve.function = [](double) { return 0.4; };
  curve.colorIndex = MStdColor::Highlight;
  curve.fill = false;
  curve.foreground = curve.thick = true;
  // The ground comes after the curve and covers the whole plot; the curve shows because it is in
  // the foreground.
  auto& ground = editor.EmplaceGraph<Ground>();
  const MColor accent = editor.GetColor(MStdColor::Highlight);
  for (const MColor color : {accent, MColor(255, 255, 255), MColor(128, 128, 128), MColor(220, 60, 60)}) {
    ground.color = color;
    editor.Invalidate();
    Settle();
    const MBitmap picture = Picture(editor);
    const MRect& plot = editor.GetPlot();
    int32_t lit = 0, edge = 0;
    for (int32_t y = plot.top + 2; y <= plot.bottom - 2; ++y) {
      const MColor pixel = picture.GetPixel((plot.left + plot.right) / 2, y);
      lit += pixel == accent;
      edge += pixel != accent && pixel != color;
    }
    EXPECT_GE(lit, static_cast<int32_t>(1.5 * GetParam())) << Utf8(color.ToHexText());
    EXPECT_GE(edge, 2) << Utf8(color.ToHexText());
  }
}

INSTANTIATE_TEST_SUITE_P(, ForegroundCurve, testing::Values(1, 1.5, 2));

}  // namespace
