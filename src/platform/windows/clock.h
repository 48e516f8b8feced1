// The clock of windows and their timers, in milliseconds. It never goes back. Controls measure time with it, because
// tests can move it. Any thread.
#pragma once

#include <cstdint>

uint64_t GetTickCount64();

// Starts again at 0 every 49 days: compare differences only.
inline uint32_t timeGetTime() { return static_cast<uint32_t>(GetTickCount64()); }

// What it follows on a display, and when there are no windows.
uint64_t GetRealTickCount();
