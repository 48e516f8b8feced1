// All editors of the process share the window thread, and a server may stay silent for many seconds. So whatever talks
// to one runs on a thread of its own, behind a progress window, while the windows go on.
//
//   if (!WaitForNetwork(editor, Translate("Sending"), [&](MProgress&) { SubmitNote(target, note, email); })) return;
#pragma once

#include <functional>

class MControl;
class MProgress;
class MString;

// The work must touch no control. What it throws is thrown here. Answers false when the progress window was closed
// before the end, as it is with its editor: the connection is broken off then, and the owner may be gone.
[[nodiscard]] bool WaitForNetwork(MControl& owner, const MString& text, const std::function<void(MProgress&)>& work);
