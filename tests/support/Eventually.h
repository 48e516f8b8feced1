// For what another thread or program does in its own time.
#pragma once

#include <chrono>
#include <thread>

// What `get` answers when it is as expected, or else in the end. It is asked 2,000 times: some ten seconds, and longer
// on a busy machine.
//
//   EXPECT_EQ(Eventually([&] { return display.GetFocus(); }, window), window);
template <class Get, class Value>
auto Eventually(Get get, const Value& expected) {
  auto value = get();
  for (int i = 0; i < 2000 && !(value == expected); ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    value = get();
  }
  return value;
}

template <class IsTrue>
bool Eventually(IsTrue isTrue) {
  return Eventually([&] { return static_cast<bool>(isTrue()); }, true);
}
