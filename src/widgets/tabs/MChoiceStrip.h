// What tab sets and selectors share: a strip of items of which exactly one is selected, by a click or by the left and
// right arrows. The user's choice posts the changeEvent, and is remembered with the window's state.
#pragma once

#include "gui/controls/MControl.h"
#include "values/MValueRef.h"

class MChoiceStrip : public MControl {
 public:
  static constexpr int32_t kNoItem = -1;

  virtual int32_t GetItemCount() const = 0;
  // A click on the selected item is a choice, too.
  bool choosesAgain = false;
  // In own coordinates.
  virtual MRect GetItemRect(int32_t index) const = 0;
  int32_t ItemIndexAt(int32_t x, int32_t y) const;

  int32_t GetSelection() const { return m_selection.Get(); }
  // Takes an index, or a variable that holds it from now on and must outlive the control. Either is limited to the
  // items that there are: add those first. With `notify` a change posts the changeEvent.
  void SetSelection(const MValueRef<int32_t>& selection, bool notify = false);

  bool ProcessEvent(const MSystemEvent& event) override;
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 protected:
  MChoiceStrip(MControl* parent, const MString& name);

  virtual void OnSelectionChange() = 0;

  MBoundVariable<int32_t> m_selection{0};
  int32_t m_hoveredItem = kNoItem;

 private:
  int32_t ClampIndex(int32_t index) const { return std::max(0, std::min(index, GetItemCount() - 1)); }
  void SetHoveredItem(int32_t index);
};
