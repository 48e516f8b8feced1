/*
 * Shows peak meters that the plug-in feeds through pointers in its `meters`. The pointers are
 * handed over only while the panel is showing: each editor tick starts or stops the feeding and
 * then updates the display. Each write to `meters` takes the processing lock, as does the reading
 * of rate and channels.
 */
#include "modulation/editor/MMetersPanel.h"

#include "core/text/Translate.h"
#include "gui/controls/MSpacer.h"
#include "gui/layouts/layouts.h"

namespace {

constexpr const char* kHelp =
    "<name>Meters panel</name> contains a powerful metering system for up to 8 surround channels. The meter always "
    "shows actual channels being processed, thus in M/S mode, it shows mono and stereo channels. Each of the meters "
    "contains a box with maximum value. Click on the box to reset the value. <p><value>In</value> shows an input peak "
    "meter. <p><value>Out</value> shows an output peak meter. It is recommended to keep the output below 0dB.";

}  // namespace

MMetersPanel::MMetersPanel(MControl* parentControl, const MString& panelName,
                           MAudioEffectPluginToAudioPluginAdapter& plugin, MAudioPlugin::MEditor& editor)
    : MPanel(parentControl, panelName, Framed), m_plugin(plugin) {
  SetCaption(Translate("Meters"));
  SetHelpText(Translate(kHelp));
  layoutRatioX = 0;
  m_meters.SetChannelCount(plugin.GetProcessedOutputChannels());

  MLayout& row = AddLayout<MLayoutHorizontal>();
  const auto addSpacedMeter = [&](const char* title) {
    row.Add<MSpacer>("Spacer", MSize{2, 2});
    return &m_meters.CreatePeakMeter(row, Translate(title));
  };
  m_meters.CreateAxisdB(row, MPeakMeter::Before);
  // The pointers are only collected here; the first tick that finds the panel showing passes them
  // on. The side chain stays null when there is one input group.
  m_inputs.input = &m_meters.CreatePeakMeter(row, Translate("In"));
  if (plugin.GetInputGroupCount() > 1) m_inputs.sideChain = addSpacedMeter("Side");
  m_inputs.output = addSpacedMeter("Out");
  m_meters.CreateAxisdB(row, MPeakMeter::After);

  editor.tickEvent.Connect(this, [this] { OnTick(); });
  editor.refreshEvent.Connect(this, [this] { m_meters.ResetLevels(); });
  editor.hostClosedEvent.Connect(this, [this] { StopFeeding(); });
}

// Takes the pointers back before the meters are destroyed, even if the host never reported a
// closed editor.
MMetersPanel::~MMetersPanel() { StopFeeding(); }

void MMetersPanel::OnTick() {
  if (!IsShowing()) return StopFeeding();
  // The lock is held just long enough to copy two values, so that audio doesn't wait for the
  // drawing below.
  const auto [sampleRate, channels] = [this] {
    const MLockGuard guard(&m_plugin.processingLock);
    return std::pair(m_plugin.processingRate, m_plugin.GetProcessedOutputChannels());
  }();
  m_meters.SetSampleRate(sampleRate);
  m_meters.SetChannelCount(channels);
  StartFeeding();
  m_meters.UpdateDisplay();
}

void MMetersPanel::StartFeeding() {
  if (std::exchange(m_isFeeding, true)) return;
  // Clears levels from before the panel was hidden, and does so before the plug-in can reach the
  // meters.
  m_meters.ResetLevels();
  const MLockGuard guard(&m_plugin.processingLock);
  m_plugin.meters = m_inputs;
}

void MMetersPanel::StopFeeding() {
  if (!std::exchange(m_isFeeding, false)) return;
  // With the lock held no block is being processed, so after this no block uses the meters any
  // more.
  const MLockGuard guard(&m_plugin.processingLock);
  m_plugin.meters = {};
}
