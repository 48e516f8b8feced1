#include "widgets/menus/MWindowMenu.h"

MWindowMenu::MWindowMenu(const MString& windowName) : MWindow(nullptr, windowName, "", true) {
  ConfigureAsPopUp(*this);
}

void ConfigureAsPopUp(MControl& window) {
  window.flags.moveToScreenCenter = false;
  window.flags.autoSaveState = false;
  window.flags.closeOnFocusLoss = true;
  window.flags.inputWhileInactive = true;
  window.SetCaptionButtons(MCaptionClose);
  window.SetCaptionType(MCaptionType::None);
  window.SetControlType(MControlType::Menu);
}
