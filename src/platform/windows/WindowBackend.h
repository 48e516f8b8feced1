// What shows windows and reports what the user does: a display, or memory. It knows nothing of messages, timers or
// capture; those are the core's (WindowCore), which alone calls it, on the window thread unless a line says otherwise.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/types.h"

// One thing that happened.
struct BackendEvent {
  enum Kind {
    PointerMoved,
    PointerLeft,
    ButtonPressed,
    ButtonReleased,
    WheelTurned,
    KeyPressed,
    KeyReleased,
    FocusChanged,  // `window` has it now; 0 when it went to another program
    Exposed,
    Resized,
    CloseRequested,
    FilesDropped,
    WindowLost,  // destroyed from outside, with the host's window or the whole display
  };

  Kind kind = PointerMoved;
  HWND window = 0;        // where it happened; 0 when the pointer is over none of ours
  POINT pointer{};        // on the screen
  uint32_t keyState = 0;  // KeyState bits, afterwards
  uint32_t time = 0;      // of a button, in milliseconds
  MouseButton button{};
  int32_t wheelDelta = 0;            // kWheelNotch for each notch away from the user
  int32_t key = 0;                   // a VirtualKey; 0 when there is only text
  std::u16string text{};             // what the key types
  RECT area{};                       // what is exposed, or the new size
  std::vector<std::string> files{};  // native paths
};

class WindowBackend {
 public:
  struct Pointer {
    POINT position;
    uint32_t keyState = 0;
  };

  virtual ~WindowBackend() = default;

  // --- Events and time

  virtual std::optional<BackendEvent> NextEvent() = 0;
  // Sleeps until there may be an event, Wake is called or the clock reaches `until`. False ends the waiting loop.
  virtual bool Wait(std::optional<uint64_t> until) = 0;
  virtual void Wake() = 0;           // any thread
  virtual uint64_t Now() const = 0;  // any thread
  // Returns when all that was asked for is done, so that other programs see it.
  virtual void Finish() {}

  // --- Windows. Rectangles are relative to the parent, which is the screen for all but a window inside a host's.

  // A hidden window on the screen. 0 when there can be none.
  virtual HWND Create(const RECT& rect, bool isTool) = 0;
  virtual void Destroy(HWND window) = 0;
  virtual void SetTitle(HWND window, std::u16string_view title) = 0;
  // Also a window of another program.
  virtual bool Exists(HWND window) const = 0;
  // Into its top left corner.
  virtual void SetParent(HWND window, HWND parent) = 0;
  virtual void Move(HWND window, POINT position) = 0;
  virtual void Resize(HWND window, int32_t width, int32_t height) = 0;  // also a window of the host's
  virtual void SetShape(HWND window, std::span<const RECT> shape) = 0;
  virtual void Show(HWND window, const WindowRole& role) = 0;
  virtual void Hide(HWND window) = 0;
  virtual void Minimize(HWND window) = 0;
  virtual bool IsMinimized(HWND window) = 0;
  // Whether it left the screen with the host's window. It is exposed when it comes back.
  virtual bool IsHiddenByHost(HWND /*window*/) { return false; }
  virtual void Raise(HWND window) = 0;
  // 0 hands the keyboard back to whoever had it before one of ours.
  virtual void Focus(HWND window) = 0;
  virtual void AcceptFiles(HWND window, bool accept) = 0;
  virtual void Present(HWND window, const RECT& area, const PixelView& source) = 0;
  // Hands the key that was reported last on to the host's window.
  virtual void ForwardKey(HWND hostWindow) = 0;

  // --- The screen. These also know the windows of other programs.

  virtual RECT GetScreenRect(HWND window) = 0;
  virtual HWND GetWindowAt(POINT point) = 0;
  virtual std::u16string GetTitle(HWND window) = 0;
  // Of the monitor nearest to the point, or of the primary one.
  virtual RECT GetWorkArea(std::optional<POINT> point) = 0;
  virtual void InvertFrame(const RECT& frame) = 0;

  // --- The mouse

  virtual Pointer QueryPointer() = 0;
  virtual void WarpPointer(POINT position) = 0;
  virtual HCURSOR CreateCursor(const CursorImage& image) = 0;
  virtual void DestroyCursor(HCURSOR cursor) = 0;
  virtual void SetCursor(HWND window, HCURSOR cursor) = 0;

  // --- The clipboard, which holds one format at a time. Text is UTF-8.

  static constexpr std::string_view kTextFormat = "UTF8_STRING";
  static constexpr std::string_view kLatin1Format = "STRING";
  virtual bool WriteClipboard(std::string_view format, std::string data) = 0;
  virtual std::optional<std::string> ReadClipboard(std::string_view format) = 0;
};
