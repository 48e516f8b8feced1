// What a tree control remembers between two openings of its window. Nodes are named by their identifiers:
//
//   <tree open="1">
//     <selected><item id="Drums"/><item id="Kick"/></selected>      paths are flat, from the outside in
//     <firstvisible/>
//     <item id="Drums" open="1"><item id="Kick" check="1"/></item>
//   </tree>
#include "core/containers/MStringList.h"
#include "core/text/paths.h"
#include "gui/xml/attributes.h"
#include "widgets/trees/MTreeControlBase.h"

namespace {

// Goes up to the root first and writes on the way back, which puts the outer nodes first. The root
// itself is left out, as loading starts from it.
void AppendPath(const MTreeItem& item, MXMLItem& path) {
  if (!item.GetParent()) return;
  AppendPath(*item.GetParent(), path);
  if (!item.GetIdentifier().IsEmpty()) path.AddSubItem("item")->SetAttribute("id", item.GetIdentifier());
}

bool StoreItemPath(const MTreeItem* item, MXMLItem& state, const MString& pathName) {
  if (!item) return false;
  MXMLItem& path = *state.AddSubItem(pathName);
  AppendPath(*item, path);
  return !path.GetSubItems().IsEmpty();
}

void ClearItemState(MTreeItem& item) {
  item.SetCheck(MCheckBoxState::Off);
  item.SetOpen(false);
  // Children not read yet are left unread instead of being computed just to be cleared.
  if (!item.AreChildrenRead()) return;
  for (MTreeItem* child : item.GetChildren()) ClearItemState(*child);
}

}  // namespace

bool MTreeControlBase::SaveState(MXMLItem& state) {
  state.Clear();
  bool written = MControl::SaveState(state);
  written |= StoreItemPath(m_selected, state, "selected");
  written |= StoreItemPath(GetFirstVisibleItem(), state, "firstvisible");
  if (m_root) {
    // The children of a hidden root are rows even while it is closed; opening it makes
    // StoreItemState go down to them and record it as open.
    if (!showRoot) m_root->SetOpen(true);
    StoreItemState(*m_root, state);
  }
  return written;
}

bool MTreeControlBase::StoreCheck(const MTreeItem& item, MXMLItem& element) const {
  const bool checked = itemChecks && item.GetCheck() != MCheckBoxState::Off;
  if (checked) element.SetAttribute("check", "1");
  return checked;
}

bool MTreeControlBase::StoreItemState(MTreeItem& item, MXMLItem& element) {
  bool written = StoreCheck(item, element);
  if (item.IsOpen()) {
    element.SetAttribute("open", "1");
    written = true;
  } else if (!itemChecks || !item.AreChildrenRead()) {
    // A closed node may still have checked nodes below, so it is searched when there are check
    // boxes, but not if that would mean reading its children first.
    return written;
  }
  for (MTreeItem* child : item.GetChildren()) {
    if (child->GetIdentifier().IsEmpty()) continue;
    auto childElement = std::make_unique<MXMLItem>("item");
    // Attached only if it holds something: a closed child with no checks on or below it leaves no
    // element, and LoadState treats missing nodes as closed and unchecked.
    if (!StoreItemState(*child, *childElement)) continue;
    childElement->SetAttribute("id", child->GetIdentifier());
    element.AddSubItem(std::move(childElement));
    written = true;
  }
  return written;
}

void MTreeControlBase::LoadState(MXMLItem& state) {
  MControl::LoadState(state);
  if (!m_root) return;
  // Cleared first, so that SetSelectedItem below sees a change and posts its event even if the
  // same node is selected again.
  m_selected = m_firstVisible = nullptr;
  ClearItemState(*m_root);
  LoadItemState(*m_root, state);
  SetSelectedItem(LoadItemPath(state, "selected"), true);
  MTreeItem* top = LoadItemPath(state, "firstvisible");
  // A missing or broken path can lead to the root; when that is hidden, null lets the first row be
  // the top.
  m_firstVisible = IsHiddenRoot(top) ? nullptr : top;
  if (root->flags.realized) Actualise();
}

void MTreeControlBase::LoadItemState(MTreeItem& item, MXMLItem& element) {
  if (itemChecks) item.SetCheck(CheckStateFromNumber(FindIntAttribute(element, "check").value_or(0)));
  item.SetOpen(FindIntAttribute(element, "open").value_or(0) != 0);
  for (MXMLItemIterator items(&element, "item"); MXMLItem* childElement = items.Next();) {
    MTreeItem* child = item.FindChild(childElement->GetAttributeDefault("id", ""));
    if (child) LoadItemState(*child, *childElement);
  }
}

// Works on a saved state alone, without the nodes. Open nodes below a closed one are not listed,
// since the walk goes no deeper there.
void MTreeControlBase::ListOpenItems(MXMLItem& state, const MString& path, MStringList& paths) {
  if (FindIntAttribute(state, "open").value_or(0) == 0) return;
  paths.Append(path);
  for (MXMLItem* child : state.GetSubItems()) {
    const MString* id = child->name == "item" ? child->FindAttribute("id") : nullptr;
    if (id) ListOpenItems(*child, CombinePath(path, *id), paths);
  }
}

// As far as the path still leads.
MTreeItem* MTreeControlBase::LoadItemPath(const MXMLItem& state, const MString& pathName) const {
  MTreeItem* item = m_root;
  MXMLItem* path = state.FindSubItem(pathName);
  if (!path) return item;
  for (MXMLItemIterator steps(path, "item"); MXMLItem* step = steps.Next();) {
    MTreeItem* child = item->FindChild(step->GetAttributeDefault("id", ""));
    // If Drums still exists but Kick does not, the path Drums, Kick gives Drums; with no path at
    // all the answer is the root.
    if (!child) break;
    item = child;
  }
  return item;
}
