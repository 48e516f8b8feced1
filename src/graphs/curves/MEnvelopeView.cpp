/*
 * Builds a graph editor inside the given control and wires the graph into it: the lock and the
 * envelope go in before the axes and the graph are handed to the editor. From then on each change
 * of the graph is posted as a change of the control.
 */
#include "graphs/curves/MEnvelopeView.h"

#include "core/rounding.h"
#include "core/text/Translate.h"
#include "graphs/MGraphEditor.h"

MEnvelopeView::MEnvelopeView(MControl& control, const MString& editorName, MEnvelope* envelope, MSynchronizer* lock)
    : editor(control.AddClient<MGraphEditor>(editorName)) {
  graph.lock = lock;
  if (envelope) {
    graph.SetEnvelope(envelope);
    SetPercentRange(m_axisX, envelope->minX, envelope->maxX);
    SetPercentRange(m_axisY, envelope->minY, envelope->maxY);
    editor.bottomAxis.renderer = &m_axisX;
    editor.leftAxis.renderer = &m_axisY;
  }
  editor.SetMinClientSize(300, 200);
  editor.SetHelpText(Translate("<name>Envelope graph</name> lets you draw a curve by its points."));
  editor.flags.useParentHelp = true;  // which tells what the curve is for
  editor.flags.listedInParentHelp = false;
  editor.AddGraph(graph, MGraphEditor::TakeRanges);
  graph.onChange.Connect(&control, [&control] { control.PostChangeEvent(); });
  graph.AddPresetBar(control);
}

// Fractions become whole percents: 0.125 gives 12.5 and so 13, -1 gives -100.
void SetPercentRange(MAxisRendererPercents& axis, double from, double to) {
  axis.SetRange(static_cast<int32_t>(RoundHalfUp(100 * from)), static_cast<int32_t>(RoundHalfUp(100 * to)), 20);
}
