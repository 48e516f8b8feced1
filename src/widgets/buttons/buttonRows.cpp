/*
 * Each function adds one bottom layout to the window, fills it with standard buttons and returns
 * plain pointers to the layout and the buttons, so that a caller can go on adjusting them.
 */
#include "widgets/buttons/buttonRows.h"

#include "gui/layouts/MLayoutSide.h"

MOkCancelButtons MOkCancelButtons::Create(MControl& window, bool withCancel) {
  auto& row = window.AddLayout<MLayoutBottom>();
  auto& ok = row.Add<MButton>("okbutton", MStdButton::Ok);
  ok.minClientSizeY = 20;
  ok.SetDefaultButton();
  return {&row, &ok, withCancel ? &row.Add<MButton>("cancelbutton", MStdButton::Cancel) : nullptr};
}

MCloseButton MCloseButton::Create(MControl& window) {
  auto& row = window.AddLayout<MLayoutBottom>();
  auto& close = row.Add<MButton>("closebutton", MStdButton::Close);
  close.SetDefaultButton();
  return {&row, &close};
}

MOkCancelButtons AddOkCancelIconButtons(MControl& window, bool noDefault) {
  auto& row = window.AddLayout<MLayoutBottom>();
  // The new row is the last layout; with two there already it goes from index 2 to 0, ahead of
  // them.
  window.layouts.Move(window.layouts.Count() - 1, 0);
  const auto add = [&](const char* name, MStdButton type, MStdIcon icon) {
    auto& button = row.Add<MButton>(name, type);
    button.SetContent(icon);
    if (!noDefault) button.SetDefaultButton();  // Enter reaches the first, which is Ok
    return &button;
  };
  // A braced list is evaluated from left to right, so Ok is added before Cancel, as the default
  // button needs.
  return {&row, add("buttonok", MStdButton::Ok, MStdIcon::Ok),
          add("buttoncancel", MStdButton::Cancel, MStdIcon::Cancel)};
}
