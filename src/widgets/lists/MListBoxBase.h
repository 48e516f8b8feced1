// A scrolling list: one current item or a selection of many, check boxes, items that can be dragged into another order,
// one column or several. This class knows the items by their index only; MListBoxT adds their type and keeps them.
//
// Rows of one height fill a grid from left to right. With the item height kMeasuredRows each row is as high as its
// content, and the columns are filled one after another. Only what is in view is ever measured or painted.
//
// An index that is not valid makes an operation do nothing. All events are posted. Window thread only.
#pragma once

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "gui/controls/MControl.h"
#include "widgets/lists/MListBoxItem.h"

class MScrollBar;

class MListBoxBase : public MControl {
 public:
  static constexpr int32_t kMeasuredRows = 0;

  // Set these before the list is shown, or call Actualise.
  bool multiSelect = false;
  bool selectOnMove = false;  // the mouse selects what it passes over
  bool itemChecks = false;
  bool itemMovable = false;
  bool currentMustBeEnabled = false;
  bool unscaledItemHeight = false;  // the style's zoom does not apply to it
  int32_t minVisibleRows = 2;

  MEvent<MOnNotifyParams> SelectEvent;
  MEvent<MOnNotifyParams> ScrollEvent;
  MEvent<MOnNotifyParams> MoveEvent;     // at each step of a drag that moved items
  MEvent<MOnNotifyParams> MoveEndEvent;  // at its end
  MEvent<MOnNotifyParams> EnterEvent;    // without a handler the key goes on to the window's default button

  // --- Items

  int32_t GetCount() const;
  bool IsValidIndex(int32_t index) const { return index >= 0 && index < GetCount(); }
  // The first item with this text, else the first that differs in letter case only; -1 for none, and for an empty text.
  int32_t FindItem(const MString& text) const;
  // What a row shows. The index must be valid.
  virtual MContentDataRef GetItemContent(int32_t index) const = 0;

  // --- The current item and the selection

  int32_t GetCurrentIndex() const { return m_current; }  // 0 in an empty list; -1 for none
  MString GetCurrentItemText() const;                    // empty without a usable one
  // Makes the item the current one and brings it into view. It selects nothing in a list with `multiSelect`.
  void SetSelected(int32_t index, bool notify);
  // The same, and with `multiSelect` it becomes the only selected one.
  void SelectOnly(int32_t index, bool notify);
  // No item is the current one until the user chooses. Not with `multiSelect` or `currentMustBeEnabled`.
  void SelectNone();
  // These three are for lists with `multiSelect`.
  void SetItemSelected(int32_t index, bool selected, bool notify);
  void SelectAll(bool selected, bool notify);
  int32_t GetFirstSelected() const;  // -1 for none

  // --- Check boxes

  void SetItemCheck(int32_t index, MCheckBoxState state, bool notify);
  void SetCheckOfSelected(MCheckBoxState state, bool notify);
  // As a click does: a selected item takes the whole selection with it, a disabled one stays as it is.
  void ToggleCheck(int32_t index, bool notify);
  // Unchecks and deselects all items, and tells nobody.
  void ClearItemStates();

  // --- Rows and columns

  void SetItemHeight(int32_t height);
  int32_t GetItemHeight() const;  // in pixels; kMeasuredRows when they differ
  int32_t GetUnscaledItemHeight() const { return m_itemHeight; }
  // The columns share the width, unless their number is computed: then it follows from the column width.
  void SetColumnCount(int32_t count);
  int32_t GetColumnCount() const { return m_columnCount; }
  void SetColumnWidth(int32_t width);  // counts from the next Actualise on
  void SetComputeColumnCount(bool compute);

  // --- The view, in the list's own coordinates

  int32_t GetFirstVisible() const { return m_firstVisible; }
  int32_t GetVisibleCount() const { return m_visibleCount; }  // with those that are cut off
  int32_t GetFullyVisibleCount() const { return m_fullyVisibleCount; }
  void SetFirstVisible(int32_t index);
  void EnsureVisible(int32_t index);  // scrolls as little as it must
  // Both are empty for an item that is not in view.
  MRect GetItemRect(int32_t index) const;
  MRect GetCheckBoxRect(int32_t index) const;
  // The nearest item; -1 only in an empty list.
  int32_t ItemIndexAt(int32_t x, int32_t y) const;
  void RepaintItem(int32_t index);
  MScrollBar& GetScrollBar() const { return m_scrollBar; }

  // --- MControl

  void LoadFromXML(MXMLItem& element) override;
  MSize GetMinimalContentSize() override;
  uint8_t GetStretchDirections() override;
  void Realign() override;
  void Paint(MDrawer& drawer) override;
  bool IsFramedWhenFocused() override { return GetItemRect(m_current).IsEmpty(); }
  // Whoever changes the items by himself calls this afterwards.
  void Actualise() override;
  void FillHelp(MXMLItem& help) override;
  bool HasBuiltInHelp() const override { return true; }
  bool ProcessEvent(const MSystemEvent& event) override;
  void OnCaptureLost() override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 protected:
  static constexpr int32_t kContentInset = 2;  // on both sides of a row

  MListBoxBase(MControl* parentControl, const MString& listName);

  // --- What a kind of list may do differently

  virtual void PaintItem(MDrawer& drawer, const MRect& rect, int32_t index);
  virtual void PaintItemContent(MDrawer& drawer, const MContentDataRef& content, MRect rect, int32_t index);
  // Every choice by mouse or keys comes here, and so does the release of the button over the current item.
  virtual void SelectItemByUser(const MSystemEvent& event, int32_t index);

  // What a check box takes of a row's width.
  int32_t GetCheckBoxRoom() const;

  // --- The items, as MListBoxT reaches them. The indices are valid.

  virtual int32_t CountItems() const { return 0; }  // also asked while the list is built and destroyed
  virtual MListBoxItemBaseWithFeatures& GetFeatures(int32_t index) const = 0;
  virtual MString GetItemText(int32_t index) const = 0;
  virtual bool HasUsableText(int32_t index) const = 0;
  virtual MCheckBoxState GetCheck(int32_t index) const = 0;
  virtual void StoreCheck(int32_t index, MCheckBoxState state) = 0;
  virtual void PostCheckEvent(int32_t index) = 0;
  virtual void MoveItem(int32_t from, int32_t to) = 0;

 private:
  class RowMeter;
  struct Flow;

  static constexpr int32_t kCheckBoxInset = 4;

  bool HasMeasuredRows() const { return m_itemHeight == kMeasuredRows; }
  bool ShowsCheckBox(int32_t index) const { return itemChecks && GetFeatures(index).hasCheckBox; }
  // From an item to the one below it.
  int32_t GetRowStep() const { return HasMeasuredRows() ? 1 : m_columnCount; }
  bool Post(MEvent<MOnNotifyParams>& event);
  void ActualiseIfRealized();
  void ClearItemState(int32_t index);

  // The view: MListBoxBase-view.cpp
  void UpdateLayout();
  void CountGridCells();
  void CountMeasuredRows();
  Flow LayOut(int32_t first, RowMeter& meter) const;
  MRect GetGridCell(int32_t index) const;
  MRect GetCheckBoxRectInRow(const MRect& row) const;
  int32_t MeasuredIndexAt(int32_t column, int32_t y) const;
  void OnScrollBarChange(MOnNotifyParams* params);

  // Input: MListBoxBase-input.cpp
  void OnPress(const MSystemEvent& event, MPoint point);
  bool OnRelease(const MSystemEvent& event, MPoint point);
  void EndPress();
  void OnWheel(const MSystemEvent& event);
  bool OnKeyDown(const MSystemEvent& event);
  bool UsesKey(int32_t key) const;
  bool IsOnCheckBox(int32_t index, MPoint point) const;
  int32_t GetIndexBeside(int32_t direction) const;
  void SelectRangeUpTo(int32_t index);
  void DragItemsTo(int32_t index);
  void MoveSelection(int32_t distance);

  MScrollBar& m_scrollBar;
  int32_t m_itemHeight;
  int32_t m_columnCount = 1;
  int32_t m_columnWidth = 10;
  bool m_computeColumnCount = false;

  static constexpr int32_t kNone = -1;
  int32_t m_current = 0;
  int32_t m_anchor = 0;  // where a range with Shift starts
  int32_t m_firstVisible = 0;
  int32_t m_visibleCount = 1;
  int32_t m_fullyVisibleCount = 1;

  bool m_pressed = false;  // the button went down among the items
  bool m_moved = false;    // and they have been dragged since
};
