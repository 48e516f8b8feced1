/*
 * Adds a label to the rotator and makes the texts beside the dial the area for typing. Drag, keys
 * and wheel are left to the base classes. The label is drawn in the upper half of the content and
 * the value in the lower one.
 */
#include "widgets/values/MKnob.h"

MKnob::MKnob(MControl* parentControl, const MString& knobName, MValueHolder value)
    : MRotator(parentControl, knobName, std::move(value)) {
  controlType = MControlType::Knob;
  layoutRatioX = 100;
  SetStyleDefaultSize();
}

void MKnob::SetLabel(MContentDataRef label) {
  m_label = std::move(label);
  // Replaces the text flags the label came with; none of them is kept beside the centring.
  m_label.MakeUnique().textFlags = MContentDataRef::kCentered;
  Invalidate();
}

MContentDataRef MKnob::GetLabel() const { return m_label; }

// Bold, unless the label or the knob has chosen a font.
MContentDataRef MKnob::GetLabelAsShown() const {
  const MContentDataRef label = GetLabel();
  return font == MStdFont::Normal && label->font == MDrawer::kControlFont ? label.WithFont(MStdFont::Bold) : label;
}

bool MKnob::IsOnEntryArea(MPoint point) const {
  // With a height of 40, the texts begin at x = 41.
  return point.x > GetHeight() && clientRect.Contains(point.x, point.y);  // the dial is square
}

MSize MKnob::GetMinimalContentSize() {
  Actualise();
  const MSize value = MRotator::GetMinimalContentSize();
  const MSize label = GetLabelAsShown()->GetMinimalSize(*MMeasureDrawer(*this));
  return {std::max(value.width, label.width), std::max(value.height, label.height)};
}

void MKnob::Paint(MDrawer& drawer) {
  const MRect rect = GetContentRect();
  const int32_t middle = (rect.top + rect.bottom) / 2;
  GetLabelAsShown()->Draw(drawer, {rect.left, rect.top, rect.right, middle});
  GetContent()->Draw(drawer, {rect.left, middle, rect.right, rect.bottom});
}
