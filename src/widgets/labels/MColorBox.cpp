/*
 * Fills its area, less the inset, with one colour and draws the content over it, if there is any.
 */
#include "widgets/labels/MColorBox.h"

MColorBox::MColorBox(MControl* parent, const MString& name, MContentDataRef content, bool stretch)
    : MControlContent(parent, name, std::move(content)) {
  flags.tabStop = false;
  flags.passive = true;
  controlType = MControlType::NoBackground;
  if (!stretch) layoutRatioX = 0;
  SetStyleDefaultSize();
}

MSize MColorBox::GetMinimalContentSize() {
  // An empty box asks for a single pixel, so that it can serve as a thin line.
  return GetContent()->IsEmpty() ? MSize{1, 1} : MControlContent::GetMinimalContentSize();
}

void MColorBox::Paint(MDrawer& drawer) {
  flags.styleInvert = false;
  const MRect area{clientRect.left + inset, clientRect.top + inset, clientRect.right - inset,
                   clientRect.bottom - inset};
  // The own colour replaces the style's unless its alpha is 0; opacity and the state's fading then
  // apply to either.
  const MColor fill =
      (ownColor.alpha != 0 ? ownColor : drawer.GetColor(color)).Faded(opacity).Faded(drawer.GetStateMetric());
  if (cornerRadius != 0) {
    drawer.FillRoundRectangle(area, cornerRadius, fill, MColorOp::Alphablend);
  } else {
    drawer.FillRectangle(area, fill, MColorOp::Alphablend);
  }
  if (!GetContent()->IsEmpty()) MControlContent::Paint(drawer);
}
