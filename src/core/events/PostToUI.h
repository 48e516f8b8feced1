// The engine's way to the thread that runs the user interface. The window system may not be there: then nothing is
// posted, and the caller does without it or keeps what it wanted for later. Any thread.
#pragma once

#include <atomic>

#include "core/events/MEvent.h"

// Tells the window system to run the posted events soon. It puts its own function here when it starts, and null before
// it ends.
extern std::atomic<void (*)()> g_WakeWindowSystem;

inline bool HasWindowSystem() { return g_WakeWindowSystem.load(std::memory_order_acquire) != nullptr; }

inline void WakeWindowSystem() {
  if (void (*wake)() = g_WakeWindowSystem.load(std::memory_order_acquire)) wake();
}

// False when there is no window system, or nobody handles the event.
template <class Params, class Handler>
bool PostToUI(MEvent<Params, Handler>& event, std::type_identity_t<Params> params) {
  if (!HasWindowSystem() || !event.Post(&g_EventProcessor, std::move(params))) return false;
  WakeWindowSystem();
  return true;
}
