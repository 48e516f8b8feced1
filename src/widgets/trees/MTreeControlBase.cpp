// The tree control's rows, selection, opening and closing, and scrolling.
#include "widgets/trees/MTreeControlBase.h"

#include "gui/layouts/MLayoutSide.h"
#include "gui/style/MStyle.h"
#include "gui/xml/attributes.h"
#include "widgets/scrolling/MScrollBar.h"

namespace {

// False for an open node without children, so callers can take the first or last child without
// asking.
bool ShowsChildren(MTreeItem& item) { return item.IsOpen() && !item.GetChildren().IsEmpty(); }

MTreeItem* GetLastChild(MTreeItem& item) {
  const MOwnedList<MTreeItem>& children = item.GetChildren();
  return children.IsEmpty() ? nullptr : children[children.Count() - 1];
}

void OpenSubtree(MTreeItem& item, bool open) {
  item.SetOpen(open);
  // Opening reads children that are not read yet; closing leaves them unread.
  if (!open && !item.AreChildrenRead()) return;
  for (MTreeItem* child : item.GetChildren()) OpenSubtree(*child, open);
}

}  // namespace

MTreeControlBase::MTreeControlBase(MControl* parentControl, const MString& treeName)
    : MControl(parentControl, treeName),
      m_scrollBar(Add<MScrollBar>("VScrollBar", MOrientation::Vertical)),
      m_itemHeight(GetUnzoomedRowHeight(GetStyle(), MStdMetric::DefaultTreeItemHeight)) {
  controlType = MControlType::TreeControl;
  flags.showsPressed = false;
  m_scrollBar.changeEvent.Connect(this, &MTreeControlBase::OnScrollBarChange);
  AddLayout<MLayoutRight>().AddControl(m_scrollBar);
  SetStyleDefaultSize();
}

MTreeControlBase::~MTreeControlBase() {
  if (!m_root) return;
  // A root owned elsewhere can outlive the control and must not point back to it.
  m_root->m_control = nullptr;
  if (m_ownsRoot) delete m_root;
}

void MTreeControlBase::LoadFromXML(MXMLItem& element) {
  MControl::LoadFromXML(element);
  ReadAttribute(element, "showroot", showRoot);
  ReadAttribute(element, "itemchecks", itemChecks);
  ReadSizeAttribute(element, "itemheight", m_itemHeight);
  ReadCountAttribute(element, "minvisiblerows", 0, minVisibleRows);
}

void MTreeControlBase::Post(MEvent<MOnNotifyParams>& event) { event.Post(&g_EventProcessor, {nullptr, this}); }

// --- The nodes

void MTreeControlBase::ReplaceRoot(MTreeItem* newRoot, bool owned) {
  // Without this, an owned root handed in again would be deleted below and then kept.
  if (newRoot == m_root) return;
  if (m_root) {
    // Deleted at the end of the block, after ForgetRoot has cleared the pointers into it.
    const std::unique_ptr<MTreeItem> previous(m_ownsRoot ? m_root : nullptr);
    ForgetRoot();
  }
  m_root = newRoot;
  m_ownsRoot = owned;
  m_rowsAreCounted = false;
  if (m_root) m_root->m_control = this;
  if (root->flags.realized) Actualise();
}

void MTreeControlBase::ForgetRoot() {
  ForgetItems(*m_root, true);
  std::exchange(m_root, nullptr)->m_control = nullptr;
}

void MTreeControlBase::ForgetItems(const MTreeItem& top, bool includingTop) {
  for (MTreeItem** kept : {&m_selected, &m_firstVisible}) {
    // With includingTop false the node itself stays and may remain selected; pointers to nodes
    // below it are cleared.
    if (top.Contains(*kept) && (includingTop || *kept != &top)) *kept = nullptr;
  }
  m_rowsAreCounted = false;
  CancelItemEvents();
}

void MTreeControlBase::RemoveItem(MTreeItem* item, bool notify) {
  if (!item) return;
  if (item == m_root) {
    // Done here because ReplaceRoot clears the selection without an event.
    SetSelectedItem(nullptr, notify);
    return ReplaceRoot(nullptr, false);
  }
  if (item->Contains(m_selected)) {
    MTreeItem* before = item->GetPrevious();
    while (before && GetLastChild(*before)) before = GetLastChild(*before);
    SetSelectedItem(before ? before : item->GetParent(), notify);
  }
  item->GetParent()->DeleteChild(item);
  Actualise();
}

MString MTreeControlBase::GetItemPath(const MTreeItem* item) const { return item ? item->GetNodePath() : MString(); }

// --- Rows

const std::vector<MTreeItem*>& MTreeControlBase::GetRows() {
  // The list is rebuilt when nodes have changed or when showRoot, a plain field set without
  // notice, differs from the last count.
  if (m_rowsAreCounted && m_rowsIncludeRoot == showRoot) return m_rows;
  m_rows.clear();
  MTreeItem* item = m_root;
  if (m_root && !showRoot) item = m_root->GetChildren().IsEmpty() ? nullptr : m_root->GetChildren()[0];
  for (; item; item = GetNextVisibleItem(item)) {
    // Lets GetItemIndex find a node's row without a search.
    item->m_row = static_cast<int32_t>(m_rows.size());
    m_rows.push_back(item);
  }
  m_rowsAreCounted = true;  // only now: the walk itself adds the children that are computed
  m_rowsIncludeRoot = showRoot;
  return m_rows;
}

int32_t MTreeControlBase::CountRows() { return static_cast<int32_t>(GetRows().size()); }

MTreeItem* MTreeControlBase::GetItemByIndex(int32_t index) {
  // CountRows brings m_rows up to date before it is read.
  return index >= 0 && index < CountRows() ? m_rows[index] : nullptr;
}

int32_t MTreeControlBase::GetItemIndex(const MTreeItem* item) {
  GetRows();
  // A node closed away keeps its old m_row: if that says 7 but row 7 now holds another node, the
  // answer is -1.
  return item && GetItemByIndex(item->m_row) == item ? item->m_row : -1;
}

MTreeItem* MTreeControlBase::GetNextVisibleItem(MTreeItem* item) {
  if (item && ShowsChildren(*item)) return item->GetChildren()[0];
  while (item && !item->GetNext()) item = item->GetParent();
  // After the last child of a subtree this is the next sibling of the nearest ancestor that has
  // one; null after the last row.
  return item ? item->GetNext() : nullptr;
}

MTreeItem* MTreeControlBase::GetPreviousVisibleItem(MTreeItem* item) {
  if (!item) return nullptr;
  MTreeItem* previous = item->GetPrevious();
  // May be the hidden root, which GetNeighbour turns into null.
  if (!previous) return item->GetParent();
  while (ShowsChildren(*previous)) previous = GetLastChild(*previous);
  return previous;
}

// --- Changes

void MTreeControlBase::SetSelectedItem(MTreeItem* item, bool notify) {
  if (item == m_selected) return;
  InvalidateItem(std::exchange(m_selected, item));
  InvalidateItem(item);
  if (notify) Post(SelectEvent);
}

void MTreeControlBase::ToggleOpen(MTreeItem* item) {
  if (!item || item->IsLeaf()) return;
  if (item->IsOpen()) {
    CloseItem(*item);
  } else {
    if (!MayOpen(*item)) return;
    item->SetOpen(true);
    // As many of the new rows as fit below it.
    EnsureVisible(GetLastChild(*item));
    // Comes last, so that the opened item stays in view when it has more children than fit. With
    // 10 visible rows, an item in row 5 and 30 children, the first call puts row 26 on top to show
    // the last child in row 35, and this one scrolls back to row 5.
    EnsureVisible(item);
  }
  Actualise();
  PostOpenEvent(*item);
}

void MTreeControlBase::CloseItem(MTreeItem& item) {
  // A selection that would vanish moves up to the closed item, without a select event.
  if (item.Contains(m_selected)) m_selected = &item;
  item.SetOpen(false);
}

void MTreeControlBase::OpenParents(MTreeItem* item, bool open) {
  if (!item) return;
  for (MTreeItem* above = item->GetParent(); above; above = above->GetParent()) above->SetOpen(open);
  Invalidate();
}

void MTreeControlBase::OpenAll(MTreeItem* item, bool open) {
  if (!item) return;
  // Moves the selection out first; OpenSubtree alone would leave it on a node no longer shown.
  if (!open) CloseItem(*item);
  OpenSubtree(*item, open);
  Actualise();
}

void MTreeControlBase::ToggleCheck(MTreeItem* item) {
  if (!item || !item->enabled) return;
  item->SetCheck(ToggledCheckState(item->GetCheck()));
  InvalidateItem(item);
  PostCheckEvent(*item);
}

// --- Scrolling

void MTreeControlBase::SetItemHeight(int32_t height) {
  if (std::exchange(m_itemHeight, height) == height || !root->flags.realized) return;
  m_selected = m_firstVisible = nullptr;
  Actualise();
}

// At least 1, since GetItemAt and GetVisibleRowCount divide by it.
int32_t MTreeControlBase::GetItemHeight() const { return std::max(1, ScaleY(m_itemHeight)); }

int32_t MTreeControlBase::GetVisibleRowCount() const { return std::max(0, innerRect.Height()) / GetItemHeight(); }

MSize MTreeControlBase::GetMinimalContentSize() { return {0, GetItemHeight() * minVisibleRows}; }

void MTreeControlBase::Realign() {
  MControl::Realign();
  UpdateScrolling();
  // Set after UpdateScrolling, so that the first layout with room for a row still scrolls to the
  // selection.
  if (GetVisibleRowCount() > 0) m_hasHadRoom = true;
}

void MTreeControlBase::Actualise() {
  UpdateScrolling();
  Invalidate();
}

// A top row that has been closed away counts as the first one.
int32_t MTreeControlBase::GetFirstVisibleIndex() { return std::max(0, GetItemIndex(m_firstVisible)); }

MTreeItem* MTreeControlBase::GetFirstVisibleItem() {
  // Before the first layout it is only remembered, and need not be a row yet.
  if (m_firstVisible && innerRect.Height() <= 0) return m_firstVisible;
  return GetItemByIndex(GetFirstVisibleIndex());
}

void MTreeControlBase::UpdateScrolling() {
  if (innerRect.Height() <= 0) return;
  // Taken before the next line fills in a selection. Later layouts do not scroll to an existing
  // selection, so it may stay out of view.
  const bool showSelection = !m_selected || !m_hasHadRoom;
  if (!m_selected) m_selected = GetFirstItem();
  if (GetVisibleRowCount() == 0) return;
  FillView();
  // If this scrolls, Actualise calls UpdateScrolling again; the row is in view by then, so the
  // nesting ends there.
  if (showSelection) EnsureVisible(m_selected);
  m_scrollBar.SetRange(0, CountRows() - 1, GetFirstVisibleIndex(), GetVisibleRowCount(), false);
}

// No room stays empty below the last row while earlier ones are out of view.
void MTreeControlBase::FillView() {
  // With 20 rows, 8 visible and row 15 on top, min(15, 12) makes row 12 the top. With fewer rows
  // than fit the difference is negative and 0 is taken.
  m_firstVisible = GetItemByIndex(std::max(0, std::min(GetFirstVisibleIndex(), CountRows() - GetVisibleRowCount())));
}

void MTreeControlBase::SetFirstVisibleItem(MTreeItem* item) {
  if (innerRect.Height() <= 0 || !m_root || !m_root->Contains(item) || IsHiddenRoot(item)) return;
  if (item == GetFirstVisibleItem()) return;
  m_firstVisible = item;
  // Must come before Actualise: inside a closed parent the node is no row, and FillView would put
  // row 0 on top instead.
  OpenParents(item, true);
  Actualise();
  Post(ScrollEvent);
}

void MTreeControlBase::EnsureVisible(MTreeItem* item) {
  if (!item || innerRect.Height() <= 0) return;
  const int32_t index = GetItemIndex(item);
  const int32_t rows = std::max(1, GetVisibleRowCount());
  if (index < GetFirstVisibleIndex()) {
    // A node inside a closed parent has index -1 and so comes here too, where its parents get
    // opened.
    SetFirstVisibleItem(item);
  } else if (index >= GetFirstVisibleIndex() + rows) {
    // Scrolls no further than needed: for row 25 with 10 visible, row 16 goes on top and 25
    // becomes the last whole row.
    SetFirstVisibleItem(GetItemByIndex(index - rows + 1));
  }
}

void MTreeControlBase::OnScrollBarChange(MOnNotifyParams*) {
  // The range set in UpdateScrolling counts rows, so the position is a row index.
  SetFirstVisibleItem(GetItemByIndex(m_scrollBar.GetScrollPosition()));
}
