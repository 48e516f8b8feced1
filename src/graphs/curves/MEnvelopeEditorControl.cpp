/*
 * Wraps an envelope view in a control that can be disabled and can be given another envelope. The
 * constructor and later swaps both go through SetEnvelope, which ends by refreshing the axis units
 * and repainting.
 */
#include "graphs/curves/MEnvelopeEditorControl.h"

#include "graphs/MGraphEditor.h"
#include "graphs/curves/MEnvelopeView.h"

MEnvelopeEditorControl::MEnvelopeEditorControl(MControl* parent, const MString& name, MEnvelope* envelope,
                                               MSynchronizer* lock)
    : MControl(parent, name), m_view(std::make_unique<MEnvelopeView>(*this, "Graph", envelope, lock)) {
  flags.enableSaveState = false;
  flags.tabStop = false;  // the graph is one
  m_view->editor.SetControlType(MControlType::NoBackground);
  SetEnvelope(envelope);
}

MEnvelopeEditorControl::~MEnvelopeEditorControl() = default;

void MEnvelopeEditorControl::SetEnvelope(MEnvelope* envelope) {
  MEnvelopeGraph& graph = m_view->graph;
  if (!envelope) {
    // Null gives the graph an empty envelope of its own, so there is still one to paint while the
    // control is disabled below.
    graph.CreateOwnEnvelope();
  } else if (envelope != graph.envelope) {  // an owner that refreshes itself ends no drag
    graph.SetEnvelope(envelope);
  }
  SetEnabled(envelope != nullptr);
  Actualise();
}

void MEnvelopeEditorControl::Actualise() {
  m_view->graph.ApplyOverrideUnits(m_view->editor);
  Invalidate();
}

MEnvelopeGraph& MEnvelopeEditorControl::GetGraph() { return m_view->graph; }

MGraphEditor& MEnvelopeEditorControl::GetGraphEditor() { return m_view->editor; }
