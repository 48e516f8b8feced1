// All editors of the process share the window thread, and a server may stay silent for many seconds, a file server too.
// So whatever talks to one, or reads and writes what the user has chosen, runs on a thread of its own, behind a
// progress window, while the windows go on.
//
//   if (!WaitForThread(editor, Translate("Sending"), [=](MProgress&) { SubmitNote(target, note, email); })) return;
#pragma once

#include <cstdint>
#include <functional>

class MControl;
class MProgress;
class MString;

// Most work with files takes less. For so long no window shows that would only flash up.
inline constexpr int32_t kQuietFileMs = 40;

// The work must touch no control. What it throws is thrown here. Answers false when the progress window was closed
// before the end, as it is with its editor: the connection is broken off then, and the owner may be gone. Nobody waits
// for the work, which may go on behind the caller's back: it must own all that it uses, its result included.
//
// The window shows after `quietMs` milliseconds. Until then everything stands still, so these must be few.
[[nodiscard]] bool WaitForThread(MControl& owner, const MString& text, std::function<void(MProgress&)> work,
                                 int32_t quietMs = 0);
