/*
 * Holds a top-level X window over its own connection, and keeps the window and its children at one
 * size. Sizes come from two sides and meet in m_size: Resize records a size and sends it to the
 * window, while ProcessEvents picks up one given from outside and hands it to the children. xcb
 * only queues requests, so the methods that change something flush at their end.
 */
#include "Window.h"

#include <png.h>

#include <cstdlib>
#include <memory>
#include <optional>
#include <stdexcept>

namespace {

// xcb allocates replies and events with malloc and leaves them to the caller, so they are released
// with free. A null reply stays null and can be tested.
template <class T>
std::unique_ptr<T, void (*)(void*)> Own(T* reply) {
  return {reply, std::free};
}

}  // namespace

Window::Window(const std::string& title) {
  int screenNumber = 0;
  m_connection = xcb_connect(nullptr, &screenNumber);
  // xcb_connect doesn't answer null on failure, and even a failed connection has to be
  // disconnected.
  if (xcb_connection_has_error(m_connection)) {
    xcb_disconnect(m_connection);
    throw std::runtime_error("the editor needs a display, and there is none; without one, try xvfb-run ./run ...");
  }
  xcb_screen_iterator_t screen = xcb_setup_roots_iterator(xcb_get_setup(m_connection));
  while (screenNumber-- > 0) xcb_screen_next(&screen);

  m_id = xcb_generate_id(m_connection);
  const uint32_t events = XCB_EVENT_MASK_STRUCTURE_NOTIFY;
  xcb_create_window(m_connection, XCB_COPY_FROM_PARENT, m_id, screen.data->root, 0, 0, 1, 1, 0,
                    XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
  xcb_change_property(m_connection, XCB_PROP_MODE_REPLACE, m_id, XCB_ATOM_WM_NAME, XCB_ATOM_STRING, 8,
                      static_cast<uint32_t>(title.size()), title.data());
  // A window that lists this protocol gets a message when the user closes it; otherwise the window
  // manager may simply cut the connection.
  m_closeRequest = GetAtom("WM_DELETE_WINDOW");
  xcb_change_property(m_connection, XCB_PROP_MODE_REPLACE, m_id, GetAtom("WM_PROTOCOLS"), XCB_ATOM_ATOM, 32, 1,
                      &m_closeRequest);
  xcb_flush(m_connection);
}

xcb_atom_t Window::GetAtom(const std::string& name) {
  const auto cookie = xcb_intern_atom(m_connection, false, static_cast<uint16_t>(name.size()), name.data());
  const auto reply = Own(xcb_intern_atom_reply(m_connection, cookie, nullptr));
  return reply ? reply->atom : xcb_atom_t{XCB_ATOM_NONE};
}

void Window::Show() {
  xcb_map_window(m_connection, m_id);
  xcb_flush(m_connection);
}

void Window::Resize(Size size) {
  // Recorded first, so that the notification which comes back finds the same size in ProcessEvents
  // and isn't passed on again.
  m_size = size;
  SetSizeOf(m_id, size);
}

void Window::SetSizeOf(xcb_window_t window, Size size) {
  // The values must stand in the order of the mask's bits, the width before the height.
  const int32_t values[] = {size.width, size.height};
  xcb_configure_window(m_connection, window, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT, values);
  xcb_flush(m_connection);
}

void Window::ResizeChildren() {
  const auto tree = Own(xcb_query_tree_reply(m_connection, xcb_query_tree(m_connection, m_id), nullptr));
  for (int i = 0; tree && i < tree->children_len; ++i) SetSizeOf(xcb_query_tree_children(tree.get())[i], m_size);
}

bool Window::ProcessEvents() {
  // Only the last size counts, so dragging the border resizes the children once for each call and
  // not for each event.
  std::optional<Size> size;
  while (const auto event = Own(xcb_poll_for_event(m_connection))) {
    // The top bit only marks events sent by another client, as window managers do, and would hide
    // the type.
    const uint8_t type = event->response_type & 0x7F;
    if (type == XCB_CLIENT_MESSAGE) {
      if (reinterpret_cast<xcb_client_message_event_t*>(event.get())->data.data32[0] == m_closeRequest) return false;
    } else if (type == XCB_CONFIGURE_NOTIFY) {
      const auto* change = reinterpret_cast<xcb_configure_notify_event_t*>(event.get());
      size = {change->width, change->height};
    }
  }
  if (size && *size != m_size) {
    m_size = *size;
    ResizeChildren();
  }
  // A lost connection counts as closed too.
  return !xcb_connection_has_error(m_connection);
}

void Window::SavePicture(const std::string& path) {
  const auto cookie = xcb_get_image(m_connection, XCB_IMAGE_FORMAT_Z_PIXMAP, m_id, 0, 0,
                                    static_cast<uint16_t>(m_size.width), static_cast<uint16_t>(m_size.height), ~0u);
  const auto reply = Own(xcb_get_image_reply(m_connection, cookie, nullptr));
  const int32_t count = m_size.width * m_size.height;
  // A server that can't deliver the area gives no reply, and one with another depth gives a
  // different length; the squeezing below needs exactly four bytes a pixel.
  if (!reply || xcb_get_image_data_length(reply.get()) != 4 * count) {
    throw std::runtime_error(
        "cannot read the window: the screen must be large enough for it, and have 24 bits a pixel");
  }
  // Blue, green, red and an unused byte; the last is squeezed out in place.
  uint8_t* pixels = xcb_get_image_data(reply.get());
  // Going forward is what makes this work in place, as the source never lies before the target: i
  // = 4 reads byte 5.
  for (int32_t i = 0; i < 3 * count; ++i) pixels[i] = pixels[i / 3 * 4 + i % 3];

  png_image image = {};
  image.version = PNG_IMAGE_VERSION;
  image.width = m_size.width;
  image.height = m_size.height;
  image.format = PNG_FORMAT_BGR;
  // A stride of 0 means that the rows follow each other without gaps, which is how the squeezing
  // leaves them.
  if (!png_image_write_to_file(&image, path.c_str(), false, pixels, 0, nullptr)) {
    throw std::runtime_error("cannot write " + path + ": " + image.message);
  }
}
