// The window of the message boxes: a picture, a message beside it, and a row of buttons below them. It is made on the
// stack, and ShowModal answers the value of the button that closed it. For the usual boxes see messages.h.
#pragma once

#include <initializer_list>

#include "gui/content/MContentDataRef.h"
#include "gui/controls/MControl.h"

class MMessageDialogWindow : public MControl {
 public:
  struct Button {
    MContentDataRef content;
    MModalValue value;
  };

  // The default button has the focus. An index that no button has leaves the box without one.
  MMessageDialogWindow(MControl* ownerControl, const MString& title, MContentDataRef message,
                       const MContentDataRef& picture, std::initializer_list<Button> buttons,
                       int32_t defaultButton = 0);

 private:
  void AddMessage(MContentDataRef message, int32_t minimalWidth);
  void AddButtons(std::initializer_list<Button> buttons, int32_t defaultButton);
};
