/*
 * Takes the time from the backend while there is a WindowCore, and from the steady clock when
 * there is none.
 */
#include "platform/windows/clock.h"

#include <chrono>

#include "platform/windows/WindowCore.h"

uint64_t GetRealTickCount() {
  using namespace std::chrono;
  return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

uint64_t GetTickCount64() {
  const auto now = WindowCore::Locked([](WindowCore& core) { return std::optional(core.GetBackend().Now()); });
  return now ? *now : GetRealTickCount();
}
