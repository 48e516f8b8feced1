/*
 * Maps the left button to a relative drag or to text entry, and leaves moves, wheel, step keys and
 * the right button to MDraggedValue.
 */
#include "widgets/values/MRotator.h"

#include "widgets/values/valueHelp.h"

MRotator::MRotator(MControl* parentControl, const MString& rotatorName, MValueHolder value)
    : MDraggedValue(parentControl, rotatorName, std::move(value)) {
  controlType = MControlType::Rotator;
  SetLayoutRatio(0, 0);
  SetStyleDefaultSize();
}

bool MRotator::ProcessEvent(const MSystemEvent& event) {
  // Asked first, so that Escape and Backspace are taken while the drag is still on.
  if (IsDragging() && ProcessRestoreKey(event)) return true;
  switch (event.type) {
    case MSystemEvent::LeftDown:
    case MSystemEvent::LeftDoubleClick:
      // No drag starts here, so FinishClick finds none at the release and opens the entry.
      if (WantsEntry(event)) return true;
      RememberPositions();
      StartDrag(event);
      return true;
    case MSystemEvent::LeftUp: FinishClick(event); return true;
    default: return MDraggedValue::ProcessEvent(event);
  }
}

void MRotator::FillHelp(MXMLItem& help) {
  MDraggedValue::FillHelp(help);
  AddKnobHelp(help, textEntryAllowed);
}
