/*
 * Places controls in rows and columns whose sizes follow from contents, ratios and spans.
 * AddControl fills the cells from left to right and makes rows as they are needed; its insertion
 * position also moves when cells are skipped or rows go. Measuring and arranging work alike: row
 * heights come first, then column widths in a Columns, then the heights of the rows that are all
 * plastic, as these depend on the widths. Each pass overwrites the heights and ratios kept in the
 * rows.
 */
#include "gui/layouts/MLayoutGrid.h"

#include <numeric>
#include <span>

#include "gui/layouts/MAxis.h"
#include "gui/xml/attributes.h"

namespace {

constexpr int32_t kMaxRowsFromXML = 1024;

// A control over several rows would make its first one too high, so it raises none.
bool CountsForRow(const MControl* control) { return control && control->flags.visible && control->GetRowSpan() <= 1; }

int32_t GetPlacedWidth(MControl& control, int32_t rowHeight) {
  if (control.flags.plastic) return MAxis::kX.PlasticSize(control, rowHeight);
  return MAxis::kX.PlacedSize(control) + MAxis::kX.Borders(control);
}

}  // namespace

// The widths of the columns while they are worked out. A column with a ratio stretches.
struct MLayoutGrid::Columns {
  int32_t count;
  std::array<int32_t, kMaxColumns> widths{};
  std::array<int32_t, kMaxColumns> ratios{};

  void Raise(int32_t column, int32_t width) { widths[column] = std::max(widths[column], width); }
  void RaiseRatio(int32_t column, int32_t ratio) { ratios[column] = std::max(ratios[column], ratio); }

  int32_t GetWidth(int32_t first, int32_t span, int32_t gap) const {
    return std::accumulate(widths.begin() + first, widths.begin() + first + span, (span - 1) * gap);
  }
  int32_t GetFixedWidth(int32_t first, int32_t span) const {
    int32_t sum = 0;
    for (int32_t i = first; i < first + span; ++i) sum += ratios[i] == 0 ? widths[i] : 0;
    return sum;
  }
  int64_t GetRatio(int32_t first, int32_t span) const {
    return std::accumulate(ratios.begin() + first, ratios.begin() + first + span, int64_t{0});
  }

  // Makes room for a control that spans columns: in those that stretch, or else in all of them alike.
  void Widen(int32_t first, int32_t span, int32_t needed) {
    int32_t sum = 0;
    for (int32_t i = first; i < first + span; ++i) {
      sum += widths[i];
      if (ratios[i] == 0) continue;
      // One stretching column is enough to leave the fixed ones as they are: the stretching ones
      // share what these don't cover. Raise keeps a column that is already wider than its share.
      if (sum < needed) WidenStretching(first, span, needed - GetFixedWidth(first, span));
      return;
    }
    if (sum >= needed) return;
    // The first column takes what the division leaves over: three columns of 20 that need 100
    // become 34, 33 and 33.
    const int32_t share = (needed - sum) / span;
    for (int32_t i = first + 1; i < first + span; ++i) widths[i] += share;
    widths[first] += needed - sum - (span - 1) * share;
  }
  void WidenStretching(int32_t first, int32_t span, int32_t needed) {
    const int64_t total = GetRatio(first, span);
    for (int32_t i = first; i < first + span; ++i) {
      if (ratios[i] != 0) Raise(i, ShareOf(needed, ratios[i], total));
    }
  }

  // The smallest widths in the proportion of the ratios that are enough for every column.
  void KeepProportions() {
    const int64_t total = GetRatio(0, count);
    int32_t shared = 0;
    // The whole width at which this column's share is what it needs. Widths of 30 and 40 with
    // ratios 100 and 300 ask for 120 and 53, so 120 is shared out as 30 and 90. ShareOf answers 0
    // for a ratio of 0, so fixed columns have no say.
    for (int32_t i = 0; i < count; ++i) shared = std::max(shared, ShareOf(widths[i], total, ratios[i]));
    for (int32_t i = 0; i < count; ++i) {
      if (ratios[i] > 0) widths[i] = ShareOf(shared, ratios[i], total);
    }
  }

  // Columns that lie a period apart form a group. Where one of a group is fixed, its stretching
  // ones become fixed too, at the group's greatest width, while fixed ones keep their own. With a
  // period of 2, a fixed column 0 of 40 gives 40 to a stretching column 2. A period of 0, or one
  // not below the count, changes nothing.
  void EqualiseRepeating(int32_t period) {
    for (int32_t first = 0; period < count && first < period; ++first) {
      int32_t widest = 0;
      bool anyFixed = false;
      for (int32_t i = first; i < count; i += period) {
        widest = std::max(widest, widths[i]);
        anyFixed |= ratios[i] == 0;
      }
      for (int32_t i = first; anyFixed && i < count; i += period) {
        if (ratios[i] == 0) continue;
        ratios[i] = 0;
        widths[i] = widest;
      }
    }
  }

  void Stretch(int32_t width, int32_t gap) {
    int32_t free = width - (count - 1) * gap - GetFixedWidth(0, count);
    int64_t total = GetRatio(0, count);
    for (int32_t i = 0; i < count; ++i) {
      if (ratios[i] == 0) continue;
      // Each share is taken from what is left, so that rounding loses no pixels: 100 among three
      // equal ratios gives 33, 33 and 34. A column that was widened beyond its share keeps its
      // width, and the later ones get less.
      Raise(i, ShareOf(free, ratios[i], total));
      free -= widths[i];
      total -= ratios[i];
    }
  }
};

MLayoutGrid::MLayoutGrid(MControl* owner, int32_t columns, int32_t rows) : MLayout(owner) {
  SetColumnCount(columns);
  SetRowCount(rows);
}

// --- Cells

MControl* MLayoutGrid::GetCell(int32_t column, int32_t row) const {
  const bool inside = column >= 0 && column < m_columnCount && row >= 0 && row < GetRowCount();
  return inside ? m_rows[row].cells[column] : nullptr;
}

void MLayoutGrid::MakeInsertionRow() {
  if (m_insertionRow < GetRowCount()) return;
  m_insertionRow = GetRowCount();
  m_insertionColumn = 0;
  m_rows.emplace_back();
}

void MLayoutGrid::NextCell() {
  MakeInsertionRow();
  if (++m_insertionColumn < m_columnCount) return;
  m_insertionColumn = 0;
  ++m_insertionRow;
}

void MLayoutGrid::SkipCells(int32_t count) {
  for (int32_t i = 0; i < count; ++i) NextCell();
}

void MLayoutGrid::AddControl(MControl& control) {
  // The number of columns may have shrunk since the position was set. If its row is gone too,
  // MakeInsertionRow starts a new one at column 0 anyway.
  const bool columnHasGone = m_insertionColumn > 0 && m_insertionColumn >= m_columnCount;
  if (columnHasGone && m_insertionRow < GetRowCount()) NextCell();
  MakeInsertionRow();
  SetCell(m_insertionColumn, m_insertionRow, control);
  NextCell();
}

void MLayoutGrid::SetCell(int32_t column, int32_t row, MControl& control) {
  if (column < 0 || column >= kMaxColumns || row < 0 || row >= GetRowCount()) {
    throw MException("", "Index out of range.", MExceptionGeneral);
  }
  MControl*& cell = m_rows[row].cells[column];
  // The grid's own Remove would erase a row that becomes empty, and with it the cell that is
  // referred to here.
  if (cell) MLayout::Remove(*cell);
  cell = &control;
  Insert(control);
  // Spans are kept in the control and may come from another layout. They have to be set after
  // this, or they are lost.
  control.SetSpan(1, 1);
}

void MLayoutGrid::SetHSpan(MControl& control, int32_t columns, bool advance) {
  control.SetSpan(std::clamp(columns, 1, kMaxColumns), control.GetRowSpan());
  if (advance) SkipCells(control.GetColumnSpan() - 1);
}

void MLayoutGrid::SetVSpan(MControl& control, int32_t rows) {
  control.SetSpan(control.GetColumnSpan(), std::clamp<int32_t>(rows, 1, INT16_MAX));
}

void MLayoutGrid::Remove(MControl& control) {
  MLayout::Remove(control);
  for (int32_t row = 0; row < GetRowCount(); ++row) {
    auto& cells = m_rows[row].cells;
    const auto cell = std::ranges::find(cells, &control);
    if (cell == cells.end()) continue;
    *cell = nullptr;
    // All cells are counted, also those beyond the column count. When a row without controls is
    // erased the ones below move up, and the insertion position has to follow: with row 1 gone, 3
    // becomes 2.
    if (std::ranges::count(cells, nullptr) < kMaxColumns) return;

    m_rows.erase(m_rows.begin() + row);
    if (m_insertionRow == row) m_insertionColumn = 0;
    if (m_insertionRow > row) --m_insertionRow;
    return;
  }
}

void MLayoutGrid::SetColumnCount(int32_t count) {
  count = std::clamp(count, 0, kMaxColumns);
  std::vector<MControl*> dropped;
  for (const Row& row : m_rows) {
    for (int32_t column = count; column < m_columnCount; ++column) {
      if (row.cells[column]) dropped.push_back(row.cells[column]);
    }
  }
  // Remove may erase rows, which would upset the walk above, so the controls are collected first.
  for (MControl* control : dropped) Remove(*control);
  m_columnCount = count;
}

void MLayoutGrid::SetRowCount(int32_t count) {
  count = std::max(count, 0);
  for (int32_t row = count; row < GetRowCount(); ++row) {
    for (MControl* control : m_rows[row].cells) {
      // The grid's own Remove could erase rows under this loop; resize takes them away afterwards.
      if (control) MLayout::Remove(*control);
    }
  }
  m_rows.resize(count);
  m_insertionRow = std::min(m_insertionRow, count);
}

void MLayoutGrid::LoadFromXML(MXMLItem& element) {
  MLayout::LoadFromXML(element);
  if (const auto columns = FindIntAttribute(element, "columns")) SetColumnCount(*columns);
  if (const auto rows = FindIntAttribute(element, "rows")) SetRowCount(std::min(*rows, kMaxRowsFromXML));
  if (const auto fill = FindIntAttribute(element, "verticalfill")) verticalFill = (*fill & 0xFF) != 0;
  ReadAttribute(element, "columnspancount", columnSpanCount);
}

void MLayoutGrid::LoadPlacement(MControl& control, MXMLItem& element) {
  if (const auto columns = FindIntAttribute(element, "hspan")) SetHSpan(control, *columns);
  if (const auto rows = FindIntAttribute(element, "vspan")) SetVSpan(control, *rows);
}

// --- Measuring

int32_t MLayoutGrid::GetColumnSpan(const MControl& control, int32_t column) const {
  // Cut at the last column: a span of 3 in column 2 of 4 is 2. The column must be below the count,
  // or the clamp's bounds would cross.
  return std::clamp(control.GetColumnSpan(), 1, m_columnCount - column);
}

// Calls visit(control, column, row) for the cells that hold a control, column by column.
template <class Visit>
void MLayoutGrid::ForEachCell(Visit visit) const {
  for (int32_t column = 0; column < m_columnCount; ++column) {
    for (const Row& row : m_rows) {
      if (row.cells[column]) visit(*row.cells[column], column, row);
    }
  }
}

template <class GetHeight>
void MLayoutGrid::MeasureRows(GetHeight getHeight) {
  for (Row& row : m_rows) {
    row.height = row.ratio = 0;
    // Stays true for a row in which no control counts. Its height stays 0, and PlaceControls
    // passes over it.
    row.allPlastic = true;
    for (const MControl* control : std::span(row.cells).first(m_columnCount)) {
      if (!CountsForRow(control)) continue;
      row.height = std::max(row.height, getHeight(*control));
      row.ratio = std::max(row.ratio, control->layoutRatioY);
      if (!control->flags.plastic) row.allPlastic = false;
    }
  }
}

// Rows of nothing but wrapping texts have no say in the widths: they get the height that goes with them.
void MLayoutGrid::MeasurePlasticRows(const Columns& columns) {
  for (Row& row : m_rows) {
    if (!row.allPlastic) continue;
    row.height = 0;
    for (int32_t column = 0; column < m_columnCount; ++column) {
      if (!CountsForRow(row.cells[column])) continue;
      row.height = std::max(row.height, MAxis::kY.PlasticSize(*row.cells[column], columns.widths[column]));
    }
  }
}

void MLayoutGrid::ComputeSize(MLayoutNeeds& needs, const SizeComputer& computer) {
  MeasureRows([&](const MControl& control) { return computer.GetHeight(control); });

  Columns columns{m_columnCount};
  bool anyCell = false;
  ForEachCell([&](MControl& control, int32_t column, const Row& row) {
    if (row.allPlastic || !control.flags.visible) return;
    anyCell = true;
    if (GetColumnSpan(control, column) > 1) return;
    columns.Raise(column,
                  control.flags.plastic ? MAxis::kX.PlasticSize(control, row.height) : computer.GetWidth(control));
    if (!control.flags.plastic) columns.RaiseRatio(column, control.layoutRatioX);
  });
  if (!anyCell) return;
  // Comes second, as Widen needs to know which columns stretch and how wide the single cells have
  // made them.
  ForEachCell([&](MControl& control, int32_t column, const Row& row) {
    const int32_t span = GetColumnSpan(control, column);
    if (!row.allPlastic && control.flags.visible && span > 1) columns.Widen(column, span, computer.GetWidth(control));
  });
  columns.KeepProportions();
  MeasurePlasticRows(columns);
  columns.EqualiseRepeating(columnSpanCount);

  const int32_t gap = GetGap();
  // Cancels the gap behind the last row: heights of 20, 0 and 30 with a gap of 6 make 56.
  int32_t height = -gap;
  for (const Row& row : m_rows) height += row.height > 0 ? row.height + gap : 0;
  MAxis::kY.AddEdgeStrip(needs, true, std::max(height, 0), gap, columns.GetWidth(0, m_columnCount, gap));
}

uint8_t MLayoutGrid::GetStretchDirections() const {
  uint8_t directions = 0;
  ForEachCell([&](MControl& control, int32_t, const Row&) {
    directions |= MAxis::kX.GetStretch(control);
    if (verticalFill) directions |= MAxis::kY.GetStretch(control);
  });
  return directions;
}

// --- Arranging

MRect MLayoutGrid::Arrange(const MRect& free) {
  const int32_t gap = GetGap();
  MeasureRows([](const MControl& control) { return MAxis::kY.PlacedSize(control) + MAxis::kY.Borders(control); });
  if (verticalFill) FillHeight(MAxis::kY.Size(free), gap);
  Columns columns = MeasureColumnsAsPlaced();
  columns.Stretch(MAxis::kX.Size(free), gap);
  // Only after Stretch are the widths final, and the height of a wrapping text depends on its
  // width.
  MeasurePlasticRows(columns);
  return {free.left, PlaceControls(free, columns, gap), free.right, free.bottom};
}

void MLayoutGrid::FillHeight(int32_t height, int32_t gap) {
  // One gap too many, as each row that counts takes one away. A height of 100 with a gap of 10, a
  // fixed row of 20 and two equal ratios leaves 110 - 20 - 30 = 60, so 30 for each.
  int32_t free = height + gap;
  int64_t ratios = 0;
  for (const Row& row : m_rows) {
    ratios += row.ratio;
    if (row.ratio == 0) free -= row.height;
    if (row.ratio > 0 || row.height > 0) free -= gap;
  }
  for (Row& row : m_rows) {
    if (row.ratio == 0) continue;
    row.height = ShareOf(free, row.ratio, ratios);
    free -= row.height;
    ratios -= row.ratio;
  }
}

// Hidden controls count here, so that the columns stay where they are when one is shown.
MLayoutGrid::Columns MLayoutGrid::MeasureColumnsAsPlaced() const {
  Columns columns{m_columnCount};
  std::array<bool, kMaxColumns> spanned{};
  ForEachCell([&](MControl& control, int32_t column, const Row& row) {
    if (row.allPlastic) return;
    if (GetColumnSpan(control, column) > 1) {
      spanned[column] = true;
    } else if (control.flags.plastic || control.layoutRatioX == 0) {
      columns.Raise(column, GetPlacedWidth(control, row.height));
    } else {
      // Only the ratio counts: the present width may come from the last stretching, and would keep
      // the column from getting narrower.
      columns.RaiseRatio(column, control.layoutRatioX);
    }
  });
  for (int32_t column = 0; column < m_columnCount; ++column) {
    if (columns.widths[column] != 0 || columns.ratios[column] != 0) continue;
    // An empty column right behind one with a width takes free room, as does one in which a span
    // starts. A further empty one behind it stays at 0, since its neighbour has a ratio but no
    // width. This has to come before Widen, which looks for stretching columns.
    if (spanned[column] || (column > 0 && columns.widths[column - 1] > 0)) columns.ratios[column] = 100;
  }
  ForEachCell([&](MControl& control, int32_t column, const Row& row) {
    const int32_t span = GetColumnSpan(control, column);
    if (control.layoutRatioX == 0 && span > 1) columns.Widen(column, span, GetPlacedWidth(control, row.height));
  });
  columns.EqualiseRepeating(columnSpanCount);
  return columns;
}

// Answers where a further row would start.
int32_t MLayoutGrid::PlaceControls(const MRect& free, const Columns& columns, int32_t gap) {
  int32_t y = free.top;
  for (int32_t row = 0; row < GetRowCount(); ++row) {
    if (m_rows[row].height <= 0) continue;
    int32_t x = free.left;
    for (int32_t column = 0; column < m_columnCount; ++column) {
      if (MControl* control = m_rows[row].cells[column]) {
        const int32_t width = columns.GetWidth(column, GetColumnSpan(*control, column), gap);
        // A span is cut at the last row. Over rows of 20 and 30 with a gap of 6 the control gets
        // 56.
        const int32_t rowSpan = std::clamp(control->GetRowSpan(), 1, GetRowCount() - row);
        int32_t height = -gap;
        for (const Row& spanned : std::span(m_rows).subspan(row, rowSpan)) height += spanned.height + gap;
        control->PlaceInRect({x, y, x + width - 1, y + height - 1});
      }
      x += columns.widths[column] + gap;
    }
    y += m_rows[row].height + gap;
  }
  return y;
}
