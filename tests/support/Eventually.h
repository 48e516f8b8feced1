// For what another thread or program does in its own time.
#pragma once

#include <chrono>
#include <functional>
#include <thread>

// Asks again and again, for up to a minute: the machine may be busy.
inline bool Eventually(const std::function<bool()>& isTrue) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
  while (!isTrue()) {
    if (std::chrono::steady_clock::now() > end) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  return true;
}
