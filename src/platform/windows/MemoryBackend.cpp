/*
 * Simulates a screen, its windows and a user without a display. What the user does changes m_hand
 * at once and is queued with a snapshot of it; NextEvent later takes the events in order, brings
 * m_pointer up to date and decides which window each mouse event belongs to. The order of
 * m_windows is the stacking order, and GetStack and GetCover derive from it both what ReadScreen
 * shows and what GetWindowAt hits. Wait runs onIdle and otherwise sleeps briefly, giving up after
 * a stretch of real time without events, while the simulated clock stands still.
 */
#include "platform/windows/MemoryBackend.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "platform/windows/WindowCore.h"

namespace {

constexpr uint32_t kBlack = 0xFF000000;

// Inside the frame but not inside the same frame shrunk by one pixel on each side, so the line is
// one pixel thick.
bool IsOnOutline(const RECT& frame, POINT point) {
  return frame.Contains(point) &&
         !RECT{frame.left + 1, frame.top + 1, frame.right - 1, frame.bottom - 1}.Contains(point);
}

}  // namespace

// The core keeps a reference to this object. It is the last member, so the others are ready before
// it is made and still alive while it is destroyed. Its constructor throws when another core
// exists, so there can be one such desktop at a time.
MemoryBackend::MemoryBackend() : m_core(std::make_unique<WindowCore>(*this)) {}

// Defined here because the header only declares WindowCore, and unique_ptr needs the whole type to
// delete it.
MemoryBackend::~MemoryBackend() = default;

// --- The user

void MemoryBackend::Queue(BackendEvent event) {
  // Overwrites whatever the caller put into these three fields. Callers must therefore change
  // m_hand first: a press then carries its own button as down, and a release carries it as up.
  event.pointer = m_hand.position;
  event.keyState = m_hand.keyState;
  event.time = static_cast<uint32_t>(m_now);
  m_events.push_back(std::move(event));
}

void MemoryBackend::MoveMouse(POINT position) {
  m_hand.position = position;
  Queue({.kind = BackendEvent::PointerMoved});
}

void MemoryBackend::PressButton(MouseButton button) {
  m_hand.keyState |= KeyStateOf(button);
  Queue({.kind = BackendEvent::ButtonPressed, .button = button});
}

void MemoryBackend::ReleaseButton(MouseButton button) {
  m_hand.keyState &= ~KeyStateOf(button);
  Queue({.kind = BackendEvent::ButtonReleased, .button = button});
}

void MemoryBackend::TurnWheel(int32_t notches) {
  Queue({.kind = BackendEvent::WheelTurned, .wheelDelta = notches * kWheelNotch});
}

void MemoryBackend::PressKey(int32_t key, std::u16string text) {
  m_hand.keyState |= KeyStateOfKey(key);
  Queue({.kind = BackendEvent::KeyPressed, .key = key, .text = std::move(text)});
}

void MemoryBackend::ReleaseKey(int32_t key) {
  m_hand.keyState &= ~KeyStateOfKey(key);
  Queue({.kind = BackendEvent::KeyReleased, .key = key});
}

void MemoryBackend::DropFiles(std::vector<std::string> files) {
  Queue({.kind = BackendEvent::FilesDropped, .files = std::move(files)});
}

void MemoryBackend::RequestClose(HWND window) { Queue({.kind = BackendEvent::CloseRequested, .window = window}); }

// The window stays 0, which says that the focus went to another program.
void MemoryBackend::FocusOtherProgram() { Queue({.kind = BackendEvent::FocusChanged}); }

// --- The host

HWND MemoryBackend::CreateHostWindow(const RECT& rect, std::u16string title) {
  // The reference stays valid however many windows follow, since a list does not move its
  // elements. The new window is the last one and so lies in front.
  Window& window = *Find(Create(rect, false));
  window.title = std::move(title);
  window.isForeign = window.isShown = true;
  return window.handle;
}

void MemoryBackend::DestroyHostWindow(HWND handle) {
  // Our windows inside are only hidden and reported as lost. They stay in the list, so that their
  // handles can still be used until Destroy is called for them.
  for (Window& window : m_windows) {
    if (window.parent != handle) continue;
    window.isShown = false;
    Queue({.kind = BackendEvent::WindowLost, .window = window.handle});
  }
  Destroy(handle);
}

void MemoryBackend::ForwardKey(HWND) {
  // m_pressedKey is 0 unless the event taken last was a key press, so a release is not recorded.
  if (m_pressedKey) m_forwardedKeys.push_back(m_pressedKey);
}

// --- Events and time

std::optional<BackendEvent> MemoryBackend::NextEvent() {
  // onPoll may queue something, which this same call then returns.
  if (m_events.empty() && onPoll) onPoll();
  if (m_events.empty()) return std::nullopt;
  BackendEvent& next = m_events.front();
  // Any event starts the patience of Wait afresh.
  m_idleSince.reset();
  // QueryPointer thus answers for the moment of this event, even if the hand has already moved on
  // in the queue.
  m_pointer = {next.pointer, next.keyState};
  m_pressedKey = next.kind == BackendEvent::KeyPressed ? next.key : 0;

  switch (next.kind) {
    case BackendEvent::PointerMoved:
    case BackendEvent::ButtonPressed:
    case BackendEvent::ButtonReleased:
    case BackendEvent::WheelTurned:
    case BackendEvent::FilesDropped: {
      // Looked up on arrival and not when queued, because earlier events may have moved, opened or
      // closed windows. A host's window counts as none of ours but still covers those behind it.
      const Window* window = FindWindow(GetWindowAt(next.pointer));
      next.window = window && !window->isForeign ? window->handle : 0;
      // A click on anything else takes the keyboard away.
      if (!next.window && next.kind == BackendEvent::ButtonPressed) next.kind = BackendEvent::FocusChanged;
      break;
    }
    default: break;
  }
  // Moved out before pop_front, which destroys the element that `next` refers to.
  BackendEvent event = std::move(next);
  m_events.pop_front();
  return event;
}

// The time limit is ignored, since the simulated clock does not run by itself. True only tells the
// loop to look again; there need not be an event.
bool MemoryBackend::Wait(std::optional<uint64_t>) {
  // A copy, because it may replace itself.
  if (const std::function<bool()> idle = onIdle; idle && idle()) return true;
  if (!m_events.empty()) return true;

  // Real time, because m_now may stand still for the whole wait.
  const uint64_t now = GetRealTickCount();
  if (!m_idleSince) m_idleSince = now;
  if (now - *m_idleSince >= static_cast<uint64_t>(patienceMs)) {
    m_hasTimedOut = true;
    return false;
  }
  // Not for long: what onIdle waits for may come without a message.
  std::unique_lock lock(m_wakeMutex);
  // Clearing the flag in the predicate uses up one wake. A Wake that came before the wait is still
  // seen, and the sleep then ends at once.
  m_wakeCondition.wait_for(lock, std::chrono::milliseconds(5), [&] { return std::exchange(m_isWoken, false); });
  return true;
}

void MemoryBackend::Wake() {
  // Setting the flag under the mutex keeps a wake from falling between the waiter's check and its
  // sleep.
  const std::lock_guard lock(m_wakeMutex);
  m_isWoken = true;
  m_wakeCondition.notify_one();
}

// --- Windows

const MemoryBackend::Window* MemoryBackend::FindWindow(HWND handle) const {
  const auto found = std::ranges::find(m_windows, handle, &Window::handle);
  return found == m_windows.end() ? nullptr : &*found;
}

HWND MemoryBackend::Create(const RECT& rect, bool isTool) {
  Window& window = m_windows.emplace_back();
  window.handle = ++m_lastHandle;
  window.rect = rect;
  window.isTool = isTool;
  // The size is already in rect, but there are no pixels yet, so Resize does not return early and
  // fills them with black: 100 by 50 gives 5000 pixels.
  Resize(window.handle, rect.Width(), rect.Height());
  return window.handle;
}

void MemoryBackend::Destroy(HWND handle) {
  std::erase_if(m_windows, [&](const Window& window) { return window.handle == handle; });
}

// Find gives null for an unknown handle, so the window must exist, here as in the other calls that
// use its result directly.
void MemoryBackend::SetTitle(HWND window, std::u16string_view title) { Find(window)->title = title; }

void MemoryBackend::SetParent(HWND window, HWND parent) {
  Find(window)->parent = parent;
  // The rectangle is relative to the parent, so the old position has no meaning in the new one.
  Move(window, {});
}

void MemoryBackend::Move(HWND handle, POINT position) {
  Window& window = *Find(handle);
  window.rect = window.rect.MovedTo(position);
}

void MemoryBackend::Resize(HWND handle, int32_t width, int32_t height) {
  Window& window = *Find(handle);
  // An unchanged size keeps the picture. Any other size drops it, and the window is black until
  // the next Present.
  if (!window.pixels.empty() && width == window.rect.Width() && height == window.rect.Height()) return;
  window.rect = RECT{0, 0, width, height}.MovedTo({window.rect.left, window.rect.top});
  window.pixels.assign(static_cast<size_t>(width) * height, kBlack);
}

void MemoryBackend::SetShape(HWND window, std::span<const RECT> shape) {
  // An empty shape is not the same as none: with no parts the window covers nothing, while without
  // a shape it covers its whole rectangle.
  Find(window)->shape.emplace(shape.begin(), shape.end());
}

void MemoryBackend::Show(HWND handle, const WindowRole& role) {
  Window& window = *Find(handle);
  window.isShown = true;
  window.isMinimized = false;
  // Must be stored before Raise, which finds owned windows through their roles.
  window.role = role;
  Raise(handle);
}

void MemoryBackend::Hide(HWND window) { Find(window)->isShown = false; }

void MemoryBackend::Minimize(HWND window) { Find(window)->isMinimized = true; }

bool MemoryBackend::IsMinimized(HWND window) { return Find(window)->isMinimized; }

// The windows that it owns stay above it.
void MemoryBackend::Raise(HWND handle) {
  // Grows while it is walked, hence the index: if A owns B and B owns C, raising A collects A, B,
  // C. The count keeps a window from being added twice, which also ends a circle of owners.
  std::vector<HWND> raised = {handle};
  for (size_t i = 0; i < raised.size(); ++i) {
    for (const Window& window : m_windows) {
      if (window.role.owner == raised[i] && std::ranges::count(raised, window.handle) == 0) {
        raised.push_back(window.handle);
      }
    }
  }
  for (const HWND next : raised) {
    const auto window = std::ranges::find(m_windows, next, &Window::handle);
    // Moving them to the end in that order leaves the owned windows in front of their owners.
    // splice relinks the element without copying it, so pointers to windows stay valid.
    m_windows.splice(m_windows.end(), m_windows, window);
  }
}

void MemoryBackend::AcceptFiles(HWND window, bool accept) { Find(window)->acceptsFiles = accept; }

// Source and window use the same coordinates. The area is not clipped, so it must lie inside both.
void MemoryBackend::Present(HWND handle, const RECT& area, const PixelView& source) {
  Window& window = *Find(handle);
  for (int32_t y = area.top; y < area.bottom; ++y) {
    const uint32_t* from = source.pixels + static_cast<size_t>(y) * source.width;
    uint32_t* to = window.pixels.data() + static_cast<size_t>(y) * window.rect.Width();
    // The top byte is forced to opaque: 0x00123456 is stored as 0xFF123456.
    for (int32_t x = area.left; x < area.right; ++x) to[x] = from[x] | kBlack;
  }
  window.presentedPixels += int64_t{area.Width()} * area.Height();
}

// --- The screen

RECT MemoryBackend::ScreenRectOf(HWND handle) const {
  const Window* window = FindWindow(handle);
  // Ends the recursion: parent 0 names no window and gives the origin of the screen. A child at
  // (10, 20) in a parent at (100, 50) comes to (110, 70).
  if (!window) return {};
  const RECT parent = ScreenRectOf(window->parent);
  return window->rect.MovedTo({parent.left + window->rect.left, parent.top + window->rect.top});
}

// What can be seen inside a window, or on the screen, from the back to the front.
std::vector<const MemoryBackend::Window*> MemoryBackend::GetStack(HWND parent) const {
  std::vector<const Window*> stack;
  for (const Window& window : m_windows) {
    // Skipping a window skips its children too, since they are only looked up below.
    if (window.parent != parent || !window.isShown || window.isMinimized) continue;
    stack.push_back(&window);
    // Children follow directly after their parent, so they cover it but are covered by the
    // parent's next sibling.
    for (const Window* child : GetStack(window.handle)) stack.push_back(child);
  }
  return stack;
}

// The parts of the screen that are the window's, unless another lies above it.
std::vector<RECT> MemoryBackend::GetCover(const Window& window) const {
  const RECT rect = ScreenRectOf(window.handle);
  if (!window.shape) return {rect};
  std::vector<RECT> cover;
  for (const RECT& part : *window.shape) {
    // Parts are relative to the window. Cutting them to its rectangle keeps ReadScreen within the
    // window's pixels.
    cover.push_back(part.MovedTo({rect.left + part.left, rect.top + part.top}).Intersect(rect));
  }
  return cover;
}

std::vector<HWND> MemoryBackend::GetShownWindows() const {
  std::vector<HWND> shown;
  for (const Window* window : GetStack()) {
    if (!window->isForeign) shown.push_back(window->handle);
  }
  return shown;
}

HWND MemoryBackend::GetWindowAt(POINT point) {
  HWND found = 0;
  // Runs through to the end, because the last match is the one in front. Windows of the host can
  // be the answer too.
  for (const Window* window : GetStack()) {
    if (std::ranges::any_of(GetCover(*window), [&](const RECT& part) { return part.Contains(point); })) {
      found = window->handle;
    }
  }
  return found;
}

std::vector<uint32_t> MemoryBackend::ReadScreen(const RECT& area) const {
  std::vector<uint32_t> pixels(static_cast<size_t>(area.Width()) * area.Height(), kBlack);
  // The place in the result, counted from the corner of the area: with an area 50 wide, 3 to the
  // right and 2 down is index 103.
  const auto at = [&](int32_t x, int32_t y) { return &pixels[(y - area.top) * area.Width() + (x - area.left)]; };
  for (const Window* window : GetStack()) {
    const RECT rect = ScreenRectOf(window->handle);
    for (const RECT& whole : GetCover(*window)) {
      const RECT part = whole.Intersect(area);
      for (int32_t y = part.top; y < part.bottom; ++y) {
        // Going from back to front, each window simply overwrites what lies behind it. The source
        // index counts from the window's corner, not from the part's.
        std::copy_n(&window->pixels[(y - rect.top) * rect.Width() + (part.left - rect.left)], part.Width(),
                    at(part.left, y));
      }
    }
  }
  for (const RECT& frame : m_invertedFrames) {
    const RECT part = frame.Intersect(area);
    for (int32_t y = part.top; y < part.bottom; ++y) {
      // Flips the three colour bytes and leaves the top one: 0xFF112233 becomes 0xFFEEDDCC. Where
      // two outlines cross, the colour is flipped back.
      for (int32_t x = part.left; x < part.right; ++x) *at(x, y) ^= IsOnOutline(frame, {x, y}) ? ~kBlack : 0;
    }
  }
  return pixels;
}

std::u16string MemoryBackend::GetTitle(HWND handle) {
  const Window* window = FindWindow(handle);
  return window ? window->title : std::u16string();
}

RECT MemoryBackend::GetWorkArea(std::optional<POINT> point) {
  // There must be at least one monitor.
  return point ? monitors[FindNearest(monitors, *point)] : monitors.front();
}

void MemoryBackend::InvertFrame(const RECT& frame) {
  // Works as a switch: a second call with an equal rectangle takes the frame away again.
  if (std::erase(m_invertedFrames, frame) == 0) m_invertedFrames.push_back(frame);
}

// --- The mouse

// What the user has done meanwhile goes on from the new place, as it does with a real mouse.
void MemoryBackend::WarpPointer(POINT position) {
  const POINT shift = {position.x - m_pointer.position.x, position.y - m_pointer.position.y};
  // Without a shift nothing is reported.
  if (shift == POINT()) return;
  const auto move = [&](POINT& point) { point = {point.x + shift.x, point.y + shift.y}; };
  // With the pointer at (100, 100), a warp to (110, 100) turns a queued move to (130, 105) into
  // one to (140, 105).
  for (BackendEvent& event : m_events) move(event.pointer);
  move(m_hand.position);
  move(m_pointer.position);
  // Put in front, as it happens before what is already queued. Queue would append it and stamp it
  // with the hand's later state.
  m_events.push_front({.kind = BackendEvent::PointerMoved, .pointer = position, .keyState = m_pointer.keyState});
}

HCURSOR MemoryBackend::CreateCursor(const CursorImage& image) {
  // A style and its cursors may outlive one desktop and meet the next.
  static HCURSOR last = 0;
  // Numbers start at 1, as 0 is what a window without a cursor of its own holds.
  m_cursors[++last] = image;
  return last;
}

void MemoryBackend::SetCursor(HWND window, HCURSOR cursor) { Find(window)->cursor = cursor; }

const CursorImage* MemoryBackend::GetCursorImage(HWND handle) const {
  const Window* window = FindWindow(handle);
  const auto found = window ? m_cursors.find(window->cursor) : m_cursors.end();
  // Points into the map and stays valid until that cursor is destroyed.
  return found == m_cursors.end() ? nullptr : &found->second;
}

// --- The clipboard

bool MemoryBackend::WriteClipboard(std::string_view format, std::string data) {
  m_clipboardFormat = format;
  m_clipboard = std::move(data);
  return true;
}

std::optional<std::string> MemoryBackend::ReadClipboard(std::string_view format) {
  // Nothing is converted: text written under one format is not found under another.
  return format == m_clipboardFormat ? std::optional(m_clipboard) : std::nullopt;
}
