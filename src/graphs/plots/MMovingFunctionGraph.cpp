#include "graphs/plots/MMovingFunctionGraph.h"

#include <cmath>

#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"
#include "graphs/pixels.h"

namespace {

constexpr double kLeastMove = 0.25;  // pixels; less is not seen
constexpr int32_t kLineReach = 2;    // pixels that a smooth line takes beside its points
constexpr int32_t kThickReach = 4;   // and a thick one, before the style's zoom

}  // namespace

void MMovingFunctionGraph::UpdateMapping(MGraphEditor& editor) {
  MFunctionGraph::UpdateMapping(editor);
  thick = foreground;  // then it is what the graph is about
  m_rows.clear();
}

std::vector<double> MMovingFunctionGraph::TakeRows(const MRect& plot) {
  std::vector<double> rows;
  if (plot.IsEmpty() || !TakeFunction()) return rows;
  rows.reserve(plot.Width());
  for (int32_t column = plot.left; column <= plot.right; ++column) rows.push_back(MFunctionGraph::GetRow(column));
  return rows;
}

// In steps, as the curve last was.
void MMovingFunctionGraph::AddMarks(MDrawer& drawer, std::vector<MRect>& marks) const {
  constexpr size_t kStep = 12;
  if (!thick || !line) return;
  const int32_t reach = drawer.ScaleY(kThickReach), left = GetEditor()->GetPlot().left;
  for (size_t i = 0; i < m_rows.size(); i += kStep) {
    const size_t end = std::min(i + kStep, m_rows.size());
    const auto [highest, lowest] = std::minmax_element(m_rows.begin() + i, m_rows.begin() + end);
    marks.push_back({left + static_cast<int32_t>(i), RoundPixel(*highest) - reach, left + static_cast<int32_t>(end) - 1,
                     RoundPixel(*lowest) + reach});
  }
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
  const int32_t reach = thick ? editor->ScaleY(kThickReach) : kLineReach;
  for (int32_t i = 0; i < count; ++i) {
    if (std::abs(rows[i] - m_rows[i]) < kLeastMove) continue;
    // The line around it moves with it.
    const int32_t around = thick ? reach : 1;
    const auto [highest, lowest] =
        std::minmax_element(m_rows.begin() + std::max(i - around, 0), m_rows.begin() + std::min(i + around + 1, count));
    moved = moved.Unite({plot.left + i - reach, RoundPixel(std::min(rows[i], *highest)) - reach, plot.left + i + reach,
                         RoundPixel(std::max(rows[i], *lowest)) + reach});
    m_rows[i] = rows[i];
  }
  editor->InvalidateRect(moved);
}
