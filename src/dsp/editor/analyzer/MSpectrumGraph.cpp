#include "dsp/editor/analyzer/MSpectrumGraph.h"

#include <bit>

#include "dsp/editor/analyzer/frequencyAxis.h"
#include "graphics/drawer/MDrawer.h"
#include "graphics/text/MFont.h"
#include "graphs/MGraphEditor.h"
#include "graphs/pixels.h"
#include "graphs/readableColor.h"
#include "platform/windows/clock.h"
#include "values/units.h"

namespace {

constexpr MColorOp kBlend = MColorOp::Alphablend;
constexpr int32_t kStripHeight = 10;
constexpr int32_t kLabelDistance = 20;
constexpr int32_t kLabelGap = 4;
constexpr uint64_t kLabelHoldMs = 500;
constexpr int32_t kFadingPerRank = 31;

// Above the peak; beside it where the plot ends there, as it does for the highest peak of a normalized curve.
MRect PlaceLabel(MPoint peak, MSize size, int32_t distance, const MRect& plot) {
  const auto within = [](int32_t start, int32_t length, int32_t first, int32_t last) {
    return std::max(std::min(start, last - length + 1), first);
  };
  int32_t left = peak.x - size.width / 2;
  const int32_t top = within(peak.y - distance - size.height / 2, size.height, plot.top, plot.bottom);
  if (top + size.height > peak.y) {
    const int32_t gap = distance / 2;
    left = peak.x + gap + size.width <= plot.right ? peak.x + gap : peak.x - gap - size.width;
  }
  left = within(left, size.width, plot.left, plot.right);
  return {left, top, left + size.width - 1, top + size.height - 1};
}

bool Meets(const MRect& box, const std::vector<MRect>& marks) {
  return std::ranges::any_of(marks, [&](const MRect& mark) { return !box.Intersect(mark).IsEmpty(); });
}

// Above what is in its way, or else below. Nothing when there is no room.
std::optional<MRect> MoveClear(const MRect& box, const std::vector<MRect>& marks, int32_t gap, const MRect& plot) {
  for (const bool isUpwards : {true, false}) {
    MRect moved = box;
    while (moved.top >= plot.top && moved.bottom <= plot.bottom) {
      const auto hit = std::ranges::find_if(marks, [&](const MRect& mark) { return !moved.Intersect(mark).IsEmpty(); });
      if (hit == marks.end()) return moved;
      moved = moved.MovedBy({0, isUpwards ? hit->top - gap - moved.bottom : hit->bottom + gap - moved.top});
    }
  }
  return {};
}

}  // namespace

MSpectrumGraph::MSpectrumGraph(MSpectrumGraphModel& model, const PostProcessor& processor)
    : m_model(model), m_processor(processor) {
  interactive = false;
  fillOpacity = 64;  // the sonogram and the grid lie below
}

MColor MSpectrumGraph::GetColor(MDrawer& drawer) const {
  const MColor chosen = MGraph::GetColor(drawer);
  if (ownColor.alpha == 0) return chosen;
  // The right channel has the darker shade of a colour, and is to be told from the left one when both are made bright.
  const MColor readable = GetReadableColor(chosen, drawer);
  const bool isShade = std::max({chosen.red, chosen.green, chosen.blue}) < 128;
  return isShade && readable != chosen ? readable.Faded(160) : readable;
}

void MSpectrumGraph::Paint(MGraphEditor& editor, MDrawer& drawer) {
  m_appearance = m_model.GetAppearance();
  const MRect& plot = editor.GetPlot();
  const MDrawerClipGuard clip(drawer, plot, true);
  if (!m_appearance.isShown || drawer.GetClipRect().IsEmpty()) return;

  ownColor = std::bit_cast<MColor>(m_appearance.color);
  opacity = static_cast<float>(m_appearance.alpha);
  fill = m_appearance.fill;
  thick = !fill;  // a thin line alone is lost in the grid
  m_firstColumn = plot.left;
  m_columns.resize(plot.Width());
  ReadColumns(m_model.GetLevels(), editor.GetViewX().min, editor.GetViewX().max, m_columns.data(), plot.Width());

  if (m_appearance.strip) PaintStrip(plot, drawer);
  MFunctionGraph::Paint(editor, drawer);
}

double MSpectrumGraph::Evaluate(double x) {
  const int32_t last = static_cast<int32_t>(m_columns.size()) - 1;
  return m_columns[std::clamp(RoundPixel(mappingX.ToPixel(x)) - m_firstColumn, 0, last)];
}

void MSpectrumGraph::PaintStrip(const MRect& plot, MDrawer& drawer) {
  const int32_t height = drawer.ScaleY(kStripHeight);
  const int32_t bottom = plot.bottom - m_appearance.stripIndex * height;
  const int32_t top = m_appearance.isStripFull ? plot.top : bottom - height + 1;
  const int32_t alpha = GetColor(drawer).alpha / (m_appearance.isStripFull ? 5 : 1);  // the plot is to be seen
  const MColorMap& colors = m_processor.GetDisplay().settings.colors;

  m_strip.SetSize(plot.Width(), 1);
  std::transform(m_columns.begin(), m_columns.end(), m_strip.GetRow(0),
                 [&](float level) { return std::bit_cast<MColor>(ColorMap(colors, level)).Faded(alpha); });
  for (int32_t y = top; y <= bottom; ++y) drawer.BitBlt({plot.left, y, plot.right, y}, m_strip, {}, 255, kBlend);
}

// --- The labels of the peaks

void MSpectrumGraph::UpdateMapping(MGraphEditor& editor) {
  MFunctionGraph::UpdateMapping(editor);
  m_labels.clear();
}

void MSpectrumGraph::AddMarks(MDrawer&, std::vector<MRect>& marks) const {
  if (!m_appearance.isShown || !m_appearance.peaks) return;
  for (const Label& label : m_labels) marks.push_back(label.box);
}

bool MSpectrumGraph::AreLabelsDue() const {
  return m_appearance.isShown && m_appearance.peaks && GetTickCount64() - m_peakTime >= kLabelHoldMs &&
         m_model.FindPeaks() != m_peaks;
}

void MSpectrumGraph::UpdateLabels(MGraphEditor& editor, MDrawer& drawer) {
  // A part of them has to fit the rest, which stays on the screen.
  const MRect& plot = editor.GetPlot();
  if (drawer.GetClipRect() != plot.Intersect(editor.visibleRect)) return;

  const uint64_t now = GetTickCount64();
  std::vector<MSpectrumGraphModel::Peak> peaks = m_model.FindPeaks();
  if (m_peaks.empty() || peaks.empty() || !m_model.IsLive() || now - m_peakTime >= kLabelHoldMs) {
    m_peaks = std::move(peaks);
    m_peakTime = now;
    m_labels.clear();
  }
  std::vector<MRect> marks;
  for (const MGraph* graph : editor.GetGraphs()) {
    if (graph->shown && graph != this) graph->AddMarks(drawer, marks);
  }
  if (m_labels.empty() || std::ranges::any_of(m_labels, [&](const Label& label) { return Meets(label.box, marks); }))
    PlaceLabels(plot, drawer, std::move(marks));
}

// A label gives way to those of higher peaks: it moves aside if it can stay at its peak, or else up or down.
void MSpectrumGraph::PlaceLabels(const MRect& plot, MDrawer& drawer, std::vector<MRect> marks) {
  MFont& font = *drawer.GetFont(MStdFont::Small);
  m_labels.clear();
  for (const auto& [frequency, level] : m_peaks) {
    const MPoint peak{RoundPixel(mappingX.ToPixel(kSpectrumWorld.FractionOf(std::log10(frequency)))),
                      RoundPixel(mappingY.ToPixel(std::min(level, 1.0f)))};
    if (!plot.Contains(peak.x, peak.y)) continue;

    const MString text = FormatFrequency(frequency) + "\n" + FormatFrequencyAsNoteName(frequency);
    MSize size;
    font.MeasureText(text, size.width, size.height);
    size = {size.width + drawer.ScaleX(8), size.height + drawer.ScaleY(2)};
    MRect box = PlaceLabel(peak, size, drawer.ScaleY(kLabelDistance), plot);
    for (const auto& [otherText, other] : m_labels) {
      if (box.Intersect(other).IsEmpty()) continue;
      const int32_t shift = box.left < other.left ? other.left - 2 - box.right : other.right + 2 - box.left;
      if (std::abs(shift) <= size.width / 2) box = box.MovedBy({shift, 0});
    }
    if (const auto clear = MoveClear(box, marks, drawer.ScaleY(kLabelGap), plot)) {
      m_labels.push_back({text, *clear});
      marks.push_back(*clear);
    }
  }
}

void MSpectrumGraph::PaintLabels(MGraphEditor& editor, MDrawer& drawer) {
  const MDrawerClipGuard clip(drawer, editor.GetPlot(), true);
  if (!m_appearance.isShown || !m_appearance.peaks || drawer.GetClipRect().IsEmpty()) return;
  UpdateLabels(editor, drawer);
  const MColor color = GetColor(drawer), ink = drawer.GetColor(MStdColor::Text);
  for (int32_t opacity = 255; const auto& [text, box] : m_labels) {
    // The colour only tints the box, and nothing shines through, so that the text can be read at any opacity and over
    // any sonogram or area.
    for (const MColor layer : {ink.GetContrastColor(), color.Faded(opacity / 3)})
      drawer.FillRoundRectangle(box, drawer.ScaleX(3), layer, kBlend);
    drawer.AlignedTextOut(*drawer.GetFont(MStdFont::Small), box, text, MTextMiddle | MTextCenter, ink, kBlend);
    opacity -= kFadingPerRank;
  }
}
