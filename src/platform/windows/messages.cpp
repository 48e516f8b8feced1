/*
 * Hands the calls of the message interface to WindowCore in one of two ways. Posting and timers go
 * through Locked, from whatever thread. Taking, translating and dispatching ask for the core of
 * this thread and take no lock here, since a procedure run by them may well post. Without a core
 * they answer false or 0.
 */
#include "platform/windows/messages.h"

#include "platform/windows/WindowCore.h"

bool PostMessageW(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
  // Window 0 is refused here, because Post would get the same record as from PostThreadMessageW.
  return window && WindowCore::Locked([&](WindowCore& core) { return core.Post({window, message, wParam, lParam}); });
}

bool PostThreadMessageW(uint32_t message, WPARAM wParam, LPARAM lParam) {
  return WindowCore::Locked([&](WindowCore& core) { return core.Post({0, message, wParam, lParam}); });
}

void PostQuitMessage() {
  WindowCore::Locked([](WindowCore& core) { core.PostQuit(); });
}

void RemovePostedMessages(LPARAM lParam) {
  WindowCore::Locked([&](WindowCore& core) { core.RemovePosted(lParam); });
}

void SetTimer(HWND window, uintptr_t id, uint32_t periodMs) {
  WindowCore::Locked([&](WindowCore& core) { core.SetTimer(window, id, periodMs); });
}

void KillTimer(HWND window, uintptr_t id) {
  WindowCore::Locked([&](WindowCore& core) { core.KillTimer(window, id); });
}

bool PeekMessageW(MSG& message) {
  WindowCore* core = WindowCore::OfThisThread();
  return core && core->Peek(message);
}

bool GetMessageW(MSG& message) {
  WindowCore* core = WindowCore::OfThisThread();
  return core && core->Get(message);
}

void TranslateMessage(const MSG& message) {
  if (message.message != WM_KEYDOWN) return;
  if (WindowCore* core = WindowCore::OfThisThread()) core->PostCharacters(message);
}

LRESULT DispatchMessageW(const MSG& message) {
  WindowCore* core = WindowCore::OfThisThread();
  return core ? core->Send(message) : 0;
}

LRESULT DefWindowProcW(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
  WindowCore* core = WindowCore::OfThisThread();
  if (!core) return 0;
  switch (message) {
    case WM_PAINT: BeginPaint(window); break;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
    // Both steps of a key press end up here when unused; HandleUnusedKey decides which of them is
    // the last.
    case WM_CHAR: core->HandleUnusedKey({window, message, wParam, lParam}); break;
  }
  return 0;
}
