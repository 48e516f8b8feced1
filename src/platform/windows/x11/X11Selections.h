// Exchanges data with other programs: it offers what is put on the clipboard, and fetches what others offer there or
// drop on a window. An owner that doesn't answer is given up after a second.
#pragma once

#include "platform/windows/x11/X11Connection.h"

class X11Selections {
 public:
  explicit X11Selections(X11Connection& connection);

  bool WriteClipboard(std::string_view format, std::string data);
  std::optional<std::string> ReadClipboard(std::string_view format);
  std::optional<std::string> Fetch(xcb_atom_t selection, xcb_atom_t target, xcb_timestamp_t time = XCB_CURRENT_TIME);

  // Another program asks for what we offer.
  void Answer(const xcb_selection_request_event_t& request);

 private:
  bool OwnsClipboard();
  std::optional<std::string> FetchPieces(xcb_atom_t property);

  X11Connection& m_connection;
  xcb_window_t m_window;                                              // never shown
  std::map<xcb_atom_t, std::shared_ptr<const std::string>> m_offers;  // by their targets
  uint64_t m_silentUntil = 0;  // an owner has just kept us waiting: it isn't asked again at once
};
