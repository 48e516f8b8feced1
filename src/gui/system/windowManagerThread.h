// The life of the window manager on the window thread, as those who serve a host need it. All three are called on a
// thread of the host. Everything else that they do with windows goes through RunOnWindowThread.
#pragma once

#include <functional>
#include <memory>

class MControl;
class MModuleData;
class MStyle;

// Makes sure that there is a window thread with g_Windows on it. `makeStyle` runs there; without it, or when it answers
// null, the style is the default one. False when there is no display, or the window manager could not be made.
bool StartWindowManager(MModuleData* module, const std::function<std::unique_ptr<MStyle>()>& makeStyle = {});
// Ends all loops, deletes the window manager that StartWindowManager made, and joins its thread.
void StopWindowManager();

// Cancels the dialogs and menus of an editor, and returns when the handlers that opened them have returned too. Dialogs
// of other editors stay open. If one of them was opened later, the handlers can't return before it is answered: then
// this doesn't wait for them, and answers false. Nobody may delete the editor and its plug-in before it has answered
// true. On the window thread itself it only cancels.
bool LeaveModalLoops(MControl& editor);
