// The product's own controls, below its parameters: the graph with its bar of buttons, the table of the bands, and the
// automatic equalizer. Its parent owns it; the effect tells it what happens elsewhere. Window thread.
#pragma once

#include "dsp/editor/analyzer/CustomGraphEditor.h"
#include "dsp/editor/equalizer/MEqualizerGraphs.h"
#include "gui/controls/MContainer.h"
#include "product/editor/MCutLine.h"
#include "widgets/values/MBindings.h"

class MCollapsiblePanel;
class OmbrellAudioEffectPlugin;

class MOmbrellEditor final : public MContainer {
 public:
  MOmbrellEditor(MControl* parentControl, const MString& editorName, OmbrellAudioEffectPlugin& effect);
  ~MOmbrellEditor() override;

  // Shows the effect as it is now, after other settings were loaded.
  void Actualise() override;
  // Every 50 ms while the host shows it.
  void OnTick();
  void OnHostClosed();

  MGraphEditor& GetGraph() { return m_graph; }
  MEqualizerGraphs<OmbrellProcessor>& GetEqualizerGraphs() { return m_equalizerGraphs; }

 private:
  MValueControlKind GetControlKind() const;
  MBandEditorOptions GetBandEditorOptions();
  void AddGraphBar();
  void AddPanels();
  void BindCollapsedState(MCollapsiblePanel& panel, MShared<bool>& isCollapsed);

  OmbrellAudioEffectPlugin& m_effect;
  CustomGraphEditor& m_graph;
  MEqualizerGraphs<OmbrellProcessor> m_equalizerGraphs;
  MCutLine m_highPass;
  MCutLine m_lowPass;
  MBindings m_bindings;
  uint32_t m_shownChanges = 0;  // of the filters
  MCollapsiblePanel* m_autoEqPanel = nullptr;
};
