// The one message queue of the window thread. It hands out posted messages first, then input, then WM_PAINT, then
// timers. Messages may carry pointers: they never leave the process.
#pragma once

#include <cstdint>

#include "platform/windows/types.h"

using WPARAM = uintptr_t;
using LPARAM = intptr_t;
using LRESULT = intptr_t;
using WNDPROC = LRESULT (*)(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);

enum WindowMessage : uint32_t {
  WM_NULL = 0,
  WM_CREATE = 1,
  WM_DESTROY = 2,
  WM_SIZE = 5,       // a SizeKind; width and height
  WM_SETFOCUS = 7,   // the window that had it
  WM_KILLFOCUS = 8,  // the window that gets it
  WM_PAINT = 0x0F,
  WM_CLOSE = 0x10,
  WM_QUIT = 0x12,
  WM_ERASEBKGND = 0x14,
  WM_HELP = 0x53,
  WM_NCHITTEST = 0x84,
  WM_KEYDOWN = 0x100,  // a VirtualKey
  WM_KEYUP = 0x101,
  WM_CHAR = 0x102,        // a UTF-16 unit
  WM_SYSKEYDOWN = 0x104,  // with Alt
  WM_SYSKEYUP = 0x105,
  WM_TIMER = 0x113,      // the timer's number
  WM_MOUSEMOVE = 0x200,  // KeyState bits; x and y in the window
  WM_LBUTTONDOWN = 0x201,
  WM_LBUTTONUP = 0x202,
  WM_LBUTTONDBLCLK = 0x203,
  WM_RBUTTONDOWN = 0x204,
  WM_RBUTTONUP = 0x205,
  WM_RBUTTONDBLCLK = 0x206,
  WM_MBUTTONDOWN = 0x207,
  WM_MBUTTONUP = 0x208,
  WM_MBUTTONDBLCLK = 0x209,
  WM_MOUSEWHEEL = 0x20A,  // KeyState bits and the movement; x and y on the screen
  WM_SIZING = 0x214,      // an edge; the RECT that is proposed
  WM_CAPTURECHANGED = 0x215,
  WM_DROPFILES = 0x233,  // the handle for DragQueryFiles
  WM_MOUSELEAVE = 0x2A3,
  WM_USER = 0x400,
};

enum SizeKind : WPARAM { SIZE_RESTORED = 0, SIZE_MAXIMIZED = 2 };

// Two 16-bit numbers in one parameter.
constexpr LPARAM MAKELPARAM(int32_t low, int32_t high) {
  return static_cast<uint16_t>(low) | static_cast<uint32_t>(static_cast<uint16_t>(high)) << 16;
}
constexpr uint16_t LOWORD(uintptr_t value) { return static_cast<uint16_t>(value); }
constexpr uint16_t HIWORD(uintptr_t value) { return static_cast<uint16_t>(value >> 16); }

struct MSG {
  HWND hwnd = 0;
  uint32_t message = WM_NULL;
  WPARAM wParam = 0;
  LPARAM lParam = 0;
};

// --- Any thread

// False when there is no such window, or no window thread.
bool PostMessageW(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
bool PostThreadMessageW(uint32_t message, WPARAM wParam, LPARAM lParam);
// Ends the innermost loop that waits for messages, once the posted ones are handled.
void PostQuitMessage();
// Drops the posted messages from WM_USER on that carry this value.
void RemovePostedMessages(LPARAM lParam);

// A second call with the same number starts the timer anew.
void SetTimer(HWND window, uintptr_t id, uint32_t periodMs);
// No WM_TIMER of it comes afterwards.
void KillTimer(HWND window, uintptr_t id);

// --- The window thread. To any other the queue is empty and has ended.

// Takes the next message, when there is one.
bool PeekMessageW(MSG& message);
// Waits for it. False when the loop is to end.
bool GetMessageW(MSG& message);
// Posts what a pressed key types, as WM_CHAR.
void TranslateMessage(const MSG& message);
LRESULT DispatchMessageW(const MSG& message);
// For the messages that a procedure has no use for. A key that was wanted neither as such nor as a character goes on to
// the host.
LRESULT DefWindowProcW(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam);
