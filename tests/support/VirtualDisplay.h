// An X server of the test's own, with or without a window manager; a host that has windows on it; and a user, played by
// xdotool. While the object lives, DISPLAY names that server.
#pragma once

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <stdexcept>
#include <thread>

#include "platform/windows/x11/X11Connection.h"
#include "support/Eventually.h"

// A program that runs until the object goes, or the test's process.
class BackgroundProgram {
 public:
  explicit BackgroundProgram(const std::string& command) {
    const std::string line = "exec " + command + " >/dev/null 2>&1";
    m_process = fork();
    if (m_process != 0) return;
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    execl("/bin/sh", "sh", "-c", line.c_str(), nullptr);
    _exit(127);
  }
  ~BackgroundProgram() {
    if (m_process > 0 && kill(m_process, SIGTERM) == 0) waitpid(m_process, nullptr, 0);
  }
  BackgroundProgram(const BackgroundProgram&) = delete;
  BackgroundProgram& operator=(const BackgroundProgram&) = delete;

 private:
  pid_t m_process;
};

class VirtualDisplay {
 public:
  static constexpr int32_t kWidth = 1280;
  static constexpr int32_t kHeight = 900;

  explicit VirtualDisplay(bool hasWindowManager, int32_t width = kWidth, int32_t height = kHeight, int32_t depth = 24) {
    int ends[2];
    if (pipe(ends) != 0) throw std::runtime_error("No pipe.");
    m_server.emplace("Xvfb -nolisten tcp -noreset -screen 0 " + std::to_string(width) + "x" + std::to_string(height) +
                     "x" + std::to_string(depth) + " -displayfd " + std::to_string(ends[1]));
    close(ends[1]);
    std::string name = ":";
    for (char digit; read(ends[0], &digit, 1) == 1 && digit != '\n';) name += digit;
    close(ends[0]);
    if (name == ":") throw std::runtime_error("Xvfb did not start.");
    setenv("DISPLAY", name.c_str(), true);
    m_host.emplace();
    if (hasWindowManager) StartWindowManager();
  }
  ~VirtualDisplay() { unsetenv("DISPLAY"); }

  void KillServer() {
    m_windowManager.reset();
    m_server.reset();
  }

  // --- The host

  X11Connection& Host() { return *m_host; }

  // It is on the screen when this returns, and hears of keys.
  xcb_window_t CreateHostWindow(const RECT& rect) {
    const xcb_window_t window = xcb_generate_id(Host());
    const uint32_t values[] = {0x303030, XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE};
    xcb_create_window(Host(), XCB_COPY_FROM_PARENT, window, Host().GetRoot(), rect.left, rect.top, rect.Width(),
                      rect.Height(), 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT,
                      XCB_CW_BACK_PIXEL | XCB_CW_EVENT_MASK, values);
    std::vector<uint32_t> hints(18);
    hints[0] = 1;  // the user has chosen the place
    Host().WriteNumbers(window, XCB_ATOM_WM_NORMAL_HINTS, XCB_ATOM_WM_SIZE_HINTS, hints);
    // A window manager that is still starting loses requests.
    Eventually([&] { return xcb_map_window(Host(), window), IsOnScreen(window); });
    return window;
  }
  void DestroyHostWindow(xcb_window_t window) {
    xcb_destroy_window(Host(), window);
    Host().Synchronize();
  }

  // --- What can be seen

  bool IsOnScreen(xcb_window_t window) {
    const auto reply = Host().Ask(xcb_get_window_attributes, xcb_get_window_attributes_reply, window);
    return reply && reply->map_state == XCB_MAP_STATE_VIEWABLE;
  }
  RECT GetRect(xcb_window_t window) {
    const auto size = Host().Ask(xcb_get_geometry, xcb_get_geometry_reply, window);
    const auto at =
        Host().Ask(xcb_translate_coordinates, xcb_translate_coordinates_reply, window, Host().GetRoot(), 0, 0);
    return size && at ? RECT{0, 0, size->width, size->height}.MovedTo({at->dst_x, at->dst_y}) : RECT();
  }
  xcb_window_t GetFocus() { return Host().Ask(xcb_get_input_focus, xcb_get_input_focus_reply)->focus; }
  // 0xFFRRGGBB, row after row.
  std::vector<uint32_t> ReadScreen(const RECT& area) {
    std::vector<uint32_t> pixels = ReadWindow(Host().GetRoot(), area);
    for (uint32_t& pixel : pixels) pixel |= 0xFF000000;
    return pixels;
  }
  // The same of one window, in its own visual.
  std::vector<uint32_t> ReadWindow(xcb_window_t window, const RECT& area) {
    const auto image = Host().Ask(xcb_get_image, xcb_get_image_reply, XCB_IMAGE_FORMAT_Z_PIXMAP, window, area.left,
                                  area.top, area.Width(), area.Height(), ~0u);
    if (!image) return {};
    std::vector<uint32_t> pixels(area.Width() * area.Height());
    std::memcpy(pixels.data(), xcb_get_image_data(image.get()), pixels.size() * sizeof(uint32_t));
    return pixels;
  }

  // --- The user

  // Answers what the command prints.
  static std::string Run(const std::string& command) {
    const std::unique_ptr<FILE, int (*)(FILE*)> output(popen(("LC_ALL=C.UTF-8 timeout 60 " + command).c_str(), "r"),
                                                       pclose);
    std::string text;
    for (int c; output && (c = std::fgetc(output.get())) != EOF;) text += static_cast<char>(c);
    return text;
  }
  // Commands of xdotool, such as "click 1" or "key ctrl+c".
  static void User(const std::string& commands) { Run("xdotool " + commands); }
  // The command that moves the mouse to a point of a window.
  std::string MoveTo(xcb_window_t window, POINT point) {
    const RECT rect = GetRect(window);
    return "mousemove " + std::to_string(rect.left + point.x) + " " + std::to_string(rect.top + point.y) + " ";
  }

 private:
  void StartWindowManager() {
    m_windowManager.emplace("env HOME=/nonexistent openbox --sm-disable");
    const xcb_atom_t sign = Host().Atom("_NET_WORKAREA");
    if (!Eventually([&] { return Host().ReadProperty(Host().GetRoot(), sign).type != XCB_NONE; })) {
      throw std::runtime_error("openbox did not start.");
    }
  }

  std::optional<BackgroundProgram> m_server;
  std::optional<BackgroundProgram> m_windowManager;
  std::optional<X11Connection> m_host;
};
