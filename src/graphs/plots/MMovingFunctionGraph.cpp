#include "graphs/plots/MMovingFunctionGraph.h"

#include <cmath>

#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"
#include "graphs/pixels.h"

namespace {

constexpr double kLeastMove = 0.25;  // pixels; less is not seen
constexpr int32_t kLineReach = 2;    // pixels that a smooth or thick line takes beside its points

}  // namespace

void MMovingFunctionGraph::UpdateMapping(MGraphEditor& editor) {
  MFunctionGraph::UpdateMapping(editor);
  m_rows.clear();
}

std::vector<double> MMovingFunctionGraph::TakeRows(const MRect& plot) {
  std::vector<double> rows;
  if (plot.IsEmpty() || !TakeFunction()) return rows;
  rows.reserve(plot.Width());
  for (int32_t column = plot.left; column <= plot.right; ++column) rows.push_back(MFunctionGraph::GetRow(column));
  return rows;
}

// A part of the curve has to fit the rest, which stays on the screen.
bool MMovingFunctionGraph::PrepareToPaint(MGraphEditor& editor, MDrawer& drawer) {
  const MRect& plot = editor.GetPlot();
  if (m_rows.empty() || drawer.GetClipRect() == plot.Intersect(editor.visibleRect)) m_rows = TakeRows(plot);
  return !m_rows.empty();
}

double MMovingFunctionGraph::GetRow(int32_t column) { return m_rows[column - GetEditor()->GetPlot().left]; }

void MMovingFunctionGraph::Follow() {
  MGraphEditor* editor = GetEditor();
  if (!editor || !shown) return;
  const MRect& plot = editor->GetPlot();
  if (plot.Intersect(editor->GetPendingUpdateRect()) == plot) return;  // the coming paint takes it
  const std::vector<double> rows = TakeRows(plot);
  if (rows.size() != m_rows.size()) return editor->Invalidate();

  MRect moved;
  const auto count = static_cast<int32_t>(rows.size());
  for (int32_t i = 0; i < count; ++i) {
    if (std::abs(rows[i] - m_rows[i]) < kLeastMove) continue;
    // The lines to both neighbours move with it.
    const auto [top, bottom] =
        std::minmax({rows[i], m_rows[i], m_rows[std::max(i - 1, 0)], m_rows[std::min(i + 1, count - 1)]});
    moved = moved.Unite({plot.left + i - kLineReach, RoundPixel(top) - kLineReach, plot.left + i + kLineReach,
                         RoundPixel(bottom) + kLineReach});
    m_rows[i] = rows[i];
  }
  editor->InvalidateRect(moved);
}
