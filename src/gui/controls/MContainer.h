// A panel without a frame that only groups controls for their layout.
#pragma once

#include "gui/controls/MPanel.h"

class MContainer : public MPanel {
 public:
  MContainer(MControl* parentControl, const MString& containerName) : MPanel(parentControl, containerName, Unframed) {}
};
