/*
 * Paints an envelope and turns the editor's events into edits by the model. Paint copies the
 * envelope under the lock and builds the computer from that copy; a short-lived Painter then draws
 * from these two, so the lock isn't held while drawing. Input goes the other way: ProcessEvent and
 * GetCursor translate the toolkit's data into the model's Input and pass it on with a fresh View.
 * The context menu is posted as an event instead of running inside the click. Presets and saved
 * state both go through the envelope's Store, with true for writing and false for reading.
 */
#include "graphs/curves/MEnvelopeGraph.h"

#include "core/text/MFormat.h"
#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"
#include "graphs/curves/MEnvelopeGraphMenu.h"
#include "graphs/curves/curvePictures.h"
#include "graphs/pixels.h"
#include "io/xml/MXMLExchange.h"
#include "presets/editor/MPresetBar.h"
#include "values/units.h"
#include "widgets/builtInHelp.h"

namespace {

constexpr MColorOp kBlend = MColorOp::Alphablend;
constexpr MColor kSelectedColor{0, 255, 0};
constexpr MColor kLockedColor{255, 0, 0};

// In pixels, before the style's zoom.
constexpr int32_t kPointRadius = 2;
constexpr int32_t kHandleRadius = 3;
constexpr int32_t kLeastBarReach = 8;
constexpr int32_t kBarTickReach = 5;

// Hue and saturation stay, so the inside of a handle contrasts with its outline in brightness
// alone: a value of 200 becomes 55.
MColor WithValueInverted(MColor color) {
  uint8_t hue, saturation, value;
  color.ToHSV(hue, saturation, value);
  color.FromHSV(hue, saturation, static_cast<uint8_t>(255 - value));
  return color;
}

// 1.23456789 becomes 1.234568. FitsPreset uses it as a test: a value that comes back unchanged
// needs no more than six decimals.
double WithSixDecimals(double value) { return std::round(value * 1e6) / 1e6; }

}  // namespace

// One painting of the graph's copy of the envelope.
class MEnvelopeGraph::Painter {
 public:
  // Keeps references to the graph, the view and the drawer, so it must not outlive the Paint call
  // that creates it.
  Painter(MEnvelopeGraph& graph, const View& view, MDrawer& drawer, MColor color)
      : m_graph(graph), m_points(graph.m_shown.points), m_view(view), m_drawer(drawer), m_color(color) {}

  // Over the columns of the clip rectangle.
  void PaintCurve(bool reachesPoints) {
    const MRect clip = m_drawer.GetClipRect();
    if (clip.IsEmpty()) return;
    // One more to each side, so that the line goes on where only a part is painted.
    m_first = clip.left - 1;
    // Ten columns from column 10 on give twelve samples, for the columns 9 to 20, with m_first at
    // 9.
    m_samples.resize(clip.Width() + 2);
    const double start = m_view.x.ToValue(m_first);
    m_graph.m_computer.SetPosition(start);
    // The step is the width of one pixel in X units: at 50 pixels a unit, each sample lies 0.02
    // after the one before.
    m_graph.m_computer.FillDouble(m_samples.data(), start, 1 / m_view.x.scale, clip.Width() + 2);
    PaintArea(clip);
    for (int32_t i = 0; i + 1 < m_points.Count(); ++i) PaintSegment(*m_points[i], *m_points[i + 1], reachesPoints);
  }

  void PaintPoints() {
    for (int32_t i = 0; i < m_points.Count(); ++i) {
      const Point& point = *m_points[i];
      const MPoint at = Place(point.x, point.y);
      // A single point has no neighbour to be smoothed towards, so it gets no bar.
      if (m_points.Count() > 1) PaintSmoothingBar(i, at);
      // Points inside the rectangle being dragged look selected even without the flag. Selection
      // also wins over the lock: a point with both flags is green, not red.
      const bool isSelected = point.Has(Point::Selected) || m_graph.IsInRectangle(point);
      const MColor color = isSelected ? kSelectedColor : point.Has(Point::Locked) ? kLockedColor : LineColor();
      m_drawer.FillCircle(at, m_view.Zoomed(kPointRadius), color, kBlend);
    }
  }

  void PaintHandles() {
    const MColor inside = WithValueInverted(LineColor());
    for (int32_t i = 0; i + 1 < m_points.Count(); ++i) {
      // A segment's shape belongs to its left point, so the last point has no handle. A type that
      // uses neither cx nor c has nothing to drag and gets none either.
      if (!m_points[i]->UsesCx() && !m_points[i]->UsesC()) continue;
      double x, y;
      ComputeCurvatureHandle(m_graph.m_shown, m_graph.m_computer, i, x, y);
      m_drawer.FillCircle(Place(x, y), m_view.Zoomed(kHandleRadius), inside, kBlend);
      m_drawer.Circle(Place(x, y), m_view.Zoomed(kHandleRadius), LineColor(), kBlend);
    }
  }

 private:
  MColor LineColor() const { return m_color.Faded(200); }
  MPoint Place(double x, double y) const { return {RoundPixel(m_view.x.ToPixel(x)), RoundPixel(m_view.y.ToPixel(y))}; }
  // The column must lie in the sampled stretch, which begins at m_first; PaintSegment trims its
  // range to it before asking.
  double Sample(int32_t column) const { return m_samples[column - m_first]; }

  void PaintArea(const MRect& clip) {
    const MColor atCurve = m_color.Faded(100), atBase = m_color.Faded(0);
    const int32_t base = RoundPixel(m_view.y.ToPixel(m_graph.baseValue));
    const MGraphRange filled = m_graph.fillRange;
    for (int32_t x = clip.left; x <= clip.right; ++x) {
      // The clamp holds the area back, not the line: with a range of 0 to 1, a sample of 1.4 is
      // filled up to the row of 1, while the line still runs at 1.4.
      const int32_t row = RoundPixel(m_view.y.ToPixel(std::clamp(Sample(x), filled.min, filled.max)));
      // The gradient runs downwards, so its first colour belongs to the upper end. With the curve
      // at row 40 and the base at 100 the curve's colour comes first; with the curve at row 130 it
      // comes last.
      const auto [first, last] = row <= base ? std::pair(atCurve, atBase) : std::pair(atBase, atCurve);
      m_drawer.FillRectangleGradient({x, std::min(row, base), x, std::max(row, base)}, first, last, MGradient::Down,
                                     kBlend);
    }
  }

  void PaintSegment(const Point& a, const Point& b, bool reachesPoints) {
    const int32_t start = RoundPixel(m_view.x.ToPixel(a.x)), end = RoundPixel(m_view.x.ToPixel(b.x));
    // Trims the segment to the sampled columns. With samples for 9 to 20, a segment from 5 to 12
    // is drawn from 9 on, and one from 0 to 6 gives 9 and 6 and is left out.
    const int32_t first = std::max(start, m_first);
    const int32_t last = std::min(end, m_first + static_cast<int32_t>(m_samples.size()) - 1);
    if (first > last) return;
    const auto onCurve = [this](int32_t x) {
      return MPointD{static_cast<double>(x), LimitPixel(m_view.y.ToPixel(Sample(x)))};
    };
    const bool endsAtPoint = reachesPoints && last == end;
    // A sample is taken at a whole column and can miss the height of a point beside it, most
    // visibly on a steep slope. So the line starts at the point's own Y, but only where the
    // segment really begins; a start cut off by the clip takes the sample, so that the line
    // continues smoothly.
    m_drawer.MoveToD(reachesPoints && first == start ? MPointD{onCurve(first).x, LimitPixel(m_view.y.ToPixel(a.y))}
                                                     : onCurve(first));
    for (int32_t x = first + 1; x <= last; ++x) m_drawer.LineToD(onCurve(x), LineColor(), kBlend);
    // Goes on to the exact, unrounded place of the second point. For two points in the same column
    // the loop above draws nothing, and this stroke alone joins them.
    if (endsAtPoint) m_drawer.LineToD({m_view.x.ToPixel(b.x), LimitPixel(m_view.y.ToPixel(b.y))}, LineColor(), kBlend);
  }

  void PaintSmoothingBar(int32_t index, MPoint at) {
    double start, end;
    m_graph.m_shown.GetSmoothingRange(index, start, end);
    // However short the smoothing range is, the ends stay clear of the point's circle. At zoom 1,
    // a range from 98 to 105 around a point at 100 gives a bar from 92 to 108.
    const int32_t left = std::min(RoundPixel(m_view.x.ToPixel(start)), at.x - m_view.Zoomed(kLeastBarReach));
    const int32_t right = std::max(RoundPixel(m_view.x.ToPixel(end)), at.x + m_view.Zoomed(kLeastBarReach));
    const int32_t half = m_view.Zoomed(1), tick = m_view.Zoomed(kBarTickReach);
    // The bar begins one pixel after the left tick and stops one before the right one: all three
    // are blended, and an overlap would show as a stronger spot.
    m_drawer.FillRectangle({left + half + 1, at.y - half, right - half - 1, at.y + half}, LineColor(), kBlend);
    for (const int32_t x : {left, right})
      m_drawer.FillRectangle({x - half, at.y - tick, x + half, at.y + tick}, LineColor(), kBlend);
  }

  MEnvelopeGraph& m_graph;
  const MOwnedList<Point>& m_points;
  const View& m_view;
  MDrawer& m_drawer;
  const MColor m_color;
  std::vector<double> m_samples;  // one a column
  int32_t m_first = 0;            // the column of the first
};

// Until SetEnvelope names another one, the graph shows the envelope it holds itself.
MEnvelopeGraph::MEnvelopeGraph() : MEnvelopeGraphModel(&m_ownEnvelope) { colorIndex = MStdColor::Highlight; }

MEnvelopeGraph::~MEnvelopeGraph() {
  // The axes may still point to the renderers in m_unitsX and m_unitsY, which are destroyed with
  // this graph.
  if (MGraphEditor* editor = GetEditor())
    editor->bottomAxis.overrideRenderer = editor->leftAxis.overrideRenderer = nullptr;
}

MEnvelope& MEnvelopeGraph::CreateOwnEnvelope() {
  // Resets the envelope even if it is the one already shown, so earlier contents are lost. The
  // returned reference is to a member and stays valid as long as the graph.
  m_ownEnvelope = {};
  SetEnvelope(&m_ownEnvelope);
  return m_ownEnvelope;
}

// --- Where it is shown

MGraphRanges MEnvelopeGraph::GetRanges() const {
  // All four limits are read under one lock, so that they belong to the same state of the
  // envelope.
  const MLockGuard guard(lock);
  return {{envelope->minX, envelope->maxX}, {envelope->minY, envelope->maxY}};
}

void MEnvelopeGraph::UpdateMapping(MGraphEditor& editor) {
  MGraphWithRanges::UpdateMapping(editor);
  ApplyOverrideUnits(editor);
}

// The envelope, its ranges and the editor may all have changed since the last time.
MEnvelopeGraph::View MEnvelopeGraph::GetView(MGraphEditor& editor) {
  // Calls the base's version, which skips ApplyOverrideUnits, and must come first: it refreshes
  // the mappings that go into the view below.
  MGraphWithRanges::UpdateMapping(editor);
  const MRect content = editor.GetContentRect();
  return {mappingX,          mappingY,          content.left,
          content.top,       content.right,     content.bottom,
          editor.GetGridX(), editor.GetGridY(), editor.ScaleY(100) / 100.0};
}

MAxisRenderer* MEnvelopeGraph::UnitAxis::Get(int32_t wanted) {
  // Null means no override, so 0, 2 and 101 all take the renderer off the axis. They leave the
  // stored count alone, which therefore still matches the renderer's range.
  if (wanted < kLeastUnits || wanted > kMostUnits) return nullptr;
  // std::exchange stores the new count and returns the former one, so the range is set only on a
  // change: going from 8 to 12 sets it, asking for 12 again doesn't.
  if (std::exchange(units, wanted) != wanted) renderer.SetRange(1, units, 1);
  return &renderer;
}

void MEnvelopeGraph::ApplyOverrideUnits(MGraphEditor& editor) {
  // Both counts are copied out under the lock; the editor is touched only after it is released.
  const auto [unitsX, unitsY] = [this] {
    const MLockGuard guard(lock);
    return std::pair(envelope->overrideUnitsX, envelope->overrideUnitsY);
  }();
  editor.bottomAxis.overrideRenderer = m_unitsX.Get(unitsX);
  editor.leftAxis.overrideRenderer = m_unitsY.Get(unitsY);
}

void MEnvelopeGraph::Invalidate() {
  if (GetEditor()) GetEditor()->Invalidate();
}

// --- Painting

void MEnvelopeGraph::Paint(MGraphEditor& editor, MDrawer& drawer) {
  int32_t dragged;
  {
    const MLockGuard guard(lock);
    m_shown = *envelope;
    // Read under the same lock as the copy, so that the index fits the points in m_shown, even if
    // another thread changes the envelope right after.
    dragged = GetDraggedIndex();
  }
  const View view = GetView(editor);
  // PaintCurve divides by the X scale, so zero must not get through. The comparison also turns
  // away NaN, and the product shows an infinite or undefined scale on either axis.
  if (m_shown.points.IsEmpty() || !(view.x.scale > 0 && std::isfinite(view.x.scale * view.y.scale))) return;
  // Both the curve and the curvature handles are computed from this, so it comes before any
  // painting.
  m_computer.Build(m_shown);

  Painter painter(*this, view, drawer, GetColor(drawer));
  {
    // PaintCurve takes its columns from the clip rectangle, so this guard also decides how much of
    // the curve is sampled.
    const MDrawerClipGuard clip(drawer, editor.GetPlot(), true);
    painter.PaintCurve(interactive);
  }
  // In drawing mode the curve stands alone, without points, handles or the text of a drag.
  if (!interactive || m_shown.drawingMode) return;
  {
    const MDrawerClipGuard clip(drawer, editor.GetOverlayRect(), true);
    painter.PaintPoints();
  }
  const MDrawerClipGuard clip(drawer, editor.GetFrameRect(), true);
  painter.PaintHandles();
  ShowDrag(editor, drawer, view, dragged);
}

void MEnvelopeGraph::ShowDrag(MGraphEditor& editor, MDrawer& drawer, const View& view, int32_t dragged) {
  const auto& points = m_shown.points;
  // A selection rectangle has no dragged point, so it is dealt with before the index is looked at.
  if (GetDrag() == Drag::Rectangle) {
    const MCurvePosition a = GetRectangleStart(), b = GetRectangleEnd();
    const auto place = [&](MCurvePosition at) {
      return MPoint{TruncatePixel(view.x.ToPixel(at.x)), TruncatePixel(view.y.ToPixel(at.y))};
    };
    drawer.DrawSelectionRectangle(place(a), place(b), MStdColor::Green);
    editor.SetInfoText(Format("{0}, {1}\n{2}, {3}", editor.GetTextX(a.x), editor.GetTextY(a.y), editor.GetTextX(b.x),
                              editor.GetTextY(b.y)));
    return;
  }
  if (dragged < 0) return;
  const Point& point = *points[dragged];
  const auto textOf = [&](const Point& of) {
    return pointTextCallback ? pointTextCallback(of) : editor.GetPointText({of.x, of.y});
  };
  switch (GetDrag()) {
    case Drag::Point:
    case Drag::Selection: return editor.SetInfoText(textOf(point));
    case Drag::Curvature: return editor.SetInfoText(point.GetCurvatureText());
    case Drag::SmoothingLeft: return editor.SetInfoText(FormatPercents(point.smoothX1));
    case Drag::SmoothingRight: return editor.SetInfoText(FormatPercents(point.smoothX2));
    case Drag::Segment:
      // The last point begins no segment, so there is no second point to show.
      if (dragged + 1 == points.Count()) return;
      return editor.SetInfoText(Format("A = {0}\nB = {1}", textOf(point), textOf(*points[dragged + 1])));
    default: return;
  }
}

// --- Input

bool MEnvelopeGraph::ProcessEvent(MGraphEditor& editor, const MSystemEvent& event) {
  const MPoint at = editor.ToOwn(event);
  // Remembered before the model sees the event, which may start or end a drag.
  const bool wasDragging = GetDrag() != Drag::None;
  // The model numbers the kinds of events as the toolkit does, and leaves the others alone.
  const Input input{.kind = static_cast<Input::Kind>(event.type),
                    .x = at.x,
                    .y = at.y,
                    .ctrl = event.HasCtrl(),
                    .shift = event.HasShift(),
                    .alt = event.HasAlt(),
                    .leftPressed = editor.flags.leftPressed,
                    .middlePressed = editor.flags.middlePressed,
                    .rightPressed = editor.flags.rightPressed,
                    .wheelSteps = event.GetWheelSteps(),
                    .key = event.key};
  const bool isHandled = MEnvelopeGraphModel::ProcessEvent(GetView(editor), input);
  if (wasDragging != (GetDrag() != Drag::None)) editor.Invalidate();  // for the text beside the mouse
  return isHandled;
}

void MEnvelopeGraph::OnCaptureLost(MGraphEditor& editor) {
  // Must be asked before EndDrag; afterwards nothing would tell that the text beside the mouse has
  // to go.
  if (GetDrag() != Drag::None) editor.Invalidate();
  EndDrag();
}

std::optional<MStdCursor> MEnvelopeGraph::GetCursor(MGraphEditor& editor, int32_t x, int32_t y) {
  // No event comes with this call, so the modifier keys are read from the current input state.
  const uint8_t keys = GetInputState();
  return GetCursorAt(
      GetView(editor),
      {.kind = Input::Move, .x = x, .y = y, .ctrl = (keys & MModifierCtrl) != 0, .alt = (keys & MModifierAlt) != 0});
}

// The menu is modal, and anything may be deleted while it runs. So it opens when the editor is done with the click.
void MEnvelopeGraph::ShowContextMenu(const View&, const Input& input, const PointList& points, bool showInsert) {
  MGraphEditor* editor = GetEditor();
  m_menuRequest = std::make_unique<MEvent<MOnNotifyParams>>();
  // Input and points are captured by copy, because the caller's objects may be gone when the event
  // arrives. The points themselves may be deleted by then too; the menu's constructor sorts those
  // out.
  m_menuRequest->Connect(editor, [=, this] {
    MEnvelopeGraphMenu(*editor, *this, {input.x, input.y}, points, showInsert).ExecuteMenu();
  });
  m_menuRequest->Post(&g_EventProcessor, {});
}

// --- Presets and state

void MEnvelopeGraph::AddPresetBar(MControl& captioned) {
  ::AddPresetBar(captioned, presets,
                 {.content = [this](MXMLItem& preset, MControl& window) { return GetPresetContent(preset, window); }});
  // A preset brings its own grid units.
  presets.presetChanged.Connect(&captioned, [this] {
    if (GetEditor()) GetEditor()->Actualise();
  });
}

bool MEnvelopeGraph::FitsPreset(const MXMLItem& preset) const {
  const MLockGuard guard(lock);
  const std::pair<const char*, double> limits[] = {
      {"minx", envelope->minX}, {"maxx", envelope->maxX}, {"miny", envelope->minY}, {"maxy", envelope->maxY}};
  constexpr int32_t kStoredDigits = 12;
  return std::ranges::all_of(limits, [&](const auto& limit) {
    const auto& [attribute, value] = limit;
    const MString* text = preset.FindAttribute(attribute);
    // A stored limit has lost digits on its way through text, so the envelope's limit takes the
    // same way before the two are compared: a third matches its stored form, although the exact
    // value wouldn't. Without the attribute, only a limit that six decimals can express passes,
    // such as 0.5 but not a third.
    return text ? MString::ToDouble(*text) == MString::ToDouble(MString::FromDouble(value, kStoredDigits))
                : WithSixDecimals(value) == value;
  });
}

std::optional<MContentDataRef> MEnvelopeGraph::GetPresetContent(MXMLItem& preset, MControl& window) {
  if (!FitsPreset(preset)) return {};
  MEnvelope preview;
  {
    const MLockGuard guard(lock);
    // The limits go in before the preset is read, because a preset that fits may lack them.
    // Reading into a local envelope leaves the shown one untouched.
    for (const auto limit : {&MEnvelope::minX, &MEnvelope::maxX, &MEnvelope::minY, &MEnvelope::maxY}) {
      preview.*limit = envelope->*limit;
    }
  }
  preview.Store({false, &preset});
  return MContentDataRef(MakeEnvelopeIcon(preview, window));
}

bool MEnvelopeGraph::SaveState(MXMLItem& state) {
  const MLockGuard guard(lock);
  envelope->Store({true, &state});
  return true;
}

void MEnvelopeGraph::LoadState(MXMLItem& state) {
  const MLockGuard guard(lock);
  // The envelope is filled in place, so pointers to it stay valid, and the lock is held for the
  // whole reading.
  envelope->Store({false, &state});
}

void MEnvelopeGraph::FillHelp(MXMLItem& help) {
  // These texts describe what the model does with each gesture, so a change of its mouse or key
  // handling needs one here too.
  AddUsageHelp(
      help, {"<control>Left mouse button</control> can be used to select points. If there is a <i>point</i>, you can "
             "move it (or the entire selection) by dragging it. If there is a <i>curvature circle</i>, you can setup "
             "tension by dragging it. If there is a <i>line</i>, you can drag both edge points of it. If there is a "
             "<i>smoothing controller</i>, you can drag its size. Hold <control>Shift</control> to drag more "
             "accurately. Hold <control>Ctrl</control> to create a new point and remove any points above or below.",
             "<control>Left mouse button double click</control> can be used to create a new point. If there is a "
             "<i>point</i>, it will be removed instead. If there is a <i>curvature circle</i>, zero tension will be "
             "set. If there is a <i>smoothing controller</i>, zero size will be set.",
             "<control>Right mouse button</control> shows a context menu relevant to object under the cursor or the "
             "entire selection. Hold <control>Ctrl</control> to create or remove any points above or below.",
             "<control>Middle mouse button</control> drag creates a new point and removes any points above or below. "
             "It is equal to holding Ctrl and dragging using left mouse button.",
             "<control>Mouse wheel</control> over a point modifies its smoothing controller. If the point is selected, "
             "the entire selection is modified.",
             "<control>Ctrl+A</control> selects all points. <control>Delete</control> deletes all selected points."});
}
