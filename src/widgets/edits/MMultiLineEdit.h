// An edit for several lines, which takes the height that its layout offers.
#pragma once

#include "widgets/edits/MEdit.h"

class MMultiLineEdit : public MEdit {
 public:
  MMultiLineEdit(MControl* parentControl, const MString& editName, const MString& text = {},
                 bool withKeyButton = NoKeyButton)
      : MEdit(parentControl, editName, text, withKeyButton) {
    SetMultiLine(true);
    layoutRatioY = 100;
  }
};
