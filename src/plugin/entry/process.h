// A host may fork while the module is loaded. The child has the module's memory, but none of its threads.
#pragma once

#include <unistd.h>

inline const pid_t g_LoadingProcess = getpid();

// Where this is false, nothing of the module is to be ended or waited for.
inline bool IsProcessOfModule() { return getpid() == g_LoadingProcess; }
