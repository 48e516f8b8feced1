// A scrolling tree: one row for every node that is reached through open ones, with connecting lines, expand boxes and,
// if wanted, check boxes. One node is selected. This class knows the nodes as MTreeItem; MTreeControlT adds their type.
//
// The rows are counted once after each change of the tree's shape, so scrolling costs the same for any number of them.
// A null node makes an operation do nothing. All events are posted. Window thread only.
#pragma once

#include <vector>

#include "gui/controls/MControl.h"
#include "widgets/trees/MTreeItem.h"

class MScrollBar;

class MTreeControlBase : public MControl {
 public:
  ~MTreeControlBase() override;

  // Set these before the tree is shown, or call Actualise.
  bool itemChecks = false;
  bool showRoot = true;  // else its children are the outermost rows
  int32_t minVisibleRows = 2;

  MEvent<MOnNotifyParams> SelectEvent;
  MEvent<MOnNotifyParams> ScrollEvent;

  // --- Rows. All answer null or -1 for what is no row.

  MTreeItem* GetRoot() const { return m_root; }
  int32_t CountRows();
  MTreeItem* GetItemByIndex(int32_t index);
  int32_t GetItemIndex(const MTreeItem* item);
  MTreeItem* GetFirstItem() { return GetItemByIndex(0); }
  MTreeItem* GetLastItem() { return GetItemByIndex(CountRows() - 1); }
  // The rows below and above; they also work from inside a closed node. Above the first row lies the hidden root.
  MTreeItem* GetNextVisibleItem(MTreeItem* item);
  MTreeItem* GetPreviousVisibleItem(MTreeItem* item);
  // See MTreeItem::GetNodePath; empty for null.
  MString GetItemPath(const MTreeItem* item) const;

  // --- Changes

  MTreeItem* GetSelectedItem() const { return m_selected; }
  // Does not scroll. Null selects nothing, until the next layout takes the first row.
  void SetSelectedItem(MTreeItem* item, bool notify);
  void ToggleOpen(MTreeItem* item);
  void ToggleCheck(MTreeItem* item);
  // Opens or closes all that lie above the node; and the node with all that lie below it.
  void OpenParents(MTreeItem* item, bool open);
  void OpenAll(MTreeItem* item, bool open);
  // Deletes the node with all below it. A selection among them goes to the node before it.
  void RemoveItem(MTreeItem* item, bool notify);

  // --- The view, in the tree's own coordinates

  void SetItemHeight(int32_t height);  // before the style's zoom
  int32_t GetUnscaledItemHeight() const { return m_itemHeight; }
  int32_t GetItemHeight() const;
  int32_t GetVisibleRowCount() const;  // that fit entirely

  MTreeItem* GetFirstVisibleItem();
  // Both open what is closed above the node. They do nothing before the first layout, which shows the selection.
  void SetFirstVisibleItem(MTreeItem* item);
  void EnsureVisible(MTreeItem* item);

  // Counted from the top of the view, a row that is cut off included; -1 outside of it.
  int32_t GetVisibleRow(const MTreeItem* item);
  MTreeItem* GetItemAt(int32_t y);
  // All are empty outside of the view.
  MRect GetItemRect(const MTreeItem* item);
  MRect GetCheckBoxRect(const MTreeItem* item);
  MRect GetExpandBoxRect(const MTreeItem* item);
  void InvalidateItem(const MTreeItem* item);
  MScrollBar& GetScrollBar() const { return m_scrollBar; }

  // --- MControl

  void LoadFromXML(MXMLItem& element) override;
  MSize GetMinimalContentSize() override;
  void Realign() override;
  void Paint(MDrawer& drawer) override;
  bool IsFramedWhenFocused() override { return GetItemRect(m_selected).IsEmpty(); }
  // Whoever changes the nodes by himself calls this afterwards.
  void Actualise() override;
  void FillHelp(MXMLItem& help) override;
  bool HasBuiltInHelp() const override { return true; }
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;
  // The paths of all nodes that such a state will open, below the path of its root.
  static void ListOpenItems(MXMLItem& state, const MString& path, MStringList& paths);

 protected:
  MTreeControlBase(MControl* parentControl, const MString& treeName);

  void ReplaceRoot(MTreeItem* newRoot, bool owned);

  // --- What a kind of tree may do differently

  // Before the user opens a node. It may show a window meanwhile; false when the node stays closed, or has gone.
  virtual bool MayOpen(MTreeItem& /*item*/) { return true; }
  virtual void PaintItem(MDrawer& drawer, const MRect& rect, MTreeItem& item);
  // For the node and all below it. The first answers whether it wrote anything.
  virtual bool StoreItemState(MTreeItem& item, MXMLItem& element);
  virtual void LoadItemState(MTreeItem& item, MXMLItem& element);

  // --- The events that carry a node, which MTreeControlT has

  virtual void PostCheckEvent(MTreeItem& item) = 0;
  virtual void PostOpenEvent(MTreeItem& item) = 0;
  virtual void CancelItemEvents() {}  // also called while the tree is destroyed

 private:
  friend class MTreeItem;

  // Across a row, in pixels.
  static constexpr int32_t kMargin = 2;
  static constexpr int32_t kGap = 4;                // behind the line, and behind the check box
  int32_t GetIndent() const { return ScaleX(14); }  // of each level; the last step holds the expand box
  int32_t GetLineOffset() const { return ScaleX(5); }
  int32_t GetExpandBoxSize() const { return ScaleX(9) | 1; }  // odd, so that the cross has a middle

  // What the nodes tell before they go.
  void ForgetItems(const MTreeItem& top, bool includingTop);
  void ForgetRoot();

  const std::vector<MTreeItem*>& GetRows();
  int32_t GetFirstVisibleIndex();
  bool IsHiddenRoot(const MTreeItem* item) const { return item == m_root && !showRoot; }
  bool ShowsCheckBox(const MTreeItem& item) const { return itemChecks && item.hasCheckBox; }
  void Post(MEvent<MOnNotifyParams>& event);
  void CloseItem(MTreeItem& item);
  void UpdateScrolling();
  void FillView();
  void OnScrollBarChange(MOnNotifyParams* params);

  // Places and painting: MTreeControlBase-view.cpp
  int32_t GetIndentation(const MTreeItem& item) const;
  void PaintLines(MDrawer& drawer, const MRect& rect, MTreeItem& item);

  // Input: MTreeControlBase-input.cpp
  MTreeItem* HitCheckBox(MPoint point);
  MTreeItem* HitExpandBox(MPoint point);
  void OnPress(MPoint point, bool doubleClick);
  void OnWheel(const MSystemEvent& event);
  void OnKeyDown(int32_t key);
  MTreeItem* GetNeighbour(MTreeItem* item, int32_t direction);
  void MoveSelection(int32_t direction);
  void MoveSelectionByPage(int32_t direction);
  void JumpTo(MTreeItem* item);

  // Saved state: MTreeControlBase-state.cpp
  bool StoreCheck(const MTreeItem& item, MXMLItem& element) const;
  MTreeItem* LoadItemPath(const MXMLItem& state, const MString& pathName) const;

  MScrollBar& m_scrollBar;
  int32_t m_itemHeight;

  MTreeItem* m_root = nullptr;
  bool m_ownsRoot = false;
  MTreeItem* m_selected = nullptr;
  MTreeItem* m_firstVisible = nullptr;  // null: the first row

  bool m_hasHadRoom = false;  // until its first layout with a row, the view follows the selection

  std::vector<MTreeItem*> m_rows;
  bool m_rowsAreCounted = false;
  bool m_rowsIncludeRoot = true;
};
