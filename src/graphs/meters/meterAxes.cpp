/*
 * Lays out a scale as one axis strip between two fixed boxes, which are added first so that the
 * strip gets the room left over. The form turns the whole arrangement, while the side decides only
 * whether the strip is mirrored.
 */
#include "graphs/meters/meterAxes.h"

#include "graphs/meters/MFixedSize.h"
#include "gui/layouts/layouts.h"
#include "widgets/labels/MStatic.h"
#include "widgets/labels/MStaticAxis.h"

MPeakMeter::AxisBase::AxisBase(MControl* parentControl, const MString& axisName, Form form, Side side,
                               MAxisRenderer* renderer)
    : MContainer(parentControl, axisName) {
  flags.useParentHelp = true;
  if (form == Upright) {
    layoutRatioX = 0;
    AddLayout<MLayoutTop>().Add<MFixedSize<MStatic>>("name", MSize{kMeterEndWidth, kMeterEndHeight});
    AddLayout<MLayoutBottom>().Add<MFixedSize<MStatic>>("Content", MSize{0, kMeterEndHeight});
  } else {
    layoutRatioY = 0;
    AddLayout<MLayoutLeft>().Add<MFixedSize<MStatic>>("name", MSize{kMeterEndWidth, 0});
    AddLayout<MLayoutRight>().Add<MFixedSize<MStatic>>("Content", MSize{kMeterEndWidth, 0});
  }

  // The renderer is a member of the derived class and not yet constructed here, so its address may
  // be passed on but nothing may be called on it.
  MStaticAxis& strip = AddClient<MStaticAxis>("dB", renderer);
  strip.flags.useParentHelp = true;
  strip.parameters.ticks = form == Lying;
  strip.parameters.mirrored = side == After;
}
