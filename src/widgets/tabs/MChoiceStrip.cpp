/*
 * Finds the item under the pointer, moves the selection by clicks and arrow keys, and saves its
 * index. A change goes through SetSelection, which limits the index and lets the derived class
 * react in OnSelectionChange before the changeEvent is posted.
 */
#include "widgets/tabs/MChoiceStrip.h"

#include "gui/xml/attributes.h"

MChoiceStrip::MChoiceStrip(MControl* parent, const MString& name) : MControl(parent, name) {
  flags.highlightOnHover = true;
}

int32_t MChoiceStrip::ItemIndexAt(int32_t x, int32_t y) const {
  for (int32_t i = 0; i < GetItemCount(); ++i) {
    if (GetItemRect(i).Contains(x, y)) return i;
  }
  return kNoItem;
}

void MChoiceStrip::SetSelection(const MValueRef<int32_t>& selection, bool notify) {
  if (!m_selection.Bind(selection)) return;
  // With 3 items an index of 7 becomes 2; without items it becomes 0.
  m_selection.Set(ClampIndex(GetSelection()));
  OnSelectionChange();
  if (notify) PostChangeEvent();
}

void MChoiceStrip::SetHoveredItem(int32_t index) {
  if (std::exchange(m_hoveredItem, index) != index) Invalidate();
}

bool MChoiceStrip::ProcessEvent(const MSystemEvent& event) {
  const auto [x, y] = ToOwn(event);
  switch (event.type) {
    case MSystemEvent::LeftDown:
      // An item's rectangle may reach beyond the client area, so the click has to be inside both.
      if (const int32_t index = ItemIndexAt(x, y); index != kNoItem && clientRect.Contains(x, y)) {
        index == GetSelection() && choosesAgain ? PostChangeEvent() : SetSelection(index, true);
      }
      [[fallthrough]];
    // After a click the item is looked up again, because the choice may have scrolled the items.
    case MSystemEvent::MouseMove: SetHoveredItem(ItemIndexAt(x, y)); return true;
    case MSystemEvent::MouseLeave: SetHoveredItem(kNoItem); return true;
    case MSystemEvent::KeyDown:
    case MSystemEvent::KeyUp:
      if (event.key != VK_LEFT && event.key != VK_RIGHT) break;
      if (event.type == MSystemEvent::KeyDown) {
        SetSelection(ClampIndex(GetSelection() + (event.key == VK_LEFT ? -1 : 1)), true);
      }
      return true;
    default: break;
  }
  return MControl::ProcessEvent(event);
}

bool MChoiceStrip::SaveState(MXMLItem& state) {
  MControl::SaveState(state);
  state.SetAttributeInt("selected", GetSelection());
  return true;
}

void MChoiceStrip::LoadState(MXMLItem& state) {
  MControl::LoadState(state);
  SetSelection(ClampIndex(FindIntAttribute(state, "selected").value_or(GetSelection())));
}
