// The list box's selection, check boxes, settings, saved state and help.
#include "widgets/lists/MListBoxBase.h"

#include "core/text/Translate.h"
#include "gui/layouts/MLayoutSide.h"
#include "gui/style/MStyle.h"
#include "gui/xml/attributes.h"
#include "widgets/builtInHelp.h"
#include "widgets/scrolling/MScrollBar.h"

// The default height is stored without the zoom, because GetItemHeight applies it unless
// unscaledItemHeight is set. While this constructor runs, CountItems is the one of this class and
// answers 0.
MListBoxBase::MListBoxBase(MControl* parentControl, const MString& listName)
    : MControl(parentControl, listName),
      m_scrollBar(Add<MScrollBar>("VScrollBar", MOrientation::Vertical)),
      m_itemHeight(GetUnzoomedRowHeight(GetStyle(), MStdMetric::DefaultListBoxItemHeight)) {
  controlType = MControlType::ListBox;
  m_scrollBar.changeEvent.Connect(this, &MListBoxBase::OnScrollBarChange);
  AddLayout<MLayoutRight>().AddControl(m_scrollBar);
  SetStyleDefaultSize();
}

bool MListBoxBase::Post(MEvent<MOnNotifyParams>& event) { return event.Post(&g_EventProcessor, {nullptr, this}); }

// --- Items

int32_t MListBoxBase::GetCount() const { return CountItems(); }

// Looks through the list once: an exact match ends the search, while the first item that differs
// in case only is kept for the end. With "Bass" and "bass", looking for "bass" gives 1 and looking
// for "BASS" gives 0.
int32_t MListBoxBase::FindItem(const MString& text) const {
  if (text.IsEmpty()) return -1;
  int32_t alike = -1;
  for (int32_t i = 0; i < CountItems(); ++i) {
    const MString own = GetItemText(i);
    if (own == text) return i;
    if (alike < 0 && MLocale::CompareNoCase(own, text) == 0) alike = i;
  }
  return alike;
}

MString MListBoxBase::GetCurrentItemText() const {
  return IsValidIndex(m_current) && HasUsableText(m_current) ? GetItemText(m_current) : MString();
}

// --- Selection

void MListBoxBase::SetSelected(int32_t index, bool notify) {
  // Choosing the current item again ends here, so it neither posts an event nor scrolls the item
  // back into view. As m_current starts at 0, this holds for the first item of a new list too.
  if (!IsValidIndex(index) || index == m_current) return;
  const int32_t previous = m_current;
  m_current = m_anchor = index;
  if (HasMeasuredRows()) {
    Invalidate();  // cheaper than finding the two rows
  } else {
    RepaintItem(previous);
    RepaintItem(index);
  }
  EnsureVisible(index);
  if (notify) Post(SelectEvent);
}

void MListBoxBase::SelectOnly(int32_t index, bool notify) {
  if (!multiSelect) return SetSelected(index, notify);
  // Tested before the steps below, as SelectAll would otherwise clear the selection for an index
  // that does not exist.
  if (!IsValidIndex(index)) return;
  // These three steps post one event at most: the first two are silent, and as SelectAll has just
  // cleared the flags, the last one finds a change even if this item was the only selected one
  // before.
  SetSelected(index, false);
  SelectAll(false, false);
  SetItemSelected(index, true, notify);
}

void MListBoxBase::SelectNone() {
  m_current = kNone;
  m_anchor = 0;
  Invalidate();
}

void MListBoxBase::SetItemSelected(int32_t index, bool selected, bool notify) {
  if (!multiSelect || !IsValidIndex(index) || GetFeatures(index).selected == selected) return;
  GetFeatures(index).selected = selected;
  RepaintItem(index);
  if (notify) Post(SelectEvent);
}

void MListBoxBase::SelectAll(bool selected, bool notify) {
  if (!multiSelect) return;
  for (int32_t i = 0; i < CountItems(); ++i) GetFeatures(i).selected = selected;
  // One event stands for the whole change, and it is posted even when no flag differed.
  if (notify) Post(SelectEvent);
  Invalidate();
}

int32_t MListBoxBase::GetFirstSelected() const {
  for (int32_t i = 0; i < CountItems(); ++i) {
    if (GetFeatures(i).selected) return i;
  }
  return -1;
}

// --- Check boxes

void MListBoxBase::SetItemCheck(int32_t index, MCheckBoxState state, bool notify) {
  // An equal state is dropped, so a handler that sets the same check again does not cause another
  // event.
  if (!IsValidIndex(index) || GetCheck(index) == state) return;
  StoreCheck(index, state);
  RepaintItem(index);
  if (notify) PostCheckEvent(index);
}

void MListBoxBase::SetCheckOfSelected(MCheckBoxState state, bool notify) {
  if (!multiSelect) return;
  for (int32_t i = 0; i < CountItems(); ++i) {
    if (GetFeatures(i).selected && GetFeatures(i).enabled) SetItemCheck(i, state, notify);
  }
  Invalidate();
}

void MListBoxBase::ToggleCheck(int32_t index, bool notify) {
  if (!IsValidIndex(index)) return;
  // The new state comes from the item at index alone and is then given to the whole selection.
  // With items 1 (Off) and 2 (On) selected and enabled, a toggle of item 1 sets both to
  // ToggledCheckState(Off), however item 2 stood.
  const MCheckBoxState state = ToggledCheckState(GetCheck(index));
  if (multiSelect && GetFeatures(index).selected) {
    SetCheckOfSelected(state, notify);
  } else if (GetFeatures(index).enabled) {
    SetItemCheck(index, state, notify);
  }
}

void MListBoxBase::ClearItemStates() {
  for (int32_t i = 0; i < CountItems(); ++i) ClearItemState(i);
}

// Writes past SetItemCheck and SetItemSelected, so there is neither an event nor a repaint. The
// index must be valid.
void MListBoxBase::ClearItemState(int32_t index) {
  StoreCheck(index, MCheckBoxState::Off);
  GetFeatures(index).selected = false;
}

// --- Settings

void MListBoxBase::SetItemHeight(int32_t height) {
  if (std::exchange(m_itemHeight, height) != height) ActualiseIfRealized();
}

int32_t MListBoxBase::GetItemHeight() const {
  // Answered before std::max, which would turn kMeasuredRows, a 0, into a row of one pixel.
  if (HasMeasuredRows()) return kMeasuredRows;
  // A height that scales down to 0 becomes 1, so a fixed height is never taken for kMeasuredRows.
  return std::max(1, unscaledItemHeight ? m_itemHeight : GetStyle().ScaleY(m_itemHeight));
}

void MListBoxBase::SetColumnCount(int32_t count) {
  // Clamped before the comparison: a 0 given to a list of one column becomes 1 and changes
  // nothing.
  count = std::max(1, count);
  if (std::exchange(m_columnCount, count) != count) ActualiseIfRealized();
}

void MListBoxBase::SetColumnWidth(int32_t width) { m_columnWidth = std::max(1, width); }

void MListBoxBase::SetComputeColumnCount(bool compute) {
  if (std::exchange(m_computeColumnCount, compute) != compute) ActualiseIfRealized();
}

void MListBoxBase::ActualiseIfRealized() {
  if (root->flags.realized) Actualise();
}

void MListBoxBase::LoadFromXML(MXMLItem& element) {
  MControl::LoadFromXML(element);
  ReadAttribute(element, "multiselect", multiSelect);
  ReadAttribute(element, "selectonmove", selectOnMove);
  ReadAttribute(element, "itemchecks", itemChecks);
  ReadAttribute(element, "itemmovable", itemMovable);
  ReadSizeAttribute(element, "itemheight", m_itemHeight);
  ReadCountAttribute(element, "columncount", 1, m_columnCount);
  ReadSizeAttribute(element, "columnwidth", m_columnWidth);
  // The attribute was read straight into the member, so the setter is called to apply its lower
  // limit of 1.
  SetColumnWidth(m_columnWidth);
  if (const auto compute = FindIntAttribute(element, "computecolumncount")) SetComputeColumnCount(*compute != 0);
  ReadCountAttribute(element, "minvisiblerows", 0, minVisibleRows);
  // Counts only for an item that is already in the list, since SetSelected ignores other indices.
  if (const auto index = FindIntAttribute(element, "selected")) SetSelected(*index, false);
}

// --- Saved state

bool MListBoxBase::SaveState(MXMLItem& state) {
  bool written = MControl::SaveState(state);
  // An item without a text is left out, because FindItem could not find it again. The text is
  // saved instead of the index, so the item is recognised after the order has changed.
  if (IsValidIndex(m_current) && !GetItemText(m_current).IsEmpty()) {
    state.SetAttribute("selected", GetItemText(m_current));
    written = true;
  }
  for (int32_t i = 0; (itemChecks || multiSelect) && i < CountItems(); ++i) {
    const bool checked = itemChecks && GetCheck(i) != MCheckBoxState::Off;
    const bool selected = multiSelect && GetFeatures(i).selected;
    if (!(checked || selected) || GetItemText(i).IsEmpty()) continue;
    MXMLItem& item = *state.AddSubItem("item");
    item.SetAttribute("id", GetItemText(i));
    if (checked) item.SetAttributeInt("check", static_cast<int32_t>(GetCheck(i)));
    if (selected) item.SetAttributeInt("selected", 1);
    written = true;
  }
  return written;
}

void MListBoxBase::LoadState(MXMLItem& state) {
  MControl::LoadState(state);
  // The state says nothing about an item without a text, whose tick may well be the live setting of something.
  for (int32_t i = 0; i < CountItems(); ++i) {
    if (!GetItemText(i).IsEmpty()) ClearItemState(i);
  }
  // Without a saved text FindItem gives -1, which SetSelected ignores, so the current item stays.
  SetSelected(FindItem(state.GetAttributeDefault("selected", "")), true);
  for (MXMLItemIterator items(&state, "item"); MXMLItem* item = items.Next();) {
    const int32_t index = FindItem(item->GetAttributeDefault("id", ""));
    if (index < 0) continue;
    // A saved check is applied only where the list shows a box now; a missing number counts as 0.
    if (ShowsCheckBox(index))
      SetItemCheck(index, CheckStateFromNumber(FindIntAttribute(*item, "check").value_or(0)), true);
    SetItemSelected(index, FindIntAttribute(*item, "selected").value_or(0) != 0, true);
  }
  // The scroll bar has just loaded a range of its own.
  ActualiseIfRealized();
}

// --- Help

void MListBoxBase::FillHelp(MXMLItem& help) {
  MControl::FillHelp(help);
  help.SetAttribute("controlname", Translate(multiSelect ? "Multi-selection listbox" : "Listbox"));
  AddUsageHelp(
      help,
      {"<control>Left mouse button</control> selects an item. If you click on a check-box, the item will be "
       "checked/unchecked.",
       UsageIf(itemMovable,
               "<control>Left mouse button drag</control> changes the order of items by moving selected item(s)."),
       "<control>Mouse-wheel</control> scrolls the view.",
       "<control>Arrow keys</control>, <control>page-up</control> and <control>page-down</control> move the "
       "selection.",
       "<control>Space</control> checks or unchecks selected item(s).",
       "<control>Home</control> key selects the first item, <control>End</control> selects the last one.",
       UsageIf(multiSelect, "<control>Click with Ctrl</control> switches items selection state."),
       UsageIf(multiSelect,
               "<control>Click with Shift</control> selects all items from the clicked one to the selected one.")});
}
