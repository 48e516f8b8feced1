// Talks to the maker's server without holding up the windows.
#pragma once

#include "core/text/Translate.h"
#include "widgets/dialogs/WaitForThread.h"

// The work runs on another thread, and owns all that it uses. Answers false when the editor was closed before its end.
[[nodiscard]] inline bool WaitForMaker(MControl& editor, const std::function<void()>& work) {
  return WaitForThread(editor, Translate("Connecting to Vantorel server"), [=](MProgress&) { work(); });
}
