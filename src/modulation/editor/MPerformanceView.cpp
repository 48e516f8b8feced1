/*
 * Switches between the full editor and the performance page according to activePresets.isEditing
 * in the plug-in. The buttons write that flag, and Refresh reads it and brings pages,
 * multiparameter panel and meters into line. The plug-in writes levels through pointers to this
 * view's meters, so ConnectMeters has to withdraw them before the meters go. Preset state is
 * accessed under editorLock, meters and audio format under processingLock.
 */
#include "modulation/editor/MPerformanceView.h"

#include "core/text/Translate.h"
#include "gui/content/Abridge.h"
#include "gui/controls/MSpacer.h"
#include "gui/layouts/layouts.h"
#include "modulation/editor/MEffectEditor.h"
#include "widgets/buttons/MButton.h"
#include "widgets/tabs/MSelector.h"

namespace {

constexpr const char* kEditHelp =
    "<name>Edit button</name> switches between the active presets with their multiparameters and meters, which is all "
    "you need on stage, and the whole editor.";
constexpr const char* kSelectorHelp =
    "<name>Active presets</name> are complete settings of the plugin that come with it. Click one to load it.";
constexpr const char* kMetersHelp =
    "<name>Meters panel</name> contains a powerful metering system for up to 8 surround channels. The meter always "
    "shows actual channels being processed, thus in M/S mode, it shows mono and stereo channels. Each of the meters "
    "contains a box with maximum value. Click on the box to reset the value. <p><value>In</value> shows an input peak "
    "meter. <p><value>Out</value> shows an output peak meter. It is recommended to keep the output below 0dB.";

// The names come from a file, whose faults must not cost the editor.
MContentDataRef ParseName(const MString& markup, MDrawer& drawer) {
  // In unscaled units. A name that is larger in either direction, say 600 by 20, is abridged, just
  // like one whose markup throws.
  constexpr MSize kLargest = {500, 200};
  try {
    const MContentDataRef name = MContentDataRef::FromRichText(markup, true);
    const MSize size = name->GetMinimalSize(drawer);
    if (size.width <= drawer.ScaleX(kLargest.width) && size.height <= drawer.ScaleY(kLargest.height)) return name;
  } catch (const MException&) {
  }
  return Abridge(markup);
}

}  // namespace

MPerformanceView::MPerformanceView(MControl* parentControl, const MString& viewName, MAudioPlugin::MEditor& editor,
                                   MModulationEditor& modulation)
    : MContainer(parentControl, viewName),
      m_modulation(modulation),
      m_plugin(modulation.plugin),
      m_pages(AddLayout<MLayoutSwitch>()),
      m_performancePage(&m_pages.Add<MContainer>("ActivePresets")),
      m_editorPage(&m_pages.Add<MContainer>("ActivePresetsEditor")) {
  AddEditButton(*m_editorPage);
  AddEditButton(*m_performancePage);
  AddSelector(*m_performancePage);
  AddMeters(*m_performancePage);
  m_multiParameters = &m_performancePage->AddClient<MPanel>("Editors", MPanel::Framed);
  // The full editor shows until the first Refresh reads the real state.
  m_pages.SwitchTo(m_editorPage, false);

  editor.refreshEvent.Connect(this, [this] { Refresh(); });
  editor.tickEvent.Connect(this, [this] { UpdateMeters(); });
  // A closed host window needs no levels; a later Refresh connects the meters again if the
  // performance page shows.
  editor.hostClosedEvent.Connect(this, [this] { ConnectMeters(false); });
}

// The plug-in still holds pointers into m_meters, which is about to be destroyed.
MPerformanceView::~MPerformanceView() { ConnectMeters(false); }

// --- Building

void MPerformanceView::AddEditButton(MControl& page) {
  auto& button =
      page.AddLayout<MLayoutTop>().Add<MButton>("Edit", MContentDataRef(Translate("Edit"), MStdIcon::Pencil));
  button.SetHelpText(MEffectEditor::LoadDocumentation("FActivePresets", kEditHelp));
  // Each page has its own button, but both are bound to the same flag, so they agree after a
  // refresh.
  m_bindings.Bind(
      button, [this] { return IsEditing(); }, [this](bool on) { SetEditing(on); });
}

void MPerformanceView::AddSelector(MControl& page) {
  auto& selector = page.AddLayout<MLayoutLeft>().Add<MSelector>("Selector");
  selector.vertical = true;
  selector.choosesAgain = true;  // the settings may have changed since
  selector.SetHelpText(Translate(kSelectorHelp));
  selector.minClientSizeX = 150;
  selector.SetLayoutRatio(0, 100);
  const MActivePresets& presets = m_plugin.activePresets;
  const MMeasureDrawer drawer(selector);
  for (int32_t i = 0; i < presets.Count(); ++i) selector.AddItem(ParseName(presets.GetName(i), *drawer));
  // The binding only displays the current preset. Its setter is empty because a choice must also
  // load the preset, which the changeEvent handler does through Choose.
  m_bindings.BindCopy(
      selector,
      [this] {
        const MLockGuard editing(&m_plugin.editorLock);
        return m_plugin.activePresets.current;
      },
      [](int32_t) {});
  selector.changeEvent.Connect(this, [this, &selector] { Choose(selector.GetSelection()); });
}

void MPerformanceView::AddMeters(MControl& page) {
  auto& panel = page.AddLayout<MLayoutRight>().Add<MPanel>("Meters", MPanel::Framed);
  panel.SetHelpText(Translate(kMetersHelp));
  panel.layoutRatioX = 0;
  MLayout& row = panel.AddLayout<MLayoutHorizontal>();
  const auto addMeter = [&](const char* title) {
    // The input meter is the first to be made, so its pointer is unset just for that one: spacers
    // end up between meters and not before the first.
    if (m_meterInputs.input) row.Add<MSpacer>("Spacer", MSize{4, 4});
    return &m_meters.CreatePeakMeter(row, Translate(title));
  };
  m_meters.CreateAxisdB(row, MPeakMeter::Before);
  m_meterInputs.input = addMeter("In");
  // A side chain meter needs a second input group.
  if (m_plugin.GetInputGroupCount() > 1) m_meterInputs.sideChain = addMeter("Side");
  m_meterInputs.output = addMeter("Out");
  m_meters.CreateAxisdB(row, MPeakMeter::After);
  UpdateMeters();
}

// --- The two faces

bool MPerformanceView::IsEditing() const {
  const MLockGuard editing(&m_plugin.editorLock);
  return m_plugin.activePresets.isEditing;
}

void MPerformanceView::SetEditing(bool isEditing) {
  {
    // The lock ends with this block, before Refresh takes it again through IsEditing.
    const MLockGuard editing(&m_plugin.editorLock);
    m_plugin.activePresets.isEditing = isEditing;
  }
  Refresh();
}

void MPerformanceView::Choose(int32_t preset) {
  {
    // Covers the index alone and is released before the preset loads.
    const MLockGuard editing(&m_plugin.editorLock);
    m_plugin.activePresets.current = preset;
  }
  m_plugin.LoadActivePreset();
}

void MPerformanceView::Refresh() {
  // Read once, so that pages, panel and meters follow the same answer even if the flag changes
  // meanwhile.
  const bool isEditing = IsEditing();
  {
    const MRootRedrawGuard guard(*this);
    m_bindings.Refresh();
    m_pages.SwitchTo(isEditing ? m_editorPage : m_performancePage, false);
    if (MControl* control = m_editingControl.Get()) control->SetVisible(isEditing);
    // Rebuilt at each refresh of the performance page, because the multiparameters may be others
    // by now.
    if (!isEditing) m_modulation.CreateActivePresetPanel(*m_multiParameters);
  }
  // Levels are wanted only while the performance page shows in an open editor.
  ConnectMeters(!isEditing && m_plugin.IsEditorOpened());
  m_meters.ResetLevels();
  UpdateMeters();
  root->UpdateMinimalSize();
  if (isEditing) return;
  const MLockGuard processing(&m_plugin.processingLock);
  m_plugin.Actualise();
}

// --- The meters

void MPerformanceView::ConnectMeters(bool isFed) {
  const MLockGuard processing(&m_plugin.processingLock);
  // All pointers are replaced together under the lock. When not fed, the plug-in gets an empty
  // set.
  m_plugin.meters = isFed ? m_meterInputs : decltype(m_meterInputs){};
}

void MPerformanceView::UpdateMeters() {
  // A hidden page needs no update. Before the root is realized this test is passed over, so the
  // meters get their channels and rate early.
  if (root->flags.realized && !m_performancePage->IsShowing()) return;
  // Both values are copied under one lock, and the meters are set up after its release. The rate
  // is the one inside the effect: 48000 Hz with a factor of 2 gives 96000.
  const auto [channels, rate] = [this] {
    const MLockGuard processing(&m_plugin.processingLock);
    return std::pair(m_plugin.GetEffectChannels(), m_plugin.GetSampleRate() * m_plugin.GetUpsamplingFactor());
  }();
  m_meters.SetChannelCount(channels);
  m_meters.SetSampleRate(rate);
  m_meters.UpdateDisplay();
}
