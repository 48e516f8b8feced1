// A panel without a frame that only groups controls for their layout. Their help stands on its parent's page.
#pragma once

#include "gui/controls/MPanel.h"

class MContainer : public MPanel {
 public:
  MContainer(MControl* parentControl, const MString& containerName) : MPanel(parentControl, containerName, Unframed) {
    flags.partOfParentHelp = true;
  }
};
