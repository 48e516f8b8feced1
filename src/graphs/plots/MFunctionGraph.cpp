#include "graphs/plots/MFunctionGraph.h"

#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"
#include "graphs/pixels.h"

double MFunctionGraph::GetRow(int32_t column) {
  const double height = Evaluate(mappingX.ToValue(column));
  return LimitPixel(mappingY.ToPixel(height > ranges.y.min ? std::min(height, ranges.y.max) : ranges.y.min));
}

void MFunctionGraph::Paint(MGraphEditor& editor, MDrawer& drawer) {
  const MDrawerClipGuard guard(drawer, editor.GetPlot(), true);
  const MRect clip = drawer.GetClipRect();
  if (clip.IsEmpty() || !PrepareToPaint(editor, drawer) || (!line && !fill)) return;

  const MColor colour = GetColor(drawer), fillColour = colour.Faded(fillOpacity);
  const int32_t base = RoundPixel(mappingY.ToPixel(fillBase));
  const auto drawSegment = [&](MPointD from, MPointD to) {
    drawer.MoveToD(from);
    drawer.LineToD(to, colour, MColorOp::Alphablend);
  };
  // Lines also reach into the clipped part from the columns beside it.
  const int32_t first = std::max(clip.left - 2, editor.GetPlot().left);
  const int32_t last = std::min(clip.right + 2, editor.GetPlot().right);
  double previous = 0;
  for (int32_t column = first; column <= last; ++column) {
    const double x = column, y = GetRow(column);
    if (fill) drawer.DrawVerticalLine(column, RoundPixel(y), base, fillColour, MColorOp::Alphablend);
    if (line && column > first) {
      drawSegment({x - 1, previous}, {x, y});
      for (const double shift : {0.0, -1.0, 1.0}) {
        if (thick) drawSegment({x - 1 + shift, previous + 1}, {x + shift, y + 1});
      }
    }
    previous = y;
  }
}
