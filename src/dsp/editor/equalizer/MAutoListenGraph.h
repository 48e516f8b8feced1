// Lets the user hear a narrow part of the sound by pressing on an empty place of an equalizer's graph: with auto-listen
// on, or with Shift. The place across is the frequency; the higher it is, the wider the part. It draws nothing.
#pragma once

#include "dsp/editor/equalizer/MBandEditor.h"
#include "graphs/MGraph.h"

template <class Equalizer>
class MAutoListenGraph final : public MGraph {
 public:
  explicit MAutoListenGraph(Equalizer& equalizer) : m_equalizer(equalizer) {}

  void Paint(MGraphEditor& editor, MDrawer& drawer) override;
  bool ProcessEvent(MGraphEditor& editor, const MSystemEvent& event) override;
  void OnCaptureLost(MGraphEditor& editor) override { StopListening(editor); }

 private:
  bool IsAutoListenEnabled() const;
  void ListenAt(MGraphEditor& editor, MPoint mouse);
  bool StopListening(MGraphEditor& editor);

  Equalizer& m_equalizer;  // whose fields for listening nobody else writes
};

extern template class MAutoListenGraph<OmbrellProcessor>;
extern template class MAutoListenGraph<MEqualizerProcessor>;
