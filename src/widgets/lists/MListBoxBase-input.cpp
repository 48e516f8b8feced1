// What the mouse and the keys do in a list box.
#include "widgets/lists/MListBoxBase.h"
#include "widgets/scrolling/MScrollBar.h"

bool MListBoxBase::ProcessEvent(const MSystemEvent& event) {
  // Past this line there is at least one item, so ItemIndexAt gives a valid index to the handlers.
  if (GetCount() == 0) return MControl::ProcessEvent(event);
  const MPoint point = ToOwn(event);
  switch (event.type) {
    case MSystemEvent::LeftDown: OnPress(event, point); return true;
    case MSystemEvent::MouseMove:
      if (selectOnMove) {
        // Every move counts as a press, but OnPress toggles check boxes only on a real LeftDown.
        OnPress(event, point);
      } else if (m_pressed && itemMovable) {
        DragItemsTo(ItemIndexAt(point.x, point.y));
      }
      return true;
    case MSystemEvent::LeftUp: return OnRelease(event, point) || MControl::ProcessEvent(event);
    case MSystemEvent::MouseWheel: OnWheel(event); return true;
    case MSystemEvent::KeyDown: return OnKeyDown(event) || MControl::ProcessEvent(event);
    // The release of a key that the list uses is kept from the base class as well, like its press.
    case MSystemEvent::KeyUp: return UsesKey(event.key) || MControl::ProcessEvent(event);
    default: return MControl::ProcessEvent(event);
  }
}

MStdCursor MListBoxBase::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  if (itemChecks && CountItems() > 0) {
    const int32_t index = ItemIndexAt(x, y);
    if (IsOnCheckBox(index, {x, y})) return GetFeatures(index).enabled ? MStdCursor::Link : MStdCursor::No;
  }
  return MControl::GetCursorAt(x, y, custom);
}

// --- Choosing

void MListBoxBase::SelectItemByUser(const MSystemEvent& event, int32_t index) {
  // The press has already selected, so a release changes nothing here. Indices beyond the list are
  // ignored too, which lets the keys and the wheel pass them unchecked.
  if (event.type == MSystemEvent::LeftUp || !IsValidIndex(index)) return;
  if (!multiSelect) return SetSelected(index, true);

  // A plain press on another item drops the old selection. On the current item it keeps it, so
  // that a drag can move all selected items together.
  if (index != m_current && !event.HasCtrl()) SelectAll(false, false);
  if (event.HasShift()) {
    SelectRangeUpTo(index);
  } else {
    if (event.HasCtrl() || index != m_current) SetItemSelected(index, !GetFeatures(index).selected, false);
    SetSelected(index, false);
  }
  Post(SelectEvent);
}

// The anchor stays where it is, so a later press with Shift spans from the same item: with the
// anchor at 2, a press on 5 selects 2 to 5, and one on 0 then selects 0 to 2.
void MListBoxBase::SelectRangeUpTo(int32_t index) {
  const int32_t last = std::min(std::max(m_anchor, index), CountItems() - 1);
  for (int32_t i = std::min(m_anchor, index); i <= last; ++i) GetFeatures(i).selected = true;
  m_current = index;
  Invalidate();
}

// --- Mouse

bool MListBoxBase::IsOnCheckBox(int32_t index, MPoint point) const {
  return ShowsCheckBox(index) && GetCheckBoxRect(index).Contains(point.x, point.y);
}

void MListBoxBase::OnPress(const MSystemEvent& event, MPoint point) {
  m_moved = false;
  if (!innerRect.Contains(point.x, point.y)) return;
  m_pressed = true;
  const int32_t index = ItemIndexAt(point.x, point.y);
  // A press on a check box toggles it and leaves the current item alone.
  if (event.type == MSystemEvent::LeftDown && IsOnCheckBox(index, point)) {
    ToggleCheck(index, true);
  } else if (!currentMustBeEnabled || GetFeatures(index).enabled) {
    SelectItemByUser(event, index);
  }
}

// It holds no lock: in a menu the release closes the window.
bool MListBoxBase::OnRelease(const MSystemEvent& event, MPoint point) {
  // The press ends before the item is passed on, because that may close the window; no member is
  // touched afterwards.
  EndPress();
  if (!innerRect.Contains(point.x, point.y)) return false;
  if (ItemIndexAt(point.x, point.y) == m_current) SelectItemByUser(event, m_current);
  return true;
}

// The release will never arrive, and the items must not go on following the pointer.
void MListBoxBase::OnCaptureLost() {
  EndPress();
  MControl::OnCaptureLost();
}

void MListBoxBase::EndPress() {
  // Both the release and a lost capture come through here, so a drag that has moved something is
  // concluded either way.
  if (m_moved) Post(MoveEndEvent);
  m_pressed = m_moved = false;
}

void MListBoxBase::OnWheel(const MSystemEvent& event) {
  if (selectOnMove) return;
  if (m_scrollBar.IsShowing()) {
    m_scrollBar.ProcessEvent(event);
  } else {
    // Without a scroll bar there is nothing to scroll, so the wheel moves the selection by whole
    // rows.
    SelectItemByUser(event, m_current - event.GetWheelSteps() * GetRowStep());
  }
}

void MListBoxBase::DragItemsTo(int32_t index) {
  if (index == m_current) return;
  // The distance is taken from m_current, which must keep the old place until the items have
  // moved.
  multiSelect ? MoveSelection(index - m_current) : MoveItem(m_current, index);
  m_current = m_anchor = index;
  EnsureVisible(index);
  // Measured heights move with their items, so other rows may fit now; a grid holds as many as
  // before.
  if (HasMeasuredRows()) UpdateLayout();
  Invalidate();
  Post(MoveEvent);
  m_moved = true;
}

// The selected items keep their order, and their gaps until they pack at the end of the list.
void MListBoxBase::MoveSelection(int32_t distance) {
  const int32_t count = CountItems();
  if (distance < 0) {
    // Moving up goes from the front, moving down from the back: each move then shifts only places
    // already passed, and the indices still to come stay right. With 1 and 4 selected and a
    // distance of -2, 1 stops at 0 and 4 goes to 2; `limit` keeps later items from passing those
    // already placed.
    for (int32_t from = 0, limit = 0; from < count; ++from) {
      if (!GetFeatures(from).selected) continue;
      limit = std::max(from + distance, limit);
      MoveItem(from, limit++);
    }
  } else {
    for (int32_t from = count - 1, limit = count - 1; from >= 0; --from) {
      if (!GetFeatures(from).selected) continue;
      limit = std::min(from + distance, limit);
      MoveItem(from, limit--);
    }
  }
}

// --- Keys

bool MListBoxBase::OnKeyDown(const MSystemEvent& event) {
  const auto moveTo = [&](int32_t index) {
    // Without a current item, any of these keys starts at the first visible one.
    SelectItemByUser(event, m_current == kNone ? m_firstVisible : index);
    return true;
  };
  switch (event.key) {
    case VK_UP: return moveTo(m_current - GetRowStep());
    case VK_DOWN: return moveTo(m_current + GetRowStep());
    // With one column the key is used up without effect.
    case VK_LEFT: return m_columnCount == 1 || moveTo(GetIndexBeside(-1));
    case VK_RIGHT: return m_columnCount == 1 || moveTo(GetIndexBeside(1));
    case VK_PRIOR: return moveTo(m_current - m_visibleCount);
    case VK_NEXT: return moveTo(m_current + m_visibleCount);
    case VK_HOME: return moveTo(0);
    case VK_END: return moveTo(GetCount() - 1);
    case VK_RETURN:
      if (multiSelect) {
        SetItemSelected(m_current, !GetFeatures(m_current).selected, true);
      } else if (ShowsCheckBox(m_current)) {
        ToggleCheck(m_current, true);
      } else {
        return Post(EnterEvent);
      }
      return true;
    case VK_SPACE:
      if (!ShowsCheckBox(m_current)) return false;
      ToggleCheck(m_current, true);
      return true;
    case 'A':
      if (!multiSelect || !event.HasCtrl()) return false;
      SelectAll(true, true);
      return true;
    default: return false;
  }
}

// This must agree with OnKeyDown. The range works because the codes from VK_PRIOR to VK_DOWN are
// contiguous and cover paging, Home, End and the arrows.
bool MListBoxBase::UsesKey(int32_t key) const {
  if (key == VK_SPACE) return ShowsCheckBox(m_current);
  if (key == VK_RETURN) return multiSelect || ShowsCheckBox(m_current) || EnterEvent.HasHandlers();
  return key >= VK_PRIOR && key <= VK_DOWN;
}

// The item in the column to the left (-1) or to the right (1) of the current one.
int32_t MListBoxBase::GetIndexBeside(int32_t direction) const {
  if (!HasMeasuredRows()) return m_current + direction;
  const MRect row = GetItemRect(m_current);
  // In the outermost columns there is no neighbour, so the key goes to the first or last item in
  // view.
  if (direction < 0 && row.left < innerRect.left + m_columnWidth) return m_firstVisible;
  if (direction > 0 && row.right > innerRect.right - m_columnWidth) return m_firstVisible + m_visibleCount - 1;
  // Aims at the middle of the next column, level with the top of the row: for a row from 0 to 99
  // and a column width of 100, going right looks at x = 149.
  return ItemIndexAt((row.left + row.right) / 2 + direction * m_columnWidth, row.top);
}
