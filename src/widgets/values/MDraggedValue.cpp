/*
 * Turns pointer moves, the wheel and keys into steps or positions of a value. A derived control
 * starts a drag from its own press handling; the moves then come through ProcessEvent to Drag,
 * which measures from m_anchor and steps the value that GetTarget names. A control that offers
 * restoring must call RememberPositions before the value changes, as ProcessRestoreKey writes back
 * what was stored there.
 */
#include "widgets/values/MDraggedValue.h"

bool MDraggedValue::WantsEntry(MPoint point, uint8_t modifiers) const {
  return textEntryAllowed && ((modifiers & MModifierShift) || IsOnEntryArea(point));
}

MStdCursor MDraggedValue::GetCursorAt(int32_t x, int32_t y, MCursor**) {
  if (WantsEntry({x, y}, GetInputState())) return MStdCursor::Link;
  return m_isDragging ? MStdCursor::Hollow : MStdCursor::ArrowUD;
}

bool MDraggedValue::ProcessEvent(const MSystemEvent& event) {
  switch (event.type) {
    case MSystemEvent::RightDown: ResetToDefault(); return true;
    case MSystemEvent::MouseWheel: StepValue(event.GetWheelSteps()); return true;
    case MSystemEvent::MouseMove:
      if (!m_isDragging) break;
      Drag(event);
      return true;
    case MSystemEvent::KeyDown:
    case MSystemEvent::KeyUp:
      if (ProcessStepKey(event)) return true;
      break;
    default: break;
  }
  return MControlValue::ProcessEvent(event);
}

// --- The mouse

void MDraggedValue::StartDrag(const MSystemEvent& event) {
  m_isDragging = true;
  m_anchor = ToOwn(event);
}

int32_t MDraggedValue::GetStepsPerPixel(const MSystemEvent& event) const {
  return event.HasCtrl() || flags.middlePressed ? 1 : 4;
}

int32_t MDraggedValue::GetDragSteps(MPoint moved, const MSystemEvent& event) const {
  // Screen y grows downwards, so the sign is turned: 3 pixels up are moved.y = -3, which gives 12
  // steps, or 3 with Ctrl or the middle button.
  return -moved.y * GetStepsPerPixel(event);
}

void MDraggedValue::Drag(const MSystemEvent& event) {
  const MPoint point = ToOwn(event);
  // Putting the pointer back can cause a move of its own; it arrives at the anchor and is dropped
  // here.
  if (point == m_anchor) return;
  StepValue(GetDragSteps({point.x - m_anchor.x, point.y - m_anchor.y}, event), GetTarget(event));
  if (!SetMousePosition(m_anchor.x, m_anchor.y)) m_anchor = point;
}

void MDraggedValue::FinishClick(const MSystemEvent& event) {
  if (!flags.leftPressed) return;
  // Read before EndDrag clears it, since a release that ends a drag must not open the entry.
  const bool wasDragging = m_isDragging;
  EndDrag();
  if (!wasDragging && WantsEntry(event)) ShowValueEntry();
}

// The release will never arrive, and the pointer must not stay caught.
void MDraggedValue::OnCaptureLost() {
  EndDrag();
  MControlValue::OnCaptureLost();
}

// --- The keyboard

bool MDraggedValue::ProcessStepKey(const MSystemEvent& event) {
  // The key codes in this range are End, Home, Left, Up, Right and Down, so the default case below
  // means Up or Right.
  if (event.key < VK_END || event.key > VK_DOWN) return false;
  if (event.type == MSystemEvent::KeyUp) return true;
  const Which target = GetTarget(event);
  switch (event.key) {
    case VK_HOME: SetPosition(0, target); break;
    case VK_END: SetPosition(1, target); break;
    case VK_LEFT:
    case VK_DOWN: StepValue(-1, target); break;
    default: StepValue(1, target); break;
  }
  return true;
}

void MDraggedValue::RememberPositions() { m_remembered = GetValueLook(); }

// Both limits come back: dragging one across the other moves that too.
bool MDraggedValue::ProcessRestoreKey(const MSystemEvent& event) {
  const bool isKey = event.type == MSystemEvent::KeyDown || event.type == MSystemEvent::KeyUp;
  if (!isKey || (event.key != VK_ESCAPE && event.key != VK_BACK)) return false;
  if (event.type == MSystemEvent::KeyUp) return true;
  Edit(Which::First, [this](MValue& value) {
    value.Set01(m_remembered.position);
    if (MValue* second = GetValue(Which::Second)) second->Set01(m_remembered.second.value_or(1));
    return true;
  });
  return true;
}
