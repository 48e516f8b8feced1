// What the two envelope editors share: a graph between percent axes, as the client of a control that gets its preset
// buttons and posts its changes. It is a member of that control.
#pragma once

#include "graphs/curves/MEnvelopeGraph.h"

class MEnvelopeView {
 public:
  // The axes are those of the envelope; without one the graph editor keeps its own labels.
  MEnvelopeView(MControl& control, const MString& editorName, MEnvelope* envelope, MSynchronizer* lock);

  MEnvelopeGraph graph;
  MGraphEditor& editor;

 private:
  MAxisRendererPercents m_axisX{0, 100, 20};
  MAxisRendererPercents m_axisY{0, 100, 20};
};

// Labels an axis from one fraction to the other, every 20 %.
void SetPercentRange(MAxisRendererPercents& axis, double from, double to);
