// The buttons of the automatic equalization, and the curve with which the user draws a source into the analyser's
// graph. It shows the core's state, and asks for files; the core does the rest, and outlives it. Window thread.
#pragma once

#include <functional>

#include "dsp/editor/MEnvelopeCopy.h"
#include "graphs/curves/MEnvelopeGraph.h"
#include "product/editor/MCollapsiblePanel.h"
#include "widgets/values/valueControls.h"

class MButton;
class PirrovantCore;

class MAutoEqualizerPanel final : public MCollapsiblePanel {
 public:
  // `showEqualizer` hears whether the graph is the equalizer's: it is not during an analysis and while the user draws.
  MAutoEqualizerPanel(MControl* parentControl, const MString& panelName, PirrovantCore& core, MGraphEditor& graph,
                      MValueControlKind controlKind, std::function<void(bool shown)> showEqualizer);

  void Actualise() override;

 private:
  class MButtonAnalyse;

  void AddMainButtons();
  void AddSourceButtons();
  void AddDrawGraph(MGraphEditor& graph);

  void OnEqualize(bool isSeparating);
  void OnDraw();
  void OnAnalyseFile();
  void AnalyseFile(const MString& path, bool isSource);
  void OnLoadSourceAnalysis();
  void OnSaveSourceAnalysis();
  std::optional<MString> AskForAnalysisFile(bool isSaving);
  // Shows the user what goes wrong.
  void Try(const std::function<void()>& action);

  PirrovantCore& m_core;
  const std::function<void(bool)> m_showEqualizer;
  MEnvelopeCopy m_drawing;
  MEnvelopeGraph m_drawGraph;

  MButton* m_analyseSource = nullptr;
  MButton* m_analyseTarget = nullptr;
  MButton* m_equalize = nullptr;
  MButton* m_separate = nullptr;
  MButton* m_file = nullptr;
  MButton* m_draw = nullptr;
  MButton* m_load = nullptr;
  MButton* m_save = nullptr;
};
