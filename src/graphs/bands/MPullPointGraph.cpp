/*
 * Draws the points of a band graph with their handles for width and dynamic gain, and turns mouse
 * input into changes to them. ProcessEvent finds the target with HitTest or, while a drag runs,
 * takes the one kept in m_dragged. Changes then pass through Edit, which limits the values,
 * announces the change and repaints. Points are fetched with ReadPoints whenever they are needed
 * and written through EditPoint. BeginDrag and EndDrag frame every drag and report the held point
 * to OnPointHeld.
 */
#include "graphs/bands/MPullPointGraph.h"

#include "core/text/MFormat.h"
#include "dsp/equalizer/BandPoint.h"
#include "graphics/MBitmap.h"
#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"
#include "graphs/bands/bandPictures.h"
#include "graphs/pixels.h"
#include "graphs/readableColor.h"
#include "widgets/builtInHelp.h"

namespace {

constexpr double kMaxGain = MBandPoint::kMaxGain;

// How far a handle stands from the rim of its point, in pixels before the style's zoom.
constexpr int32_t kNearest = 10;
// Reached at a width of 1 or at the full dynamic gain. HitTest uses it as the length of the
// strips.
constexpr int32_t kFarthest = 50;

// The curve lies behind the handles, and is hidden where bands are close together. So they are pale but for those of
// the point under the mouse.
constexpr uint8_t kRestingHandleOpacity = 110;

// Parts of the whole range, for a pixel or a notch of the wheel.
constexpr double kFineStep = 0.0005;
// At this step a handle crosses its whole range in 200 pixels, at the fine one in 2000. The wheel
// needs 40 notches.
constexpr double kDragStep = 0.005;
constexpr double kWheelStep = 0.025;

// Half the picture's width. Without a picture it is a fixed size, for the disc that PaintPoint
// then draws itself.
int32_t GetRadius(const MControl& editor, int32_t index) {
  const int32_t width = GetBandPointImage(index, editor).GetWidth();
  return width > 0 ? width / 2 : editor.ScaleX(5);
}

}  // namespace

MGraphRanges MPullPointGraph::GetRanges() const {
  return {{MBandPoint::kMinX, MBandPoint::kMaxX}, {-kMaxGain, kMaxGain}};
}

// Hit tests and painting both go through this rounding, so a point is hit where it is seen.
MPoint MPullPointGraph::ToPixel(const MPullPoint& point) const {
  return {RoundPixel(mappingX.ToPixel(point.x)), RoundPixel(mappingY.ToPixel(point.y))};
}

// Points win over all strips, and those over all handles for the gain. An enabled point wins over a disabled one.
MPullPointGraph::Hit MPullPointGraph::HitTest(MPoint mouse) const {
  const MGraphEditor& editor = *GetEditor();
  Hit disabled, width, dynamicGain;
  // Starts at -1 and is raised first thing in the loop, so that continue cannot skip the count.
  for (int32_t index = -1; const MPullPoint& point : ReadPoints()) {
    const int32_t radius = GetRadius(editor, ++index);
    const MPoint centre = ToPixel(point);
    const int32_t dx = std::abs(mouse.x - centre.x), dy = std::abs(mouse.y - centre.y);
    if (dx <= radius && dy <= radius) {
      // Ends the search at the first enabled point. Paint draws lower indices later, so among
      // enabled points that overlap this is the one on top.
      if (point.enabled) return {index};
      // Only remembered, because an enabled point further on may lie under the mouse as well.
      disabled = {index};
    }
    // Strips belong to enabled points only, as do the handles. They reach from the rim to the
    // farthest place of a handle, so one can be grabbed anywhere along its strip and not just at
    // the knob.
    if (!point.enabled || dx > radius + editor.ScaleX(kFarthest) || dy > radius + editor.ScaleY(kFarthest)) continue;
    // The first point with a strip here keeps it. The side is remembered because DragHandle
    // mirrors the movement for the left handle.
    if (!width && point.hasWidth && dy <= radius) width = {index, Part::Width, mouse.x < centre.x};
    if (!dynamicGain && point.hasDynamicGain && dx <= radius) dynamicGain = {index, Part::DynamicGain};
  }
  return disabled ? disabled : width ? width : dynamicGain;
}

// --- Editing

void MPullPointGraph::Edit(MGraphEditor& editor, int32_t index, const Change& change) {
  EditPoint(index, [&](MPullPoint& point) {
    // Callers may overshoot: the limits are applied after the change and before EditPoint gets the
    // point back.
    change(point);
    point.x = std::clamp(point.x, ranges.x.min, ranges.x.max);
    point.y = std::clamp(point.y, ranges.y.min, ranges.y.max);
    point.width = std::clamp(point.width, 0.0, 1.0);
    point.dynamicGain = std::clamp(point.dynamicGain, -kMaxGain, kMaxGain);
  });
  pointChangedEvent.Post(&g_EventProcessor, {nullptr, this, index});
  editor.Invalidate();
}

// Only the part that was hit goes back to its default; a hit on the point itself changes no value.
void MPullPointGraph::ResetHandle(MGraphEditor& editor, Hit hit) {
  Edit(editor, hit.index, [&](MPullPoint& point) {
    if (hit.part == Part::Width) point.width = MBandPoint::kFlatWidth;
    if (hit.part == Part::DynamicGain) point.dynamicGain = 0;
  });
}

// The result tells whether the event was used. Presses, double-clicks and the wheel count only
// inside the editor, but moves and the left release are taken anywhere, so that a drag can leave
// it and still end.
bool MPullPointGraph::ProcessEvent(MGraphEditor& editor, const MSystemEvent& event) {
  const MPoint mouse = editor.ToOwn(event);
  const bool isInside = editor.clientRect.Contains(mouse.x, mouse.y);
  switch (event.type) {
    case MSystemEvent::LeftDown: return isInside && BeginDrag(editor, HitTest(mouse), mouse);
    case MSystemEvent::MouseMove:
      if (!m_dragged) {
        const int32_t pointedAt = HitTest(mouse).index;
        // Repaints only when another point comes under the mouse, not on each move. The event
        // itself stays unused.
        if (std::exchange(m_pointedAt, pointedAt) != pointedAt) editor.Invalidate();
        return false;
      }
      m_dragged.part == Part::Point ? DragPoint(editor, event) : DragHandle(editor, event);
      return true;
    case MSystemEvent::LeftUp: return EndDrag(editor);
    case MSystemEvent::LeftDoubleClick: return isInside && OnDoubleClick(editor, mouse);
    case MSystemEvent::RightDown:
      // Remembers where the press began; OnRightRelease acts only if the release is on the same
      // point.
      m_rightPressed = isInside ? HitTest(mouse).index : kNoPoint;
      return m_rightPressed != kNoPoint;
    case MSystemEvent::RightUp: return isInside && OnRightRelease(editor, mouse);
    case MSystemEvent::MouseWheel: return isInside && OnWheel(editor, event);
    default: return false;
  }
}

bool MPullPointGraph::BeginDrag(MGraphEditor& editor, Hit hit, MPoint mouse) {
  // Closes a drag whose release never arrived, even if this press hits nothing, so that
  // OnPointHeld is told about its end.
  EndDrag(editor);
  if (!hit) return false;
  m_dragged = hit;
  m_lastMouse = mouse;
  OnPointHeld(hit.index);
  editor.Invalidate();
  return true;
}

void MPullPointGraph::DragPoint(MGraphEditor& editor, const MSystemEvent& event) {
  const MPoint mouse = editor.ToOwn(event), last = std::exchange(m_lastMouse, mouse);
  // Window systems also report moves by nothing, and a click would pull the point under the pointer.
  if (mouse == last) return;
  Edit(editor, m_dragged.index, [&](MPullPoint& point) {
    // Normally the point goes straight to the mouse. With Ctrl it moves from where it is instead,
    // so 10 pixels to the right add 0.005 of the horizontal range.
    MPointD target = {mappingX.ToValue(mouse.x), mappingY.ToValue(mouse.y)};
    if (event.HasCtrl()) {
      target = {point.x + (mouse.x - last.x) * kFineStep * ranges.x.Size(),
                point.y + (last.y - mouse.y) * kFineStep * ranges.y.Size()};
    }
    // The axis that a key locks keeps its value, in the fine mode too.
    if (!event.HasShift()) point.x = target.x;
    if (!event.HasAlt()) point.y = target.y;
  });
}

// The pointer is kept where it is, so that the edge of the screen never ends the drag.
void MPullPointGraph::DragHandle(MGraphEditor& editor, const MSystemEvent& event) {
  const MPoint mouse = editor.ToOwn(event);
  // Also ignores a move that putting the pointer back may cause, since it reports the place where
  // the drag began.
  if (mouse == m_lastMouse) return;
  const double step = event.HasCtrl() ? kFineStep : kDragStep;
  Edit(editor, m_dragged.index, [&](MPullPoint& point) {
    if (m_dragged.part == Part::Width) {
      // Both handles widen when pulled away from the point: 20 pixels outwards add 0.1, to the
      // left on the left side and to the right on the right.
      point.width += (m_dragged.isLeft ? -step : step) * (mouse.x - m_lastMouse.x);
    } else {
      // The range is twice the greatest gain, and upwards is positive. From 0, 100 pixels up give
      // 100 * 0.005 * 2 = 1 times the greatest gain.
      point.dynamicGain += step * (m_lastMouse.y - mouse.y) * 2 * kMaxGain;
    }
  });
  // If the pointer cannot be put back, the next move has to count from where it is now, or the
  // same distance would be added again.
  if (!editor.SetMousePosition(m_lastMouse.x, m_lastMouse.y)) m_lastMouse = mouse;
}

bool MPullPointGraph::EndDrag(MGraphEditor& editor) {
  // Cleared before anyone is told, so the handlers already find no drag running. A second call
  // returns false and reports nothing.
  const Hit dragged = std::exchange(m_dragged, {});
  if (!dragged) return false;
  OnPointHeld(kNoPoint);
  // Sent even if the point was not moved, so listeners hear of the end of every drag.
  pointChangedEvent.Post(&g_EventProcessor, {nullptr, this, dragged.index});
  editor.Invalidate();
  return true;
}

bool MPullPointGraph::OnDoubleClick(MGraphEditor& editor, MPoint mouse) {
  const Hit hit = HitTest(mouse);
  // On empty ground a disabled point is brought in; on a point it is switched, and on a handle the
  // value is reset.
  if (!hit) return EnableFreePoint(editor, mouse);
  if (hit.part == Part::Point) {
    Edit(editor, hit.index, [](MPullPoint& point) { point.enabled = !point.enabled; });
  } else {
    ResetHandle(editor, hit);
  }
  return true;
}

// The nearest of those that were never tuned; the others keep their settings as long as there are any.
bool MPullPointGraph::EnableFreePoint(MGraphEditor& editor, MPoint mouse) {
  const MPointD target = {mappingX.ToValue(mouse.x), mappingY.ToValue(mouse.y)};
  int32_t chosen = kNoPoint;
  // Pairs compare the flag first and the distance second, and false is less than true. An untuned
  // point at distance 5 thus beats a tuned one at 0.1, and any point at a finite distance beats
  // this start value.
  std::pair<bool, double> least = {true, INFINITY};
  for (int32_t index = 0; const MPullPoint& point : ReadPoints()) {
    if (!point.enabled) {
      const std::pair loss = {IsPointTuned(index), std::hypot(point.x - target.x, point.y - target.y)};
      if (loss < least) chosen = index, least = loss;
    }
    ++index;
  }
  if (chosen == kNoPoint) return false;
  // Has to come before Edit: it clears old settings, and afterwards would undo the new position.
  ResetPoint(chosen);
  Edit(editor, chosen, [&](MPullPoint& point) {
    point.enabled = true;
    point.x = target.x;
    point.y = target.y;
  });
  // The new point is held at once, so the user can go on dragging it without another press.
  return BeginDrag(editor, {chosen}, mouse);
}

bool MPullPointGraph::OnRightRelease(MGraphEditor& editor, MPoint mouse) {
  const int32_t pressed = std::exchange(m_rightPressed, kNoPoint);
  if (pressed == kNoPoint) return false;
  const Hit hit = HitTest(mouse);
  // Released elsewhere, the press does nothing, but it still counts as used because its start was.
  if (hit.index != pressed) return true;
  if (hit.part == Part::Point) {
    pointRightClickEvent.Post(&g_EventProcessor, {nullptr, this, pressed});
  } else {
    ResetHandle(editor, hit);
  }
  return true;
}

bool MPullPointGraph::OnWheel(MGraphEditor& editor, const MSystemEvent& event) {
  const Hit hit = HitTest(editor.ToOwn(event));
  // Leaves the event unused over handles, empty ground and points without a width.
  if (!hit || hit.part != Part::Point || !ReadPoints()[hit.index].hasWidth) return false;
  Edit(editor, hit.index,
       [&](MPullPoint& point) { point.width += event.GetWheelSteps() * (event.HasCtrl() ? kFineStep : kWheelStep); });
  return true;
}

std::optional<MStdCursor> MPullPointGraph::GetCursor(MGraphEditor&, int32_t x, int32_t y) {
  // During a drag the kept target decides, so the cursor stays the same when the pointer runs
  // ahead of the point.
  const Hit hit = m_dragged ? m_dragged : HitTest({x, y});
  if (!hit) return {};
  if (hit.part == Part::Point) return MStdCursor::Move;
  if (m_dragged) return MStdCursor::Hollow;
  return hit.part == Part::Width ? MStdCursor::ArrowLR : MStdCursor::ArrowUD;
}

// --- Painting

MRect MPullPointGraph::PlaceDisc(int32_t index, const MPullPoint& point) const {
  const MPoint centre = ToPixel(point);
  const int32_t radius = GetRadius(*GetEditor(), index);
  return {centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius};
}

// Gives the bars and knobs of one point in pixels, none for a disabled one. Painting and AddMarks
// share it, so the marks match what is drawn.
std::vector<MPullPointGraph::Handle> MPullPointGraph::PlaceHandles(MDrawer& drawer, int32_t index,
                                                                   const MPullPoint& point) const {
  const MPoint centre = ToPixel(point);
  const int32_t radius = GetRadius(*GetEditor(), index);
  std::vector<Handle> handles;
  // The direction is a step of one pixel.
  const auto add = [&](MPoint direction, double amount) {
    const auto zoomed = [&](int32_t size) { return direction.x ? drawer.ScaleX(size) : drawer.ScaleY(size); };
    // With a radius of 8, no zoom and an amount of 0.5 this is 8 + 10 + 20 = 38. The bar then runs
    // from 8 to 37 and the knob from 37 to 39.
    const int32_t distance = RoundPixel(radius + zoomed(kNearest) + amount * zoomed(kFarthest - kNearest));
    const auto place = [&](int32_t from, int32_t to, int32_t halfThickness) {
      // Thickness goes only across the direction: a handle to the side grows up and down, an
      // upright one to the left and right.
      const int32_t across = direction.x ? 0 : halfThickness, down = direction.y ? 0 : halfThickness;
      // Sorted because a handle to the left or upwards counts down. The braces matter: this form
      // of minmax returns values, while the one with two arguments would return references to
      // temporaries.
      const auto [left, right] = std::minmax({centre.x + direction.x * from, centre.x + direction.x * to});
      const auto [top, bottom] = std::minmax({centre.y + direction.y * from, centre.y + direction.y * to});
      return MRect{left - across, top - down, right + across, bottom + down};
    };
    handles.push_back(
        {place(radius, distance - zoomed(1), zoomed(1)), place(distance - zoomed(1), distance + zoomed(1), zoomed(3))});
  };
  if (point.enabled && point.hasWidth) {
    for (const int32_t side : {-1, 1}) add({side, 0}, point.width);
  }
  if (point.enabled && point.hasDynamicGain) {
    // Without any there is a short one to both sides.
    const double part = std::abs(point.dynamicGain) < 0.002 * kMaxGain ? 0 : point.dynamicGain / kMaxGain;
    if (part >= 0) add({0, -1}, part);
    // Downwards the length is positive as well, so the sign is turned; zero passes both tests.
    if (part <= 0) add({0, 1}, -part);
  }
  return handles;
}

void MPullPointGraph::AddMarks(MDrawer& drawer, std::vector<MRect>& marks) const {
  for (int32_t index = 0; const MPullPoint& point : ReadPoints()) {
    marks.push_back(PlaceDisc(index, point));
    for (const Handle& handle : PlaceHandles(drawer, index, point)) marks.push_back(handle.bar.Unite(handle.knob));
    ++index;
  }
}

void MPullPointGraph::Paint(MGraphEditor& editor, MDrawer& drawer) {
  // Read once, so that the discs and the drag text show the same state.
  const std::vector<MPullPoint> points = ReadPoints();
  // Points at the edges of the plot are seen whole.
  const MRect& plot = editor.GetPlot();
  const int32_t radius = GetRadius(editor, 0);
  const MDrawerClipGuard guard(
      drawer, {plot.left - radius, plot.top - radius, plot.right + radius, plot.bottom + radius}, true);
  // A dragged point stays highlighted even when the mouse has left. Otherwise m_pointedAt counts
  // only while the mouse is inside, since it keeps the last point after that.
  const int32_t pointedAt = m_dragged ? m_dragged.index : editor.flags.mouseInside ? m_pointedAt : kNoPoint;
  // From the last to the first, so that lower indices lie on top, in keeping with HitTest.
  for (auto index = static_cast<int32_t>(points.size()); index-- > 0;)
    PaintPoint(drawer, index, points[index], index == pointedAt);
  if (m_dragged) editor.SetInfoText(GetDragText(editor, points[m_dragged.index]));
}

void MPullPointGraph::PaintPoint(MDrawer& drawer, int32_t index, const MPullPoint& point, bool isPointedAt) const {
  const auto opacity =
      static_cast<uint8_t>(drawer.GetStateMetric() * (point.enabled ? 255 : kDisabledBandOpacity) / 255);
  // Slightly weaker than the picture: an opacity of 255 becomes 255 * 221 >> 8 = 220.
  const MColor color = GetReadableColor(GetBandColor(index), drawer).Faded(opacity * 221 >> 8);
  const MColor handleColor = isPointedAt ? color : color.Faded(kRestingHandleOpacity);
  for (const Handle& handle : PlaceHandles(drawer, index, point)) {
    for (const MRect& part : {handle.bar, handle.knob}) drawer.FillRectangle(part, handleColor, MColorOp::Alphablend);
  }

  const MRect disc = PlaceDisc(index, point);
  // A faded disc would let the curve through, which runs below most bands that are off, and strikes out their numbers.
  if (!point.enabled) {
    const MColor ground = drawer.GetColor(MStdColor::Text).GetContrastColor();
    // One pixel smaller than the disc, so that the ground does not show around its rim.
    drawer.FillCircle(ToPixel(point), disc.Width() / 2 - 1, ground.Faded(drawer.GetStateMetric()),
                      MColorOp::Alphablend);
  }
  // The same test as in GetRadius, so the size of the disc fits whichever way it is drawn.
  if (const MBitmap& image = GetBandPointImage(index, *GetEditor()); image.GetWidth() > 0) {
    drawer.BitBlt(disc, image, {}, opacity, MColorOp::Alphablend);
  } else {
    drawer.FillCircle(ToPixel(point), disc.Width() / 2, color, MColorOp::Alphablend);
    // Numbers start at 1 for the user, while indices start at 0.
    drawer.AlignedTextOut(*drawer.GetFont(MStdFont::Small), disc, MString::FromInt64(index + 1),
                          MTextCenter | MTextMiddle | MTextSingleLine, {255, 255, 255, opacity}, MColorOp::Alphablend);
  }
}

// Relies on a drag being under way, as m_dragged decides which value is shown; Paint calls it only
// then.
MString MPullPointGraph::GetDragText(const MGraphEditor& editor, const MPullPoint& point) const {
  switch (m_dragged.part) {
    case Part::Width: return "Q\n" + GetWidthText(m_dragged.index);
    case Part::DynamicGain: return Format("Dynamic gain\n{+0.2} dB", point.dynamicGain);
    default: return editor.GetPointText({point.x, point.y});
  }
}

void MPullPointGraph::FillHelp(MXMLItem& help) {
  AddUsageHelp(help,
               {"<control>Left mouse button</control> can be used to drag a <i>point</i> or <i>point width</i>. Hold "
                "<control>Ctrl</control> for more accuracy. Hold <control>Shift</control> to keep X coordinate and "
                "move just with Y. Press <control>Alt</control> after the mouse button to keep Y coordinate and move "
                "just with X.",
                "<control>Left mouse button double-click</control> enables or disables the point. Where there is "
                "none, it brings in a point that is disabled.",
                "<control>Mouse wheel</control> modifies a <i>point width</i>. Hold <control>Ctrl</control> for more "
                "accuracy."});
}
