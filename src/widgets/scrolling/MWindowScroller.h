// The scroll bars of a window that needs more room than its screen has. They move all that the window's layouts place;
// its title bar stays. No window has to do anything for it.
#pragma once

#include "gui/controls/MWindowScrolling.h"
#include "widgets/MOrientation.h"

class MScrollBar;

class MWindowScroller final : public MWindowScrolling {
 public:
  explicit MWindowScroller(MControl& window);

  MSize Fit(MSize needed, MSize room) override;
  MRect Arrange(MRect& view) override;
  void ScrollTo(const MControl& control) override;
  bool TurnWheel(const MSystemEvent& event) override;

 private:
  MScrollBar& AddBar(const char* name, MOrientation orientation);
  // What the bars take when they show, with a gap.
  MSize GetBarSize() const;

  MControl& m_window;
  MScrollBar& m_horizontalBar;  // the window owns both
  MScrollBar& m_verticalBar;
  MSize m_needed;  // the window's size without bars
  MPoint m_origin;
};
