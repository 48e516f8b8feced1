// What a dynamic band measures and what it makes of it: its level over a slider for the threshold, and its gain. The
// equalizer feeds the meters of one band at a time, those that were made last, and only while they show.
#pragma once

#include "dsp/editor/equalizer/MBandBindings.h"
#include "graphs/meters/MPeakMeter.h"

class MBandMeters final : public MContainer {
 public:
  MBandMeters(MControl* parentControl, const MString& metersName, MBandBindings<OmbrellProcessor>& bindings);
  ~MBandMeters() override;

  void StopFeeding();
  bool ProcessEvent(const MSystemEvent& event) override;

 private:
  void StartFeeding();
  void AddThresholdSlider(MLayout& column, MBandBindings<OmbrellProcessor>& bindings);
  void UpdateDisplay();

  OmbrellProcessor& m_equalizer;
  MPeakMeter m_meters{MPeakMeter::Lying};
  MMeterInput* m_level = nullptr;
  MMeterInput* m_gain = nullptr;
  const int32_t m_band;
};
