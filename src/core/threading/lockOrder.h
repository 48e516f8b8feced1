// The order in which a thread may wait for the engine's locks. Two threads that take them in different orders sooner or
// later wait for each other for ever, so debug and sanitized builds end the process where one breaks it.
#pragma once

#include <cstdint>

enum class MLockOrder : int32_t {
  Any,  // a lock that nobody holds while waiting for another
  Slots,
  State,
  Editor,
  Processing,
  Modulator,
  MultiParameter,
  Analyzer
};

#ifdef TESSIVAR_DEBUG
// What this thread does with a lock.
void NoteLockWait(MLockOrder place, const void* lock);
void NoteLockHeld(MLockOrder place, const void* lock);
void NoteLockReleased(const void* lock);
#else
inline void NoteLockWait(MLockOrder, const void*) {}
inline void NoteLockHeld(MLockOrder, const void*) {}
inline void NoteLockReleased(const void*) {}
#endif
