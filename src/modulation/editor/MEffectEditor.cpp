/*
 * Builds the frame around an effect's controls and keeps it in step with the plug-in.
 * CreateEditorContents adds the preset bar, the caption buttons and the panels, either directly or
 * on the editor page of a performance view, and then connects the automation adapters.
 * DestroyEditorContents clears the pointers to these controls, and the update methods check them
 * because they can be called without contents. The bypass state goes both ways: clicks set it in
 * the plug-in, and the timer brings back what the host has changed.
 */
#include "modulation/editor/MEffectEditor.h"

#include "core/text/Translate.h"
#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MContainer.h"
#include "gui/controls/MWindowData.h"
#include "gui/controls/controlLists.h"
#include "gui/layouts/layouts.h"
#include "modulation/editor/MModulationWindow.h"
#include "modulation/editor/MPerformanceView.h"
#include "plugin/editor/MPluginParameters.h"
#include "plugin/module/MModule.h"
#include "plugin/module/library.h"
#include "presets/editor/MPresetBar.h"

namespace {

constexpr const char* kBypassHelp =
    "<name>Bypass button</name> lets the input through without any processing, so that you can compare. The latency "
    "stays the same, hence the track stays in time.";
constexpr const char* kPanicHelp =
    "<name>! button</name> resets the plugin state. You can use it to force to plugin to rereport latency to the host "
    "and to avoid any audio problems.<p>For example, some plugins having a look-ahead feature report the size of the "
    "look-ahead delay as latency, but this is unconvenient to be done everytime the look-ahead changes as it usually "
    "causes the playback to stop. So after you tweak the latency to a correct value, just click this button to make "
    "the track in time with other minimizing phasing artifacts caused by the look-ahead delay mixing with undelayed "
    "audio signal in your host.<p>Another example, if some malfunctioning plugin generates extremely high values for "
    "the input of this plugin, a potential filter in it may start generating very high values as well and as a result "
    "the playback will stop. You can just click this button to reset the plugin and the playback will start again.";

}  // namespace

MEffectEditor::MEffectEditor(MAudioEffectPluginToAudioPluginAdapter& plugin, const MString& editorName)
    : MEditor(plugin, editorName), m_plugin(plugin) {
  refreshEvent.Connect(this, [this] { m_modulation.RefreshCaptions(); });
  // All others come back with the editor.
  hostClosedEvent.Connect(this, [this] {
    ForEachAlive(GetWindowData().ownedWindows, [](MControl& owned) {
      if (dynamic_cast<MModulationWindow*>(&owned)) owned.CloseTree();
    });
  });
}

MString MEffectEditor::LoadDocumentation(const MString& section, const char* builtIn) {
  // Installed text is taken as it is; only the built-in text goes through Translate.
  const MString text = g_Module->LoadDocumentation(section);
  return text.IsEmpty() ? Translate(builtIn) : text;
}

// --- Building

void MEffectEditor::CreateEditorContents() {
  SetCaption(m_plugin.productName, MCaptionType::Large);
  AddPresetBar(*this, m_plugin.presets);
  // Relies on the preset bar having added its caption button first, so this has to stay behind
  // AddPresetBar and ahead of the other buttons.
  if (const MString help = LoadDocumentation("FPresets", ""); !help.IsEmpty()) captionButtonList[0]->infoText = help;
  AddCaptionButtons();
  // Must come before the panels, which go onto the page of this view if there is one. Without
  // active presets the pointer stays null and the editor itself holds them.
  if (!m_plugin.activePresets.IsEmpty()) m_performanceView = &AddClient<MPerformanceView>("Faces", *this, m_modulation);
  AddPanels(m_performanceView ? m_performanceView->GetEditorPage() : *this);
  // Comes last, when the controls that adapters may connect to exist.
  for (AutomationAdapter* adapter : m_plugin.GetAutomationAdapters()) adapter->ConnectEditor();
}

void MEffectEditor::AddCaptionButtons() {
  m_bypass = &AddCaptionButton("Bypass", Translate("Bypass"), MCaptionButton::Switch);
  m_bypass->infoText = Translate(kBypassHelp);
  // Button and remembered state start out equal to the plug-in, so the first ShowBypass finds
  // nothing to do.
  m_bypass->SetOn(m_wasBypassed = m_plugin.isBypassed);
  // The new state is remembered before the plug-in gets it, so that the next timer doesn't take
  // the user's click for a change by the host.
  m_bypass->clickEvent.Connect(this, [this] { m_plugin.SetBypassed(m_wasBypassed = m_bypass->IsOn()); });

  MCaptionButton& panic = AddCaptionButton("Panic", "!");
  panic.infoText = Translate(kPanicHelp);
  panic.clickEvent.Connect(this, [this] { m_plugin.Panic(); });
}

void MEffectEditor::AddPanels(MControl& contents) {
  contents.AddLayout<MLayoutTop>().Add<MContainer>("UserControls");
  m_parameters = &contents.AddClient<MContainer>("PluginParametersContainer")
                      .AddClient<PluginParametersExt>("MainPluginParameters", m_plugin.GetEffectHost());
  m_modulation.CreateMultiParameterButtons(contents.AddLayout<MLayoutBottom>().Add<MContainer>("MultiParameters"));
  m_modulation.CreateModulatorButtons(contents.AddLayout<MLayoutBottom>().Add<MContainer>("LFOs"));
}

void MEffectEditor::ShowOnlyWhileEditing(MControl& control) {
  // Without a performance view nothing has to be hidden, and the control simply stays.
  if (m_performanceView) m_performanceView->ShowOnlyWhileEditing(control);
}

// Only forgets the controls and doesn't delete them. A timer or an update that comes before the
// next contents then finds null instead of a control that is gone.
void MEffectEditor::DestroyEditorContents() {
  m_performanceView = nullptr;
  m_bypass = nullptr;
  m_parameters = nullptr;
}

int32_t MEffectEditor::GetEditorMode() const { return m_plugin.GetEffect().processInfo->editorMode; }

void MEffectEditor::SetEditorMode(int32_t mode) {
  m_plugin.SetEditorMode(mode);
  // The mode that GetEditorMode reads lives in the effect's process info. It has to be written
  // before the rebuild, so that the new contents find the new mode.
  m_plugin.GetEffect().processInfo->editorMode = mode;
  RebuildEditor();
}

// --- Showing

void MEffectEditor::Actualise() {
  // The parameters are created after the bypass button, so when they exist ShowBypass can use
  // m_bypass without a check of its own.
  if (!m_parameters) return;
  m_parameters->Actualise();
  ShowBypass();
  MEditor::Actualise();
}

void MEffectEditor::UpdateParameter(int32_t index) {
  if (m_parameters) m_parameters->UpdateParameter(index);
}

// VST 3 hosts switch the bypass without a word to the editor.
void MEffectEditor::OnTimer() {
  // A new layout is made only when the button really changed, not on each tick.
  if (m_bypass && ShowBypass()) Relayout();
  MEditor::OnTimer();
}

bool MEffectEditor::ShowBypass() {
  // The button itself differs from the plug-in between a click and its handler.
  const bool isBypassed = m_plugin.isBypassed;
  // Acts only when the plug-in has changed since the last look and the button disagrees. If the
  // host switches from off to on, the button follows and the answer is true. If the user has just
  // clicked and the handler hasn't run, the plug-in is still as remembered, and the click isn't
  // undone.
  if (std::exchange(m_wasBypassed, isBypassed) == isBypassed || m_bypass->IsOn() == isBypassed) return false;
  m_bypass->SetOn(isBypassed);
  return true;
}
