/*
 * Takes a dying graph out of its editor, works out its colour, and maps its ranges to the plot.
 */
#include "graphs/MGraph.h"

#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"

MGraph::~MGraph() {
  if (m_editor) m_editor->RemoveGraph(*this);
}

MColor MGraph::GetColor(MDrawer& drawer) const {
  MColor color = ownColor.alpha != 0 ? ownColor : drawer.GetColor(colorIndex);
  const float alpha = color.alpha * opacity;
  // Alpha 200 at opacity 0.001 gives 0.2 and is raised to 1.
  color.alpha = alpha >= 1 ? static_cast<uint8_t>(std::min(alpha, 255.f)) : 1;
  return color;
}

void MGraphWithRanges::UpdateMapping(MGraphEditor& editor) {
  ranges = GetRanges();
  const MRect& plot = editor.GetPlot();
  mappingX = {ranges.x.min, ranges.x.max, editor.GetViewX().min, editor.GetViewX().max, plot.left, plot.right};
  // Bottom comes before top because pixels count downwards while values grow upwards.
  mappingY = {ranges.y.min, ranges.y.max, editor.GetViewY().min, editor.GetViewY().max, plot.bottom, plot.top};
}
