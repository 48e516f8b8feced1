// The scales beside the meters of an MPeakMeter. They leave the room free that a meter spends on its title and its
// maximum, so that the labels line up with the bars.
#pragma once

#include "graphs/axes/axisRenderers.h"
#include "graphs/meters/MPeakMeter.h"

// The room at the two ends of a bar, before the style's zoom. It holds the word "silence".
constexpr int32_t kMeterEndWidth = 44;
constexpr int32_t kMeterEndHeight = 16;

class MPeakMeter::AxisBase : public MContainer {
 protected:
  // The renderer is first used when the control is painted.
  AxisBase(MControl* parent, const MString& name, Form form, Side side, MAxisRenderer* renderer);
};

class MPeakMeter::AxisdB final : public AxisBase {
 public:
  AxisdB(MControl* parentControl, const MString& axisName, Form form, Side side)
      : AxisBase(parentControl, axisName, form, side, &m_renderer) {}

 private:
  MAxisRendererVolumedB m_renderer{0};
};

class MPeakMeter::AxisdBLogarithmic final : public AxisBase {
 public:
  AxisdBLogarithmic(MControl* parentControl, const MString& axisName, Form form, Side side, double minimumDb,
                    double maximumDb, int32_t step)
      : AxisBase(parentControl, axisName, form, side, &m_renderer), m_renderer(minimumDb, maximumDb, step, true) {}

 private:
  MAxisRendererVolumedBValues m_renderer;
};
