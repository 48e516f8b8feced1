/*
 * Draws an arrow at the value's place along one axis of its area, and turns mouse movement along
 * that axis into steps. The orientation decides the axis for painting, dragging and the cursor
 * alike, while MDraggedValue handles the other events.
 */
#include "widgets/values/MArrowSlider.h"

#include "core/rounding.h"
#include "widgets/values/valueHelp.h"

namespace {

constexpr int32_t kArrowSize = 6;

}  // namespace

MArrowSlider::MArrowSlider(MControl* parentControl, const MString& sliderName, MValueHolder value)
    : MDraggedValue(parentControl, sliderName, std::move(value)) {
  controlType = MControlType::NoBackground;
  layoutRatioY = 0;
  SetMinClientSize(kArrowSize, kArrowSize);
  flags.highlightOnHover = true;
  SetStyleDefaultSize();
}

void MArrowSlider::Paint(MDrawer& drawer) {
  if (!GetValue()) return;
  const MRect& area = clientRect;
  // The comparison also sends a NaN to 0, which std::min alone would let through to the cast
  // below.
  const double position = GetValue()->Get01() > 0 ? std::min(GetValue()->Get01(), 1.0) : 0;
  const auto offset = [position](int32_t length) { return static_cast<int32_t>(RoundHalfUp(position * length)); };
  const int32_t x = area.left + offset(area.right - area.left);
  // Counted from the bottom, since y grows downwards: in an area from 10 to 110, a position of
  // 0.25 gives 110 - 25 = 85.
  const int32_t y = area.bottom - offset(area.bottom - area.top);
  const MColor color = drawer.GetColor(drawer.GetState() & MDrawHighlighted ? MStdColor::Highlight : MStdColor::Shape);

  // Line by line from the tip, which keeps so small a shape sharp.
  const int32_t size = IsVertical() ? ScaleX(kArrowSize) : ScaleY(kArrowSize);
  // The tip lies on the edge, and each step inwards reaches one pixel further to both sides of the
  // value's position.
  for (int32_t i = 0; i < size; ++i) {
    if (IsVertical()) {
      const int32_t column = orientation == Orientation::Left ? area.left + i : area.right - i;
      drawer.DrawVerticalLine(column, y - i, y + i, color, MColorOp::Alphablend);
    } else {
      const int32_t row = orientation == Orientation::Up ? area.top + i : area.bottom - i;
      drawer.DrawHorizontalLine(x - i, x + i, row, color, MColorOp::Alphablend);
    }
  }
}

int32_t MArrowSlider::GetDragSteps(MPoint moved, const MSystemEvent& event) const {
  // Moving up makes moved.y negative, so the sign is turned to raise the value.
  return (IsVertical() ? -moved.y : moved.x) * GetStepsPerPixel(event);
}

bool MArrowSlider::ProcessEvent(const MSystemEvent& event) {
  switch (event.type) {
    case MSystemEvent::LeftDown:
      // A press that WantsEntry claims starts no drag, but still counts as handled.
      if (!WantsEntry(event)) StartDrag(event);
      return true;
    case MSystemEvent::LeftUp: FinishClick(event); return true;
    case MSystemEvent::MiddleDown: StartDrag(event); return true;
    case MSystemEvent::MiddleUp: EndDrag(); return true;
    default: return MDraggedValue::ProcessEvent(event);
  }
}

MStdCursor MArrowSlider::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  const MStdCursor cursor = MDraggedValue::GetCursorAt(x, y, custom);
  return cursor == MStdCursor::ArrowUD && !IsVertical() ? MStdCursor::ArrowLR : cursor;
}

void MArrowSlider::FillHelp(MXMLItem& help) {
  MDraggedValue::FillHelp(help);
  AddArrowSliderHelp(help, textEntryAllowed);
}
