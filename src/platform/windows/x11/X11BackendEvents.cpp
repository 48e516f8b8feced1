// What the server reports, and the keyboard focus, which host, window manager and we all want to decide.
#include <sys/eventfd.h>

#include <algorithm>
#include <utility>

#include "platform/windows/keys.h"
#include "platform/windows/x11/X11Backend.h"

namespace {

// A window manager or a host that is still busy with the last click may take the keyboard from us. No user is so quick.
constexpr int32_t kInsistMs = 150;
// For a window manager to put a window on the screen.
constexpr int32_t kMappingMs = 2000;
constexpr int32_t kWatchMs = 20;
constexpr int32_t kTurnsBetweenMovements = 4;

uint32_t ToKeyState(uint16_t state) {
  constexpr std::pair<uint16_t, KeyState> kBits[] = {
      {XCB_KEY_BUT_MASK_BUTTON_1, MK_LBUTTON}, {XCB_KEY_BUT_MASK_BUTTON_2, MK_MBUTTON},
      {XCB_KEY_BUT_MASK_BUTTON_3, MK_RBUTTON}, {XCB_KEY_BUT_MASK_SHIFT, MK_SHIFT},
      {XCB_KEY_BUT_MASK_CONTROL, MK_CONTROL},  {XCB_KEY_BUT_MASK_MOD_1, MK_ALT}};
  uint32_t keyState = 0;
  for (const auto& [mask, bit] : kBits) {
    if (state & mask) keyState |= bit;
  }
  return keyState;
}

// An event tells how things stood before it.
uint32_t WithChange(uint32_t keyState, uint32_t bit, bool isDown) { return isDown ? keyState | bit : keyState & ~bit; }

void KeepEarlier(std::optional<uint64_t>& time, std::optional<uint64_t> other) {
  if (other && (!time || *other < *time)) time = other;
}

}  // namespace

// --- The loop

std::optional<BackendEvent> X11Backend::NextEvent() {
  while (m_events.empty()) {
    // Input comes before painting and timers, and a fast mouse would never let them have their turn.
    const xcb_generic_event_t* next = m_connection.PeekEvent();
    if (next && GetType(*next) == XCB_MOTION_NOTIFY && m_turnsToYield > 0) {
      --m_turnsToYield;
      return std::nullopt;
    }
    const X11Event event = m_connection.TakeEvent();
    if (!event) break;
    Handle(*event);
  }
  if (m_events.empty()) RunDueChecks();
  if (m_events.empty()) return std::nullopt;
  BackendEvent event = std::move(m_events.front());
  m_events.pop_front();
  return event;
}

bool X11Backend::Wait(std::optional<uint64_t> until) {
  KeepEarlier(until, GetNextCheck());
  const uint64_t now = Now();
  const int64_t timeoutMs = until ? std::clamp<int64_t>(*until - now, 0, INT32_MAX) : -1;
  m_connection.Sleep(m_wakeDescriptor, static_cast<int32_t>(timeoutMs));
  eventfd_t wakes;
  eventfd_read(m_wakeDescriptor, &wakes);
  return true;
}

void X11Backend::Wake() { eventfd_write(m_wakeDescriptor, 1); }

std::optional<uint64_t> X11Backend::GetNextCheck() const {
  if (m_connection.IsBroken()) return m_isLossReported ? std::nullopt : std::optional(Now());
  std::optional<uint64_t> next = m_nextWatch;
  if (m_focus.isPending) KeepEarlier(next, Now() + kWatchMs);
  for (const auto& [id, window] : m_windows) KeepEarlier(next, window.settlesAt);
  return next;
}

void X11Backend::RunDueChecks() {
  if (m_connection.IsBroken()) return HandleLoss();
  const uint64_t now = Now();
  for (auto& [id, window] : m_windows) {
    if (!window.settlesAt || now < *window.settlesAt) continue;
    window.settlesAt.reset();
    TakeGeometry(id, window);
  }
  if (m_focus.isPending) ReportFocus();
  if (m_nextWatch && now >= *m_nextWatch) WatchForClickOutside();
}

// Nobody can answer a dialog any more.
void X11Backend::HandleLoss() {
  if (std::exchange(m_isLossReported, true)) return;
  m_events.push_back({.kind = BackendEvent::FocusChanged});
  for (const auto& [id, window] : m_windows) {
    if (!window.isShown) continue;
    m_events.push_back({.kind = window.parent ? BackendEvent::WindowLost : BackendEvent::CloseRequested, .window = id});
  }
}

void X11Backend::Handle(const xcb_generic_event_t& event) {
  if (m_keyboard.HandleEvent(event)) return;
  switch (GetType(event)) {
    case XCB_MOTION_NOTIFY:
    case XCB_BUTTON_PRESS:
    case XCB_BUTTON_RELEASE: return HandlePointer(event);
    case XCB_ENTER_NOTIFY:
    case XCB_LEAVE_NOTIFY: return HandleCrossing(event);
    case XCB_KEY_PRESS:
    case XCB_KEY_RELEASE: return HandleKey(event);
    case XCB_CLIENT_MESSAGE: return HandleMessage(As<xcb_client_message_event_t>(event));
    case XCB_SELECTION_REQUEST: return m_selections.Answer(As<xcb_selection_request_event_t>(event));
    case XCB_PROPERTY_NOTIFY: {
      const auto& change = As<xcb_property_notify_event_t>(event);
      if (change.atom != m_connection.Atom("WM_STATE")) return m_fileDrop.HandleProperty(change);
      // From now on, another window may be the host's top-level one.
      for (const auto& [id, window] : m_windows) StandInForHost(id, window);
      return;
    }
    case XCB_MAP_NOTIFY: return HandleMapping(As<xcb_map_notify_event_t>(event).window);
    case XCB_UNMAP_NOTIFY:
      if (!Find(As<xcb_unmap_notify_event_t>(event).window)) CheckHosts();
      return;
    case XCB_REPARENT_NOTIFY: {
      const Window* own = Find(As<xcb_reparent_notify_event_t>(event).window);
      if (!own || own->parent) WatchHosts();
      return;
    }
    case XCB_FOCUS_IN:
    case XCB_FOCUS_OUT: {
      // Somebody's grab borrows the keyboard without taking the focus.
      const auto& focus = As<xcb_focus_in_event_t>(event);
      const bool isGrab = focus.mode == XCB_NOTIFY_MODE_GRAB || focus.mode == XCB_NOTIFY_MODE_UNGRAB;
      if (!isGrab && focus.detail != XCB_NOTIFY_DETAIL_POINTER) ReportFocus();
      return;
    }
    case XCB_EXPOSE: {
      const auto& expose = As<xcb_expose_event_t>(event);
      const RECT area = RECT{0, 0, expose.width, expose.height}.MovedTo({expose.x, expose.y});
      if (Window* window = Find(expose.window)) window->isHiddenByHost = false;
      return m_events.push_back({.kind = BackendEvent::Exposed, .window = expose.window, .area = area});
    }
    case XCB_CONFIGURE_NOTIFY: {
      const xcb_window_t id = As<xcb_configure_notify_event_t>(event).window;
      if (Window* window = Find(id); window && !window->settlesAt) TakeGeometry(id, *window);
      return;
    }
    case XCB_DESTROY_NOTIFY: {
      const xcb_window_t id = As<xcb_destroy_notify_event_t>(event).window;
      Window* window = Find(id);
      if (!window || Exists(id)) return;  // it may have been made again meanwhile
      SetAway(id, true);
      window->isShown = false;
      return m_events.push_back({.kind = BackendEvent::WindowLost, .window = id});
    }
  }
}

// --- Windows

// The server is asked, because an event may be older than our last request.
void X11Backend::TakeGeometry(xcb_window_t id, Window& window) {
  // A window manager that lets go of a window moves it about.
  const std::optional<RECT> rect = window.isShown || window.parent ? QueryScreenRect(id) : std::nullopt;
  if (!rect) return;
  const bool isResized = rect->Width() != window.rect.Width() || rect->Height() != window.rect.Height();
  window.rect = window.parent ? rect->MovedTo({}) : *rect;
  if (isResized) m_events.push_back({.kind = BackendEvent::Resized, .window = id, .area = *rect});
}

void X11Backend::HandleMapping(xcb_window_t id) {
  const Window* window = Find(id);
  if (!window || window->parent) return CheckHosts();  // some hosts show ours themselves, and late
  if (!IsManaged(*window)) return;
  // It was hidden while a window manager was still about to show it.
  if (!window->isShown || window->isAway) return Unmap(id);
  if (m_focus.isPending) ReportFocus();
}

void X11Backend::HandleMessage(const xcb_client_message_event_t& message) {
  const xcb_window_t standIn = m_fileDrop.FindStandIn(message.window);
  const xcb_window_t id = standIn ? standIn : message.window;
  const Window* window = Find(id);
  if (!window || message.format != 32) return;
  if (message.type == m_connection.Atom("WM_PROTOCOLS")) {
    if (message.data.data32[0] != m_connection.Atom("WM_DELETE_WINDOW")) return;
    m_events.push_back({.kind = BackendEvent::CloseRequested, .window = message.window});
    return;
  }
  const RECT area = window->acceptsFiles ? QueryScreenRect(id).value_or(RECT()) : RECT();
  if (std::optional<BackendEvent> drop = m_fileDrop.HandleMessage(message, id, area)) {
    m_events.push_back(std::move(*drop));
  }
}

// --- The host's windows

// The host may hide or destroy any of those around ours, and the server tells of each by itself.
void X11Backend::WatchHosts() {
  for (const auto& [id, window] : m_windows) {
    for (xcb_window_t host = window.parent; host != XCB_NONE && host != m_connection.GetRoot();) {
      m_connection.Watch(host, XCB_EVENT_MASK_STRUCTURE_NOTIFY | XCB_EVENT_MASK_PROPERTY_CHANGE);
      const auto tree = m_connection.Ask(xcb_query_tree, xcb_query_tree_reply, host);
      host = tree ? tree->parent : XCB_NONE;
    }
  }
  CheckHosts();
}

// Then the window manager takes care of the dialogs.
bool X11Backend::IsHostMinimized(xcb_window_t editor) {
  const xcb_atom_t name = m_connection.Atom("WM_STATE");
  const std::vector<uint32_t> state = m_connection.ReadProperty(FindTopLevel(editor), name).GetNumbers();
  return !state.empty() && state[0] == kIconicState;
}

void X11Backend::CheckHosts() {
  for (auto& [id, window] : m_windows) {
    if (!window.parent || !window.isShown) continue;
    const auto attributes = m_connection.Ask(xcb_get_window_attributes, xcb_get_window_attributes_reply, id);
    window.isHiddenByHost = !attributes || attributes->map_state != XCB_MAP_STATE_VIEWABLE;
    SetAway(id, window.isHiddenByHost && !IsHostMinimized(id));
    StandInForHost(id, window);
  }
}

// Files may be dropped on the host's top-level window. GTK embeds the editor there only after it was opened, and takes
// all drops itself if they were announced before.
void X11Backend::StandInForHost(xcb_window_t editor, const Window& window) {
  if (!window.parent || !window.isShown || window.isHiddenByHost || !window.acceptsFiles) return;
  m_fileDrop.StandIn(FindTopLevel(window.parent), editor);
}

// Dialogs and menus leave the screen with the host's window, although they are no part of it.
void X11Backend::SetAway(xcb_window_t editor, bool isAway) {
  if (std::exchange(Find(editor)->isAway, isAway) == isAway) return;
  const bool hasFocus = m_focus.window && FindEditorOf(m_focus.window) == editor;
  for (auto& [id, window] : m_windows) {
    if (id == editor || !window.isShown || FindEditorOf(id) != editor) continue;
    if (isAway) Unmap(id);
    window.isAway = isAway;
    if (!isAway) Show(id, WindowRole(window.role));
  }
  if (!isAway || !hasFocus) return;
  Focus(0);
  m_events.push_back({.kind = BackendEvent::FocusChanged});
}

// --- The mouse

WindowBackend::Pointer X11Backend::QueryPointer() {
  const auto reply = m_connection.Ask(xcb_query_pointer, xcb_query_pointer_reply, m_connection.GetRoot());
  return reply ? Pointer{{reply->root_x, reply->root_y}, ToKeyState(reply->mask)} : Pointer();
}

void X11Backend::WarpPointer(POINT position) {
  m_warpRequest =
      xcb_warp_pointer(m_connection, XCB_NONE, m_connection.GetRoot(), 0, 0, 0, 0, position.x, position.y).sequence;
  m_warpPosition = position;
  xcb_flush(m_connection);
}

// A knob that has put the pointer back would count the way of such an event twice.
bool X11Backend::IsBeforeWarp(const xcb_generic_event_t& event) {
  if (m_warpRequest && static_cast<int32_t>(event.full_sequence - *m_warpRequest) >= 0) m_warpRequest.reset();
  return m_warpRequest.has_value();
}

void X11Backend::HandlePointer(const xcb_generic_event_t& raw) {
  const auto& input = As<xcb_button_press_event_t>(raw);  // a movement has the same fields
  const bool isPress = GetType(raw) == XCB_BUTTON_PRESS;
  const bool isStale = IsBeforeWarp(raw);
  BackendEvent event = {.window = input.event,
                        .pointer = isStale ? m_warpPosition : POINT{input.root_x, input.root_y},
                        .keyState = ToKeyState(input.state),
                        .time = input.time};
  const bool isHeld = event.keyState & MK_BUTTONS;

  if (GetType(raw) == XCB_MOTION_NOTIFY) {
    // Of movements that have piled up, only the last counts.
    const xcb_generic_event_t* next = m_connection.PeekEvent();
    if (isStale || (next && GetType(*next) == XCB_MOTION_NOTIFY)) return;
    m_turnsToYield = kTurnsBetweenMovements;
  } else if (input.detail >= XCB_BUTTON_INDEX_1 && input.detail <= XCB_BUTTON_INDEX_3) {
    constexpr MouseButton kButtons[] = {MouseButton::Left, MouseButton::Middle, MouseButton::Right};
    event.kind = isPress ? BackendEvent::ButtonPressed : BackendEvent::ButtonReleased;
    event.button = kButtons[input.detail - XCB_BUTTON_INDEX_1];
    event.keyState = WithChange(event.keyState, KeyStateOf(event.button), isPress);
  } else if (isPress && (input.detail == XCB_BUTTON_INDEX_4 || input.detail == XCB_BUTTON_INDEX_5)) {
    event.kind = BackendEvent::WheelTurned;
    event.wheelDelta = input.detail == XCB_BUTTON_INDEX_4 ? kWheelNotch : -kWheelNotch;
  } else {
    return;
  }

  // While a button is held, the server reports to the window in which it was pressed.
  if (isHeld) event.window = GetWindowAt(event.pointer);
  if (!Find(event.window)) event.window = 0;
  m_buttons = event.keyState & MK_BUTTONS;
  m_events.push_back(std::move(event));
}

void X11Backend::HandleCrossing(const xcb_generic_event_t& raw) {
  const auto& crossing = As<xcb_enter_notify_event_t>(raw);
  if (crossing.mode == XCB_NOTIFY_MODE_GRAB) return;
  const uint32_t keyState = ToKeyState(crossing.state);
  if (GetType(raw) == XCB_LEAVE_NOTIFY) {
    m_events.push_back({.kind = BackendEvent::PointerLeft, .window = crossing.event});
  } else if (!(keyState & MK_BUTTONS) && !IsBeforeWarp(raw)) {
    m_events.push_back({.window = crossing.event, .pointer = {crossing.root_x, crossing.root_y}, .keyState = keyState});
  }
}

// --- The keyboard

void X11Backend::HandleKey(const xcb_generic_event_t& raw) {
  const auto& input = As<xcb_key_press_event_t>(raw);
  const bool isPress = GetType(raw) == XCB_KEY_PRESS;
  // What the host has sent us must not go back to it, or the two would never stop.
  m_lastKey = GetType(raw) == raw.response_type ? std::optional(input) : std::nullopt;

  X11Keyboard::Key key = m_keyboard.Translate(input, isPress);
  m_events.push_back({.kind = isPress ? BackendEvent::KeyPressed : BackendEvent::KeyReleased,
                      .window = input.event,
                      .pointer = {input.root_x, input.root_y},
                      .keyState = WithChange(ToKeyState(input.state), KeyStateOfKey(key.code), isPress),
                      .key = key.code,
                      .text = std::move(key.text)});
}

xcb_window_t X11Backend::QueryFocus() const {
  const auto reply = m_connection.Ask(xcb_get_input_focus, xcb_get_input_focus_reply);
  return reply ? reply->focus : XCB_NONE;
}

void X11Backend::Focus(HWND window) {
  const xcb_window_t holder = QueryFocus();
  const bool isOurs = Find(holder) != nullptr;
  if (!window) {
    m_focus = {};
    if (isOurs) xcb_set_input_focus(m_connection, XCB_INPUT_FOCUS_PARENT, m_hostFocus, XCB_CURRENT_TIME);
    return;
  }
  if (!isOurs && holder != XCB_NONE) m_hostFocus = holder;
  const xcb_window_t id = static_cast<xcb_window_t>(window), receiver = FindKeyReceiver(id);
  if (holder == receiver && m_focus.window == id) return;
  m_focus = {.window = id, .receiver = receiver, .isPending = true, .insistUntil = Now() + kMappingMs};
  TakeFocus();
}

// Window managers don't know pop-ups. Under Wayland those get no keys, and some compositors take the focus back from
// them at once. So it stays with the owner, and the core sends the keys on.
xcb_window_t X11Backend::FindKeyReceiver(xcb_window_t id) {
  const Window* window = Find(id);
  const xcb_window_t owner = window && window->role.isPopup ? FindOwner(id) : XCB_NONE;
  return owner ? owner : id;
}

// The server refuses as long as the window is not on the screen.
void X11Backend::TakeFocus() {
  const XcbPointer<xcb_generic_error_t> error(xcb_request_check(
      m_connection,
      xcb_set_input_focus_checked(m_connection, XCB_INPUT_FOCUS_PARENT, m_focus.receiver, XCB_CURRENT_TIME)));
  if (!error && std::exchange(m_focus.isPending, false)) m_focus.insistUntil = Now() + kInsistMs;
}

// The server is asked, because an event may be older than our last request.
void X11Backend::ReportFocus() {
  if (Now() < m_focus.insistUntil && (m_focus.isPending || QueryFocus() != m_focus.receiver)) TakeFocus();
  if (m_focus.isPending && Now() < m_focus.insistUntil) return;
  const xcb_window_t holder = QueryFocus();
  if (holder == m_focus.receiver && !m_focus.isPending) return;
  m_focus = {.window = Find(holder) ? holder : 0, .receiver = holder};
  m_events.push_back({.kind = BackendEvent::FocusChanged, .window = m_focus.window});
}

// A pop-up closes when it loses the focus, but not every click elsewhere moves that, and without a grab we get none of
// those clicks. So while one is open the mouse is looked at.
void X11Backend::WatchForClickOutside() {
  const bool hasPopup = std::ranges::any_of(
      m_windows, [](const auto& entry) { return entry.second.isShown && entry.second.role.isPopup; });
  m_nextWatch = hasPopup ? std::optional(Now() + kWatchMs) : std::nullopt;
  if (!hasPopup) return;
  const Pointer pointer = QueryPointer();
  if (m_connection.PeekEvent()) return;  // they come first
  const uint32_t before = std::exchange(m_buttons, pointer.keyState & MK_BUTTONS);
  if (before || !m_buttons || Find(GetWindowAt(pointer.position))) return;
  Focus(0);
  m_events.push_back({.kind = BackendEvent::FocusChanged});
}
