// A node of what a tree control shows. It owns its children, and tells the control that shows it of every change of the
// tree's shape, so the control never points at a node that is gone. A kind of node derives from MTreeItemT.
//
// Children may be computed: they are then read when they are first needed, and released when the node is closed.
#pragma once

#include <memory>

#include "core/containers/MList.h"
#include "gui/content/MContentDataRef.h"
#include "widgets/lists/MItemFeatures.h"

class MTreeControlBase;

class MTreeItem : public MItemFeatures {
 public:
  struct Options {
    bool computedChildren = false;  // such a node starts closed, any other open
    bool caseSensitive = false;     // siblings may differ in nothing but their letter case
  };

  MTreeItem(const MTreeItem&) = delete;
  MTreeItem& operator=(const MTreeItem&) = delete;
  virtual ~MTreeItem();

  // Tells it from its siblings in paths and in the saved state, which leaves out a node without one.
  virtual MString GetIdentifier() const = 0;
  virtual MContentDataRef GetContent() const = 0;

  // --- Its place

  MTreeItem* GetParent() const { return m_parent; }
  MTreeItem* GetNext() const { return m_next; }
  MTreeItem* GetPrevious() const { return m_previous; }
  int32_t GetDepth() const;  // 0 for a root
  // Whether the other is this node or lies below it.
  bool Contains(const MTreeItem* other) const;
  // The identifiers from below the root down to this node, joined as a path.
  MString GetNodePath() const;

  // --- Its children

  // Reads computed ones. When that fails there are none for now, and the node is closed.
  const MOwnedList<MTreeItem>& GetChildren();
  bool AreChildrenRead() const { return m_childrenRead; }
  // Whether there is nothing to open. It reads no children.
  bool IsLeaf();
  // The first with this identifier, whatever its letter case; -1 for none, and for an empty one.
  int32_t FindChildIndex(const MString& identifier);
  MTreeItem* FindChild(const MString& identifier);

  // After these, and after SetOpen, call Actualise of the control.
  // With computed children, a node that is added outside of LoadChildren comes behind those that are read for it.
  MTreeItem& AddChild(std::unique_ptr<MTreeItem> child);
  void DeleteChild(MTreeItem* child);
  void DeleteChildren();
  // Forgets computed children, and all that is known of them. Others stay.
  void ReleaseChildren();

  bool IsOpen() const { return m_open; }
  void SetOpen(bool open);  // closing releases computed children

 protected:
  explicit MTreeItem(Options options)
      : m_options(options), m_open(!options.computedChildren), m_childrenRead(!options.computedChildren) {}

  // For computed children; both may throw an MException. The first adds them all with AddChild. The second answers
  // whether it would add none, if that can be found out more cheaply.
  virtual void LoadChildren() {}
  virtual bool ProbeIsEmpty() { return false; }

 private:
  friend class MTreeControlBase;

  MTreeControlBase* FindControl() const;
  void NoteNewShape();

  const Options m_options;
  bool m_open;
  bool m_childrenRead;
  std::optional<bool> m_knownEmpty;

  MTreeItem* m_parent = nullptr;
  MTreeItem* m_next = nullptr;
  MTreeItem* m_previous = nullptr;
  MOwnedList<MTreeItem> m_children;

  MTreeControlBase* m_control = nullptr;  // of a root that is shown
  int32_t m_row = -1;                     // where the control has last counted it
};

// The base of a tree whose nodes are all of the class Item.
template <class Item>
class MTreeItemT : public MTreeItem {
 public:
  Item* GetParent() const { return static_cast<Item*>(MTreeItem::GetParent()); }
  Item* GetNext() const { return static_cast<Item*>(MTreeItem::GetNext()); }
  Item* GetPrevious() const { return static_cast<Item*>(MTreeItem::GetPrevious()); }

  int32_t GetChildCount() { return GetChildren().Count(); }
  Item* GetChild(int32_t index) { return static_cast<Item*>(GetChildren()[index]); }
  Item* FindChild(const MString& identifier) { return static_cast<Item*>(MTreeItem::FindChild(identifier)); }

  Item& AddChild(std::unique_ptr<Item> child) { return static_cast<Item&>(MTreeItem::AddChild(std::move(child))); }
  // The arguments are those of the child's constructor.
  template <class... Arguments>
  Item& EmplaceChild(Arguments&&... arguments) {
    return AddChild(std::make_unique<Item>(std::forward<Arguments>(arguments)...));
  }

 protected:
  explicit MTreeItemT(Options options = {}) : MTreeItem(options) {}
};
