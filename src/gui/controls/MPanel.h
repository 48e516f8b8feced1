// Holds other controls. A framed panel is drawn by the style and may have a caption; one without a frame is not drawn
// at all.
#pragma once

#include "gui/controls/MControl.h"

class MPanel : public MControl {
 public:
  enum Frame : bool { Unframed = false, Framed = true };

  MPanel(MControl* parentControl, const MString& panelName, bool framed = Unframed)
      : MControl(parentControl, panelName) {
    flags.tabStop = false;
    flags.passive = true;
    controlType = framed ? MControlType::Panel : MControlType::Empty;
    SetStyleDefaultSize();
  }
};
