// Makes a graph editor the editor of an equalizer: its axes, the points of the bands, the curves, the areas, and
// listening. The editor may have other graphs too, such as an analyser's.
//
// Its owner deletes it before the graph editor. Window thread.
#pragma once

#include "dsp/editor/equalizer/BandGraphType.h"
#include "dsp/editor/equalizer/EqShapeGraph.h"
#include "dsp/editor/equalizer/MAutoListenGraph.h"
#include "dsp/editor/equalizer/MBandEditor.h"
#include "graphs/areas/MAreasGraph.h"
#include "graphs/axes/axisRenderers.h"

template <class Equalizer>
class MEqualizerGraphs {
 public:
  MEqualizerGraphs(MGraphEditor& view, Equalizer& equalizer, MBandEditorOptions options);
  ~MEqualizerGraphs();

  // Other settings were loaded.
  void Reload();
  // The dynamics move the curves.
  void FollowCurves();
  // Hides the curves while the view is needed for something else.
  void SetShown(bool shown);
  // For when the view is taken from the user: the whole sound is heard again.
  void EndEditing();

  MBandEditor<Equalizer> bandEditor;
  BandGraphType<Equalizer> bands{bandEditor};
  MAreasGraph areas{bandEditor.equalizer.areas, bandEditor.equalizer.lock};

 private:
  void SetUpAxes();

  MGraphEditor& m_view;
  MAutoListenGraph<Equalizer> m_listening{bandEditor.equalizer};
  EqShapeGraph<Equalizer> m_shapes[2] = {{bandEditor.equalizer, 0}, {bandEditor.equalizer, 1}};
  MAxisRendererFrequencyLog m_frequencies{MBandPoint::kMinX, MBandPoint::kMaxX};
  MAxisRendererVolumedBValues m_gains{-MBandPoint::kMaxGain, MBandPoint::kMaxGain, 6, true};
};

extern template class MEqualizerGraphs<OmbrellProcessor>;
extern template class MEqualizerGraphs<MEqualizerProcessor>;
