// Says which key an event names and what it types. The layout comes from the server, and follows its changes; the
// meaning of symbols and the sequences of dead keys come from xkbcommon, which is loaded when it is first needed.
#pragma once

#include <optional>

#include "platform/windows/x11/X11Connection.h"

struct xkb_compose_state;

class X11Keyboard {
 public:
  struct Key {
    int32_t code = 0;  // a VirtualKey; 0 for one that only changes others
    std::u16string text;
  };

  // Call it before the window thread starts: a thread that the unloading of the module waits for must load nothing.
  static bool LoadLibrary();

  // Throws std::runtime_error when the server has no keyboard extension.
  explicit X11Keyboard(X11Connection& connection);

  // True when the event told of a new layout.
  bool HandleEvent(const xcb_generic_event_t& event);
  Key Translate(const xcb_key_press_event_t& event, bool isPress);

 private:
  // Which modifiers choose among the symbols of a key, and how.
  struct KeyType {
    uint8_t modifiers = 0;
    std::map<uint8_t, uint8_t> levels;
  };
  struct Group {
    uint8_t type = 0;
    std::vector<xcb_keysym_t> symbols;  // by level
  };

  void ReadLayout();
  xcb_keysym_t GetSymbol(const Group& group, uint16_t state) const;
  std::u16string GetText(xcb_keysym_t symbol);

  X11Connection& m_connection;
  uint8_t m_eventType = 0;
  std::vector<KeyType> m_types;
  std::map<xcb_keycode_t, std::vector<Group>> m_keys;
  // Read at the first key, as that takes a while. It holds null when the system has no sequences.
  std::optional<std::shared_ptr<xkb_compose_state>> m_compose;
};
