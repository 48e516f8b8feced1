// The scale beside a meter or a graph. It runs across when the control is wider than high, and upwards otherwise.
#pragma once

#include "gui/controls/MControl.h"
#include "widgets/labels/MAxisRenderer.h"

class MStaticAxis : public MControl {
 public:
  // The renderer must outlive the control. Without one nothing is drawn.
  MStaticAxis(MControl* parent, const MString& name, MAxisRenderer* axisRenderer);

  MAxisRenderer* renderer;
  MAxisParameters parameters;

  void Paint(MDrawer& drawer) override;
};
