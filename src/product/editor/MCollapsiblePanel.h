// A framed panel that the user folds away by its caption. It posts its changeEvent when it is collapsed or expanded, so
// that this can be bound to a setting.
#pragma once

#include "gui/controls/MPanel.h"

class MCollapsiblePanel : public MPanel {
 public:
  MCollapsiblePanel(MControl* parentControl, const MString& panelName, const MString& title)
      : MPanel(parentControl, panelName, Framed) {
    SetCaption(title);
    flags.collapsable = true;
  }

  void OnCollapseChanged() override {
    flags.takesOthersRoom = root->flags.realized;  // in an open editor the graph gives way
    root->UpdateMinimalSize();                     // and where that isn't enough, all is scrolled
    PostChangeEvent();
  }
};
