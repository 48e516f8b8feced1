/*
 * Puts together the equalizer's graph, its bar of buttons and two collapsible panels, and keeps
 * them in line with the effect. The constructor builds them once. After that, Actualise reloads
 * the bound values and the curves when settings were replaced, while OnTick follows the running
 * filters and repaints only as far as needed. m_bindings gets the effect's lock and a callback
 * that tells the band editor of changed settings.
 */
#include "product/editor/MOmbrellEditor.h"

#include "core/text/Translate.h"
#include "graphs/MGraphEditor.h"
#include "graphs/areas/MAreasEditor.h"
#include "graphs/barButtons.h"
#include "gui/layouts/layouts.h"
#include "product/OmbrellAudioEffectPlugin.h"
#include "product/editor/MAutoEqualizerPanel.h"
#include "product/editor/MBandsPanel.h"
#include "values/MValueEnum.h"

namespace {

constexpr const char* kHighPassHelp =
    "<name>High-pass slope</name> defines how steeply the frequencies below the left vertical line in the graph are "
    "cut, in dB per octave. Drag the line to change the frequency.";
constexpr const char* kLowPassHelp =
    "<name>Low-pass slope</name> defines how steeply the frequencies above the right vertical line in the graph are "
    "cut, in dB per octave. Drag the line to change the frequency.";
constexpr const char* kAreasHelp =
    "<name>Areas button</name> displays settings of visual areas, which are useful for better orientation in the "
    "frequency spectrum.";
constexpr const char* kAutoListenHelp =
    "<name>Auto-listen button</name> lets you hear what a band does: while you drag it, the equalizer shape is "
    "temporarily changed. For a peak filter for example, the other bands are switched off and the dragged one becomes "
    "a band-pass.<p>With auto-listen on, or while you hold <control>Shift</control>, you can also click anywhere in "
    "the graph to hear the frequencies at that position. The vertical position sets the bandwidth.";

}  // namespace

// Members are initialised in the order of their declaration, and the later ones build on the
// earlier: first the graph, then the equalizer's graphs on it, then the two lines and the
// bindings, which use their band editor. Reordering the declarations in the header would break
// this.
MOmbrellEditor::MOmbrellEditor(MControl* parentControl, const MString& editorName, OmbrellAudioEffectPlugin& effect)
    : MContainer(parentControl, editorName),
      m_effect(effect),
      m_graph(AddClient<CustomGraphEditor>("Graph", effect.autoEqualizer.analyser)),
      m_equalizerGraphs(m_graph, effect.equalizer, GetBandEditorOptions()),
      m_highPass(m_equalizerGraphs.bandEditor, MCutLine::HighPass),
      m_lowPass(m_equalizerGraphs.bandEditor, MCutLine::LowPass),
      m_bindings(effect.lockPointer, [this] { m_equalizerGraphs.bandEditor.OnSettingsChanged(); }) {
  // Both lines go in at index 0, so the low-pass ends up at 0, the high-pass at 1, and whatever
  // was there comes after them.
  m_graph.InsertGraph(0, m_highPass);
  m_graph.InsertGraph(0, m_lowPass);
  AddGraphBar();
  AddPanels();
}

MOmbrellEditor::~MOmbrellEditor() = default;

MValueControlKind MOmbrellEditor::GetControlKind() const {
  return ToValueControlKind(m_effect.processInfo->editorMode);
}

// Called from the constructor's initialiser list, before m_equalizerGraphs and the members after
// it exist, so it must not touch those. The callbacks hold the effect and not this editor.
MBandEditorOptions MOmbrellEditor::GetBandEditorOptions() {
  OmbrellAudioEffectPlugin& effect = m_effect;
  return {
      .controlKind = GetControlKind(),
      .hasSideChain = true,
      .isMidSide = [&effect] { return effect.processInfo->isMidSide.load(); },
      .automate =
          [&effect](int32_t band, int32_t parameter) {
            // kWholeBand stands for no single parameter, so it has to be handled before the cast
            // to an index.
            if (parameter == kWholeBand) return effect.bandParameters.OnBandChanged(band);
            effect.bandParameters.OnBandChanged(band, static_cast<BandParameter::Index>(parameter));
          },
      .keepEdit = [&effect](int32_t band, int32_t parameter) { effect.bandParameters.KeepBandEdit(band, parameter); }};
}

// --- Building

void MOmbrellEditor::AddGraphBar() {
  OmbrellProcessor& equalizer = m_effect.equalizer;
  MLayout& bar = m_graph.AddLayout<MLayoutTop>();
  // Type is deduced from both the usual slope and the setting, so mixing a high-pass slope with
  // the low-pass setting wouldn't compile.
  const auto addSlope = [&]<class Type>(const char* buttonName, const char* help, Type usual, Type& setting) {
    auto& button = bar.Add<MValueButton>(buttonName, std::make_unique<MValueEnum<Type>>(usual));
    button.flags.ratioFromMinimalSize = true;  // as the others in the bar
    button.SetHelpText(Translate(help));
    m_bindings.Bind(button, setting);
  };
  addSlope("HPType", kHighPassHelp, MHighPassType::HP12, equalizer.highPassType);
  addSlope("LPType", kLowPassHelp, MLowPassType::LP12, equalizer.lowPassType);
  AddBarButton(m_graph, "Areas", Translate("Areas"), Translate(kAreasHelp)).clickEvent.Connect(this, [this] {
    OpenAreasEditor(m_graph, m_equalizerGraphs.areas);
  });
  m_bindings.Bind(AddBarButton(m_graph, "AutoListen", Translate("Auto-listen"), Translate(kAutoListenHelp)),
                  equalizer.autoListenEnabled);
  m_graph.AddAnalyzerButtons({.controlKind = GetControlKind()});
}

void MOmbrellEditor::AddPanels() {
  m_autoEqPanel = &AddLayout<MLayoutBottom>().Add<MAutoEqualizerPanel>(
      "AutoEqualizer", m_effect.autoEqualizer, m_graph, GetControlKind(),
      [this](bool shown) { m_equalizerGraphs.SetShown(shown); });
  BindCollapsedState(*m_autoEqPanel, m_effect.isAutoEqPanelCollapsed);
  BindCollapsedState(AddLayout<MLayoutBottom>().Add<MBandsPanel>("Bands", m_equalizerGraphs.bandEditor),
                     m_effect.isBandsPanelCollapsed);
}

// It is part of the effect's settings, not of the window's.
void MOmbrellEditor::BindCollapsedState(MCollapsiblePanel& panel, MShared<bool>& isCollapsed) {
  // The value arrives as a number, and anything but 0 collapses the panel.
  m_bindings.BindCopy(
      {panel, [&panel] { return panel.flags.collapsed; },
       [&panel](double collapsed) { panel.SetCollapsed(collapsed != 0); }},
      [&isCollapsed] { return isCollapsed.Get(); }, [&isCollapsed](bool now) { isCollapsed = now; });
}

// --- Showing

void MOmbrellEditor::Actualise() {
  m_bindings.Refresh();
  m_equalizerGraphs.Reload();
  m_graph.Refresh();
  m_autoEqPanel->Actualise();
}

void MOmbrellEditor::OnTick() {
  m_graph.Refresh();
  m_equalizerGraphs.bandEditor.tickEvent.Raise({});
  // Read once, so that a change arriving later in this call is still noticed on the next tick.
  // With 7 shown and 9 read, 9 is stored and the graph is repainted; the next tick finds 9 both
  // times and repaints nothing. Testing for a difference, not for a greater number, also holds
  // when the counter wraps round to 0.
  const uint32_t changes = m_effect.equalizer.changeCount;
  if (std::exchange(m_shownChanges, changes) != changes) {
    m_graph.Invalidate();
  } else if (m_effect.equalizer.HasDynamics()) {
    m_equalizerGraphs.FollowCurves();
  }
}

// Nobody could end it then.
void MOmbrellEditor::OnHostClosed() {
  m_equalizerGraphs.EndEditing();
  m_effect.autoEqualizer.EndAnalysis();
}
