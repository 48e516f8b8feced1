/*
 * Steps a value by buttons, wheel and the Up and Down keys, and opens a menu of the choices when
 * the value is discrete. Buttons and keys share Switch, while the wheel goes through StepValue.
 * Events that ProcessEvent does not take go on to MControlValue.
 */
#include "widgets/values/MSwitcher.h"

#include "gui/layouts/MLayoutSide.h"
#include "widgets/buttons/MRepeaterButton.h"
#include "widgets/values/valueHelp.h"

MSwitcher::MSwitcher(MControl* parentControl, const MString& switcherName, MValueHolder value)
    : MControlValue(parentControl, switcherName, std::move(value)) {
  controlType = MControlType::Switcher;
  AddStepButton("Up", MStdIcon::Right, 1);
  AddStepButton("Down", MStdIcon::Left, -1);
  layoutRatioY = 0;
  SetStyleDefaultSize();
}

void MSwitcher::AddStepButton(const MString& buttonName, MStdIcon icon, int32_t direction) {
  // The lambda keeps a copy of direction, as the parameter is gone by the time the button is
  // pressed.
  auto& button = AddLayout<MLayoutRight>().Add<MRepeaterButton>(buttonName, icon, [=, this] { Switch(direction); });
  button.SetShowBackground(false);
  button.flags.useParentHelp = true;
}

void MSwitcher::Switch(int32_t direction) {
  Edit(Which::First, [=](MValue& value) { return value.StepAccelerated(direction, 0); });
}

bool MSwitcher::ProcessEvent(const MSystemEvent& event) {
  switch (event.type) {
    case MSystemEvent::LeftUp:
      // A release outside the control opens nothing, and neither does one on a value that isn't
      // discrete; both go on to the base class.
      if (const MPoint point = ToOwn(event); !clientRect.Contains(point.x, point.y) || !IsDiscrete()) break;
      ShowValueMenu();
      return true;
    case MSystemEvent::MouseWheel: StepValue(event.GetWheelSteps()); return true;
    case MSystemEvent::KeyDown:
    case MSystemEvent::KeyUp:
      if (ProcessKey(event)) return true;
      break;
    default: break;
  }
  return MControlValue::ProcessEvent(event);
}

bool MSwitcher::ProcessKey(const MSystemEvent& event) {
  const bool isDown = event.type == MSystemEvent::KeyDown;
  if (event.key == VK_UP || event.key == VK_DOWN) {
    // Acts when the key goes down but takes its release too, so the base class doesn't see half a
    // keystroke.
    if (isDown) Switch(event.key == VK_UP ? 1 : -1);
    return true;
  }
  if (event.key != VK_RETURN || !IsDiscrete()) return false;
  if (isDown) ShowValueMenu();
  return true;
}

MStdCursor MSwitcher::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  return IsDiscrete() ? MStdCursor::Link : MControlValue::GetCursorAt(x, y, custom);
}

void MSwitcher::FillHelp(MXMLItem& help) {
  MControlValue::FillHelp(help);
  AddSwitcherHelp(help);
}
