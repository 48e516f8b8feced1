/*
 * Gives a window two scroll bars and moves its contents by them. Fit decides which bars show and
 * keeps the needed size, and Arrange reads both, so Fit has to run first. Arrange also stores the
 * origin from which ScrollTo measures. A moved bar lays the window out again instead of shifting
 * its children directly.
 */
#include "widgets/scrolling/MWindowScroller.h"

#include "gui/style/MStyle.h"
#include "widgets/scrolling/MScrollBar.h"

MWindowScroller::MWindowScroller(MControl& window)
    : m_window(window),
      m_horizontalBar(AddBar("hscrollbar", MOrientation::Horizontal)),
      m_verticalBar(AddBar("vscrollbar", MOrientation::Vertical)) {}

MScrollBar& MWindowScroller::AddBar(const char* name, MOrientation orientation) {
  auto& bar = m_window.Add<MScrollBar>(name, orientation, MScrollRange{.increment = 16});
  bar.flags.overlay = bar.flags.permanentChild = true;
  bar.flags.enableSaveState = false;
  bar.changeEvent.Connect(&m_window, [&window = m_window] { window.Relayout(); });
  return bar;
}

MSize MWindowScroller::GetBarSize() const {
  const MStyle& style = m_window.GetStyle();
  const int32_t gap = style.GetMetric(MStdMetric::DefLayoutSpace);
  return {style.GetDefaultSize(m_verticalBar).width + gap, style.GetDefaultSize(m_horizontalBar).height + gap};
}

MSize MWindowScroller::Fit(MSize needed, MSize room) {
  m_needed = needed;
  const MSize bars = GetBarSize();
  // Each bar takes room that the other direction may lack.
  bool& scrollsX = m_horizontalBar.flags.visible;
  bool& scrollsY = m_verticalBar.flags.visible;
  // With bars of 20, a need of 1020 by 795 in a room of 1010 by 800 shows the horizontal bar; 795
  // + 20 then exceeds 800, so the vertical one shows too. The horizontal test needs no repeat,
  // since the last line can add a bar only when that one already shows.
  scrollsY = needed.height > room.height;
  scrollsX = needed.width + (scrollsY ? bars.width : 0) > room.width;
  scrollsY = needed.height + (scrollsX ? bars.height : 0) > room.height;
  return {std::min(needed.width + (scrollsY ? bars.width : 0), room.width),
          std::min(needed.height + (scrollsX ? bars.height : 0), room.height)};
}

MRect MWindowScroller::Arrange(MRect& view) {
  const MSize bars = GetBarSize();
  const bool scrollsX = m_horizontalBar.flags.visible, scrollsY = m_verticalBar.flags.visible;
  // Taken before the bars are cut off the view, or their room would count as frame and be missing
  // from the contents.
  const MSize frame = {m_window.GetWidth() - view.Width(), m_window.GetHeight() - view.Height()};
  const MRect whole = view;
  if (scrollsY) view.right -= bars.width;
  if (scrollsX) view.bottom -= bars.height;
  const auto place = [](MScrollBar& bar, const MRect& rect) {
    bar.posX = rect.left;
    bar.posY = rect.top;
    bar.sizeX = rect.Width();
    bar.sizeY = rect.Height();
  };
  const int32_t gap = m_window.GetStyle().GetMetric(MStdMetric::DefLayoutSpace);
  // Edges are inclusive: with a bar of 16, a gap of 4 and a right edge at 499, the view ends at
  // 479 and the bar spans 484 to 499.
  place(m_verticalBar, {view.right + 1 + gap, view.top, whole.right, view.bottom});
  place(m_horizontalBar, {view.left, view.bottom + 1 + gap, view.right, whole.bottom});

  // The needed size includes the frame, which doesn't scroll. Contents smaller than the view are
  // stretched to fill it.
  const MSize contents = {std::max(m_needed.width - frame.width, view.Width()),
                          std::max(m_needed.height - frame.height, view.Height())};
  m_origin = {view.left - m_horizontalBar.FitTo(view.Width(), contents.width),
              view.top - m_verticalBar.FitTo(view.Height(), contents.height)};
  return {m_origin.x, m_origin.y, m_origin.x + contents.width - 1, m_origin.y + contents.height - 1};
}

void MWindowScroller::ScrollTo(const MControl& control) {
  const MControl* top = &control;
  while (top->parent && top->parent != &m_window) top = top->parent;
  if (top->flags.overlay) return;  // in the title bar
  // The user unfolds a panel by its caption, and has chosen the part of that which is in view.
  const bool hasMovedX =
      !control.flags.collapsable && m_horizontalBar.BringIntoView(control.originX - m_origin.x, control.GetWidth());
  // Both bars are asked before the || below, which would skip the second call if the first bar had
  // moved.
  const bool hasMovedY = m_verticalBar.BringIntoView(control.originY - m_origin.y, control.GetHeight());
  if (hasMovedX || hasMovedY) m_window.Relayout();
}

bool MWindowScroller::TurnWheel(const MSystemEvent& event) {
  return m_verticalBar.flags.visible && m_verticalBar.ProcessEvent(event);
}
