// How the events of a backend become messages, and who gets them.
#include <cstdlib>
#include <utility>

#include "platform/paths.h"
#include "platform/windows/WindowCore.h"

namespace {

constexpr uint32_t kDoubleClickMs = 500;
// Measured on each axis by itself: after a press at (10, 10), one at (12, 8) can still make a
// double click, one at (13, 10) can't.
constexpr int32_t kDoubleClickDistance = 2;

// The messages for its release and its double click follow this one.
uint32_t GetDownMessage(MouseButton button) {
  return button == MouseButton::Left ? WM_LBUTTONDOWN : button == MouseButton::Right ? WM_RBUTTONDOWN : WM_MBUTTONDOWN;
}
// One distance serves all three buttons because their messages are numbered in the same order:
// 0x204 + 1 is WM_RBUTTONUP, and 0x204 + 2 is WM_RBUTTONDBLCLK.
constexpr uint32_t kDownToUp = WM_LBUTTONUP - WM_LBUTTONDOWN;
constexpr uint32_t kDownToDoubleClick = WM_LBUTTONDBLCLK - WM_LBUTTONDOWN;

}  // namespace

void WindowCore::Translate(const BackendEvent& event) {
  switch (event.kind) {
    case BackendEvent::PointerMoved:
    case BackendEvent::ButtonPressed:
    case BackendEvent::ButtonReleased:
    case BackendEvent::WheelTurned: return TranslateMouse(event);
    case BackendEvent::PointerLeft:
      // The pointer may have been noted in another window by now; a late event from the one it
      // left must not clear that.
      if (m_underPointer == event.window) m_underPointer = 0;
      return QueueLeaves();
    case BackendEvent::KeyPressed:
    case BackendEvent::KeyReleased: return TranslateKey(event);
    case BackendEvent::FocusChanged:
      // The capture goes first, so its holder gets WM_CAPTURECHANGED before any window gets
      // WM_KILLFOCUS.
      if (!event.window) SetCapture(0);
      return MoveFocus(IsWindowVisible(event.window) ? event.window : 0);
    case BackendEvent::Exposed: return InvalidateRect(event.window, &event.area);
    case BackendEvent::Resized: return ApplySize(event.window, {event.area.Width(), event.area.Height()});
    case BackendEvent::CloseRequested:
      if (Find(event.window)) m_input.push_back({event.window, WM_CLOSE});
      return;
    case BackendEvent::FilesDropped: return TranslateDrop(event);
    case BackendEvent::WindowLost:
      if (Find(event.window)) Withdraw(event.window);
      return;
  }
}

// --- The mouse

void WindowCore::TranslateMouse(const BackendEvent& event) {
  m_pointerOfInput = {event.pointer, event.keyState};
  m_underPointer = IsWindowVisible(event.window) ? event.window : 0;
  const HWND target = m_capture ? m_capture : m_underPointer;
  // Before the new message is queued, so that the window left behind hears WM_MOUSELEAVE before
  // the next one hears of the pointer.
  QueueLeaves();
  if (!target) return;
  if (event.kind == BackendEvent::ButtonPressed && !m_capture) {
    // This sends focus messages at once, and a procedure that handles them may hide or destroy the
    // target. Hence the second look at its visibility.
    SetForeground(target);
    if (!IsWindowVisible(target)) return;
  }

  const WPARAM state = event.keyState & ~MK_ALT;
  if (event.kind == BackendEvent::WheelTurned) {
    // The movement is cut to 16 bits: -120 arrives as 0xFF88 in the high word, so a reader has to
    // turn it back into a signed number.
    return m_input.push_back({target, WM_MOUSEWHEEL, static_cast<WPARAM>(MAKELPARAM(state, event.wheelDelta)),
                              MAKELPARAM(event.pointer.x, event.pointer.y)});
  }
  const uint32_t message = event.kind == BackendEvent::PointerMoved    ? WM_MOUSEMOVE
                           : event.kind == BackendEvent::ButtonPressed ? GetPressMessage(target, event)
                                                                       : GetDownMessage(event.button) + kDownToUp;
  // With the mouse captured the pointer may be outside: x = 90 against a left edge of 100 gives
  // -10, which is packed as 0xFFF6.
  const RECT rect = m_backend.GetScreenRect(target);
  m_input.push_back({target, message, state, MAKELPARAM(event.pointer.x - rect.left, event.pointer.y - rect.top)});
}

uint32_t WindowCore::GetPressMessage(HWND window, const BackendEvent& event) {
  const Click last = std::exchange(m_lastClick, {window, event.button, event.pointer, event.time});
  // The difference is unsigned, so it survives the clock's wrap: from 0xFFFFFF00 to 0x64 are 356
  // ms.
  const bool isDouble = last.window == window && last.button == event.button &&
                        event.time - last.time <= kDoubleClickMs &&
                        std::abs(event.pointer.x - last.position.x) <= kDoubleClickDistance &&
                        std::abs(event.pointer.y - last.position.y) <= kDoubleClickDistance;
  if (!isDouble) return GetDownMessage(event.button);
  // Forgotten, so a third quick press counts as a first one again instead of making a second
  // double click.
  m_lastClick = {};
  return GetDownMessage(event.button) + kDownToDoubleClick;
}

void WindowCore::QueueLeaves() {
  const HWND withMouse = m_capture ? m_capture : m_underPointer;
  for (auto& [handle, window] : m_windows) {
    // The request is used up by one message. The test of the handle comes first, so the window
    // that has the mouse keeps its request.
    if (handle != withMouse && std::exchange(window.wantsLeave, false)) m_input.push_back({handle, WM_MOUSELEAVE});
  }
}

void WindowCore::SetCapture(HWND window) {
  if (window && !Find(window)) return;
  // Changed before the message is sent, so a procedure that asks or sets the capture again meets
  // the new state.
  const HWND holder = std::exchange(m_capture, window);
  if (holder != window) Send({holder, WM_CAPTURECHANGED, 0, static_cast<LPARAM>(window)});
}

WindowBackend::Pointer WindowCore::GetPointer() {
  return m_pointerOfInput ? *m_pointerOfInput : m_backend.QueryPointer();
}

void WindowCore::WarpPointer(POINT position) {
  // GetPointer prefers the remembered position, and would go on answering the old one without
  // this.
  if (m_pointerOfInput) m_pointerOfInput->position = position;
  m_backend.WarpPointer(position);
}

void WindowCore::SetCursor(HCURSOR cursor) {
  m_cursor = cursor;
  for (auto& [handle, window] : m_windows) {
    if (window.isVisible && std::exchange(window.cursor, cursor) != cursor) m_backend.SetCursor(handle, cursor);
  }
}

// --- The focus

void WindowCore::SetForeground(HWND handle) {
  if (!IsWindowVisible(handle)) return;
  if (!Find(handle)->parent && handle != m_focus) m_backend.Raise(handle);
  SetFocus(handle);
}

void WindowCore::SetFocus(HWND window) {
  if (window && !IsWindowVisible(window)) return;
  // Also when it seems to be there already: a host takes the keyboard back whenever it likes.
  m_backend.Focus(window);
  MoveFocus(window);
}

void WindowCore::MoveFocus(HWND window) {
  // When the backend reports a change that SetFocus has already made, both are equal and nobody is
  // told twice.
  const HWND before = std::exchange(m_focus, window);
  if (before == window) return;
  Send({before, WM_KILLFOCUS, window});
  // The procedure that lost the focus may have moved it elsewhere. That inner call has then told
  // the right window, and this one must stay silent.
  if (m_focus == window) Send({window, WM_SETFOCUS, before});
}

// --- Keys

void WindowCore::TranslateKey(const BackendEvent& event) {
  m_pointerOfInput = {event.pointer, event.keyState};
  const HWND target = m_focus ? m_focus : event.window;
  if (!Find(target)) return;
  // Alt together with Control is no system key, since AltGr is commonly reported that way and
  // types characters: 0x20 passes the test, 0x28 doesn't.
  const bool isWithAlt = (event.keyState & (MK_ALT | MK_CONTROL)) == MK_ALT;
  const WPARAM key = static_cast<WPARAM>(event.key);

  if (event.kind == BackendEvent::KeyReleased) {
    // The host gets a release just for a press it was given.
    if (m_forwardedKeys.erase(event.key)) m_backend.ForwardKey(FindHostOf(target));
    if (key) m_input.push_back({target, isWithAlt ? WM_SYSKEYUP : WM_KEYUP, key});
    return;
  }
  // A new number makes the messages of earlier presses stale. With Alt the text is dropped, so no
  // WM_CHAR follows.
  m_keyPress = {m_keyPress.number + 1, event.key, isWithAlt ? std::u16string() : event.text};
  // The text waits here until TranslateMessage asks for it. Text that comes without a key has no
  // such message and is queued directly below.
  if (key) return m_input.push_back({target, isWithAlt ? WM_SYSKEYDOWN : WM_KEYDOWN, key, m_keyPress.number});
  for (const char16_t unit : m_keyPress.text) m_input.push_back({target, WM_CHAR, unit, m_keyPress.number});
}

void WindowCore::PostCharacters(const MSG& keyDown) {
  // The text of this press is gone once another key was pressed; a late call would type the wrong
  // characters.
  if (keyDown.lParam != m_keyPress.number) return;
  for (const char16_t unit : m_keyPress.text) PostMessageW(keyDown.hwnd, WM_CHAR, unit, m_keyPress.number);
}

// An edit field has no use for the space bar as a key, but it has for the blank.
void WindowCore::HandleUnusedKey(const MSG& message) {
  if (message.lParam != m_keyPress.number || !m_keyPress.key || KeyStateOfKey(m_keyPress.key)) return;
  if (message.message != WM_CHAR) m_keyPress.isUnusedAsKey = true;
  const bool isLastChance = message.message == WM_CHAR || m_keyPress.text.empty();
  // F5 types nothing, so its unused WM_KEYDOWN forwards it at once. The space bar is only marked
  // then, and forwarded when its WM_CHAR is unused too. Clearing the mark keeps a text of two
  // units from forwarding the key twice.
  if (!isLastChance || !std::exchange(m_keyPress.isUnusedAsKey, false)) return;
  if (const HWND host = FindHostOf(message.hwnd)) {
    m_forwardedKeys.insert(m_keyPress.key);
    m_backend.ForwardKey(host);
  }
}

// The host's window around this one or one of its owners.
HWND WindowCore::FindHostOf(HWND handle) {
  for (size_t steps = m_windows.size(); steps > 0; --steps) {  // owners may form a ring
    const Window* window = Find(handle);
    if (!window) break;
    // A parent that isn't in the table belongs to the host. The parent is tried before the owner,
    // so a popup owned by an embedded window finds the host through that window.
    if (window->parent && !Find(window->parent)) return window->parent;
    handle = window->parent ? window->parent : window->role.owner;
  }
  return 0;
}

// --- Dropped files

void WindowCore::TranslateDrop(const BackendEvent& event) {
  const Window* window = Find(event.window);
  if (!window || !window->acceptsFiles) return;
  m_pointerOfInput = {event.pointer, event.keyState};
  m_droppedFiles.clear();
  for (const std::string& file : event.files) m_droppedFiles.push_back(FromNativePath(file));
  // Only the files of the newest drop are kept. The number lets TakeDroppedFiles answer an older
  // message with an empty list.
  m_input.push_back({event.window, WM_DROPFILES, ++m_lastDrop});
}

std::vector<std::u16string> WindowCore::TakeDroppedFiles(WPARAM drop) {
  return drop == m_lastDrop ? std::exchange(m_droppedFiles, {}) : std::vector<std::u16string>();
}
