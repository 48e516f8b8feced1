/*
 * Works in one of two ways, chosen by HasFewChoices: a value with few choices opens its menu when
 * the left button is released, and others are dragged with that button. The middle button drags in
 * both cases. Positions aren't remembered at the press, so ProcessRestoreKey must not be called
 * here without adding that.
 */
#include "widgets/values/MValueButton.h"

#include "widgets/values/valueHelp.h"

namespace {

constexpr int32_t kMostChoicesForMenu = 19;

}  // namespace

MValueButton::MValueButton(MControl* parentControl, const MString& buttonName, MValueHolder value)
    : MDraggedValue(parentControl, buttonName, std::move(value)) {
  controlType = MControlType::Edit;
  layoutRatioY = 0;
  barOpacity = 50;
  flags.highlightOnHover = true;
  SetStyleDefaultSize();
}

// A discrete value with 19 choices gets the menu, one with 20 is dragged.
bool MValueButton::HasFewChoices() const { return IsDiscrete() && GetValue()->GetCount() <= kMostChoicesForMenu; }

bool MValueButton::ProcessEvent(const MSystemEvent& event) {
  switch (event.type) {
    case MSystemEvent::LeftDown:
      if (!HasFewChoices() && !WantsEntry(event)) StartDrag(event);
      return true;
    case MSystemEvent::LeftUp:
      // The middle button may be dragging even with few choices; the left release then goes to
      // FinishClick, which ends that drag and opens no menu.
      if (flags.leftPressed && !IsDragging() && HasFewChoices()) {
        ShowValueMenu();
      } else {
        FinishClick(event);
      }
      return true;
    case MSystemEvent::LeftDoubleClick:
      if (!textEntryAllowed) break;
      ShowValueEntry();
      return true;
    case MSystemEvent::MiddleDown: StartDrag(event); return true;
    case MSystemEvent::MiddleUp: EndDrag(); return true;
    default: break;
  }
  return MDraggedValue::ProcessEvent(event);
}

MStdCursor MValueButton::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  return HasFewChoices() ? MStdCursor::Link : MDraggedValue::GetCursorAt(x, y, custom);
}

void MValueButton::FillHelp(MXMLItem& help) {
  MDraggedValue::FillHelp(help);
  AddValueButtonHelp(help, textEntryAllowed && !HasFewChoices());
}
