// A control that is a window from its birth, hidden until Show or ShowModal. Whoever makes it deletes it: the owner is
// only the window that it stays above, blocks, and is closed with. Its name is that of its state file.
#pragma once

#include "gui/controls/MControl.h"

class MWindow : public MControl {
 public:
  MWindow(MControl* ownerControl, const MString& windowName, const MString& title, bool appWindow = false)
      : MControl(nullptr, windowName) {
    CreateWindow(ownerControl, title, {.appWindow = appWindow});
  }
};
