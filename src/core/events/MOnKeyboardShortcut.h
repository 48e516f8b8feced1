// The keyboard shortcuts of a control: the one event whose handlers each wait for a key of their own. Keys are offered
// twice: on their way down to the focused control ("descendant"), and to the control that handles them itself.
#pragma once

#include "core/events/MEvent.h"

class MControl;

struct MOnKeyboardShortcutParams {
  MEventProcessor* processor = nullptr;
  MControl* control = nullptr;  // the one that received the key
  int32_t key = 0;
  uint8_t modifiers = 0;  // as in the key event: 0x10 Ctrl, 0x20 Alt, 0x40 Shift; the low bits are mouse buttons
  int32_t x = 0;          // in the root window
  int32_t y = 0;
  bool forDescendant = false;
  intptr_t additional1 = 0;  // these two come from the handler that matched
  intptr_t additional2 = 0;
};

// The key that a handler waits for.
struct MShortcutKey {
  int32_t key = 0;
  uint8_t modifiers = 0;
  bool allowsMoreModifiers = false;  // otherwise exactly these must be held
  bool forDescendant = false;
  intptr_t additional1 = 0;
  intptr_t additional2 = 0;

  bool Matches(int32_t pressedKey, uint8_t held, bool descendant) const {
    return forDescendant == descendant && key == pressedKey &&
           (allowsMoreModifiers ? held & modifiers : held) == modifiers;
  }
};

// A kind of handler with a key of its own.
struct MKeyboardShortcut {
  template <class Params>
  class Record : public MHandlerNoAdditionals::Record<Params> {
   public:
    template <class Target, class Owner>
    Record(const MShortcutKey& shortcut, Target* target, void (Owner::*method)(Params*))
        : MHandlerNoAdditionals::Record<Params>(target, method), m_shortcut(shortcut) {}

    const MShortcutKey& GetShortcut() const { return m_shortcut; }
    // Does nothing when the key is another handler's.
    void Invoke(Params* params) const {
      if (!m_shortcut.Matches(params->key, params->modifiers, params->forDescendant)) return;
      params->additional1 = m_shortcut.additional1;
      params->additional2 = m_shortcut.additional2;
      MHandlerNoAdditionals::Record<Params>::Invoke(params);
    }

   private:
    MShortcutKey m_shortcut;
  };
};

class MOnKeyboardShortcut : public MEvent<MOnKeyboardShortcutParams, MKeyboardShortcut> {
 public:
  template <class Target, class Owner>
  void Connect(const MShortcutKey& shortcut, Target* target, void (Owner::*method)(MOnKeyboardShortcutParams*)) {
    ConnectHandler(Record(shortcut, target, method));
  }

  // Posts a key that was pressed; false when no handler waits for it. Held mouse buttons never matter.
  bool PostKey(MEventProcessor* processor, MOnKeyboardShortcutParams params);

  // Whether a key belongs to a handler, for keys that are released. Here held mouse buttons count.
  bool MatchesDescendantKey(int32_t key, uint8_t modifiers) const { return Matches(key, modifiers, true); }
  bool MatchesOwnKey(int32_t key, uint8_t modifiers) const { return Matches(key, modifiers, false); }

 private:
  bool Matches(int32_t key, uint8_t modifiers, bool descendant) const;
};
