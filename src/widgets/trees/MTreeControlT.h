// A tree control of one kind of node, which derives from MTreeItemT<Item>. See MTreeControlBase for all that does not
// depend on its type.
//
//   auto& tree = layout.Add<MTreeControlT<Folder>>("tree");
//   tree.SetRoot(std::make_unique<Folder>("Presets")).EmplaceChild("Vocals");
//   tree.SelectEvent.Connect(this, &MyWindow::OnFolderChosen);
#pragma once

#include "widgets/trees/MTreeControlBase.h"

template <class Item>
class MTreeControlT : public MTreeControlBase {
 public:
  MTreeControlT(MControl* parentControl, const MString& treeName) : MTreeControlBase(parentControl, treeName) {}

  // Those that are still queued when nodes are deleted are dropped.
  MEvent<MOnItemParams<Item*>> CheckEvent;
  MEvent<MOnItemParams<Item*>> OpenEvent;  // opened or closed

  // Selection and scrolling start again.
  Item& SetRoot(std::unique_ptr<Item> newRoot) {
    ReplaceRoot(newRoot.release(), true);
    return *GetRoot();
  }
  // Shows nodes that stay somebody else's; null shows none.
  void SetRoot(Item* borrowed) { ReplaceRoot(borrowed, false); }

  Item* GetRoot() const { return Typed(MTreeControlBase::GetRoot()); }
  Item* GetSelectedItem() const { return Typed(MTreeControlBase::GetSelectedItem()); }
  Item* GetFirstItem() { return Typed(MTreeControlBase::GetFirstItem()); }
  Item* GetLastItem() { return Typed(MTreeControlBase::GetLastItem()); }
  Item* GetFirstVisibleItem() { return Typed(MTreeControlBase::GetFirstVisibleItem()); }
  Item* GetItemByIndex(int32_t index) { return Typed(MTreeControlBase::GetItemByIndex(index)); }
  Item* GetItemAt(int32_t y) { return Typed(MTreeControlBase::GetItemAt(y)); }

 private:
  static Item* Typed(MTreeItem* item) { return static_cast<Item*>(item); }

  void PostCheckEvent(MTreeItem& item) final { CheckEvent.Post(&g_EventProcessor, {nullptr, this, Typed(&item)}); }
  void PostOpenEvent(MTreeItem& item) final { OpenEvent.Post(&g_EventProcessor, {nullptr, this, Typed(&item)}); }
  void CancelItemEvents() final {
    CheckEvent.CancelQueued();
    OpenEvent.CancelQueued();
  }
};
