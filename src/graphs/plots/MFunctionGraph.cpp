#include "graphs/plots/MFunctionGraph.h"

#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"
#include "graphs/pixels.h"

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
  double previous = 0;
  for (int32_t column = clip.left; column <= clip.right; ++column) {
    const double height = Evaluate(mappingX.ToValue(column));
    const double x = column;
    const double y =
        LimitPixel(mappingY.ToPixel(height > ranges.y.min ? std::min(height, ranges.y.max) : ranges.y.min));
    if (fill) drawer.DrawVerticalLine(column, RoundPixel(y), base, fillColour, MColorOp::Alphablend);
    if (line && column > clip.left) {
      drawSegment({x - 1, previous}, {x, y});
      for (const double shift : {0.0, -1.0, 1.0}) {
        if (thick) drawSegment({x - 1 + shift, previous + 1}, {x + shift, y + 1});
      }
    }
    previous = y;
  }
}
