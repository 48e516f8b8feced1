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
  // Some file managers look at the host's own window alone. While that takes no drops itself, an editor inside it
  // stands in for it.
  void StandIn(xcb_window_t hostWindow, xcb_window_t editor);
  void StepDown(xcb_window_t editor);
  // The editor that gets the messages to a host's window; none for other windows.
  xcb_window_t FindStandIn(xcb_window_t hostWindow) const;
  // The host's window may take drops itself from now on.
  void HandleProperty(const xcb_property_notify_event_t& change);

  // Answers the drop, when the message completes one. The window takes what is dropped in that area of the screen.
  std::optional<BackendEvent> HandleMessage(const xcb_client_message_event_t& message, xcb_window_t window,
                                            const RECT& area);

 private:
  struct Role {
    xcb_window_t hostWindow;
    xcb_window_t editor;
  };

  bool OffersFiles(const uint32_t* enter);

  X11Connection& m_connection;
  X11Selections& m_selections;
  xcb_window_t m_sourceOfFiles = XCB_NONE;  // of the drag that is going on
  POINT m_position;
  std::vector<Role> m_standIns;
};

// The native paths of the files on this machine that a list of addresses names.
std::vector<std::string> ParseFileAddresses(std::string_view list);
