// The graph editor that shows an analyser: its curves and its sonogram over frequency, with their levels at the right.
// The analyser measures for as long as this exists. Graphs that others add, and the left axis, are theirs.
//
//   auto& graph = panel.AddClient<CustomGraphEditor>("Graph", analyser);
//   graph.AddLayout<MLayoutTop>();
//   graph.AddAnalyzerButtons({.controlKind = MValueControlKind::Knob});
//   graph.Refresh();                                                       at every tick
//
// The analyser outlives it, and has its lock already. Window thread.
#pragma once

#include "dsp/analyzer/MSpectralAnalyzerAdvanced.h"
#include "graphs/MGraphEditor.h"
#include "graphs/axes/axisRenderers.h"
#include "widgets/values/MBindings.h"
#include "widgets/values/valueControls.h"

class MSpectrumGraph;

struct MAnalyzerButtonOptions {
  MValueControlKind controlKind = MValueControlKind::Tracker;  // in the settings window
  bool fullSettings = true;
  bool sideChainButton = true;
  bool preButton = true;
};

class CustomGraphEditor final : public MGraphEditor {
 public:
  CustomGraphEditor(MControl* parentControl, const MString& editorName, MSpectralAnalyzerAdvanced& analyser);
  ~CustomGraphEditor() override;

  // They go into its last layout.
  void AddAnalyzerButtons(const MAnalyzerButtonOptions& buttonOptions);
  // The buttons follow the settings, and what has moved is painted anew.
  void Refresh();

  void Paint(MDrawer& drawer) override;

 private:
  struct Display final : MSpectralAnalyzerDisplay {
    explicit Display(MGraphEditor& shownIn) : editor(shownIn) {}
    void Invalidate() override { editor.InvalidateAll(); }
    MGraphEditor& editor;
  };

  void SetUpAxes();
  void SetLevelRange(int32_t floor);
  MString FormatAnalyzerValueText(MPointD point) const;

  MSpectralAnalyzerAdvanced& m_analyser;
  std::vector<MSpectrumGraph*> m_curves;
  Display m_display{*this};
  MAxisRendererFrequencyLog m_frequencies;
  MAxisRendererVolumedBValues m_levels{-60, 0, 10, true};
  MBindings m_bindings;
};
