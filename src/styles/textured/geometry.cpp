// MTexturedStyle: where the parts of a control lie.
#include <algorithm>

#include "gui/controls/MControl.h"
#include "styles/MTexturedStyle.h"
#include "styles/textured/Sections.h"

// Null both for a type without a captioned section and for a section without this caption, so
// callers must check the result.
const MTexturedStyle::Caption* MTexturedStyle::GetCaptionRecord(MControlType type, MCaptionType caption) const {
  const CaptionedSection* section = m_sections->FindCaptioned(type);
  return section ? section->FindCaption(caption) : nullptr;
}

// A switcher answers 0 even if it has a caption record. With a height of 20 and a top border of 4,
// the result is 20 if `windowBorder` is set and 24 if not.
int32_t MTexturedStyle::GetCaptionHeight(MControlType type, MCaptionType caption, bool windowBorder) const {
  const Caption* record = GetCaptionRecord(type, caption);
  if (!record || type == MControlType::Switcher) return 0;
  return record->height + (windowBorder ? 0 : record->topBorder);
}

// Each type has a single border size, whichever border is asked for.
MSize MTexturedStyle::GetBorderSize(MControlType type, Border /*border*/) const { return m_borders.Get(type).border; }

MSize MTexturedStyle::GetCaptionSize(const MControl& control) const {
  const int32_t border = GetBorderSize(control.controlType, Border::Content).height;
  const Caption* record = GetCaptionRecord(control.controlType, control.captionType);
  // The width is 0, as only the height matters here. A caption of 24 with a border of 3 gives 27;
  // without a caption the border counts twice and gives 6.
  return {0, (record ? record->height : border) + border};
}

MStyle::ClientRects MTexturedStyle::ComputeClientRects(const MControl& control) const {
  ClientRects rects = MBaseStyle::ComputeClientRects(control);
  if (control.controlType == MControlType::Tracker) {
    // A tracker with a value button has its client and content there. Without one the rectangle is
    // empty, and what the base class computed stays.
    if (const MRect button = GetTrackerValueButtonRect(control); !button.IsEmpty()) rects = {button, button};
  } else if (control.controlType == MControlType::Rotator) {
    rects = {control.GetOwnRect(), control.GetOwnRect()};
  }
  // The offset is applied last, so it also moves the rectangles that were replaced above.
  const MPoint offset = m_borders.Get(control.controlType).contentOffset;
  return {rects.client.MovedBy(offset), rects.content.MovedBy(offset)};
}

void MTexturedStyle::AdjustContentRect(const MControl& control, MRect& rect) const {
  const bool isButton = control.controlType == MControlType::Button;
  if (!isButton && control.controlType != MControlType::CaptionButton) return;
  const ButtonSection& section = isButton ? m_sections->button : m_sections->captionButton;
  // The content moves only while the button is pressed. Other controls have left above with their
  // rectangle unchanged.
  if (control.GetDrawState() & MDrawPressed) rect = rect.MovedBy(section.contentMove);
}

// --- Trackers

std::optional<int32_t> MTexturedStyle::GetValueButtonWidth(const MControl& tracker) const {
  const auto* face = dynamic_cast<const MValueFace*>(&tracker);
  if (!face || !face->GetValueLook().valueButton) return {};
  return m_sections->tracker.GetValueButtonWidth(tracker.GetWidth());
}

MRect MTexturedStyle::GetTrackerValueButtonRect(const MControl& tracker) const {
  const std::optional<int32_t> width = GetValueButtonWidth(tracker);
  if (!width) return {};
  // Right and bottom are the last column and row inside. A button of 40 in a tracker of 200 lies
  // in columns 160 to 199, and one wider than the tracker starts at 0.
  return {std::max(tracker.GetWidth() - *width, 0), 0, tracker.GetWidth() - 1, tracker.GetHeight() - 1};
}

// The value is not limited: a point outside the span gives less than 0 or more than 1. With a
// width of 200, a button of 40 and a border of 5 the span is 149, so x = 5 gives 0 and x = 154
// gives 1.
double MTexturedStyle::GetTrackerValueAt(const MControl& tracker, int32_t x) const {
  const std::optional<int32_t> button = GetValueButtonWidth(tracker);
  const int32_t border = m_sections->tracker.borderSize;
  const int32_t span = tracker.GetWidth() - (button ? *button + 1 : 0) - 2 * border;
  // A tracker too narrow for its borders has a span of 0 or less, and the lower limit of 1
  // prevents a division by zero.
  return (static_cast<double>(x) - border) / std::max(span, 1);
}

// --- Scroll bars

bool MTexturedStyle::HandleScrollBarMouse(MControl& scrollBar, const MSystemEvent& event) {
  auto* face = dynamic_cast<MScrollBarFace*>(&scrollBar);
  // The arrow size comes from the style and the handling from the control. A control without a
  // scroll bar face leaves the event unhandled.
  return face && face->HandleMouse(m_sections->GetScrollBar(scrollBar.controlType).arrowSize, event);
}

MStdCursor MTexturedStyle::GetScrollBarCursor(const MControl& scrollBar, MPoint point) const {
  const auto* face = dynamic_cast<const MScrollBarFace*>(&scrollBar);
  if (!face) return MStdCursor::Arrow;
  return face->GetZoneCursor(m_sections->GetScrollBar(scrollBar.controlType).arrowSize, point.x, point.y);
}
