// Windows on an X11 display, as a guest in the host's process. The host may hide, move or destroy the window around
// ours at any moment, and the server may go; neither is an error here. Nothing is ever grabbed: the server itself holds
// the mouse for a window while a button is down.
//
// X11Backend.cpp makes requests, X11BackendEvents.cpp reads events and keeps the focus.
#pragma once

#include "platform/windows/WindowBackend.h"
#include "platform/windows/clock.h"
#include "platform/windows/x11/X11FileDrop.h"
#include "platform/windows/x11/X11Keyboard.h"

struct X11Visual {
  xcb_visualid_t id;
  uint8_t depth;
};

class X11Backend final : public WindowBackend {
 public:
  // Throws std::runtime_error when there is no display, or none that shows our pixels as they are.
  X11Backend();
  ~X11Backend() override;

  std::optional<BackendEvent> NextEvent() override;
  bool Wait(std::optional<uint64_t> until) override;
  void Wake() override;
  uint64_t Now() const override { return GetRealTickCount(); }
  void Finish() override { m_connection.Synchronize(); }

  HWND Create(const RECT& rect, bool isTool) override;
  void Destroy(HWND window) override;
  void SetTitle(HWND window, std::u16string_view title) override;
  bool Exists(HWND window) const override;
  void SetParent(HWND window, HWND parent) override;
  void Move(HWND window, POINT position) override;
  void Resize(HWND window, int32_t width, int32_t height) override;
  void SetShape(HWND window, std::span<const RECT> shape) override;
  void Show(HWND window, const WindowRole& role) override;
  void Hide(HWND window) override;
  void Minimize(HWND window) override;
  bool IsMinimized(HWND window) override;
  bool IsHiddenByHost(HWND window) override;
  void Raise(HWND window) override;
  void Focus(HWND window) override;
  void AcceptFiles(HWND window, bool accept) override;
  void Present(HWND window, const RECT& area, const PixelView& source) override;
  void ForwardKey(HWND hostWindow) override;

  RECT GetScreenRect(HWND window) override;
  HWND GetWindowAt(POINT point) override;
  std::u16string GetTitle(HWND window) override;
  RECT GetWorkArea(std::optional<POINT> point) override;
  void InvertFrame(const RECT& frame) override;

  Pointer QueryPointer() override;
  void WarpPointer(POINT position) override;
  HCURSOR CreateCursor(const CursorImage& image) override;
  void DestroyCursor(HCURSOR cursor) override;
  void SetCursor(HWND window, HCURSOR cursor) override;

  bool WriteClipboard(std::string_view format, std::string data) override {
    return m_selections.WriteClipboard(format, std::move(data));
  }
  std::optional<std::string> ReadClipboard(std::string_view format) override {
    return m_selections.ReadClipboard(format);
  }

 private:
  // All that is needed to make the window again, when it has gone with the host's.
  struct Window {
    RECT rect;  // as it was last asked for, or last seen
    bool isTool = false;
    xcb_window_t parent = XCB_NONE;
    WindowRole role{};
    std::u16string title{};
    std::optional<std::vector<xcb_rectangle_t>> shape{};
    xcb_cursor_t cursor = XCB_NONE;
    bool acceptsFiles = false;
    bool isShown = false;
    bool isHiddenByHost = false;
    bool isAway = false;  // although it is shown: it left the screen with the host's window, and comes back with that
    // A window manager carries out requests later. Until then, what it reports is out of date.
    std::optional<uint64_t> settlesAt{};
  };

  // The keyboard that we have asked for.
  struct FocusWish {
    xcb_window_t window = XCB_NONE;
    xcb_window_t receiver = XCB_NONE;  // who gets the keys for it
    bool isPending = false;            // that window could not have it yet
    uint64_t insistUntil = 0;
  };

  static constexpr int32_t kSettleMs = 300;
  static constexpr uint32_t kIconicState = 3;  // of WM_STATE

  Window* Find(HWND window);
  static bool IsManaged(const Window& window) { return !window.parent && !window.role.isPopup; }
  void CreateNative(xcb_window_t id, const Window& window);
  void ApplyShape(xcb_window_t id, const Window& window);
  void Unmap(xcb_window_t id);
  void ChangeFixedSize(xcb_window_t host, uint32_t width, uint32_t height);
  void Configure(xcb_window_t id, uint16_t fields, int32_t first, int32_t second);
  void DescribeToWindowManager(xcb_window_t id, const Window& window);
  xcb_window_t FindTopLevel(xcb_window_t window);
  xcb_window_t FindEditor() const;
  xcb_window_t FindEditorOf(xcb_window_t id) const;
  xcb_window_t FindOwner(xcb_window_t id);
  xcb_window_t FindLeader(xcb_window_t id);
  std::optional<RECT> QueryScreenRect(xcb_window_t window) const;
  std::vector<RECT> QueryMonitors() const;
  void GrowPage(POINT end);
  void PutPixels(xcb_drawable_t target, xcb_gcontext_t context, uint8_t depth, const RECT& area,
                 const PixelView& source);

  void Handle(const xcb_generic_event_t& event);
  void HandlePointer(const xcb_generic_event_t& event);
  void HandleCrossing(const xcb_generic_event_t& event);
  void HandleKey(const xcb_generic_event_t& event);
  void HandleMessage(const xcb_client_message_event_t& message);
  void HandleMapping(xcb_window_t id);
  void WatchHosts();
  bool IsHostMinimized(xcb_window_t editor);
  void CheckHosts();
  void StandInForHost(xcb_window_t editor, const Window& window);
  void SetAway(xcb_window_t editor, bool isAway);
  void HandleLoss();
  bool IsBeforeWarp(const xcb_generic_event_t& event);
  void TakeGeometry(xcb_window_t id, Window& window);
  std::optional<uint64_t> GetNextCheck() const;
  void RunDueChecks();
  xcb_window_t QueryFocus() const;
  xcb_window_t FindKeyReceiver(xcb_window_t id);
  void TakeFocus();
  void ReportFocus();
  void WatchForClickOutside();

  X11Connection m_connection;
  X11Keyboard m_keyboard{m_connection};
  X11Selections m_selections{m_connection};
  X11FileDrop m_fileDrop{m_connection, m_selections};
  X11Visual m_visual;
  xcb_colormap_t m_colormap = XCB_NONE;
  xcb_gcontext_t m_context = XCB_NONE;
  xcb_gcontext_t m_opacity = XCB_NONE;  // at depth 32, a compositor shows what is behind a window that isn't opaque
  int m_wakeDescriptor = -1;

  std::map<xcb_window_t, Window> m_windows;
  std::vector<uint32_t> m_rows;  // for areas narrower than their window
  // Where pictures are put together. It is as large as the largest window so far.
  struct {
    xcb_pixmap_t pixmap = XCB_NONE;
    int32_t width = 0, height = 0;
  } m_page;

  std::deque<BackendEvent> m_events;
  int32_t m_turnsToYield = 0;  // before the next movement of the mouse
  bool m_isLossReported = false;
  std::optional<xcb_key_press_event_t> m_lastKey;  // unless a program sent it
  FocusWish m_focus;
  xcb_window_t m_hostFocus = XCB_INPUT_FOCUS_POINTER_ROOT;  // who had the keyboard before us
  uint32_t m_buttons = 0;                                   // as they were last seen
  std::optional<uint64_t> m_nextWatch;                      // while a pop-up is open
  std::optional<uint32_t> m_warpRequest;                    // until an event comes from behind it
  POINT m_warpPosition;
};
