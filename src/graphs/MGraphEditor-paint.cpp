// What a graph editor paints, from the back to the front: axes and grid, the graphs, the text near the mouse, and the
// rectangle that the user is zooming into.
#include "core/threading/MLock.h"
#include "graphics/drawer/MDrawer.h"
#include "graphics/text/MFont.h"
#include "graphs/MGraphEditor.h"
#include "graphs/pixels.h"
#include "widgets/labels/MAxisRenderer.h"

namespace {

constexpr MColorOp kBlend = MColorOp::Alphablend;
// In a narrower view a renderer has too few labels.
constexpr double kNarrowestRenderedView = 0.1;
// Added to both sides of a label's box once it is drawn, so a later label on the same height stays
// at least 4 pixels away.
constexpr int32_t kEvenLabelGap = 4;
// The text near the mouse lies over handles, curves and the labels of peaks, which must not mix with it.
constexpr int32_t kInfoBoxOpacity = 245;

MColor GetLabelColor(MControl& editor) { return editor.GetColor(MStdColor::Shape).Faded(150); }

}  // namespace

// Paints the labels of one strip, and the lines of the grid that belong to them.
class MGraphEditor::AxisPainter {
 public:
  enum Side { Bottom, Left, Right };

  AxisPainter(MGraphEditor& editor, MDrawer& drawer, Side side)
      : m_editor(editor),
        m_drawer(drawer),
        m_side(side),
        m_axis(side == Bottom ? editor.bottomAxis
               : side == Left ? editor.leftAxis
                              : editor.rightAxis),
        m_view(side == Bottom ? editor.m_viewX : editor.m_viewY) {}

  // An override renderer goes before the axis's own. Without either, or in a view no wider than
  // kNarrowestRenderedView, the strip is divided evenly. The right side leaves out the grid
  // because it shares the vertical view with the left side, which draws those lines.
  void Paint() {
    const MGraphEditorOptions& options = m_editor.options;
    MAxisRenderer* renderer = m_axis.overrideRenderer ? m_axis.overrideRenderer : m_axis.renderer;
    if (renderer && m_view.Size() > kNarrowestRenderedView) return PaintRendered(*renderer);
    if (m_side == Bottom ? options.labelsBelow : m_side == Left ? options.labelsLeft : options.labelsRight) {
      PaintEvenLabels();
    }
    if (m_side != Right) PaintEvenGrid();
  }

 private:
  MRect GetStrip() const {
    const MRect& client = m_editor.clientRect;
    if (m_side == Bottom) return {m_plot.left, m_plot.bottom + 1, m_plot.right, client.bottom};
    const int32_t gap = m_drawer.ScaleX(4);
    if (m_side == Left) return {client.left, m_plot.top, m_plot.left - gap, m_plot.bottom};
    return {m_plot.right + gap, m_plot.top, client.right, m_plot.bottom};
  }

  // The pixel is a column for the bottom axis and a row for the others; the line crosses the whole
  // plot.
  void DrawLine(int32_t pixel, bool isMajor) {
    const MRect line = m_side == Bottom ? MRect{pixel, m_plot.top, pixel, m_plot.bottom}
                                        : MRect{m_plot.left, pixel, m_plot.right, pixel};
    m_drawer.FillRectangle(line, m_gridColor.Faded(isMajor ? 34 : 15), kBlend);
  }

  // --- With a renderer

  void PaintRendered(MAxisRenderer& renderer) {
    const MRect strip = GetStrip();
    const MOrientation orientation = m_side == Bottom ? MOrientation::Horizontal : MOrientation::Vertical;
    MAxisParameters parameters;
    parameters.smallLabels = true;
    if (m_side != Bottom) parameters.labelGap = 3;  // lines of text bring some room of their own
    const MAxisRenderResult result = renderer.Render(m_drawer, strip, orientation, parameters, m_view.min, m_view.max);
    // The labels lie in the strip and the grid in the plot, so the clip has to let both through.
    const MDrawerClipGuard clip(m_drawer, strip.Unite(m_plot), true);
    if (m_side != Bottom || m_editor.options.labelsBelow) {
      for (MAxisLabel* label : result.labels) {
        if (!IsCutOff(label->rect, strip)) DrawLabel(*label);
      }
    }
    if (m_side != Right) PaintRenderedGrid(result);
  }

  // In a zoomed view. What is left of "500" would read as another number. A pixel or two may be lost to rounding.
  static bool IsCutOff(const MRect& label, const MRect& strip) {
    // Of a label 24 pixels wide, 22 visible ones are enough to draw it; with 21 it is left out.
    const MRect seen = label.Intersect(strip);
    return seen.Width() < label.Width() - 2 || seen.Height() < label.Height() - 2;
  }

  void DrawLabel(MAxisLabel& label) {
    MContentData& content = label.content.MakeUnique();
    content.SetTextColor(m_labelColor);
    // Labels are pushed towards the plot, so those on the left end at it and those on the right
    // start at it.
    if (m_side != Bottom) content.alignment = m_side == Left ? MAlignment::RightCenter : MAlignment::LeftCenter;
    content.Draw(m_drawer, label.rect);
  }

  // Besides drawing, notes the value of each line in m_gridX or m_gridY, which PaintAxes has
  // emptied before. PaintEvenGrid notes nothing.
  void PaintRenderedGrid(const MAxisRenderResult& result) {
    MList<double>& grid = m_side == Bottom ? m_editor.m_gridX : m_editor.m_gridY;
    const auto add = [&](int32_t pixel, double value, bool isMajor) {
      DrawLine(pixel, isMajor);
      grid.Append(value);
    };
    const auto& labels = result.labels;
    // The outermost labels get no line of their own, but still bound the subdivisions below. The
    // condition adds to i rather than subtracting from the size, which is unsigned and would wrap
    // around without labels.
    for (size_t i = 1; i + 1 < labels.size(); ++i) add(TruncatePixel(labels[i]->pixel), labels[i]->value, true);
    for (const auto& [pixel, value] : result.minorLines) add(TruncatePixel(pixel), value, false);
    // The renderer has brought its own minor lines, so the spaces between labels aren't divided
    // again.
    if (result.ownMinor) return;
    const int32_t parts = m_axis.subdivisions;
    for (size_t i = 1; i < labels.size(); ++i) {
      const MAxisLabel &from = *labels[i - 1], &to = *labels[i];
      // Labels at pixels 100 and 150 with the values 0 and 10, in 5 parts, give lines at 110, 120,
      // 130 and 140 with 2, 4, 6 and 8. Where the pixels fall from label to label the length is
      // negative, and the steps go the other way.
      const int32_t start = TruncatePixel(from.pixel), length = TruncatePixel(to.pixel - start);
      for (int32_t k = 1; k < parts; ++k) {
        add(start + k * length / parts, from.value + k * (to.value - from.value) / parts, false);
      }
    }
  }

  // --- Evenly divided

  int32_t GetLength() const { return m_side == Bottom ? m_plot.Width() : m_plot.Height(); }
  // Never below 1, because lengths are divided by it.
  int32_t GetSpacing() const {
    return std::max(m_side == Bottom ? m_drawer.ScaleX(m_axis.labelSpacing) : m_drawer.ScaleY(m_axis.labelSpacing), 1);
  }
  // Multiplying first keeps rounding errors from adding up: 100 pixels in 3 parts give 33, 66 and
  // 100. The count must not be 0.
  int32_t GetDivision(int32_t k, int32_t count) const {
    const int32_t distance = k * GetLength() / count;
    return m_side == Bottom ? m_plot.left + distance : m_plot.bottom - distance;
  }

  // The two ends come first. A label that would touch another is left out.
  void PaintEvenLabels() {
    // 430 pixels at a spacing of 100 make 4 parts, so up to five labels. A plot shorter than one
    // spacing still has a part, and with it both ends.
    const int32_t count = std::max(GetLength() / GetSpacing(), 1);
    std::vector<MRect> taken;
    const auto draw = [&](int32_t k) {
      const MString text = GetEvenLabel(static_cast<double>(k) / count);
      const MRect box = PlaceEvenLabel(Measure(text), GetDivision(k, count));
      if (std::ranges::any_of(taken, [&](const MRect& other) { return !box.Intersect(other).IsEmpty(); })) return;
      taken.push_back({box.left - kEvenLabelGap, box.top, box.right + kEvenLabelGap, box.bottom});
      m_drawer.AlignedTextOut(m_font, box, text, MTextSingleLine, m_labelColor, kBlend);
    };
    draw(0);
    draw(count);
    for (int32_t k = 1; k < count; ++k) draw(k);
  }

  // One that is too wide for its strip loses its unit rather than its sign.
  MString GetEvenLabel(double fraction) const {
    // The fraction goes through the view into the whole range, and from there to the axis's units.
    // In a view from 0.25 to 0.75 of a world from 0 to 100, the fraction 0.1 is 0.3 of the range
    // and reads 30.
    MString text = m_axis.GetText(m_axis.world.At(m_view.At(fraction)));
    const int32_t unit = text.LastIndexOf(' ');
    // "-12.5 dB" becomes "-12.5". Text without a space, or with its only one in front, stays
    // whole.
    if (unit > 0 && Measure(text).width > GetStrip().Width()) text.Delete(unit, text.Length() - unit);
    return text;
  }

  // Centred on its division as far as the strip allows, and next to the plot.
  MRect PlaceEvenLabel(MSize size, int32_t division) const {
    const MRect strip = GetStrip();
    const auto along = [division](int32_t length, int32_t first, int32_t last) {
      // A label 30 long at division 100, in a strip from 100 to 300, would start at 85 and is
      // moved to 100. The start is limited last, so a label longer than the strip loses its end
      // and not its beginning.
      return std::max(std::min(division - length / 2, last - length + 1), first);
    };
    const int32_t left = m_side == Bottom ? along(size.width, strip.left, strip.right)
                         : m_side == Left ? strip.right - size.width + 1
                                          : strip.left;
    const int32_t top =
        m_side == Bottom ? strip.top + (strip.Height() - size.height) / 2 : along(size.height, strip.top, strip.bottom);
    return {left, top, left + size.width - 1, top + size.height - 1};
  }

  MSize Measure(const MString& text) const {
    MSize size;
    m_font.MeasureText(text, size.width, size.height);
    return size;
  }

  // The axis with the wider labels gets more lines, so that the cells are about square.
  void PaintEvenGrid() {
    const int32_t otherSpacing = (m_side == Bottom ? m_editor.leftAxis : m_editor.bottomAxis).labelSpacing;
    // With label spacings of 100 here and 25 on the other axis the factor is 4. At 5 subdivisions
    // both axes then have a line every 5 pixels: 100 / 5 / 4 and 25 / 5.
    const int32_t factor = std::max(m_axis.labelSpacing / std::max(otherSpacing, 1), 1);
    const int32_t count = GetLength() / GetSpacing() * m_axis.subdivisions * factor;
    // The plot's edges get no line. When the plot is shorter than one spacing the count is 0, and
    // GetDivision isn't called.
    for (int32_t k = 1; k < count; ++k) DrawLine(GetDivision(k, count), k % m_axis.subdivisions == 0);
  }

  // The plot, the font and the colours below are initialised from the editor and the drawer, so
  // these two must be declared first.
  MGraphEditor& m_editor;
  MDrawer& m_drawer;
  const Side m_side;
  const MGraphAxis& m_axis;
  const MGraphRange m_view;
  const MRect m_plot = m_editor.m_plot;
  MFont& m_font = *m_drawer.GetFont(MStdFont::Small);
  const MColor m_labelColor = GetLabelColor(m_editor);
  const MColor m_gridColor = m_editor.GetColor(MStdColor::Shape);
};

void MGraphEditor::Paint(MDrawer& drawer) {
  if (m_plot.IsEmpty()) return;
  PaintAxes(drawer);
  // The text is emptied just before this, so that what PaintInfo finds in it was set while the
  // graphs were painted, not left from the last time.
  m_infoText = {};
  PaintGraphs(drawer);
  PaintInfo(drawer);
  if (m_gesture == Gesture::ZoomRectangle) PaintZoomRectangle(drawer);
}

void MGraphEditor::PaintAxes(MDrawer& drawer) {
  const MColor color = GetLabelColor(*this);
  if (options.axisLines && options.labelsBelow) {
    drawer.DrawHorizontalLine(m_plot.left, m_plot.right, m_plot.bottom, color, kBlend);
  }
  if (options.axisLines && (options.labelsLeft || options.labelsRight)) {
    drawer.DrawVerticalLine(m_plot.left, m_plot.top, m_plot.bottom, color, kBlend);
  }
  m_gridX.Clear();
  m_gridY.Clear();
  // Covers the labels and the grid, which read the axes. It is released on return, before the
  // graphs paint.
  const MLockGuard guard(dataLock);
  for (const auto side : {AxisPainter::Bottom, AxisPainter::Left, AxisPainter::Right}) {
    AxisPainter(*this, drawer, side).Paint();
  }
}

void MGraphEditor::PaintGraphs(MDrawer& drawer) {
  for (const bool foreground : {false, true}) {
    // Backwards, so that the first graph in the list ends up on top of the others in its pass.
    for (auto graph = m_graphs.rbegin(); graph != m_graphs.rend(); ++graph) {
      // A graph with a painter of its own is skipped here, as that control paints it. Its labels
      // still come with the others below.
      if ((*graph)->shown && !(*graph)->m_painter && (*graph)->foreground == foreground) (*graph)->Paint(*this, drawer);
    }
  }
  for (auto graph = m_graphs.rbegin(); graph != m_graphs.rend(); ++graph) {
    if ((*graph)->shown) (*graph)->PaintLabels(*this, drawer);
  }
}

// --- The text near the mouse

void MGraphEditor::PaintInfo(MDrawer& drawer) {
  // A text left by the graphs goes before the position of the mouse, and is shown even when the
  // readout is off.
  if (!m_infoText.IsEmpty()) return DrawInfoText(drawer, m_infoText);
  if (!options.positionReadout || !flags.mouseInside) return;
  const MPoint mouse = GetMousePositionInControl();
  if (!m_plot.Contains(mouse.x, mouse.y)) return;
  const MPointD view = PixelToView(mouse);
  // The height is always read in the units of the left axis, whichever labels are shown.
  DrawInfoText(drawer, GetPointText({bottomAxis.world.At(view.x), leftAxis.world.At(view.y)}));
}

// The box is as bright as the text's opposite.
void MGraphEditor::DrawInfoText(MDrawer& drawer, const MString& text) {
  MFont& textFont = *GetFont();
  MSize size;
  textFont.MeasureText(text, size.width, size.height);
  const int32_t border = ScaleX(3);
  const MRect box = PlaceInfoBox(GetMousePositionInControl(), {size.width + 2 * border, size.height + 2 * border});
  const MColor color = drawer.GetColor(MStdColor::Shape), opposite = color.Inverted();
  // The brightness of the opposite colour, with weights of about 0.299, 0.587 and 0.114 in parts
  // of 65536. Black text has white as its opposite and gets a box of level 254.
  const auto level = static_cast<uint8_t>((opposite.red * 19595 + opposite.green * 38469 + opposite.blue * 7471) >> 16);
  const MColor boxColor(level, level, level, color.alpha);
  const auto inset = [&](int32_t by) { return MRect{box.left + by, box.top + by, box.right - by, box.bottom - by}; };
  drawer.Rectangle(box, boxColor, kBlend);
  drawer.FillRectangle(inset(1), boxColor.Faded(kInfoBoxOpacity), kBlend);
  drawer.AlignedTextOut(textFont, inset(border), text, 0, color, kBlend);
}

// To the right of the mouse, or where there is no room to its left; and within the plot's height.
MRect MGraphEditor::PlaceInfoBox(MPoint mouse, MSize size) const {
  const int32_t distance = ScaleX(20);
  MRect box;
  // With the mouse at 100 and a distance of 20, a box 80 wide covers 120 to 199. In a plot that
  // ends at 180 it doesn't fit, so it goes to the other side and ends at 80.
  box.left = std::max(m_plot.left, mouse.x) + distance;
  box.right = box.left + size.width - 1;
  if (box.right >= m_plot.right) {
    box.right = std::min(mouse.x, m_plot.right) - distance;
    box.left = box.right - size.width - 1;
  }
  box.top = std::max(mouse.y - size.height / 2, m_plot.top + 1);
  box.bottom = box.top + size.height - 1;
  if (box.bottom >= m_plot.bottom) {
    box.bottom = m_plot.bottom - 1;
    // The top edge wins: a box taller than the plot is cut to the space between the plot's edges.
    box.top = std::max(m_plot.bottom - size.height - 2, m_plot.top + 1);
  }
  return box;
}

void MGraphEditor::PaintZoomRectangle(MDrawer& drawer) {
  // The ends of the drag are fractions of the whole range, not pixels, so they are mapped through
  // the present view. As in MGraphWithRanges, y runs from the bottom to the top.
  const MAxisMapping x(0, 1, m_viewX.min, m_viewX.max, m_plot.left, m_plot.right);
  const MAxisMapping y(0, 1, m_viewY.min, m_viewY.max, m_plot.bottom, m_plot.top);
  const auto toPixel = [&](MPointD point) {
    return MPoint{RoundPixel(x.ToPixel(point.x)), RoundPixel(y.ToPixel(point.y))};
  };
  drawer.DrawSelectionRectangle(toPixel(m_dragStart), toPixel(m_dragEnd), MStdColor::Blue);
}
