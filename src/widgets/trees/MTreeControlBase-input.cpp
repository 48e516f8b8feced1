// What the mouse and the keys do in a tree control, and the help that says so.
#include "core/text/Translate.h"
#include "io/xml/MXMLItem.h"
#include "widgets/builtInHelp.h"
#include "widgets/scrolling/MScrollBar.h"
#include "widgets/trees/MTreeControlBase.h"

namespace {

// ProcessEvent consumes both press and release of these keys, so one that OnKeyDown is to handle
// must be listed here too.
constexpr int32_t kKeys[] = {VK_SPACE, VK_RETURN, VK_PRIOR, VK_NEXT, VK_END, VK_HOME, VK_UP, VK_DOWN};

}  // namespace

void MTreeControlBase::FillHelp(MXMLItem& help) {
  MControl::FillHelp(help);
  help.SetAttribute("controlname", Translate("Tree-control"));
  AddUsageHelp(help,
               {"<control>Left mouse button</control> selects an item. If you click on a check-box, the item will be "
                "checked/unchecked.",
                "<control>Mouse-wheel</control>, <control>up</control> and <control>down</control> arrow keys, "
                "<control>page-up</control> and <control>page-down</control> move the selection.",
                "<control>Enter</control> opens/closes selected item.",
                "<control>Space</control> checks or unchecks selected item.",
                "<control>Home</control> key selects the topmost item, <control>End</control> selects the last one."});
}

bool MTreeControlBase::ProcessEvent(const MSystemEvent& event) {
  if (!m_root) return MControl::ProcessEvent(event);
  switch (event.type) {
    case MSystemEvent::LeftDown:
    case MSystemEvent::LeftDoubleClick:
      if (!innerRect.Contains(ToOwn(event).x, ToOwn(event).y)) break;
      OnPress(ToOwn(event), event.type == MSystemEvent::LeftDoubleClick);
      return true;
    case MSystemEvent::MouseWheel: OnWheel(event); return true;
    case MSystemEvent::KeyDown:
    case MSystemEvent::KeyUp:
      if (std::ranges::find(kKeys, event.key) == std::end(kKeys)) break;
      if (event.type == MSystemEvent::KeyDown) OnKeyDown(event.key);
      return true;
    default: break;
  }
  return MControl::ProcessEvent(event);
}

MStdCursor MTreeControlBase::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  return HitCheckBox({x, y}) || HitExpandBox({x, y}) ? MStdCursor::Link : MControl::GetCursorAt(x, y, custom);
}

// --- Mouse. Both boxes are hit over the whole height of their row.

MTreeItem* MTreeControlBase::HitCheckBox(MPoint point) {
  MTreeItem* item = GetItemAt(point.y);
  if (!item || !ShowsCheckBox(*item)) return nullptr;
  const MRect box = GetCheckBoxRect(item);
  // The right edge is inclusive and one pixel more is accepted: a box 13 wide from x = 20 ends at
  // 32 and is hit from 20 to 33.
  return point.x >= box.left && point.x <= box.right + 1 ? item : nullptr;
}

MTreeItem* MTreeControlBase::HitExpandBox(MPoint point) {
  MTreeItem* item = GetItemAt(point.y);
  if (!item) return nullptr;
  const int32_t right = GetIndentation(*item);
  // The hit area is the indent step before the row's indentation: with an indentation of 40 and a
  // step of 16 it runs from x = 24 to 40. A leaf has no box to hit.
  return point.x >= right - GetIndent() && point.x <= right && !item->IsLeaf() ? item : nullptr;
}

void MTreeControlBase::OnPress(MPoint point, bool doubleClick) {
  // Asked first because the two areas share one column of pixels, where the check box starts;
  // there the check box wins. A double click on either box acts as one more press and toggles it
  // again.
  if (MTreeItem* checked = HitCheckBox(point)) {
    ToggleCheck(checked);
  } else if (MTreeItem* expanded = HitExpandBox(point)) {
    ToggleOpen(expanded);
  } else if (MTreeItem* item = GetItemAt(point.y)) {
    SetSelectedItem(item, true);
    if (doubleClick) ToggleOpen(item);
  }
}

void MTreeControlBase::OnWheel(const MSystemEvent& event) {
  // A usable scroll bar takes the wheel and the selection stays; otherwise an event moves the
  // selection by one row, however large its delta.
  if (m_scrollBar.IsShowing() && m_scrollBar.IsEnabled()) {
    m_scrollBar.ProcessEvent(event);
  } else if (event.wheelDelta != 0) {
    MoveSelection(event.wheelDelta < 0 ? 1 : -1);
  }
}

// --- Keys

void MTreeControlBase::OnKeyDown(int32_t key) {
  switch (key) {
    // With no selection this goes on to ToggleOpen, which ignores null.
    case VK_SPACE: return m_selected && ShowsCheckBox(*m_selected) ? ToggleCheck(m_selected) : ToggleOpen(m_selected);
    case VK_RETURN: return ToggleOpen(m_selected);
    case VK_UP: return MoveSelection(-1);
    case VK_DOWN: return MoveSelection(1);
    case VK_PRIOR: return MoveSelectionByPage(-1);
    case VK_NEXT: return MoveSelectionByPage(1);
    case VK_HOME: return JumpTo(GetFirstItem());
    case VK_END: return JumpTo(GetLastItem());
  }
}

// The row above (-1) or below (1), or null.
MTreeItem* MTreeControlBase::GetNeighbour(MTreeItem* item, int32_t direction) {
  MTreeItem* neighbour = direction < 0 ? GetPreviousVisibleItem(item) : GetNextVisibleItem(item);
  // The item before a first child is its parent, which is no row when it is the hidden root;
  // answering null keeps the selection on the first row.
  return IsHiddenRoot(neighbour) ? nullptr : neighbour;
}

void MTreeControlBase::MoveSelection(int32_t direction) {
  if (MTreeItem* item = GetNeighbour(m_selected, direction)) {
    SetSelectedItem(item, true);
    EnsureVisible(item);
  }
}

void MTreeControlBase::MoveSelectionByPage(int32_t direction) {
  MTreeItem* item = m_selected;
  if (!item) return;
  // Stops early at either end: with 10 visible rows and 4 rows left below, it takes 4 steps.
  for (int32_t rows = GetVisibleRowCount(); rows > 0 && GetNeighbour(item, direction); --rows) {
    item = GetNeighbour(item, direction);
  }
  SetSelectedItem(item, false);
  EnsureVisible(item);
  // Posted after scrolling, even when the selection was already at the end and did not move.
  Post(SelectEvent);
}

void MTreeControlBase::JumpTo(MTreeItem* item) {
  SetSelectedItem(item, true);
  // For the last row, FillView pulls the top back so that the view stays full: with 100 rows and
  // 10 visible, row 99 is asked for and row 90 becomes the top.
  SetFirstVisibleItem(item);
}
