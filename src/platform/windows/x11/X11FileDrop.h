// Our side of XDND, the conversation by which another program drops files on a window.
#pragma once

#include "platform/windows/WindowBackend.h"
#include "platform/windows/x11/X11Selections.h"

class X11FileDrop {
 public:
  X11FileDrop(X11Connection& connection, X11Selections& selections)
      : m_connection(connection), m_selections(selections) {}

  // Tells other programs whether the window takes files.
  void Announce(xcb_window_t window, bool accepts);
  // Answers the drop, when the message completes one.
  std::optional<BackendEvent> HandleMessage(const xcb_client_message_event_t& message, bool accepts);

 private:
  bool OffersFiles(const uint32_t* enter);

  X11Connection& m_connection;
  X11Selections& m_selections;
  xcb_window_t m_sourceOfFiles = XCB_NONE;  // of the drag that is going on
  POINT m_position;
};

// The native paths of the files on this machine that a list of addresses names.
std::vector<std::string> ParseFileAddresses(std::string_view list);
