// A slider. The value jumps to where it is clicked and follows the pointer; with Ctrl or the middle button it is
// dragged finely instead. With a second value it edits an interval, whose upper limit the right button sets.
//
//   grid.Add<MTracker>("depth", std::make_unique<MValuePercents>(0.5, 0, 1));
#pragma once

#include "widgets/values/MDraggedValue.h"

class MTracker : public MDraggedValue {
 public:
  MTracker(MControl* parent, const MString& name, MValueHolder value = {}, MValueHolder secondValue = {});

  bool hasValueButton = true;  // at the end of the track; it shows the value, and a click on it lets the user type one
  int32_t stepsPerNotch = 4;   // of the wheel

  Look GetValueLook() const override;
  uint8_t GetStretchDirections() override { return MStretchX; }
  bool ProcessEvent(const MSystemEvent& event) override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;
  void FillHelp(MXMLItem& help) override;

 protected:
  bool IsOnEntryArea(MPoint point) const override;
  Which GetTarget(const MSystemEvent& event) const override;
  int32_t GetDragSteps(MPoint moved, const MSystemEvent&) const override { return -moved.y; }
  void EndDrag() override;

 private:
  bool IsInterval() const { return GetValue(Which::Second) != nullptr; }
  void Press(const MSystemEvent& event, Which which);
  void Release(const MSystemEvent& event, Which which);
  bool FollowPointer(const MSystemEvent& event);
  void JumpTo(const MSystemEvent& event, Which which);

  bool m_followsPointer = false;
};
