/*
 * Checks how a splitter divides its room among grid cells and how its bars are dragged, saved and
 * restored. The fixture builds two columns that share 200 pixels besides the bar; a test opens the
 * window, drags or loads sizes, and reads the widths of the children. Sizes loaded into an open
 * splitter take a Relayout before they are read.
 */
#include "widgets/WidgetTest.h"
#include "widgets/scrolling/MSplitter.h"

namespace {

class SplitterTest : public WidgetTest {
 protected:
  // Two columns that share 200 pixels.
  MSplitter& AddSplitter(int32_t leftWeight, int32_t leftMinimum, bool framed = false) {
    auto& splitter = column.Add<MSplitter>("splitter", framed);
    // The bar's own thickness is added, so the cells share exactly 200 pixels whatever the metric
    // says.
    splitter.SetMinClientSize(200 + bar, 50);
    splitter.layoutRatioX = 0;
    splitter.SetGridSize(2, 1);
    AddCell(splitter, 0, leftWeight, leftMinimum);
    // Both weights sum to 400, so a weight of 100 asks for 100 / 400 * 200 = 50 pixels.
    AddCell(splitter, 1, 400 - leftWeight, 20);
    return splitter;
  }
  static void AddCell(MSplitter& splitter, int32_t index, int32_t weight, int32_t minimum) {
    auto& cell = splitter.Add<MPanel>("cell");
    cell.SetMinClientSize(minimum, 10);
    cell.layoutRatioX = weight;
    splitter.SetCellControl(index, 0, &cell);
  }
  static std::pair<int, int> Widths(MSplitter& splitter) {
    return {splitter.children[0]->GetWidth(), splitter.children[1]->GetWidth()};
  }
  // Half the bar's thickness past the cell's edge hits its middle. The cell's rectangle is read,
  // so the layout must have run.
  Spot Bar(MSplitter& splitter) { return {splitter, splitter.children[0]->GetRect().right + 1 + bar / 2, 25}; }

  const int32_t bar = Metric(MStdMetric::VSplitterSize);
};

TEST_F(SplitterTest, SharesByWeightAboveTheMinimums) {
  MSplitter& weighted = AddSplitter(100, 10);
  MSplitter& squeezed = AddSplitter(40, 59);
  Open(window);
  EXPECT_EQ(Widths(weighted), std::pair(50, 150));
  // A weight of 40 would give 20 pixels, which is below the minimum of 59.
  EXPECT_EQ(Widths(squeezed), std::pair(60, 140));
}

TEST_F(SplitterTest, BarStopsAtTheMinimumsAndIsRemembered) {
  MSplitter& splitter = AddSplitter(100, 10);
  MSplitter& other = AddSplitter(100, 10);
  Open(window);
  EXPECT_EQ(splitter.GetCursorAt(Bar(splitter).point.x, 25, nullptr), MStdCursor::ArrowLR);

  DragBy(Bar(splitter), 300, 0);
  // A cell stops one pixel above its minimum client size: 20 stops at 21 and leaves 179, and 10
  // stops at 11 below.
  EXPECT_EQ(Widths(splitter), std::pair(179, 21));
  DragBy(Bar(splitter), -300, 0);
  EXPECT_EQ(Widths(splitter), std::pair(11, 189));

  MXMLItem state;
  splitter.SaveState(state);
  EXPECT_EQ(state.GetRequiredAttribute("columns1"), "189");
  EXPECT_TRUE(state.HasAttribute("row0"));
  other.LoadState(state);
  other.Relayout();
  EXPECT_EQ(Widths(other), std::pair(11, 189));

  Restore(other, {{"columns0", "1e300"}, {"columns1", "-4"}});
  other.Relayout();
  EXPECT_NEAR(Widths(other).second, 21, 1);
}

TEST_F(SplitterTest, StoredSizesLeaveRoomForEveryCell) {
  MSplitter& full = AddSplitter(100, 178);
  Open(window);
  Restore(full, {{"columns0", "416"}, {"columns1", "0"}, {"row0", "0"}});
  full.Relayout();
  // The minimums take up everything, 179 + 21 = 200, so the stored widths have no room to change
  // anything.
  EXPECT_EQ(Widths(full), std::pair(179, 21));
  EXPECT_GT(full.children[0]->GetHeight(), 40);
}

TEST_F(SplitterTest, FramedBarMovesWithThePointer) {
  MSplitter& splitter = AddSplitter(100, 10, MPanel::Framed);
  Open(window);
  EXPECT_EQ(splitter.children[0]->GetX(), splitter.innerRect.left);
  const int before = Widths(splitter).first;
  DragBy(Bar(splitter), 30, 0);
  EXPECT_EQ(Widths(splitter).first, before + 30);
}

TEST_F(SplitterTest, CrossingOfADescribedGridMovesBothBars) {
  MXMLItem element = Element("splitter", {{"columns", "2"}, {"rows", "2"}, {"minclientsizey", "200"}});
  for (int i = 0; i < 3; ++i) element.AddSubItem("container");
  auto& splitter = Load<MSplitter>(element);
  Open(window);

  const MRect first = splitter.children[0]->GetRect();
  // Cells are filled row by row, so the third container stands below the first.
  EXPECT_EQ(splitter.children[2]->GetX(), first.left);
  DragBy({splitter, first.right + 1, first.bottom + 1}, 10, -20);
  EXPECT_EQ(splitter.children[0]->GetRect(), (MRect{first.left, first.top, first.right + 10, first.bottom - 20}));

  delete splitter.children[0];
  Resize(window, {500, 400});
  // The first child is now the former second one. It must keep its right-hand column although the
  // cell beside it is empty.
  EXPECT_GT(splitter.children[0]->GetX(), first.right);
}

}  // namespace
