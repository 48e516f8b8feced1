/*
 * Shows an analyser's curves and sonogram in one graph editor and binds bar buttons to its
 * settings. A click changes a setting through m_bindings, which then lets the analyser apply its
 * settings. Refresh is the periodic path: it brings the buttons up to date, lets the analyser
 * update its graphs and repaints if something has changed. From the constructor to the destructor
 * the analyser holds a pointer to m_display, through which it can ask for a repaint.
 */
#include "dsp/editor/analyzer/CustomGraphEditor.h"

#include "core/text/Translate.h"
#include "dsp/editor/analyzer/MAdvancedSettings.h"
#include "dsp/editor/analyzer/MSonogramGraph.h"
#include "dsp/editor/analyzer/MSpectrumGraph.h"
#include "dsp/editor/analyzer/analyzerHelp.h"
#include "dsp/editor/analyzer/comparison.h"
#include "dsp/editor/analyzer/frequencyAxis.h"
#include "graphs/barButtons.h"
#include "values/units.h"

CustomGraphEditor::CustomGraphEditor(MControl* parentControl, const MString& editorName,
                                     MSpectralAnalyzerAdvanced& analyser)
    : MGraphEditor(parentControl, editorName),
      m_analyser(analyser),
      m_frequencies(kSpectrumWorld.min, kSpectrumWorld.max),
      m_bindings(analyser.lock, [&analyser] { analyser.ApplySettings(); }) {
  minClientSizeY = 300;
  for (MSpectrumGraphModel* curve : analyser.GetGraphs())
    m_curves.push_back(&EmplaceGraph<MSpectrumGraph>(*curve, analyser.GetPostProcessor()));
  EmplaceGraph<MSonogramGraph>(analyser);
  SetUpAxes();
  // Comes last, when the graphs and axes are ready, because from here on the analyser can call
  // back into this editor. The destructor takes the pointer back before m_display goes.
  analyser.SetDisplay(&m_display);
}

CustomGraphEditor::~CustomGraphEditor() { m_analyser.SetDisplay(nullptr); }

// --- The axes

void CustomGraphEditor::SetUpAxes() {
  options.positionReadout = true;
  options.labelsRight = true;
  bottomAxis.world = kSpectrumWorld;
  bottomAxis.renderer = &m_frequencies;
  bottomAxis.text = FormatFrequencyLog10;
  leftAxis.text = FormatLevel;
  rightAxis.renderer = &m_levels;
  rightAxis.text = FormatLevel;
  pointText = [this](MPointD point) { return FormatAnalyzerValueText(point); };
}

void CustomGraphEditor::SetLevelRange(int32_t floor) {
  // Called at every paint, so an unchanged floor returns at once.
  if (floor == rightAxis.world.min) return;
  rightAxis.world = {static_cast<double>(floor), 0};
  // A deep range gets 20 in place of 10 to keep the scale sparse: -60 and -100 still use 10, -180
  // uses 20.
  m_levels.SetRange(floor, 0, floor < -100 ? 20 : 10, true);
}

MString CustomGraphEditor::FormatAnalyzerValueText(MPointD point) const {
  // The axis holds the logarithm of the frequency, so an x of 3 reads as 1000 Hz.
  const double frequency = std::pow(10.0, point.x);
  return FormatFrequency(frequency) + "\n" + FormatFrequencyAsNote(frequency) + "\n" + GetTextY(point.y);
}

// --- The buttons

void CustomGraphEditor::AddAnalyzerButtons(const MAnalyzerButtonOptions& buttonOptions) {
  MSpectralAnalyzerAdvanced& analyser = m_analyser;
  MSpectralAnalyzerSettings& settings = analyser.settings;
  const auto add = [this](const char* buttonName, const MContentDataRef& content, const char* help) -> MButton& {
    return AddBarButton(*this, buttonName, content, Translate(help));
  };
  const auto addMinor = [&](const char* text, const char* help) -> MButton& {
    MButton& button = add(text, text, help);
    button.SetFont(MStdFont::Small);
    return button;
  };
  using namespace AnalyzerHelp;

  m_bindings.Bind(add("Analyzer", "Analyzer", kAnalyzerButton), settings.enabled);
  bool& isFilled = settings.curves[0].showColorValuesFill;
  m_bindings.Bind(
      add("Fill", Translate("Fill"), kFillButton), [&isFilled] { return isFilled; },
      [&isFilled, &settings](bool on) {
        // Either way the click leaves the analyser enabled: a change of the filling would not be
        // seen while it is off.
        isFilled = on;
        settings.enabled = true;
      });
  m_bindings.Bind(add("Sonogram", Translate("Sonogram"), kSonogramButton), settings.sonogramEnabled);
  // The options are captured by value, because the click comes when the caller's object may be
  // gone.
  add("Settings", "Settings", kSettingsButton).clickEvent.Connect(this, [this, buttonOptions] {
    MAdvancedSettings(m_analyser, buttonOptions.controlKind, buttonOptions.fullSettings).ShowModal(this);
  });
  if (buttonOptions.sideChainButton) m_bindings.Bind(addMinor("Side-chain", kSideChainButton), settings.useSideChain);
  if (buttonOptions.preButton) m_bindings.Bind(addMinor("Pre", kPreButton), settings.pre);
  m_bindings.Bind(add("Pause", MStdIcon::Pause, kPauseButton), settings.freeze);
  m_bindings.Bind(add("Normalize", MStdIcon::Up, kNormalizeButton), settings.normalize);
  add("Reset", MStdIcon::Cancel, kResetButton).clickEvent.Connect(this, [this] {
    m_analyser.Reset();
    Refresh();
  });
  add("Copy", MStdIcon::ClipboardCopy, kCopyButton).clickEvent.Connect(this, [this] {
    CopySpectrumToClipboard(m_analyser);
  });
  add("Paste", MStdIcon::ClipboardPaste, kPasteButton).clickEvent.Connect(this, [this] {
    PasteComparisonFromClipboard(m_analyser);
  });
}

// --- Showing

void CustomGraphEditor::Refresh() {
  m_bindings.Refresh();
  // UpdateGraphs stands first so that it runs at each call. The labels are asked only when it
  // reports nothing new.
  if (m_analyser.UpdateGraphs() || std::ranges::any_of(m_curves, &MSpectrumGraph::AreLabelsDue)) Invalidate();
}

void CustomGraphEditor::Paint(MDrawer& drawer) {
  // The range is set before the base class draws, so that axis and curves agree in the same frame.
  // It comes from the settings the post-processor displays with.
  SetLevelRange(m_analyser.GetPostProcessor().GetDisplay().settings.resolutiondB);
  MGraphEditor::Paint(drawer);
}
