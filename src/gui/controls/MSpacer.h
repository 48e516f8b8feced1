// Keeps room free in a layout. The size is before the style's zoom.
#pragma once

#include "gui/controls/MControl.h"

class MSpacer : public MControl {
 public:
  MSpacer(MControl* parentControl, const MString& spacerName, MSize size = {}) : MControl(parentControl, spacerName) {
    controlType = MControlType::Empty;
    flags.tabStop = false;
    SetMinClientSize(size.width, size.height);
    SetLayoutRatio(0, 0);
  }
};
