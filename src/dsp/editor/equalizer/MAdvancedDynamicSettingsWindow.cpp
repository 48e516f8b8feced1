/*
 * Builds the window for a dynamic band's level detection and binds its controls through
 * m_bindings, so that an edit is written under the equalizer's lock and then handed to the band
 * editor. The gain curve takes a longer way: the envelope control edits the copy in m_gainShape,
 * which is written back at every change and reread at every refresh. Monitoring is a state of the
 * whole equalizer, so the window has to take it back when it closes or is destroyed.
 */
#include "dsp/editor/equalizer/MAdvancedDynamicSettingsWindow.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "dsp/editor/equalizer/bandHelp.h"
#include "dsp/editor/equalizer/bandValues.h"
#include "graphs/curves/MEnvelopeEditorControl.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MPanel.h"
#include "gui/layouts/layouts.h"
#include "values/MValueEnum.h"
#include "widgets/buttons/buttonRows.h"
#include "widgets/tabs/MSelector.h"

namespace {

constexpr int32_t kLeastWidth = 520;

}  // namespace

// m_dynamics and m_gainShape are taken from m_bindings.band, so m_bindings has to stay declared
// before them. The title counts from one: index 0 is shown as "Band 1".
MAdvancedDynamicSettingsWindow::MAdvancedDynamicSettingsWindow(MBandEditor<OmbrellProcessor>& editor, int32_t bandIndex)
    : MWindow(nullptr, "EqBandAdvancedDynamicSettings", Format(Translate("Band {0} advanced settings"), bandIndex + 1)),
      m_equalizer(editor.equalizer),
      m_bindings(editor, bandIndex),
      m_dynamics(m_bindings.band.dynamics),
      m_gainShape(m_bindings.band.gainShape, m_equalizer.lock) {
  SaveOnlyPlacement();
  AddGeneralPanel();
  AddBandPassPanel();
  AddGainShapeEditor();
  MOkCancelButtons::Create(*this, MOkCancelButtons::OkOnly);
}

MAdvancedDynamicSettingsWindow::~MAdvancedDynamicSettingsWindow() {
  // Covers a window that is destroyed without OnClose. After OnClose the band is no longer the
  // monitored one, and the call returns at once.
  EndMonitoring();
  DeleteChildren();  // they refer to members
}

void MAdvancedDynamicSettingsWindow::OnClose() {
  EndMonitoring();
  MWindow::OnClose();
}

// --- The panels

void MAdvancedDynamicSettingsWindow::AddGeneralPanel() {
  MControl& panel = AddLayout<MLayoutTop>().Add<MPanel>("GeneralSettings", MPanel::Framed);
  panel.SetCaption(Translate("General settings"));
  panel.SetHelpText(Translate(BandHelp::kAdvancedGeneralPanel));

  auto& shape =
      panel.Add<MSelector>("Shape", std::make_unique<MValueEnum<MDynamicBandEqShape>>(MDynamicBandEqShape::Squared));
  shape.SetHelpText(Translate(BandHelp::kShape));
  panel.AddLabeledControl(Translate("Shape"), shape);
  m_bindings.Bind(shape, m_dynamics.shape);
}

void MAdvancedDynamicSettingsWindow::AddBandPassPanel() {
  MControl& panel = AddLayout<MLayoutTop>().Add<MPanel>("Bandpass", MPanel::Framed);
  panel.SetCaption(Translate("Band-pass"));
  panel.SetHelpText(Translate(BandHelp::kBandPass));

  MCaptionButton& monitor = panel.AddCaptionButton("Monitor", Translate("Monitor"), MCaptionButton::Switch);
  monitor.infoText = Translate(BandHelp::kMonitor);
  // The equalizer holds a single monitored index, with -1 for none, so switching this on takes
  // over from another band. With kNoBandParameter the edit goes to OnSettingsChanged, which
  // updates the filters without automation.
  m_bindings.Bind(
      {panel, monitor}, [this] { return m_equalizer.monitoredBand == m_bindings.index; },
      [this](bool on) { m_equalizer.monitoredBand = on ? m_bindings.index : -1; }, kNoBandParameter);
  m_bindings.Bind({panel, panel.AddCaptionButton<MCaptionButtonEnable>(false, &panel)}, m_dynamics.bandPassEnabled);

  panel.AddLayout<MLayoutGrid>(8);
  AddKnob(panel, "HighPass", "High-pass", m_dynamics.highPass, BandHelp::kHighPass);
  AddKnob(panel, "HighPassQ", "High-pass Q", m_dynamics.highPassWidth, BandHelp::kHighPassQ);
  AddKnob(panel, "LowPass", "Low-pass", m_dynamics.lowPass, BandHelp::kLowPass);
  AddKnob(panel, "LowPassQ", "Low-pass Q", m_dynamics.lowPassWidth, BandHelp::kLowPassQ);
}

void MAdvancedDynamicSettingsWindow::AddGainShapeEditor() {
  auto& panel = AddClient<MEnvelopeEditorControl>("GainShapeGraph", &m_gainShape.envelope, nullptr);
  // Write runs inside Edit and so under the lock. The refresh that follows comes back to the
  // Reread connected below.
  panel.changeEvent.Connect(this, [this] { m_bindings.Edit(kNoBandParameter, [this] { m_gainShape.Write(); }); });
  m_bindings.editor.refreshEvent.Connect(&panel, [this, &panel] { m_gainShape.Reread(panel.GetGraph()); });
  panel.minClientSizeX = kLeastWidth;
  panel.SetCaption(Translate("Level transformation"));
  panel.SetHelpText(Translate(BandHelp::kGainShape));

  panel.AddLayout<MLayoutGrid>(4);
  AddKnob(panel, "Shift", "Shift", m_dynamics.gainShapeShift, BandHelp::kShift);
  AddKnob(panel, "Scale", "Scale", m_dynamics.gainShapeScale, BandHelp::kScale);
  m_bindings.Bind({panel, panel.AddCaptionButton<MCaptionButtonEnable>(false, &panel)}, m_dynamics.gainShapeEnabled);
}

// The setting must be a field of this band: Bind looks it up there to find the host's parameter,
// and treats one without a row as kNoBandParameter.
void MAdvancedDynamicSettingsWindow::AddKnob(MControl& panel, const char* knobName, const char* label, double& setting,
                                             const char* help) {
  MControlValue& knob = AddValueControl(panel, MValueControlKind::Knob, Translate(label), knobName,
                                        MakeBandValue(m_bindings.band, setting));
  knob.SetHelpText(Translate(help));
  m_bindings.Bind(knob, setting);
}

// --- Editing

void MAdvancedDynamicSettingsWindow::EndMonitoring() {
  const MLockGuard guard(m_equalizer.lock);
  // Leaves another band's monitoring alone: if band 5 has taken over from band 2, closing the
  // window of band 2 changes nothing.
  if (m_equalizer.monitoredBand != m_bindings.index) return;
  m_equalizer.monitoredBand = -1;
  m_equalizer.UpdateFilters();
}
