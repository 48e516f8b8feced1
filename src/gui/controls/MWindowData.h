// What a control has as a window, and only there: see MControl::GetWindowData. The other fields of a control mean the
// same for a window as for anything inside it.
#pragma once

#include "gui/controls/MControl.h"
#include "gui/controls/MWindowDrag.h"
#include "gui/controls/MWindowScrolling.h"
#include "gui/controls/MWindowSize.h"

struct MWindowData {
  explicit MWindowData(MControl& window) : size(window), drag(window) {}

  MStyle* style = nullptr;                    // null: the default one
  const MBitmap* backgroundBitmap = nullptr;  // in place of the style's frame and background
  uint8_t resizeBorder = 6;
  MWindowSize size;
  MWindowDrag drag;
  bool isCramped = false;                       // while it is measured for a screen that is too low
  std::unique_ptr<MWindowScrolling> scrolling;  // null until the window was too large for its screen
  MList<MControl*> unhandledEventControls;      // see RegisterForUnhandledEvents

  // --- Windows form a tree of their own
  MControl* owner = nullptr;
  MList<MControl*> ownedWindows;  // closed with this one, but not deleted
  MModalValue modalResult = MModalValue::None;
  bool isInModalLoop = false;
};
