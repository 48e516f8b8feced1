// What the window system keeps for one window, in the properties of its control. It is also the drawer of the window's
// back buffer.
#pragma once

#include "graphics/MBitmap.h"
#include "graphics/drawer/MDrawerToMBitmap.h"
#include "gui/controls/MControl.h"
#include "platform/windows/HWND.h"

class MWindowSystemMSWindows;

class MMSWindowsWindowDescriptor : public MDrawerToMBitmap {
 public:
  static constexpr uintptr_t kKey = 0x44573357;  // "W3WD"

  // Null for a control without a native window.
  static MMSWindowsWindowDescriptor* Of(MControl& control) {
    const auto* entry = control.properties.Find(kKey);
    return entry ? static_cast<MMSWindowsWindowDescriptor*>(entry->value.GetObject()) : nullptr;
  }

  explicit MMSWindowsWindowDescriptor(MWindowSystemMSWindows& owner) : MDrawerToMBitmap(&backBuffer), system(owner) {}

  MWindowSystemMSWindows& system;
  MBitmap backBuffer;  // empty until the window is painted
  HWND window = 0;
  HWND hostWindow = 0;
  MRect restoreRect;  // where it was before it was maximized
  bool isMaximized = false;
  bool isModalEnded = false;  // the message that ends its modal loop has come, in that loop or in one inside it
};
