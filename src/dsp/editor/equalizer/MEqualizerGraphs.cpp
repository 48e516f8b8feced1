/*
 * Fits a graph editor out for an equalizer and takes the fittings off again. The constructor sets
 * the axes to the ranges of the band graph and adds the graphs, which are members of this object.
 * The view thus refers to things it does not own, and the destructor has to run while the view
 * still exists.
 */
#include "dsp/editor/equalizer/MEqualizerGraphs.h"

#include "core/text/MFormat.h"
#include "core/text/Translate.h"
#include "graphs/MGraphEditor.h"
#include "values/units.h"

namespace {

constexpr const char* kHelp =
    "<name>Equalizer shape graph</name> defines the frequency response. You can use it to edit each eq band or you can "
    "use the separate editors underneath. Double-click on a band point to enable or disable it. Click using the right "
    "mouse button on a band point to edit additional settings.";

}  // namespace

template <class Equalizer>
MEqualizerGraphs<Equalizer>::MEqualizerGraphs(MGraphEditor& view, Equalizer& equalizer, MBandEditorOptions options)
    : bandEditor(equalizer, view, std::move(options)), m_view(view) {
  SetUpAxes();
  view.SetHelpText(Translate(kHelp));
  view.AddGraph(bands);
  view.AddGraph(m_listening);
  for (MGraph& shape : m_shapes) view.AddGraph(shape);
  areas.foreground = true;
  view.AddGraph(areas);
}

template <class Equalizer>
MEqualizerGraphs<Equalizer>::~MEqualizerGraphs() {
  EndEditing();
  bandEditor.CloseWindows();
  // The renderers are members and die with this object, so the axes must not keep pointing at
  // them.
  m_view.bottomAxis.renderer = m_view.leftAxis.renderer = nullptr;
}

template <class Equalizer>
void MEqualizerGraphs<Equalizer>::SetUpAxes() {
  // The axes take their world ranges from the band graph, which keeps the scale in step with the
  // points drawn on it.
  const MGraphRanges ranges = bands.GetRanges();
  m_view.bottomAxis.world = ranges.x;
  m_view.bottomAxis.renderer = &m_frequencies;
  m_view.bottomAxis.text = FormatFrequencyLog10;
  m_view.leftAxis.world = ranges.y;
  m_view.leftAxis.renderer = &m_gains;
  m_view.leftAxis.text = [](double gain) { return Format("{+0.2} dB", gain); };
}

template <class Equalizer>
void MEqualizerGraphs<Equalizer>::Reload() {
  areas.Reload();
  bandEditor.RefreshBandEditors();
}

template <class Equalizer>
void MEqualizerGraphs<Equalizer>::FollowCurves() {
  for (MMovingFunctionGraph& shape : m_shapes) shape.Follow();
}

template <class Equalizer>
void MEqualizerGraphs<Equalizer>::SetShown(bool shown) {
  // Only the response curves are hidden; the band points and the areas stay as they are.
  for (MGraph& shape : m_shapes) shape.shown = shown;
  m_view.Invalidate();
}

template <class Equalizer>
void MEqualizerGraphs<Equalizer>::EndEditing() {
  // Treats a drag in progress as if the mouse capture had been lost, which ends it in both graphs
  // that react to the mouse.
  bands.OnCaptureLost(m_view);
  m_listening.OnCaptureLost(m_view);
  bandEditor.CloseAdvancedWindow();  // it may be monitoring
}

template class MEqualizerGraphs<OmbrellProcessor>;
template class MEqualizerGraphs<MEqualizerProcessor>;
