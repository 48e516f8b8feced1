/*
 * Checks the grid layout: which cell a control gets, how columns and rows are dropped, and how
 * sizes follow from ratios, spans and wrapping text. Controls fill the cells row by row, and a
 * cell is addressed by column first, then row. Span tests set the span after adding the control,
 * since it belongs to the control's cell.
 */
#include "gui/layouts/LayoutTest.h"

namespace {

using Grid = LayoutTest;

TEST_F(Grid, RemovingControlsNeverCostsAnotherItsCell) {
  auto& grid = MakeLayout<MLayoutGrid>(2);
  // The first cell is free again after this, so the next block takes it.
  delete &AddBlock(grid);
  Block& a = AddBlock(grid);
  Block& b = AddBlock(grid);
  delete &AddBlock(grid);
  // The deleted block was alone in the second row, and the row goes with it.
  EXPECT_EQ(grid.GetRowCount(), 1);
  Block& d = AddBlock(grid);
  EXPECT_EQ(std::vector({grid.GetCell(0, 0), grid.GetCell(1, 0), grid.GetCell(0, 1), grid.GetCell(1, 1)}),
            (std::vector<MControl*>{&a, &b, &d, nullptr}));

  Block& replacement = MakeBlock();
  grid.SetCell(0, 1, replacement);
  EXPECT_EQ(grid.GetCell(0, 1), &replacement);
  EXPECT_EQ(d.owningLayout, nullptr);

  delete &a;
  delete &b;
  Block& e = AddBlock(grid);
  // With both blocks of the first row gone, that row disappears and the replacement moves up in
  // its column. The next block goes beside it.
  EXPECT_EQ(grid.GetCell(0, 0), &replacement);
  EXPECT_EQ(grid.GetCell(1, 0), &e);
}

TEST_F(Grid, ControlsOfDroppedColumnsAndRowsLeaveTheLayout) {
  auto& grid = MakeLayout<MLayoutGrid>(3);
  for (int i = 0; i < 8; ++i) AddBlock(grid);
  grid.SetColumnCount(2);
  // Eight blocks in three columns have two in the last column, and these leave the layout.
  EXPECT_EQ(grid.GetControls().Count(), 6);
  grid.SetRowCount(1);
  EXPECT_EQ(grid.GetControls().Count(), 2);
  Block& next = AddBlock(grid);
  EXPECT_EQ(grid.GetCell(0, 1), &next);
  grid.SetColumnCount(1000);
  // The column count is limited to 32.
  EXPECT_EQ(grid.GetColumnCount(), 32);
}

TEST_F(Grid, LabelsKeepTheirWidthAndFieldsTakeTheRest) {
  auto& grid = MakeLayout<MLayoutGrid>(2);
  AddBlock(grid, 30, 10);
  Block& first = AddBlock(grid, 20, 16, 100, 0);
  AddBlock(grid, 50, 12);
  Block& second = AddBlock(grid, 20, 10, 100, 100);
  Block& wide = AddBlock(grid, 120, 10, 100, 0);
  grid.SetHSpan(wide, 2);

  // The rows are 16, 12 and 10 high, each followed by a gap of 4, which makes 50.
  EXPECT_EQ(NeedsOf(grid), MLayoutNeeds(0, 50, 124, 0, 0, 4, 0, 0));
  EXPECT_EQ(grid.GetStretchDirections(), MStretchX);
  EXPECT_EQ(grid.Arrange({10, 10, 209, 109}), MRect(10, 60, 209, 109));
  // The label column keeps its widest 50, so the fields start at 10 + 50 + 4 = 64 and reach the
  // right edge.
  EXPECT_EQ(first.GetRect(), MRect(64, 10, 209, 25));
  EXPECT_EQ(second.GetRect(), MRect(64, 30, 209, 41));
  EXPECT_EQ(wide.GetRect(), MRect(10, 46, 209, 55));

  grid.verticalFill = true;
  EXPECT_EQ(grid.GetStretchDirections(), MStretchBoth);
  grid.Arrange({10, 10, 209, 109});
  // The middle row holds the only control with a vertical ratio and takes the spare height, which
  // pushes the wide block to the bottom.
  EXPECT_EQ(wide.GetRect(), MRect(10, 100, 209, 109));
}

TEST_F(Grid, TheWidthItNeeds) {
  struct Cell {
    int32_t width, ratio, span = 1;
  };
  const struct {
    const char* what;
    int32_t columns, period;
    std::vector<Cell> cells;
    int32_t width;
  } cases[] = {
      {"ratios keep their proportion", 2, 0, {{30, 100}, {30, 200}}, 30 + 4 + 60},
      {"a span widens fixed columns alike", 2, 0, {{10, 0}, {10, 0}, {41, 0, 2}}, 21 + 4 + 20},
      {"a span is cut at the edge", 1, 0, {{25, 0, 2}}, 25},
      {"repeating columns that agree", 4, 2, {{10, 100}, {5, 0}, {10, 100}, {7, 0}}, 32 + 12},
      {"repeating columns that don't", 4, 2, {{10, 100}, {5, 0}, {30, 0}, {7, 0}}, 72 + 12},
  };
  for (const auto& c : cases) {
    auto& grid = MakeLayout<MLayoutGrid>(c.columns);
    grid.columnSpanCount = c.period;
    for (const Cell& cell : c.cells) grid.SetHSpan(AddBlock(grid, cell.width, 10, cell.ratio, 0), cell.span);
    EXPECT_EQ(NeedsOf(grid).innerWidth, c.width) << c.what;
  }
}

TEST_F(Grid, AControlMaySpanRows) {
  auto& grid = MakeLayout<MLayoutGrid>(2);
  Block& tall = AddBlock(grid, 10, 10, 100, 100);
  grid.SetVSpan(tall, 5);
  AddBlock(grid, 10, 20);
  // Steps over the cell that the tall block already covers, so the next one lands beside it.
  grid.NextCell();
  AddBlock(grid, 10, 30);
  grid.Arrange({0, 0, 99, 99});
  // The span of 5 ends with the two rows that exist: 20 + 4 + 30 = 54.
  EXPECT_EQ(tall.GetRect(), MRect(0, 0, 85, 53));
}

TEST_F(Grid, ARowOfWrappingTextFollowsTheOtherRows) {
  auto& grid = MakeLayout<MLayoutGrid>(1);
  Block& text = AddBlock(grid, 10, 10, 100, 0);
  text.flags.plastic = true;
  // The text alone has no width to wrap to and so asks for nothing. Below, the other row gives it
  // 60 and thus a height of 20.
  EXPECT_EQ(NeedsOf(grid), MLayoutNeeds());
  AddBlock(grid, 60, 10, 100, 0);
  EXPECT_EQ(NeedsOf(grid).usedHeight, 20 + 4 + 10 + 4);
  grid.Arrange({0, 0, 119, 99});
  EXPECT_EQ(text.GetRect(), MRect(0, 0, 119, 9));
}

}  // namespace
