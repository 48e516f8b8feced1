// The one thread that owns the module's windows. On a display it is a thread of the module's own, so that a modal loop
// never stops a host; with the memory backend it is the test's.
#pragma once

#include <functional>

// Connects to the display and starts the thread, which runs `main` until that returns. False when there is no display
// or no keyboard library; true, without anything new, when there is a window thread already.
bool StartWindowThread(std::function<void()> main);
// Ends every message loop of that thread, waits for `main` to return, and leaves the display. Also runs by itself when
// the process exits or the module is unloaded.
void StopWindowThread();

// Static objects are destroyed in the opposite order of their making, and the thread must end before the first of them.
// Call this after making more of them; a module does so by itself for each. Any thread.
void StopWindowThreadFirstAtExit();

bool HasWindowThread();
bool IsWindowThread();
// For what lives on the window thread alone: ends the process when there is one and the caller is another. Only debug
// and sanitized builds look.
#ifdef TESSIVAR_DEBUG
void ExpectWindowThread();
#else
inline void ExpectWindowThread() {}
#endif
// Whether it has been told to end: long work on it should.
bool IsWindowThreadStopping();

// Runs the work on the window thread, in whichever message loop is running there, and waits until it is done and the
// display shows it. On the window thread itself it is simply called. What it throws is thrown here. False, and the work
// has not run, when there is no window thread or it ends first.
bool RunOnWindowThread(const std::function<void()>& work);
