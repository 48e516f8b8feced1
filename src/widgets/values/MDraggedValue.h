// What the value controls that are dragged have in common: the drag, the wheel, the keys and the cursor.
//
// A drag is relative. The pointer is put back after every move, so that it never reaches the edge of the screen; where
// it can't be moved, as on a tablet, the drag goes on from where it is.
#pragma once

#include "gui/content/MControlValue.h"

class MDraggedValue : public MControlValue {
 public:
  bool IsDragging() const { return m_isDragging; }

  // Does what all of them do alike: moves, the wheel, keys, the default value for the right button.
  bool ProcessEvent(const MSystemEvent& event) override;
  void OnCaptureLost() override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;
  bool HasBuiltInHelp() const override { return true; }

 protected:
  using MControlValue::MControlValue;

  // Whether a click at this point of the control lets the user type the value.
  bool WantsEntry(MPoint point, uint8_t modifiers) const;
  bool WantsEntry(const MSystemEvent& event) const { return WantsEntry(ToOwn(event), event.modifiers); }
  virtual bool IsOnEntryArea(MPoint /*point*/) const { return false; }
  virtual Which GetTarget(const MSystemEvent& /*event*/) const { return Which::First; }
  // For a pointer that is this far from where it was.
  virtual int32_t GetDragSteps(MPoint moved, const MSystemEvent& event) const;
  int32_t GetStepsPerPixel(const MSystemEvent& event) const;

  void StartDrag(const MSystemEvent& event);
  virtual void EndDrag() { m_isDragging = false; }
  // The release of the left button: ends the drag, or else opens the entry dialog if the click asks for it.
  void FinishClick(const MSystemEvent& event);

  // For the controls in which Escape and Backspace take a drag back. The second answers whether it was one of these.
  void RememberPositions();
  bool ProcessRestoreKey(const MSystemEvent& event);

 private:
  void Drag(const MSystemEvent& event);
  bool ProcessStepKey(const MSystemEvent& event);

  bool m_isDragging = false;
  MPoint m_anchor;
  Look m_remembered;
};
