// A window that looks and closes like a pop-up menu, but holds ordinary controls. Its owner fills, places and shows it;
// it closes with Cancel when another window is activated.
#pragma once

#include "gui/controls/MWindow.h"

class MWindowMenu : public MWindow {
 public:
  explicit MWindowMenu(const MString& windowName = {});
};

// Gives a window what all pop-ups have in common.
void ConfigureAsPopUp(MControl& window);
