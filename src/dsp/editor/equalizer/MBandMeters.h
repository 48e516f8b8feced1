// What a dynamic band measures and what it makes of it: its level over a slider for the threshold, and its gain. The
// equalizer feeds the meters of one band at a time: those that were made last.
#pragma once

#include "dsp/editor/equalizer/MBandBindings.h"
#include "graphs/meters/MPeakMeter.h"

class MBandMeters final : public MContainer {
 public:
  MBandMeters(MControl* parentControl, const MString& metersName, MBandBindings<OmbrellProcessor>& bindings);
  ~MBandMeters() override;

  void StopFeeding();

 private:
  void AddThresholdSlider(MLayout& column, MBandBindings<OmbrellProcessor>& bindings);
  void UpdateDisplay();

  OmbrellProcessor& m_equalizer;
  MPeakMeter m_meters{MPeakMeter::Lying};
  MMeterInput* m_level = nullptr;
};
