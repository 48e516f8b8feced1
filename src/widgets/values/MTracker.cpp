/*
 * Edits one value or an interval in two ways: while m_followsPointer is set, the value jumps to
 * the pointer's x position, and while IsDragging holds, it moves by the relative steps of
 * MDraggedValue. If both are on, the relative drag wins. Press chooses between them, and Release
 * or a lost capture ends both. The restore keys rely on the positions remembered when the button
 * went down.
 */
#include "widgets/values/MTracker.h"

#include "gui/style/MStyle.h"
#include "widgets/values/valueHelp.h"

MTracker::MTracker(MControl* parentControl, const MString& trackerName, MValueHolder value, MValueHolder secondValue)
    : MDraggedValue(parentControl, trackerName, std::move(value), std::move(secondValue)) {
  controlType = MControlType::Tracker;
  layoutRatioY = 0;
  flags.highlightOnHover = true;
  SetStyleDefaultSize();
}

MValueFace::Look MTracker::GetValueLook() const {
  Look look = MDraggedValue::GetValueLook();
  look.valueButton = hasValueButton;
  return look;
}

bool MTracker::IsOnEntryArea(MPoint point) const {
  return GetStyle().GetTrackerValueButtonRect(*this).Contains(point.x, point.y);
}

MControlValue::Which MTracker::GetTarget(const MSystemEvent& event) const {
  // Serves the wheel, the step keys and the relative drag. A jump is told its limit by the button
  // instead.
  return IsInterval() && event.HasAlt() ? Which::Second : Which::First;
}

bool MTracker::ProcessEvent(const MSystemEvent& event) {
  if ((IsDragging() || m_followsPointer) && ProcessRestoreKey(event)) return true;
  switch (event.type) {
    case MSystemEvent::LeftDown:
    case MSystemEvent::LeftDoubleClick: Press(event, Which::First); return true;
    case MSystemEvent::RightDown: Press(event, Which::Second); return true;
    case MSystemEvent::MiddleDown:
      // If the middle button joins a drag that is already on, the positions from its beginning are
      // kept, so Escape still goes back to those.
      if (!IsDragging() && !m_followsPointer) RememberPositions();
      StartDrag(event);
      return true;
    case MSystemEvent::LeftUp:
      if (flags.leftPressed) Release(event, Which::First);
      return true;
    case MSystemEvent::RightUp:
      // After a right press that reset a single value there is nothing to release, so the event
      // goes on to the base class.
      if (!flags.rightPressed || !(IsInterval() || IsDragging())) break;
      Release(event, Which::Second);
      return true;
    // The base version leaves m_followsPointer alone: if the left button is still down, the value
    // follows the pointer again.
    case MSystemEvent::MiddleUp: MDraggedValue::EndDrag(); return true;
    case MSystemEvent::MouseMove:
      if (m_followsPointer && !IsDragging() && FollowPointer(event)) return true;
      break;
    case MSystemEvent::MouseWheel: StepValue(stepsPerNotch * event.GetWheelSteps(), GetTarget(event)); return true;
    default: break;
  }
  return MDraggedValue::ProcessEvent(event);
}

// The left button is for the first value, the right one for the second.
void MTracker::Press(const MSystemEvent& event, Which which) {
  RememberPositions();
  // Tested before the entry, so Ctrl together with Shift drags.
  if (event.HasCtrl()) return StartDrag(event);
  if (WantsEntry(event)) return;
  if (which == Which::Second && !IsInterval()) return ResetToDefault();
  m_followsPointer = true;
  JumpTo(event, which);
}

void MTracker::Release(const MSystemEvent& event, Which which) {
  const bool wasDragging = IsDragging() || m_followsPointer;
  EndDrag();
  if (!wasDragging && WantsEntry(event)) ShowValueEntry(which);
}

bool MTracker::FollowPointer(const MSystemEvent& event) {
  if (!flags.leftPressed && !(flags.rightPressed && IsInterval())) return false;
  JumpTo(event, flags.leftPressed ? Which::First : Which::Second);
  return true;
}

void MTracker::JumpTo(const MSystemEvent& event, Which which) {
  SetPosition(GetStyle().GetTrackerValueAt(*this, ToOwn(event).x), which);
}

void MTracker::EndDrag() {
  m_followsPointer = false;
  MDraggedValue::EndDrag();
}

MStdCursor MTracker::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  // MDraggedValue shows its up-and-down arrow when no drag is on, so the idle case goes past it to
  // MControl.
  if (WantsEntry({x, y}, GetInputState()) || IsDragging()) return MDraggedValue::GetCursorAt(x, y, custom);
  return m_followsPointer ? MStdCursor::Arrow : MControl::GetCursorAt(x, y, custom);
}

void MTracker::FillHelp(MXMLItem& help) {
  MDraggedValue::FillHelp(help);
  (IsInterval() ? AddIntervalTrackerHelp : AddTrackerHelp)(help, textEntryAllowed);
}
