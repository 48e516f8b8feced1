// The module's process-wide state that belongs to no other subsystem, and how all of it starts and ends.
//
// Globals exist before the host's first call and go when it unloads the module. The order across files is not defined,
// so a global either needs no constructor at load (constinit) or uses only globals of its own file. The event lock and
// the event processor are there before and after all others: any global may hold events.
#pragma once

#include <atomic>

// Set when the unloading of the module begins. Whoever waits for a thread then asks it to stop as well.
extern std::atomic<bool> g_ModuleUnloading;
