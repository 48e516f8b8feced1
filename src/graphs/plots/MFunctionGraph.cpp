#include "graphs/plots/MFunctionGraph.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"
#include "graphs/pixels.h"

namespace {

// A thick curve in the foreground stands out from whatever lies below it: it has an edge in the colour of the ground.
// In pixels before the style's zoom.
constexpr double kStrokeWidth = 2.5;
constexpr double kEdgeWidth = 1.5;
constexpr double kStrokeReach = 4;

// Column by column. How much of a pixel the stroke covers follows from its distance to the curve, which is taken for
// straight where it crosses the column. That alone would let a sharp peak grow into a spike, so a column is painted no
// further than the stroke reaches from the points around it.
void PaintStroke(MDrawer& drawer, const std::vector<double>& rows, int32_t first, MColor color) {
  const double zoom = drawer.ScaleY(100) / 100.0;
  const double half = kStrokeWidth * zoom / 2, outer = half + kEdgeWidth * zoom;
  const int32_t reach = RoundPixel(kStrokeReach * zoom), count = static_cast<int32_t>(rows.size());
  const MRect clip = drawer.GetClipRect();
  const MColor ground = drawer.GetColor(MStdColor::Text).GetContrastColor().Faded(color.alpha);

  for (int32_t i = std::max(clip.left - first, 0); i < std::min(clip.right - first + 1, count); ++i) {
    const int32_t before = std::max(i - 1, 0), after = std::min(i + 1, count - 1);
    const double slope = (rows[after] - rows[before]) / std::max(after - before, 1);
    const double nearness = 1 / std::hypot(1, slope);
    const auto [highest, lowest] =
        std::minmax_element(rows.begin() + std::max(i - reach, 0), rows.begin() + std::min(i + reach + 1, count));
    const double extent = (outer + 0.5) / nearness;
    const int32_t top = std::max(RoundPixel(std::max(rows[i] - extent, *highest - outer)), clip.top);
    const int32_t bottom = std::min(RoundPixel(std::min(rows[i] + extent, *lowest + outer)), clip.bottom);
    for (int32_t y = top; y <= bottom; ++y) {
      const double distance = std::abs(y - rows[i]) * nearness;
      const auto paint = [&](double radius, MColor with) {
        const double coverage = std::clamp(radius + 0.5 - distance, 0.0, 1.0);
        if (coverage > 0)
          drawer.FillRectangle({first + i, y, first + i, y}, with.Faded(RoundPixel(coverage * 255)),
                               MColorOp::Alphablend);
      };
      if (distance > half - 0.5) paint(outer, ground);
      paint(half, color);
    }
  }
}

}  // namespace

double MFunctionGraph::GetRow(int32_t column) {
  const double height = Evaluate(mappingX.ToValue(column));
  return LimitPixel(mappingY.ToPixel(height > ranges.y.min ? std::min(height, ranges.y.max) : ranges.y.min));
}

void MFunctionGraph::Paint(MGraphEditor& editor, MDrawer& drawer) {
  const MDrawerClipGuard guard(drawer, editor.GetPlot(), true);
  const MRect clip = drawer.GetClipRect();
  if (clip.IsEmpty() || !PrepareToPaint(editor, drawer) || (!line && !fill)) return;

  const MColor color = GetColor(drawer), fillColor = color.Faded(fillOpacity);
  const int32_t base = RoundPixel(mappingY.ToPixel(fillBase));
  const auto drawSegment = [&](MPointD from, MPointD to) {
    drawer.MoveToD(from);
    drawer.LineToD(to, color, MColorOp::Alphablend);
  };
  // Lines also reach into the clipped part from the columns beside it.
  const bool isStroke = thick && foreground;
  const int32_t reach = isStroke ? RoundPixel(kStrokeReach * drawer.ScaleY(100) / 100) : 2;
  const int32_t first = std::max(clip.left - reach, editor.GetPlot().left);
  const int32_t last = std::min(clip.right + reach, editor.GetPlot().right);
  std::vector<double> rows;
  double previous = 0;
  for (int32_t column = first; column <= last; ++column) {
    const double x = column, y = GetRow(column);
    if (fill) drawer.DrawVerticalLine(column, RoundPixel(y), base, fillColor, MColorOp::Alphablend);
    if (isStroke) {
      rows.push_back(y);
    } else if (line && column > first) {
      drawSegment({x - 1, previous}, {x, y});
      for (const double shift : {0.0, -1.0, 1.0}) {
        if (thick) drawSegment({x - 1 + shift, previous + 1}, {x + shift, y + 1});
      }
    }
    previous = y;
  }
  if (line && isStroke) PaintStroke(drawer, rows, first, color);
}
