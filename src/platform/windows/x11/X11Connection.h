// The module's own connection to the display, with the few things that all its users need. It goes through XCB, where
// an error is an event like any other and is dropped: Xlib has one error handler for the whole process, which ends the
// host when a window has gone. Once the server has gone, requests do nothing and replies are null.
#pragma once

#include <xcb/xcb.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "platform/windows/types.h"

struct XcbDeleter {
  void operator()(void* memory) const { std::free(memory); }
};
template <class T>
using XcbPointer = std::unique_ptr<T, XcbDeleter>;
using X11Event = XcbPointer<xcb_generic_event_t>;

inline uint8_t GetType(const xcb_generic_event_t& event) { return event.response_type & 0x7F; }
template <class Event>
const Event& As(const xcb_generic_event_t& event) {
  return reinterpret_cast<const Event&>(event);
}

class X11Connection {
 public:
  struct Property {
    xcb_atom_t type = XCB_NONE;  // when there is no such property
    std::string bytes;

    std::vector<uint32_t> GetNumbers() const;
  };

  // Connects to the display that the environment names. Throws std::runtime_error when there is none.
  X11Connection();

  operator xcb_connection_t*() const { return m_connection.get(); }
  const xcb_screen_t& GetScreen() const { return *m_screen; }
  xcb_window_t GetRoot() const { return m_screen->root; }
  bool IsBroken() const { return xcb_connection_has_error(*this) != 0; }
  // Using an extension that is not there would end the connection.
  bool Has(xcb_extension_t& extension) const;

  // Sends a request and waits for its reply, which is null after an error: Ask(xcb_query_tree, xcb_query_tree_reply,
  // w).
  template <class Request, class Reply, class Cookie, class... Arguments>
  XcbPointer<Reply> Ask(Request request, Reply* (*receive)(xcb_connection_t*, Cookie, xcb_generic_error_t**),
                        Arguments... arguments) const {
    xcb_generic_error_t* error = nullptr;
    XcbPointer<Reply> reply(receive(*this, request(*this, arguments...), &error));
    std::free(error);
    return reply;
  }
  // Returns when the server has done all that was asked for.
  void Synchronize() const;

  // Asks to be told of these events of somebody else's window, besides those that were asked for before.
  void Watch(xcb_window_t window, uint32_t events) const;

  xcb_atom_t Atom(std::string_view name);
  Property ReadProperty(xcb_window_t window, xcb_atom_t name, bool remove = false) const;
  void WriteBytes(xcb_window_t window, xcb_atom_t name, xcb_atom_t type, std::string_view bytes) const;
  void WriteNumbers(xcb_window_t window, xcb_atom_t name, xcb_atom_t type, const std::vector<uint32_t>& numbers) const;
  // The most bytes that one request carries beside its own fields.
  size_t GetLargestPayload() const;

  // With no mask the event goes to the program that made the window.
  template <class Event>
  void Send(xcb_window_t to, const Event& event, uint32_t mask = XCB_EVENT_MASK_NO_EVENT) const {
    std::array<char, 32> bytes = {};
    std::copy_n(reinterpret_cast<const char*>(&event), sizeof(event), bytes.begin());
    xcb_send_event(*this, false, to, mask, bytes.data());
  }
  xcb_client_message_event_t MakeMessage(xcb_window_t window, std::string_view type, std::array<uint32_t, 5> data);

  // --- Events, in their order

  // Null when there is none now.
  const xcb_generic_event_t* PeekEvent();
  X11Event TakeEvent();
  // Takes the first one that is wanted, and leaves the others. Null when none comes in time.
  X11Event AwaitEvent(const std::function<bool(const xcb_generic_event_t&)>& isWanted, int32_t timeoutMs);
  // Sleeps until there is an event, the descriptor can be read or the time is over. -1 stands for neither.
  void Sleep(int descriptor, int32_t timeoutMs);

 private:
  void Receive();
  void Poll(int descriptor, int32_t timeoutMs) const;

  std::unique_ptr<xcb_connection_t, void (*)(xcb_connection_t*)> m_connection;
  const xcb_screen_t* m_screen = nullptr;
  std::map<std::string, xcb_atom_t, std::less<>> m_atoms;
  std::deque<X11Event> m_events;
};
