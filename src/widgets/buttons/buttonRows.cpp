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
