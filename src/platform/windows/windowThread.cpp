#include "platform/windows/windowThread.h"

#include "platform/windows/WindowCore.h"

bool HasWindowThread() {
  return WindowCore::Locked([](WindowCore&) { return true; });
}

bool IsWindowThread() { return WindowCore::OfThisThread() != nullptr; }

bool RunOnWindowThread(const std::function<void()>& work) {
  if (!IsWindowThread()) return WindowCore::Call(work);
  work();
  return true;
}
