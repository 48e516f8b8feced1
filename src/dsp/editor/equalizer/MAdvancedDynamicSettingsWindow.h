// How a band of the product measures its level, beyond what its own window tells: the scale, a band-pass that can be
// listened to, and a curve from the level to the gain. Edits take effect at once.
#pragma once

#include "dsp/editor/MEnvelopeCopy.h"
#include "dsp/editor/equalizer/MBandBindings.h"
#include "gui/controls/MWindow.h"

class MAdvancedDynamicSettingsWindow final : public MWindow {
 public:
  MAdvancedDynamicSettingsWindow(MBandEditor<OmbrellProcessor>& editor, int32_t bandIndex);
  // Only the equalizer must still be there.
  ~MAdvancedDynamicSettingsWindow() override;

  void OnClose() override;

 private:
  void AddGeneralPanel();
  void AddBandPassPanel();
  void AddGainShapeEditor();
  void AddKnob(MControl& panel, const char* knobName, const char* label, double& setting, const char* help);

  void EndMonitoring();

  OmbrellProcessor& m_equalizer;
  MBandBindings<OmbrellProcessor> m_bindings;
  MDynamicBandPoint::Dynamics& m_dynamics;
  MEnvelopeCopy m_gainShape;
};
