/*
 * Keeps one XCB connection and the things that need its state: the atoms already looked up and a
 * queue of events. Requests that have an answer go through Ask, which waits for the reply. Events
 * take another way: Receive moves them from XCB into m_events, and TakeEvent and AwaitEvent hand
 * them out from there, so waiting for a particular event keeps the others in their order. Both
 * ways of waiting for events look into the queue before they block in Poll, as an event that was
 * already read no longer makes the descriptor readable.
 */
#include "platform/windows/x11/X11Connection.h"

#include <poll.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "platform/windows/clock.h"

namespace {

constexpr uint32_t kLargestProperty = 64 << 20;

}  // namespace

std::vector<uint32_t> X11Connection::Property::GetNumbers() const {
  // Bytes beyond a multiple of four are left out: 10 bytes give 2 numbers. They are copied because
  // the string need not be aligned for uint32_t.
  std::vector<uint32_t> numbers(bytes.size() / sizeof(uint32_t));
  if (!numbers.empty()) std::memcpy(numbers.data(), bytes.data(), numbers.size() * sizeof(uint32_t));
  return numbers;
}

X11Connection::X11Connection() : m_connection(nullptr, xcb_disconnect) {
  int screenNumber = 0;
  m_connection.reset(xcb_connect(nullptr, &screenNumber));
  if (IsBroken()) throw std::runtime_error("There is no display.");
  xcb_screen_iterator_t screens = xcb_setup_roots_iterator(xcb_get_setup(*this));
  // xcb_connect has stored the number of the preferred screen, and the list can only be walked
  // step by step. The screen belongs to the setup data of the connection, so m_screen is valid as
  // long as m_connection.
  for (int i = 0; i < screenNumber; ++i) xcb_screen_next(&screens);
  m_screen = screens.data;
}

bool X11Connection::Has(xcb_extension_t& extension) const {
  const xcb_query_extension_reply_t* data = xcb_get_extension_data(*this, &extension);
  return data && data->present;
}

void X11Connection::Synchronize() const { Ask(xcb_get_input_focus, xcb_get_input_focus_reply); }

void X11Connection::Watch(xcb_window_t window, uint32_t events) const {
  const auto attributes = Ask(xcb_get_window_attributes, xcb_get_window_attributes_reply, window);
  if (!attributes) return;
  // A new mask replaces the one this client had on the window, so the events chosen earlier are
  // joined in.
  events |= attributes->your_event_mask;
  xcb_change_window_attributes(*this, window, XCB_CW_EVENT_MASK, &events);
}

xcb_atom_t X11Connection::Atom(std::string_view name) {
  if (const auto known = m_atoms.find(name); known != m_atoms.end()) return known->second;
  const auto reply = Ask(xcb_intern_atom, xcb_intern_atom_reply, false, name.size(), name.data());
  // A failure is not remembered, so the next call asks the server again.
  return reply ? m_atoms[std::string(name)] = reply->atom : XCB_NONE;
}

X11Connection::Property X11Connection::ReadProperty(xcb_window_t window, xcb_atom_t name, bool remove) const {
  // The protocol counts the length in units of four bytes. With remove, the server deletes the
  // property only if this read reached its end.
  const auto reply = Ask(xcb_get_property, xcb_get_property_reply, remove, window, name, XCB_GET_PROPERTY_TYPE_ANY, 0,
                         kLargestProperty / 4);
  // A property beyond the limit looks to the caller like one that does not exist: its type is
  // XCB_NONE.
  if (!reply || reply->bytes_after != 0) return {};
  return {reply->type, std::string(static_cast<const char*>(xcb_get_property_value(reply.get())),
                                   xcb_get_property_value_length(reply.get()))};
}

void X11Connection::WriteBytes(xcb_window_t window, xcb_atom_t name, xcb_atom_t type, std::string_view bytes) const {
  uint8_t mode = XCB_PROP_MODE_REPLACE;
  // The first piece replaces the old value and the rest are appended. With a payload of 16320,
  // 40000 bytes go out as 16320, 16320 and 7360. The test comes last so that empty input still
  // writes an empty property.
  do {
    const std::string_view piece = bytes.substr(0, GetLargestPayload());
    xcb_change_property(*this, mode, window, name, type, 8, piece.size(), piece.data());
    bytes.remove_prefix(piece.size());
    mode = XCB_PROP_MODE_APPEND;
  } while (!bytes.empty());
}

void X11Connection::WriteNumbers(xcb_window_t window, xcb_atom_t name, xcb_atom_t type,
                                 const std::vector<uint32_t>& numbers) const {
  // The length counts numbers, not bytes, as the format is 32. All goes in one request, so the
  // list has to fit the largest payload.
  xcb_change_property(*this, XCB_PROP_MODE_REPLACE, window, name, type, 32, numbers.size(), numbers.data());
}

size_t X11Connection::GetLargestPayload() const {
  constexpr size_t kLeastUnits = 4096;  // that every server takes
  constexpr size_t kFields = 64;
  // The server states its limit in units of four bytes, so the least result is 4096 * 4 - 64 =
  // 16320. The lower bound also covers a broken connection, for which XCB reports 0.
  return std::max<size_t>(xcb_get_maximum_request_length(*this), kLeastUnits) * 4 - kFields;
}

xcb_client_message_event_t X11Connection::MakeMessage(xcb_window_t window, std::string_view type,
                                                      std::array<uint32_t, 5> data) {
  xcb_client_message_event_t message = {};
  message.response_type = XCB_CLIENT_MESSAGE;
  message.format = 32;
  message.window = window;
  message.type = Atom(type);
  std::ranges::copy(data, message.data.data32);
  return message;
}

// Flushing may read as well, so it comes first.
void X11Connection::Receive() {
  xcb_flush(*this);
  while (X11Event event{xcb_poll_for_event(*this)}) {
    // Response type 0 marks an error. Leaving it out here means that the queue holds real events
    // alone.
    if (event->response_type != 0) m_events.push_back(std::move(event));
  }
}

const xcb_generic_event_t* X11Connection::PeekEvent() {
  if (m_events.empty()) Receive();
  return m_events.empty() ? nullptr : m_events.front().get();
}

X11Event X11Connection::TakeEvent() {
  if (!PeekEvent()) return nullptr;
  X11Event event = std::move(m_events.front());
  m_events.pop_front();
  return event;
}

X11Event X11Connection::AwaitEvent(const std::function<bool(const xcb_generic_event_t&)>& isWanted, int32_t timeoutMs) {
  const uint64_t end = GetRealTickCount() + timeoutMs;
  for (;;) {
    Receive();
    // The search starts at the front each time, so an event that was queued before the call counts
    // too.
    const auto found = std::ranges::find_if(m_events, [&](const X11Event& event) { return isWanted(*event); });
    if (found != m_events.end()) {
      X11Event event = std::move(*found);
      // The moved pointer is null now. Left in the queue, it would look to PeekEvent like the
      // absence of events.
      m_events.erase(found);
      return event;
    }
    const uint64_t now = GetRealTickCount();
    // The time is checked after the search, so even a timeout of 0 gets one look. It also keeps
    // the subtraction below from wrapping.
    if (now >= end || IsBroken()) return nullptr;
    Poll(-1, static_cast<int32_t>(end - now));
  }
}

void X11Connection::Sleep(int descriptor, int32_t timeoutMs) {
  const bool wasBroken = IsBroken();
  // PeekEvent may be what finds the connection broken; then this returns at once so that the
  // caller can notice. If it was broken before, the sleep goes ahead, and a loop around it does
  // not spin.
  if (!PeekEvent() && IsBroken() == wasBroken) Poll(descriptor, timeoutMs);
}

void X11Connection::Poll(int descriptor, int32_t timeoutMs) const {
  // poll skips negative descriptors. A broken connection is left out this way, while the other
  // descriptor and the timeout still work.
  pollfd descriptors[] = {{IsBroken() ? -1 : xcb_get_file_descriptor(*this), POLLIN, 0}, {descriptor, POLLIN, 0}};
  poll(descriptors, std::size(descriptors), timeoutMs);
}
