// A list box of one kind of item; see MListBoxItemBaseWithFeatures for what an item needs, and MListBoxBase for all
// that does not depend on its type.
//
//   auto& list = layout.Add<MStringListBox>("bands");
//   list.EmplaceItem("Low shelf");
//   list.SelectEvent.Connect(this, &MyWindow::OnBandChosen);
#pragma once

#include "widgets/lists/MListBoxBase.h"

template <class Item>
class MListBoxT : public MListBoxBase {
 public:
  MListBoxT(MControl* parentControl, const MString& listName) : MListBoxBase(parentControl, listName) {}

  MEvent<MOnItemParams<Item*>> CheckEvent;

  Item& AddItem(std::unique_ptr<Item> item) {
    Item& added = *item;
    m_items->Append(std::move(item));
    Actualise();
    return added;
  }
  // The arguments are those of the item's constructor.
  template <class... Arguments>
  Item& EmplaceItem(Arguments&&... arguments) {
    return AddItem(std::make_unique<Item>(std::forward<Arguments>(arguments)...));
  }

  void Clear() {
    CheckEvent.CancelQueued();  // they point at items
    m_items->Clear();
    Actualise();
  }
  void DeleteItemAt(int32_t index) {
    if (!IsValidIndex(index)) return;
    CheckEvent.CancelQueued();
    m_items->Delete(index);
    Actualise();
  }
  void DeleteItem(const Item* item) { DeleteItemAt(GetItemIndex(item)); }

  // Shows and edits a list that belongs to somebody else, who keeps it alive for as long. Null is the list's own again.
  void SetItemList(MOwnedList<Item>* items) {
    CheckEvent.CancelQueued();
    m_items = items ? items : &m_ownItems;
    Actualise();
  }
  // After changing it, call Actualise.
  MOwnedList<Item>& GetItems() const { return *m_items; }

  // The index must be valid.
  Item* GetItem(int32_t index) const { return (*m_items)[index]; }
  // Null in an empty list.
  Item* GetCurrentItem() const { return IsValidIndex(GetCurrentIndex()) ? GetItem(GetCurrentIndex()) : nullptr; }
  // -1 when it is not in the list.
  int32_t GetItemIndex(const Item* item) const {
    const auto found = std::find(m_items->begin(), m_items->end(), item);
    return found == m_items->end() ? -1 : static_cast<int32_t>(found - m_items->begin());
  }

  MContentDataRef GetItemContent(int32_t index) const final { return GetItem(index)->GetContent(); }

 private:
  int32_t CountItems() const final { return m_items->Count(); }
  MListBoxItemBaseWithFeatures& GetFeatures(int32_t index) const final { return *GetItem(index); }
  MString GetItemText(int32_t index) const final { return GetItem(index)->GetText(); }
  bool HasUsableText(int32_t index) const final { return GetItem(index)->HasUsableText(); }
  MCheckBoxState GetCheck(int32_t index) const final { return GetItem(index)->GetCheck(); }
  void StoreCheck(int32_t index, MCheckBoxState state) final { GetItem(index)->SetCheck(state); }
  void PostCheckEvent(int32_t index) final { CheckEvent.Post(&g_EventProcessor, {nullptr, this, GetItem(index)}); }
  void MoveItem(int32_t from, int32_t to) final { m_items->Move(from, to); }

  MOwnedList<Item> m_ownItems;
  MOwnedList<Item>* m_items = &m_ownItems;
};
