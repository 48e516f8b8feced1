// Windows whose procedure writes down what it gets, as "a down 5,7", and paints each pixel by its place.
#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <utility>

#include "platform/utf8Text.h"
#include "platform/windows/windows.h"

// The window procedure is static and finds its log through s_log, so the log made last gets the
// lines of all windows and must live as long as they receive messages. The mutex guards the lines
// and the typed text, which other threads may read while the window thread writes. onMessage isn't
// guarded.
class MessageLog {
 public:
  using Lines = std::vector<std::string>;

  MessageLog() { s_log = this; }

  // The name goes into the window's user data, from where the procedure takes it for the start of
  // each line.
  HWND MakeWindow(char name, const RECT& rect) {
    RegisterClassExW(u"logged", Procedure);
    const HWND window = CreateWindowExW(WS_EX_TOOLWINDOW, u"logged", u"Title", rect);
    SetWindowUserData(window, name);
    return window;
  }

  // The lines since the last call.
  Lines Take() {
    const std::lock_guard lock(m_mutex);
    return std::exchange(m_lines, {});
  }
  bool Has(const std::string& line) {
    const std::lock_guard lock(m_mutex);
    return std::ranges::count(m_lines, line) > 0;
  }
  std::string GetTyped() {
    const std::lock_guard lock(m_mutex);
    // Converted as a whole, since a character outside the basic plane arrives as two WM_CHAR
    // messages whose halves mean nothing alone.
    return ToUtf8(m_typed);
  }
  Lines Peek() {
    const std::lock_guard lock(m_mutex);
    return m_lines;
  }

  // Neighbouring pixels differ, so a shifted or wrongly sized picture shows up in a comparison.
  static std::vector<uint32_t> GetPicture(int32_t width, int32_t height) {
    std::vector<uint32_t> pixels;
    for (int32_t i = 0; i < width * height; ++i) pixels.push_back(0xFF000000 | i * 7);
    return pixels;
  }

  // On the window thread: says whether the message was of use.
  std::function<bool(const MSG&)> onMessage;

 private:
  // An empty result keeps a message out of the log.
  static std::string Describe(const MSG& m) {
    // Signed, since a captured mouse may be left of or above the window: 10 pixels above gives
    // -10, not 65526.
    const std::string point =
        " " + std::to_string(int16_t(LOWORD(m.lParam))) + "," + std::to_string(int16_t(HIWORD(m.lParam)));
    const std::string keys = std::string(m.wParam & MK_CONTROL ? " ctrl" : "") + (m.wParam & MK_SHIFT ? " shift" : "");
    const std::string number = " " + std::to_string(m.wParam);
    switch (m.message) {
      case WM_MOUSEMOVE: return "move" + point;
      case WM_LBUTTONDOWN: return "down" + point + keys;
      case WM_LBUTTONUP: return "up" + point;
      case WM_LBUTTONDBLCLK: return "double" + point;
      case WM_RBUTTONDOWN: return "right" + point;
      case WM_MBUTTONDOWN: return "middle" + point;
      case WM_MOUSEWHEEL: return "wheel " + std::to_string(int16_t(HIWORD(m.wParam)));
      case WM_MOUSELEAVE: return "leave";
      case WM_CAPTURECHANGED: return "capture lost";
      case WM_SETFOCUS: return "focus";
      case WM_KILLFOCUS: return "blur";
      // Here wParam is the key itself and has no room for the mouse flags, so Ctrl has to be asked
      // for.
      case WM_KEYDOWN: return "key" + number + (GetInputKeyState() & MK_CONTROL ? " ctrl" : "");
      case WM_SYSKEYDOWN: return "alt key" + number;
      case WM_CHAR: return "char" + number;
      // The size lies in the same two halves as a position: "size 40,30".
      case WM_SIZE: return "size" + point;
      case WM_TIMER: return "timer" + number;
      case WM_CLOSE: return "close";
      case WM_USER: return "user" + number;
      case WM_PAINT: return Paint(m.hwnd);
      case WM_DROPFILES: {
        std::string line = "drop";
        for (const std::u16string& file : DragQueryFiles(m.wParam)) line += " " + ToUtf8(file);
        return line;
      }
    }
    return {};
  }

  // Draws the whole picture but passes on the area to be repainted, whose size goes into the log.
  static std::string Paint(HWND window) {
    const RECT area = BeginPaint(window);
    const RECT rect = GetWindowRect(window);
    std::vector<uint32_t> pixels = GetPicture(rect.Width(), rect.Height());
    for (uint32_t& pixel : pixels) pixel &= 0x00FFFFFF;  // the fourth byte doesn't matter
    BitBlt(window, area, {pixels.data(), rect.Width(), rect.Height()});
    return "paint " + std::to_string(area.Width()) + "x" + std::to_string(area.Height());
  }

  static LRESULT Procedure(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    const MSG m = {window, message, wParam, lParam};
    // Describing also paints, so a window is drawn even if onMessage then keeps the message to
    // itself.
    if (const std::string line = Describe(m); !line.empty()) {
      const char name = static_cast<char>(GetWindowLongW(window, GWL_USERDATA));
      // Held only for the writing. onMessage may read the log or cause further messages, which
      // come through here again and would wait for the lock forever.
      const std::lock_guard lock(s_log->m_mutex);
      s_log->m_lines.push_back(name + (" " + line));
      if (message == WM_CHAR) s_log->m_typed += static_cast<char16_t>(wParam);
    }
    // A message of use ends here with the result 1; the others get the default treatment.
    return (s_log->onMessage && s_log->onMessage(m)) || DefWindowProcW(window, message, wParam, lParam);
  }

  static inline MessageLog* s_log = nullptr;
  std::mutex m_mutex;
  Lines m_lines;
  std::u16string m_typed;
};

// Blocks until GetMessageW reports the end.
inline void RunMessageLoop() {
  for (MSG message; GetMessageW(message);) {
    TranslateMessage(message);
    DispatchMessageW(message);
  }
}
