// How large a window is to be. When its zoom or its monitor changes, the size is worked out anew, always from the one
// that was chosen last: by the user, by the host, or by whoever made the window. So nothing is lost on the way back.
#pragma once

#include "graphics/geometry.h"

class MControl;

class MWindowSize {
 public:
  struct Choice {
    MSize size;
    MSize zoom;  // of the style, in percent
  };

  explicit MWindowSize(MControl& window) : m_window(window) {}

  // What to keep for the next time.
  Choice GetChoice() const;
  // Counts when the window is measured next.
  void Choose(const Choice& choice);

  // The room on the window's monitor, and the zoom of its style.
  MSize GetRoom() const;
  MSize GetZoom() const;
  // Whether the window was measured for others.
  bool IsOutdated() const { return Surroundings{GetZoom(), GetRoom()} != m_surroundings; }

  // Around a layout that measures the window. Between the two, GetSize answers what it has before its contents ask for
  // more.
  void BeginMeasuring();
  MSize GetSize() const;
  void EndMeasuring();

 private:
  struct Surroundings {
    MSize zoom;
    MSize room;

    bool operator==(const Surroundings&) const = default;
  };

  MControl& m_window;
  Choice m_choice;
  Surroundings m_surroundings;
  MSize m_workedOut;  // for these, from the choice
  bool m_isWorkingOut = false;
};
