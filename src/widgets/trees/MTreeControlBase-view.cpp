// Where the parts of the tree control's rows are, and how they are painted.
#include "gui/style/MStyle.h"
#include "widgets/trees/MTreeControlBase.h"

// --- Places

int32_t MTreeControlBase::GetVisibleRow(const MTreeItem* item) {
  if (!item || innerRect.Height() <= 0) return -1;
  const int32_t row = GetItemIndex(item) - GetFirstVisibleIndex();
  // GetVisibleRowCount counts whole rows, and the row after them may show in part, hence the <=.
  // An area 105 high with rows of 20 has 5 whole rows, and row 5 shows its top 5 pixels. A node
  // that is no row has index -1 and gives -1 here.
  return row >= 0 && row <= GetVisibleRowCount() ? row : -1;
}

MTreeItem* MTreeControlBase::GetItemAt(int32_t y) {
  // With row 3 on top and rows of 20, a y 45 below the area's top gives row 3 + 2 = 5. A y above
  // the area counts as the top row; below the last row the answer is null.
  return GetItemByIndex(GetFirstVisibleIndex() + std::max(0, y - innerRect.top) / GetItemHeight());
}

MRect MTreeControlBase::GetItemRect(const MTreeItem* item) {
  const int32_t row = GetVisibleRow(item);
  if (row < 0) return {};
  const int32_t top = innerRect.top + row * GetItemHeight();
  return {innerRect.left, top, innerRect.right, top + GetItemHeight() - 1};
}

// Where the check box starts, or the content without one.
int32_t MTreeControlBase::GetIndentation(const MTreeItem& item) const {
  // A shown root takes up one level itself, so the rows move one step to the right.
  return innerRect.left + kMargin + GetIndent() * (item.GetDepth() + (showRoot ? 1 : 0));
}

MRect MTreeControlBase::GetCheckBoxRect(const MTreeItem* item) {
  const MRect row = GetItemRect(item);
  if (row.IsEmpty()) return {};
  const int32_t size = GetStyle().GetMetric(MStdMetric::TreeItemCheckBoxSize);
  const int32_t left = GetIndentation(*item);
  const int32_t top = row.top + row.Height() / 2 - size / 2;
  return {left, top, left + size - 1, top + size - 1};
}

MRect MTreeControlBase::GetExpandBoxRect(const MTreeItem* item) {
  const MRect row = GetItemRect(item);
  if (row.IsEmpty()) return {};
  // Centred on the vertical line that PaintLines draws: with an indentation of 40, a step of 16,
  // an offset of 8 and a box of 8, the line is at 32 and the box runs from 28 to 36.
  const int32_t left = GetIndentation(*item) - GetIndent() + GetLineOffset() - GetExpandBoxSize() / 2;
  const int32_t top = (row.top + row.bottom) / 2 - GetExpandBoxSize() / 2;
  return {left, top, left + GetExpandBoxSize(), top + GetExpandBoxSize()};
}

// --- Painting

void MTreeControlBase::InvalidateItem(const MTreeItem* item) {
  const MRect row = GetItemRect(item);
  if (!row.IsEmpty()) InvalidateRect(row);
}

void MTreeControlBase::Paint(MDrawer& drawer) {
  const MDrawerClipGuard area(drawer, innerRect, true);
  const MRect wanted = drawer.GetClipRect();
  if (wanted.IsEmpty()) return;
  // Starts at the first row to repaint and ends at the first one below; a row out of view has an
  // empty rectangle, which ends the loop as well.
  for (MTreeItem* item = GetItemAt(wanted.top); item; item = GetNextVisibleItem(item)) {
    const MRect row = GetItemRect(item);
    if (row.Intersect(wanted).IsEmpty()) break;
    const MDrawerClipGuard clip(drawer, row, true);
    PaintItem(drawer, {row.left + kMargin, row.top, row.right - kMargin, row.bottom}, *item);
  }
}

void MTreeControlBase::PaintItem(MDrawer& drawer, const MRect& rect, MTreeItem& item) {
  const MDrawerStateGuard state(drawer, item.enabled ? GetDrawState() : GetDrawState() & ~MDrawEnabled);
  const bool current = &item == m_selected;
  // A disabled item that is selected is drawn as current but not as selected.
  GetStyle().DrawListItemBackground(*this, drawer, rect,
                                    {.enabled = item.enabled, .selected = current && item.enabled, .current = current});
  PaintLines(drawer, rect, item);

  MRect contentRect = {GetIndentation(item), rect.top, rect.right, rect.bottom};
  if (ShowsCheckBox(item)) {
    const MRect box = GetCheckBoxRect(&item);
    GetStyle().DrawItemCheckBox(*this, drawer, item.GetCheck(), box);
    contentRect.left = box.right + kGap;
  }
  item.GetContent()->Draw(drawer, contentRect);
}

void MTreeControlBase::PaintLines(MDrawer& drawer, const MRect& rect, MTreeItem& item) {
  MStyle& look = GetStyle();
  const int32_t middle = (rect.top + rect.bottom) / 2;
  int32_t x = GetIndentation(item) - GetIndent() + GetLineOffset();
  // The last child's line ends at the middle and forms a corner; otherwise it runs on towards the
  // next sibling.
  look.DrawTreeLine(*this, drawer, {x, rect.top}, {x, item.GetNext() ? rect.bottom : middle});
  look.DrawTreeLine(*this, drawer, {x, middle}, {GetIndentation(item) - kGap, middle});
  // Drawn after the lines, to lie on top of where they cross.
  if (!item.IsLeaf()) look.DrawTreeExpandBox(*this, drawer, GetExpandBoxRect(&item), item.IsOpen());

  // The lines of outer levels that go on below this row.
  for (const MTreeItem* above = item.GetParent(); above; above = above->GetParent()) {
    x -= GetIndent();
    // With x = 56 and a step of 16 the parent's line is at 40 and the grandparent's at 24; a level
    // whose node is a last child has none.
    if (above->GetNext()) look.DrawTreeLine(*this, drawer, {x, rect.top}, {x, rect.bottom});
  }
}
