// The rows of standard buttons at the bottom of a dialog. Their first button is the window's default button.
//
//   MOkCancelButtons::Create(window);
//   if (window.ShowModal(owner) == MModalValue::Ok) ...
#pragma once

#include "gui/layouts/MLayout.h"
#include "widgets/buttons/MButton.h"

struct MOkCancelButtons {
  enum Cancel : bool { OkOnly = false, WithCancel = true };

  static MOkCancelButtons Create(MControl& window, bool withCancel = WithCancel);

  MLayout* layout = nullptr;
  MButton* ok = nullptr;
  MButton* cancel = nullptr;  // may be null
};

struct MCloseButton {
  static MCloseButton Create(MControl& window);

  MLayout* layout = nullptr;
  MButton* close = nullptr;
};

// Ok and Cancel as bare icons, below whatever the control has already.
MOkCancelButtons AddOkCancelIconButtons(MControl& window, bool noDefault = false);
