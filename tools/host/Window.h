// A window on the X display for an effect's editor to sit in.
#pragma once

#include <xcb/xcb.h>

#include <cstdint>
#include <string>

class Window {
 public:
  struct Size {
    int32_t width = 0;
    int32_t height = 0;

    bool operator==(const Size&) const = default;
  };

  // Throws std::runtime_error when there is no display.
  explicit Window(const std::string& title);
  ~Window() { xcb_disconnect(m_connection); }
  Window(const Window&) = delete;
  Window& operator=(const Window&) = delete;

  uint32_t GetId() const { return m_id; }
  void Show();
  void Resize(Size size);

  // Passes a size that the user has given the window on to the editor. False once the user has closed it.
  bool ProcessEvents();

  // Writes what it shows as a PNG file.
  void SavePicture(const std::string& path);

 private:
  xcb_atom_t GetAtom(const std::string& name);
  void SetSizeOf(xcb_window_t window, Size size);
  void ResizeChildren();

  xcb_connection_t* m_connection;
  xcb_window_t m_id = 0;
  xcb_atom_t m_closeRequest = 0;
  Size m_size = {1, 1};
};
