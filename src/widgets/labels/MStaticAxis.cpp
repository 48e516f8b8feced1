/*
 * Hands its client area to a renderer, which draws the axis along the longer side.
 */
#include "widgets/labels/MStaticAxis.h"

MStaticAxis::MStaticAxis(MControl* parent, const MString& name, MAxisRenderer* axisRenderer)
    : MControl(parent, name), renderer(axisRenderer) {
  flags.tabStop = false;
  flags.passive = true;
  controlType = MControlType::Static;
  font = MStdFont::Small;
  SetMinClientSize(12, 12);
  SetStyleDefaultSize();
}

void MStaticAxis::Paint(MDrawer& drawer) {
  if (!renderer) return;
  // A square counts as vertical, for example at the minimum of 12 by 12.
  const bool isWide = clientRect.Height() < clientRect.Width();
  renderer->Draw(drawer, clientRect, isWide ? MOrientation::Horizontal : MOrientation::Vertical, parameters);
}
