// The large meters of the performance view: what goes into the effect, into its side chain, and what comes out. The
// panel has them fed for as long as it shows, and follows the plug-in's channels and sample rate. Window thread.
#pragma once

#include "graphs/meters/MPeakMeter.h"
#include "gui/controls/MPanel.h"
#include "modulation/adapter/MAudioEffectPluginToAudioPluginAdapter.h"
#include "plugin/editor/MEditor.h"

class MMetersPanel final : public MPanel {
 public:
  MMetersPanel(MControl* parentControl, const MString& panelName, MAudioEffectPluginToAudioPluginAdapter& plugin,
               MAudioPlugin::MEditor& editor);
  ~MMetersPanel() override;

 private:
  void OnTick();
  // The first starts from silence, unless it feeds already.
  void StartFeeding();
  void StopFeeding();

  MAudioEffectPluginToAudioPluginAdapter& m_plugin;
  MPeakMeter m_meters{MPeakMeter::Upright};
  decltype(MAudioEffectPluginToAudioPluginAdapter::meters) m_inputs;
  bool m_isFeeding = false;
};
