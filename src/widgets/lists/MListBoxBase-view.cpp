// Where the list box's rows are, how it scrolls, and how it paints them.
#include <unordered_map>

#include "gui/style/MStyle.h"
#include "widgets/lists/MListBoxBase.h"
#include "widgets/scrolling/MScrollBar.h"

// Measures rows for one pass over them, each once.
class MListBoxBase::RowMeter {
 public:
  explicit RowMeter(const MListBoxBase& list)
      : m_list(list),
        m_drawer(const_cast<MListBoxBase&>(list)),
        m_least(list.GetStyle().GetMetric(MStdMetric::DefaultListBoxItemHeight)) {}

  int32_t MeasureItemHeight(int32_t index) {
    // A new entry starts as 0, which stands for not measured yet. The heights live as long as the
    // meter, so after a change of items or width a new one is needed.
    int32_t& height = m_heights[index];
    if (height == 0) {
      // The check box takes its room from the text, which may then wrap into more lines.
      const int32_t width = m_list.innerRect.Width() - (m_list.ShowsCheckBox(index) ? m_list.GetCheckBoxRoom() : 0);
      const MContentDataRef content = m_list.GetItemContent(index);
      height =
          std::max(m_least, width > 0 ? content->GetHeightForWidth(*m_drawer, width) : content->GetHeight(*m_drawer));
    }
    return height;
  }

 private:
  const MListBoxBase& m_list;
  MMeasureDrawer m_drawer;
  const int32_t m_least;  // as high as the rows of other lists
  std::unordered_map<int32_t, int32_t> m_heights;
};

// Measured rows as they fill the view, from some item on.
struct MListBoxBase::Flow {
  MList<MRect> rows;
  bool lastIsCut = false;
};

// --- Layout

MSize MListBoxBase::GetMinimalContentSize() {
  // Columns that follow from the width must not ask for width in turn: narrow ones would make it grow without end.
  const int32_t columns = m_computeColumnCount ? 1 : m_columnCount;
  return {GetCheckBoxRoom() * columns, GetItemHeight() * minVisibleRows};
}

uint8_t MListBoxBase::GetStretchDirections() { return MStretchBoth; }

int32_t MListBoxBase::GetCheckBoxRoom() const {
  return GetStyle().GetMetric(MStdMetric::ListBoxItemCheckBoxSize) + 2 * kCheckBoxInset;
}

void MListBoxBase::Realign() {
  MControl::Realign();
  Actualise();
}

// Brings the indices and the layout back in line with the items and the size. The order matters:
// the indices must be in range first, and UpdateLayout needs the column count and width that are
// set before it.
void MListBoxBase::Actualise() {
  const int32_t last = std::max(0, CountItems() - 1);
  m_current = std::min(m_current, last);
  m_anchor = std::min(m_anchor, last);
  m_firstVisible = std::min(m_firstVisible, last);
  while (currentMustBeEnabled && m_current < last && !GetFeatures(m_current).enabled) ++m_current;

  if (m_computeColumnCount) {
    // Here the width of a column is given and their number follows: 250 pixels hold 3 columns of
    // 80. In the other case the number is given, and 4 columns get 62 pixels each. Neither result
    // falls below 1, as both are divided by later.
    m_columnCount = std::max(1, innerRect.Width() / m_columnWidth);
  } else {
    m_columnWidth = std::max(1, innerRect.Width() / m_columnCount);
  }
  UpdateLayout();

  if (multiSelect && GetFirstSelected() < 0) SetItemSelected(m_current, true, false);
  Invalidate();
}

void MListBoxBase::UpdateLayout() {
  const int32_t count = CountItems();
  if (count == 0) {
    m_visibleCount = m_fullyVisibleCount = 0;
    m_scrollBar.SetRange(0, 0, 0, 1, false);
    return;
  }
  // The counting comes before the scroll bar, which needs the number of full rows; measured rows
  // may also move m_firstVisible.
  HasMeasuredRows() ? CountMeasuredRows() : CountGridCells();

  const int32_t step = GetRowStep();
  // In a grid the end is rounded up to whole rows: 10 items in 3 columns give 12.
  const int32_t end = step == 1 ? count - 1 : (count + step - 1) / step * step;
  m_scrollBar.SetIncrement(step);  // less than a row would be rounded away
  m_scrollBar.SetRange(0, end, m_firstVisible, m_fullyVisibleCount, false);
  // The bar knows no rows: its last position lies one item inside one.
  m_firstVisible = m_scrollBar.GetScrollPosition() / step * step;
}

void MListBoxBase::CountGridCells() {
  const int32_t height = std::max(0, innerRect.Height());
  // With a height of 100, rows of 30 and 2 columns, 6 items show in full, and the row that is cut
  // adds 2 to the visible ones.
  m_fullyVisibleCount = height / GetItemHeight() * m_columnCount;
  m_visibleCount = m_fullyVisibleCount + (height % GetItemHeight() != 0 ? m_columnCount : 0);
}

void MListBoxBase::CountMeasuredRows() {
  RowMeter meter(*this);
  Flow flow = LayOut(m_firstVisible, meter);
  // No room stays empty behind the last item while earlier ones are out of view.
  if (m_firstVisible + flow.rows.Count() == CountItems()) {
    for (; m_firstVisible > 0; --m_firstVisible) {
      Flow earlier = LayOut(m_firstVisible - 1, meter);
      // A flow that is not cut reaches the last item, so the view may start one item earlier as
      // long as that holds.
      if (earlier.lastIsCut) break;
      flow = std::move(earlier);
    }
  }
  // Even a single row that is higher than the view counts as full, so that scrolling always has
  // something to go by.
  m_fullyVisibleCount = std::max(1, flow.rows.Count() - (flow.lastIsCut ? 1 : 0));
  m_visibleCount = std::max(m_fullyVisibleCount, flow.rows.Count());
}

// Fills each column downwards and goes on to the next when a row does not fit; in the last column
// that row is still added, cut, and ends the flow. With a height of 100, rows of 40 and 2 columns,
// each column takes two rows, and the fifth is cut at the bottom of the second column.
MListBoxBase::Flow MListBoxBase::LayOut(int32_t first, RowMeter& meter) const {
  Flow flow;
  int32_t column = 0;
  int32_t top = innerRect.top;
  for (int32_t i = first; i < CountItems() && !flow.lastIsCut; ++i) {
    const int32_t height = meter.MeasureItemHeight(i);
    const auto fits = [&] { return top + height - 1 <= innerRect.bottom; };
    while (!fits() && column < m_columnCount - 1) {
      ++column;
      top = innerRect.top;
    }
    const int32_t left = innerRect.left + column * m_columnWidth;
    flow.rows.Append({left, top, std::min(left + m_columnWidth - 1, innerRect.right), top + height - 1});
    // `fits` reads `top`, so this must come before `top` moves on to the next row.
    flow.lastIsCut = !fits();
    top += height;
  }
  return flow;
}

// --- Places

MRect MListBoxBase::GetGridCell(int32_t index) const {
  // A view lower than one row has no cells at all.
  if (m_fullyVisibleCount == 0) return {};
  const int32_t cell = index - m_firstVisible;
  const int32_t height = GetItemHeight();
  // Cells run across first: with 3 columns, cell 5 is in column 2 of row 1, both counted from 0.
  const int32_t left = innerRect.left + cell % m_columnCount * m_columnWidth;
  const int32_t top = innerRect.top + cell / m_columnCount * height;
  return {left, top, std::min(left + m_columnWidth - 1, innerRect.right), top + height - 1};
}

// Gives an empty rectangle for an item out of view. With measured rows each call lays out the view
// anew, so a loop over rows should take them from one LayOut, as Paint does.
MRect MListBoxBase::GetItemRect(int32_t index) const {
  if (index < m_firstVisible || index >= std::min(CountItems(), m_firstVisible + m_visibleCount)) return {};
  if (!HasMeasuredRows()) return GetGridCell(index);
  RowMeter meter(*this);
  const Flow flow = LayOut(m_firstVisible, meter);
  return index - m_firstVisible < flow.rows.Count() ? flow.rows[index - m_firstVisible] : MRect();
}

MRect MListBoxBase::GetCheckBoxRect(int32_t index) const {
  const MRect row = GetItemRect(index);
  // An empty row stays empty; otherwise a box would appear near the origin for an item out of
  // view.
  return row.IsEmpty() ? row : GetCheckBoxRectInRow(row);
}

MRect MListBoxBase::GetCheckBoxRectInRow(const MRect& row) const {
  const int32_t size = GetStyle().GetMetric(MStdMetric::ListBoxItemCheckBoxSize);
  const int32_t left = row.left + kCheckBoxInset;
  // Centres the box: a row from 10 with a height of 21 and a box of 13 give a top of 14.
  const int32_t top = row.top + row.Height() / 2 - size / 2;
  return {left, top, left + size - 1, top + size - 1};
}

// Gives -1 only for an empty list. Otherwise a point anywhere, even outside the control, is
// brought to the nearest valid index, so callers must check innerRect themselves where that
// matters.
int32_t MListBoxBase::ItemIndexAt(int32_t x, int32_t y) const {
  if (CountItems() == 0) return -1;
  const int32_t column = std::clamp((x - innerRect.left) / m_columnWidth, 0, m_columnCount - 1);
  const int32_t index = HasMeasuredRows()
                            ? MeasuredIndexAt(column, y)
                            : m_firstVisible + (y - innerRect.top) / GetItemHeight() * m_columnCount + column;
  return std::clamp(index, 0, CountItems() - 1);
}

int32_t MListBoxBase::MeasuredIndexAt(int32_t column, int32_t y) const {
  RowMeter meter(*this);
  // Outside the view, where a drag may go, all rows count as high as the first one in it.
  const int32_t usual = meter.MeasureItemHeight(std::min(m_firstVisible, CountItems() - 1));
  // With rows of 20, a point 50 pixels above the view means two items before the first visible
  // one. The result may be negative; ItemIndexAt limits it.
  if (y < innerRect.top) return m_firstVisible + (y - innerRect.top) / usual;
  if (y > innerRect.bottom) return m_firstVisible + m_visibleCount + (y - innerRect.bottom) / usual;

  const int32_t left = innerRect.left + column * m_columnWidth;
  int32_t index = m_firstVisible;
  for (const MRect& row : LayOut(m_firstVisible, meter).rows) {
    // Stops at the row of this column that reaches down to y. Below the last row of a column, that
    // is the first item of the next one.
    if (row.left > left || (row.left == left && row.bottom >= y)) break;
    ++index;
  }
  return index;
}

// --- Scrolling

void MListBoxBase::SetFirstVisible(int32_t index) {
  const int32_t count = CountItems();
  if (count == 0) return;
  const int32_t step = GetRowStep();
  // A grid gets one more step, because rounding down would otherwise hide an incomplete last row.
  // With 10 items, 3 columns and 6 full cells, 7 is rounded to 6, and item 9 shows; without the
  // step, 4 would become 3, and the view would end at 8.
  const int32_t highest = count - m_fullyVisibleCount + (step > 1 ? step : 0);
  index = std::clamp(std::min(index, highest), 0, count - 1) / step * step;
  // When nothing moves there is no event; EnsureVisible also relies on this to end its loop.
  if (index == m_firstVisible) return;
  m_firstVisible = index;
  Invalidate();
  // The layout counts from the new position and may still correct it, so ScrollEvent is posted
  // only afterwards.
  UpdateLayout();
  Post(ScrollEvent);
}

void MListBoxBase::EnsureVisible(int32_t index) {
  if (CountItems() == 0) return;
  index = std::clamp(index, 0, CountItems() - 1);
  if (m_fullyVisibleCount == 0 || index < m_firstVisible) return SetFirstVisible(index);

  const auto isBelowView = [&] { return index >= m_firstVisible + m_fullyVisibleCount; };
  if (!isBelowView()) return;
  // Puts the item last in view: with 5 full rows, index 12 makes 8 the first.
  SetFirstVisible(index - m_fullyVisibleCount + 1);
  // That was an estimate: fewer of the new rows may fit, and a grid starts at a whole row.
  for (int32_t before = -1; isBelowView() && m_firstVisible > before;) {
    // If the next call cannot move the view any further, the two are equal and the loop ends.
    before = m_firstVisible;
    SetFirstVisible(m_firstVisible + GetRowStep());
  }
}

void MListBoxBase::OnScrollBarChange(MOnNotifyParams*) { SetFirstVisible(m_scrollBar.GetScrollPosition()); }

// --- Painting

void MListBoxBase::RepaintItem(int32_t index) {
  const MRect row = GetItemRect(index);
  if (!row.IsEmpty()) InvalidateRect(row);
}

void MListBoxBase::Paint(MDrawer& drawer) {
  const MDrawerClipGuard area(drawer, innerRect, true);
  const auto paint = [&](int32_t index, const MRect& row) {
    // Rows outside the part being repainted are skipped.
    if (row.Intersect(drawer.GetClipRect()).IsEmpty()) return;
    const MDrawerClipGuard clip(drawer, row, true);
    PaintItem(drawer, row, index);
  };
  if (HasMeasuredRows()) {
    RowMeter meter(*this);
    int32_t index = m_firstVisible;
    for (const MRect& row : LayOut(m_firstVisible, meter).rows) paint(index++, row);
  } else {
    const int32_t end = std::min(CountItems(), m_firstVisible + m_visibleCount);
    for (int32_t i = m_firstVisible; i < end; ++i) paint(i, GetGridCell(i));
  }
}

void MListBoxBase::PaintItem(MDrawer& drawer, const MRect& rect, int32_t index) {
  const MListBoxItemBaseWithFeatures& item = GetFeatures(index);
  const bool current = index == m_current;
  // A disabled item is drawn as disabled even in an enabled list; the guard puts the drawer's
  // state back.
  const MDrawerStateGuard state(drawer, item.enabled ? GetDrawState() : GetDrawState() & ~MDrawEnabled);
  // With single selection the current item is the selected one; with multiple selection only its
  // own flag counts.
  GetStyle().DrawListItemBackground(
      *this, drawer, rect,
      {.enabled = item.enabled, .selected = item.selected || (current && !multiSelect), .current = current});

  MRect contentRect = rect;
  if (ShowsCheckBox(index)) {
    const MRect box = GetCheckBoxRectInRow(rect);
    GetStyle().DrawItemCheckBox(*this, drawer, GetCheck(index), box);
    contentRect.left = box.right + kCheckBoxInset;
  }
  PaintItemContent(drawer, GetItemContent(index), contentRect, index);
}

void MListBoxBase::PaintItemContent(MDrawer& drawer, const MContentDataRef& content, MRect rect, int32_t) {
  rect.left += kContentInset;
  rect.right -= kContentInset;
  content->Draw(drawer, rect);
}
