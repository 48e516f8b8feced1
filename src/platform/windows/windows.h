// The window interface that the window system is written against: windows with procedures, a message queue, focus,
// capture, timers and update rectangles. WindowCore keeps all that, over a backend that shows it. Without a backend
// nothing happens, and answers are 0, false or empty.
//
// The functions marked "any thread" never wait for the window thread. The others do when another thread calls them.
// No lock is held while a window procedure runs.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "platform/windows/clock.h"
#include "platform/windows/keys.h"
#include "platform/windows/messages.h"
#include "platform/windows/types.h"

// --- Classes and windows

// Answers the class's number; 0 when the name is taken.
uint16_t RegisterClassExW(std::u16string_view name, WNDPROC procedure);
void UnregisterClassW(std::u16string_view name);

// All windows are without a frame and stay above the window that owns them.
enum ExtendedStyle : uint32_t { WS_EX_TOPMOST = 8, WS_EX_TOOLWINDOW = 0x80 };
// A hidden window on the screen.
HWND CreateWindowExW(uint32_t extendedStyle, std::u16string_view className, std::u16string_view title,
                     const RECT& rect);
// Its timers, messages, focus and capture go with it.
void DestroyWindow(HWND window);

enum WindowField : int32_t { GWL_WNDPROC = -4, GWL_USERDATA = -21 };
// Any thread. 0 for a window that is not ours.
intptr_t GetWindowLongW(HWND window, WindowField field);
void SetWindowUserData(HWND window, intptr_t data);

// A window that is put into a host's fills its top left corner, and only the host moves it. With 0 it is on its own
// again, and so it is where the host's is no window: false.
bool SetParent(HWND window, HWND parent);
void SetWindowTextW(HWND window, std::u16string_view title);
std::u16string GetWindowTextW(HWND window);
// Counts from the next time that the window appears.
void SetWindowRole(HWND window, const WindowRole& role);

enum ShowCommand : int32_t { SW_HIDE = 0, SW_SHOWNORMAL = 1, SW_MINIMIZE = 6, SW_RESTORE = 9 };
// Showing doesn't take the focus. A window that is hidden passes it to its owner.
void ShowWindow(HWND window, ShowCommand command);
// Any thread.
bool IsWindowVisible(HWND window);
bool IsIconic(HWND window);

// --- Places

enum PlacementFlags : uint32_t { SWP_NOSIZE = 1, SWP_NOMOVE = 2 };
// Sends WM_SIZE when the size changes.
void SetWindowPos(HWND window, const RECT& rect, uint32_t flags = 0);
// For a window of the host's, which SetWindowPos leaves alone.
void ResizeHostWindow(HWND window, int32_t width, int32_t height);
// On the screen.
RECT GetWindowRect(HWND window);
// The window is only where these rectangles are.
void SetWindowRgn(HWND window, std::span<const RECT> region);
HWND WindowFromPoint(POINT point);
// Of the monitor nearest to the point; with null, of the primary one.
RECT GetWorkAreaNear(const POINT* point);

// --- Painting

// Any thread. Widens the window's update rectangle; null stands for the whole window.
void InvalidateRect(HWND window, const RECT* area);
bool HasUpdateRect(HWND window);
// Sends WM_PAINT when something is invalid.
void UpdateWindow(HWND window);
// Answers the update rectangle and empties it.
RECT BeginPaint(HWND window);
// Copies an area of a picture that covers the window to the same place in the window.
void BitBlt(HWND window, const RECT& area, const PixelView& source);
// Inverts an outline on the screen.
void DrawFocusRect(const RECT& frame);

// --- Focus, mouse and keys

// Stores the new focus, then sends WM_KILLFOCUS and WM_SETFOCUS, unless it is the same. A hidden window gets none.
void SetFocus(HWND window);
// Raises one of our windows and gives it the focus. Those of the host are left alone.
void SetForegroundWindow(HWND window);
// Our window that has the focus.
HWND GetForegroundWindow();
// The window that loses the capture gets WM_CAPTURECHANGED.
void SetCapture(HWND window);
void ReleaseCapture();
// Asks for one WM_MOUSELEAVE.
void TrackMouseEvent(HWND window);

// While input is being handled these two tell how things stood when it came, else how they stand.
POINT GetCursorPos();
uint32_t GetInputKeyState();  // KeyState bits
void SetCursorPos(POINT position);

HCURSOR CreateCursor(const CursorImage& image);
void DestroyCursor(HCURSOR cursor);
// What the mouse looks like over our windows.
void SetCursor(HCURSOR cursor);

// --- Dropped files

void DragAcceptFiles(HWND window, bool accept);
// The paths that came with a WM_DROPFILES, whole. Its handle is spent afterwards.
std::vector<std::u16string> DragQueryFiles(WPARAM drop);
