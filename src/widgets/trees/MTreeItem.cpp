/*
 * Links a node with its children and reads computed ones when they are first asked for.
 * GetChildren is the way in: it runs LoadChildren, whose AddChild calls append and link, and after
 * a release the next call reads again. The control is known to the root alone, so a change climbs
 * the parents to mark the rows as uncounted, or to make the control forget nodes before they are
 * deleted.
 */
#include "widgets/trees/MTreeItem.h"

#include "core/text/paths.h"
#include "widgets/trees/MTreeControlBase.h"

MTreeItem::~MTreeItem() {
  if (m_control) m_control->ForgetRoot();
}

// --- Its place

int32_t MTreeItem::GetDepth() const {
  int32_t depth = 0;
  for (const MTreeItem* item = m_parent; item; item = item->m_parent) ++depth;
  return depth;
}

bool MTreeItem::Contains(const MTreeItem* other) const {
  while (other && other != this) other = other->m_parent;
  return other != nullptr;
}

MString MTreeItem::GetNodePath() const {
  return m_parent ? CombinePath(m_parent->GetNodePath(), GetIdentifier()) : MString();
}

MTreeControlBase* MTreeItem::FindControl() const {
  const MTreeItem* root = this;
  while (root->m_parent) root = root->m_parent;
  return root->m_control;
}

void MTreeItem::NoteNewShape() {
  if (MTreeControlBase* control = FindControl()) control->m_rowsAreCounted = false;
}

// --- Its children

const MOwnedList<MTreeItem>& MTreeItem::GetChildren() {
  if (!m_childrenRead) {
    DeleteChildren();
    // Set before loading: LoadChildren calls AddChild, which calls GetChildren again and would
    // otherwise recurse without end.
    m_childrenRead = true;
    try {
      LoadChildren();
    } catch (const MException&) {
      // It keeps its expand box, and the next opening tries again.
      SetOpen(false);
      // Must follow SetOpen, which drops what was read so far and resets m_knownEmpty.
      m_knownEmpty = false;
    }
  }
  return m_children;
}

bool MTreeItem::IsLeaf() {
  if (m_childrenRead) return m_children.IsEmpty();
  if (!m_knownEmpty) {
    try {
      m_knownEmpty = ProbeIsEmpty();
    } catch (const MException&) {
      // A failed probe counts as not empty and, like any answer, is kept until ReleaseChildren.
      m_knownEmpty = false;
    }
  }
  return *m_knownEmpty;
}

int32_t MTreeItem::FindChildIndex(const MString& identifier) {
  if (identifier.IsEmpty()) return -1;
  int32_t alike = -1;
  const MOwnedList<MTreeItem>& children = GetChildren();
  for (int32_t i = 0; i < children.Count(); ++i) {
    const MString own = children[i]->GetIdentifier();
    if (MLocale::CompareNoCase(own, identifier) != 0) continue;
    // With siblings "Bass" and "bass", a case-sensitive search for "bass" passes 0 and answers 1,
    // while "BASS" has no exact match and falls back to 0.
    if (!m_options.caseSensitive || own == identifier) return i;
    if (alike < 0) alike = i;
  }
  return alike;
}

MTreeItem* MTreeItem::FindChild(const MString& identifier) {
  const int32_t index = FindChildIndex(identifier);
  return index < 0 ? nullptr : m_children[index];
}

MTreeItem& MTreeItem::AddChild(std::unique_ptr<MTreeItem> child) {
  GetChildren();
  MTreeItem& added = *child;
  MTreeItem* last = m_children.IsEmpty() ? nullptr : m_children[m_children.Count() - 1];
  m_children.Append(std::move(child));
  added.m_parent = this;
  added.m_previous = last;
  if (last) last->m_next = &added;
  NoteNewShape();
  return added;
}

void MTreeItem::DeleteChild(MTreeItem* child) {
  const auto found = std::find(m_children.begin(), m_children.end(), child);
  if (found == m_children.end()) return;
  // The control is told while the child is still linked and alive.
  if (MTreeControlBase* control = FindControl()) control->ForgetItems(*child, true);
  if (child->m_previous) child->m_previous->m_next = child->m_next;
  if (child->m_next) child->m_next->m_previous = child->m_previous;
  m_children.Delete(static_cast<int32_t>(found - m_children.begin()));
}

void MTreeItem::DeleteChildren() {
  if (m_children.IsEmpty()) return;
  if (MTreeControlBase* control = FindControl()) control->ForgetItems(*this, false);
  m_children.Clear();
}

void MTreeItem::ReleaseChildren() {
  if (!m_options.computedChildren) return;
  DeleteChildren();
  m_childrenRead = false;
  m_knownEmpty.reset();
  NoteNewShape();
}

void MTreeItem::SetOpen(bool open) {
  if (std::exchange(m_open, open) != open) NoteNewShape();
  // Runs even if the node was closed already, so GetChildren can drop a half-read list this way.
  if (!open) ReleaseChildren();
}
