// What lets a window have contents that are larger than its screen. The toolkit asks for it when a window is measured,
// and it is made for the first window that needs it: see MGuiServices.
#pragma once

#include "graphics/MRect.h"
#include "graphics/geometry.h"

class MControl;
struct MSystemEvent;

class MWindowScrolling {
 public:
  virtual ~MWindowScrolling() = default;

  // The size of a window that needs so much, and has so much room on its screen.
  virtual MSize Fit(MSize needed, MSize room) = 0;
  // Takes the room of the scroll bars from the view, and answers the rectangle for the window's layouts.
  virtual MRect Arrange(MRect& view) = 0;
  virtual void ScrollTo(const MControl& control) = 0;
  virtual bool TurnWheel(const MSystemEvent& event) = 0;
};
