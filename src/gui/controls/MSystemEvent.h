// One input or notification on its way through a window's controls. The window system makes most of them and hands
// them to the window's DispatchEvent; a control sees them in its ProcessEvent.
#pragma once

#include <cstdint>

#include "platform/windows/keys.h"

// The buttons and keys that are held.
enum MModifiers : uint8_t {
  MModifierLeftButton = 1,
  MModifierMiddleButton = 2,
  MModifierRightButton = 4,
  MModifierCtrl = 16,
  MModifierAlt = 32,
  MModifierShift = 64,
  MModifierButtons = MModifierLeftButton | MModifierMiddleButton | MModifierRightButton,
  MModifierKeys = MModifierCtrl | MModifierAlt | MModifierShift,
};

struct MSystemEvent {
  enum Type : int32_t {
    // The mouse
    LeftDown,
    RightDown,
    MiddleDown,
    LeftUp,
    RightUp,
    MiddleUp,
    LeftDoubleClick,  // one that nobody handles comes again as a press
    RightDoubleClick,
    MiddleDoubleClick,
    MouseMove,
    MouseWheel,
    MouseEnter,
    MouseLeave,
    // The keyboard
    KeyDown,
    KeyUp,
    Character,
    // Notifications
    FocusGained,
    FocusLost,
    WindowFocus,  // param1: 1 gained, 0 lost; param2: the window of ours that gets the focus, or null
    Collapsed,
    Hidden,
    MenuClosed,  // param1: the menu; param2: its result
  };
  static constexpr int32_t kWheelNotch = 120;

  Type type = MouseMove;
  int32_t x = 0;  // the pointer in the root window, also for keys
  int32_t y = 0;
  uint8_t modifiers = 0;  // MModifiers
  int32_t key = 0;        // VirtualKey
  int32_t character = 0;
  int32_t wheelDelta = 0;
  intptr_t param1 = 0;
  intptr_t param2 = 0;

  bool IsMouse() const { return type <= MouseLeave; }
  bool IsKeyboard() const { return KeyDown <= type && type <= Character; }
  bool IsPress() const { return type <= MiddleDown; }
  bool IsKeyDown(int32_t code) const { return type == KeyDown && key == code; }

  bool HasCtrl() const { return modifiers & MModifierCtrl; }
  bool HasAlt() const { return modifiers & MModifierAlt; }
  bool HasShift() const { return modifiers & MModifierShift; }

  // Whole notches; less than one counts as one.
  int32_t GetWheelSteps() const {
    const int32_t notches = wheelDelta / kWheelNotch;
    return notches != 0 ? notches : (wheelDelta > 0) - (wheelDelta < 0);
  }
};
