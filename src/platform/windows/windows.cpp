/*
 * Turns the window functions into calls on the one WindowCore, by two routes. What the core merely
 * keeps, such as update rectangles and visibility, is read or changed through Locked from
 * whichever thread calls. What needs the backend, or may call a window procedure, goes through
 * OnWindowThread. Three helpers add the lookup: WithWindowLocked and WithWindow do nothing for a
 * handle that the core doesn't find, while WithBackend passes handles on unchecked, so that
 * windows of a host work too.
 */
#include "platform/windows/windows.h"

#include <utility>

#include "platform/windows/WindowCore.h"

namespace {

using Window = WindowCore::Window;

// Each runs its work only for one of our windows.
template <class Work>
auto WithWindowLocked(HWND handle, Work work) {
  // An unknown handle gives the value-initialized result of the work's own type: 0 for userData,
  // false for isVisible, an empty rectangle for update, and nothing at all for void.
  return WindowCore::Locked([&](WindowCore& core) {
    Window* window = core.Find(handle);
    return window ? work(*window) : decltype(work(*window))();
  });
}

template <class Work>
auto WithWindow(HWND handle, Work work) {
  // Unlike WithWindowLocked this also hands out the backend, so the work has to run on the window
  // thread. The handle is looked up there and not before, since the window may be gone by the time
  // the work gets its turn.
  return WindowCore::OnWindowThread([&](WindowCore& core) {
    Window* window = core.Find(handle);
    return window ? work(core.GetBackend(), *window) : decltype(work(core.GetBackend(), *window))();
  });
}

template <class Work>
auto WithBackend(Work work) {
  return WindowCore::OnWindowThread([&](WindowCore& core) { return work(core.GetBackend()); });
}

}  // namespace

// --- Classes and windows

uint16_t RegisterClassExW(std::u16string_view name, WNDPROC procedure) {
  return WindowCore::Locked([&](WindowCore& core) { return core.RegisterClass(name, procedure); });
}

void UnregisterClassW(std::u16string_view name) {
  WindowCore::Locked([&](WindowCore& core) { core.UnregisterClass(name); });
}

HWND CreateWindowExW(uint32_t extendedStyle, std::u16string_view className, std::u16string_view title,
                     const RECT& rect) {
  const HWND window =
      WindowCore::OnWindowThread([&](WindowCore& core) { return core.Create(extendedStyle, className, rect); });
  // A second trip to the window thread, made after the core has the window, because the title is
  // set by handle.
  SetWindowTextW(window, title);
  return window;
}

void DestroyWindow(HWND window) {
  WindowCore::OnWindowThread([&](WindowCore& core) { core.Destroy(window); });
}

intptr_t GetWindowLongW(HWND handle, WindowField field) {
  return WithWindowLocked(handle, [&](Window& window) {
    // Any field but GWL_USERDATA answers the procedure.
    return field == GWL_USERDATA ? window.userData : reinterpret_cast<intptr_t>(window.procedure);
  });
}

void SetWindowUserData(HWND handle, intptr_t data) {
  WithWindowLocked(handle, [&](Window& window) { window.userData = data; });
}

bool SetParent(HWND window, HWND parent) {
  return WindowCore::OnWindowThread([&](WindowCore& core) { return core.SetParent(window, parent); });
}

void SetWindowTextW(HWND handle, std::u16string_view title) {
  WithWindow(handle, [&](WindowBackend& backend, Window&) { backend.SetTitle(handle, title); });
}

std::u16string GetWindowTextW(HWND window) {
  return WithBackend([&](WindowBackend& backend) { return backend.GetTitle(window); });
}

void SetWindowRole(HWND handle, const WindowRole& role) {
  // Only noted here. The backend gets the role as an argument when the window is shown.
  WithWindow(handle, [&](WindowBackend&, Window& window) { window.role = role; });
}

void ShowWindow(HWND window, ShowCommand command) {
  WindowCore::OnWindowThread([&](WindowCore& core) {
    switch (command) {
      case SW_HIDE: return core.Hide(window);
      case SW_SHOWNORMAL:
      case SW_RESTORE: return core.Show(window);
      case SW_MINIMIZE:
        // A hidden window stays hidden: the backend is not asked at all.
        if (IsWindowVisible(window)) core.GetBackend().Minimize(window);
        return;
    }
  });
}

bool IsWindowVisible(HWND handle) {
  return WithWindowLocked(handle, [](Window& window) { return window.isVisible; });
}

bool IsIconic(HWND handle) {
  return WithWindow(handle, [&](WindowBackend& backend, Window&) { return backend.IsMinimized(handle); });
}

// --- Places

void SetWindowPos(HWND window, const RECT& rect, uint32_t flags) {
  WindowCore::OnWindowThread([&](WindowCore& core) { core.Place(window, rect, flags); });
}

void ResizeHostWindow(HWND window, int32_t width, int32_t height) {
  // Goes straight to the backend, since the core's Find would not know a host's window.
  WithBackend([&](WindowBackend& backend) { backend.Resize(window, width, height); });
}

RECT GetWindowRect(HWND window) {
  return WithBackend([&](WindowBackend& backend) { return backend.GetScreenRect(window); });
}

void SetWindowRgn(HWND handle, std::span<const RECT> region) {
  WithWindow(handle, [&](WindowBackend& backend, Window&) { backend.SetShape(handle, region); });
}

HWND WindowFromPoint(POINT point) {
  return WithBackend([&](WindowBackend& backend) { return backend.GetWindowAt(point); });
}

RECT GetWorkAreaNear(const POINT* point) {
  return WithBackend(
      [&](WindowBackend& backend) { return backend.GetWorkArea(point ? std::optional(*point) : std::nullopt); });
}

// --- Painting

void InvalidateRect(HWND window, const RECT* area) {
  WindowCore::Locked([&](WindowCore& core) { core.Invalidate(window, area); });
}

bool HasUpdateRect(HWND handle) {
  return WithWindowLocked(handle, [](Window& window) { return !window.update.IsEmpty(); });
}

void UpdateWindow(HWND window) {
  // Another thread has no need to wait: the loop is about to paint.
  if (HasUpdateRect(window)) DispatchMessageW({window, WM_PAINT});
}

RECT BeginPaint(HWND handle) {
  // Read and emptied under one lock. An area that another thread adds meanwhile is either in this
  // answer or left for the next painting, and never lost.
  return WithWindowLocked(handle, [](Window& window) { return std::exchange(window.update, {}); });
}

void BitBlt(HWND handle, const RECT& area, const PixelView& source) {
  WithWindow(handle, [&](WindowBackend& backend, Window& window) {
    // The backend reads the source at the area's own coordinates without checking them, so both
    // limits are applied here. For an area of {10, 10, 300, 200}, a picture of 256 by 256 and a
    // window of 200 by 150, {10, 10, 200, 150} is left.
    const RECT common =
        area.Intersect({0, 0, source.width, source.height}).Intersect({0, 0, window.size.x, window.size.y});
    if (!common.IsEmpty()) backend.Present(handle, common, source);
  });
}

void DrawFocusRect(const RECT& frame) {
  // X11Backend takes one off the right and bottom edges. A width of 0 would become -1 there, and
  // 65535 as an unsigned 16-bit number.
  if (!frame.IsEmpty()) WithBackend([&](WindowBackend& backend) { backend.InvertFrame(frame); });
}

// --- Focus, mouse and keys

void SetFocus(HWND window) {
  WindowCore::OnWindowThread([&](WindowCore& core) { core.SetFocus(window); });
}

void SetForegroundWindow(HWND window) {
  WindowCore::OnWindowThread([&](WindowCore& core) { core.SetForeground(window); });
}

HWND GetForegroundWindow() {
  return WindowCore::OnWindowThread([](WindowCore& core) { return core.GetFocus(); });
}

void SetCapture(HWND window) {
  WindowCore::OnWindowThread([&](WindowCore& core) { core.SetCapture(window); });
}

// 0 stands for no window, so the release takes the same way as a change of capture, and the loser
// is told likewise.
void ReleaseCapture() { SetCapture(0); }

void TrackMouseEvent(HWND handle) {
  WithWindow(handle, [](WindowBackend&, Window& window) { window.wantsLeave = true; });
}

POINT GetCursorPos() {
  return WindowCore::OnWindowThread([](WindowCore& core) { return core.GetPointer().position; });
}

uint32_t GetInputKeyState() {
  return WindowCore::OnWindowThread([](WindowCore& core) { return core.GetPointer().keyState; });
}

void SetCursorPos(POINT position) {
  WindowCore::OnWindowThread([&](WindowCore& core) { core.WarpPointer(position); });
}

HCURSOR CreateCursor(const CursorImage& image) {
  return WithBackend([&](WindowBackend& backend) { return backend.CreateCursor(image); });
}

void DestroyCursor(HCURSOR cursor) {
  WithBackend([&](WindowBackend& backend) { backend.DestroyCursor(cursor); });
}

void SetCursor(HCURSOR cursor) {
  WindowCore::OnWindowThread([&](WindowCore& core) { core.SetCursor(cursor); });
}

// --- Dropped files

void DragAcceptFiles(HWND handle, bool accept) {
  WithWindow(handle, [&](WindowBackend& backend, Window& window) {
    // Only a change reaches the backend. Accepting twice in a row costs no second announcement.
    if (std::exchange(window.acceptsFiles, accept) != accept) backend.AcceptFiles(handle, accept);
  });
}

std::vector<std::u16string> DragQueryFiles(WPARAM drop) {
  return WindowCore::OnWindowThread([&](WindowCore& core) { return core.TakeDroppedFiles(drop); });
}
