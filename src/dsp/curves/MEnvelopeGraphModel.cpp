/*
 * Turns mouse and key events into edits of an envelope and its selection. A left press outside
 * drawing mode chooses a drag by hit test; BeginDrag then records where the moving points start
 * and how far they may go, and OnMove applies the drag until the release ends it. Drawing and
 * erasing keep no drag: they sweep the columns between the last mouse place and the new one.
 * Because handlers compare the event with m_lastX and m_lastY, ProcessEvent updates these after
 * the handler has run. Edits during a stroke or drag go through SetChanged, which posts at once or
 * leaves it to the release, depending on postsChanges.
 */
#include "dsp/curves/MEnvelopeGraphModel.h"

#include <algorithm>
#include <cmath>

#include "core/MRandom.h"
#include "core/rounding.h"

namespace {

using Point = MEnvelope::Point;

constexpr int32_t kPointReach = 5;  // in pixels around the mouse
constexpr int32_t kHandleReach = 4;
constexpr int32_t kSmoothingReach = 8;
constexpr int32_t kCurveReach = 2;
constexpr int32_t kPenWidth = 3;          // what freehand drawing sweeps beside the mouse
constexpr double kFineStep = 0.0001;      // of the range a pixel
constexpr double kCurvatureStep = 0.005;  // a pixel
constexpr int32_t kKeyDelete = 46;
constexpr int32_t kKeyA = 65;
// The enum has a fixed underlying type, so it can hold 13 although no enumerator has that value.
constexpr auto kKeyDown = static_cast<MEnvelopeGraphModel::Input::Kind>(13);

// Keys act when they come up, but the host must not hear of them going down either.
bool UsesKey(const MEnvelope& envelope, const MEnvelopeGraphModel::Input& input) {
  // Delete counts as used while something is selected; otherwise the key is left to the host.
  // Reads the envelope, so the callers hold the lock.
  return input.key == kKeyDelete ? envelope.CountSelected() > 0 : input.key == kKeyA && input.ctrl;
}

// A point fixed in one direction can still be dragged in the other, so both flags are needed.
bool IsFixed(const Point& point) { return point.Has(Point::FixedX) && point.Has(Point::FixedY); }
bool CanDelete(const Point& point) { return !point.Has(Point::FixedX | Point::FixedY | Point::Locked); }

// The columns between the last place of the mouse and a little beyond the new one.
struct Sweep {
  int32_t first, last;
  bool Contains(int32_t column) const { return first <= column && column <= last; }
};
// Leaves out the previous column, so that the point just drawn there survives the next move. From
// 10 to 20 it gives 11 to 23, from 20 to 10 it gives 7 to 19. Callers handle an unmoved mouse
// themselves.
Sweep SweptColumns(int32_t x, int32_t previousX) {
  if (previousX < x) return {previousX + 1, x + kPenWidth};
  return {x - kPenWidth, previousX - 1};
}

}  // namespace

void MEnvelopeGraphModel::NotifyChanged() {
  onChange.Post(&g_EventProcessor, {nullptr, this});
  onParameterChange.Post(&g_EventProcessor, {nullptr, this});
}

// The dragged point belongs to the former envelope, so the drag must not outlive the switch.
void MEnvelopeGraphModel::SetEnvelope(MEnvelope* shown) {
  envelope = shown;
  EndDrag();
}

// Also posts what was held back for the release. m_starts keeps its old pointers until BeginDrag
// clears it, which does no harm while no drag runs.
void MEnvelopeGraphModel::EndDrag() {
  m_drag = Drag::None;
  m_dragged = nullptr;
  PostPending();
}

// The repaint is not held back with the events, so the graph follows the mouse even when the owner
// hears of the change at the release.
void MEnvelopeGraphModel::SetChanged() {
  if (postsChanges) {
    NotifyChanged();
  } else {
    m_hasPending = true;
  }
  Invalidate();
}

bool MEnvelopeGraphModel::PostPending() {
  // The flag is cleared as it is read, so one batch of changes is posted once. The result tells
  // ProcessEvent whether the release had anything to do.
  if (!std::exchange(m_hasPending, false)) return false;
  NotifyChanged();
  return true;
}

// Compares the pointer without following it, so it may be asked about a point that has been
// deleted meanwhile. Callers ask before they touch a point kept from an earlier event.
int32_t MEnvelopeGraphModel::IndexOf(const Point* point) const {
  const auto& points = envelope->points;
  const auto found = std::find(points.begin(), points.end(), point);
  return found == points.end() ? -1 : static_cast<int32_t>(found - points.begin());
}

double MEnvelopeGraphModel::PixelToX(const View& view, int32_t x, bool snap) const {
  const double value = view.x.ToValue(x), range = envelope->maxX - envelope->minX;
  // Grid lines are fractions of the range, so the value is turned into a fraction and back. In a
  // range from 0 to 4, 1.1 is 0.275; if that snaps to 0.25, the result is 1.
  return snap ? envelope->minX + SnapToGrid(view.gridX, (value - envelope->minX) / range) * range : value;
}

double MEnvelopeGraphModel::PixelToY(const View& view, int32_t y, bool snap) const {
  const double value = view.y.ToValue(y), range = envelope->maxY - envelope->minY;
  return snap ? envelope->minY + SnapToGrid(view.gridY, (value - envelope->minY) / range) * range : value;
}

// --- What lies under the mouse

int32_t MEnvelopeGraphModel::HitTestPoint(const View& view, int32_t x, int32_t y) {
  // Callers such as OnLeftDown and DeletePointAt hold the lock already, so it must be one that the
  // same thread can take again.
  MLockGuard guard(lock);
  const auto& points = envelope->points;
  for (int32_t i = 0; i < points.Count(); ++i) {
    // The reach is a square, and where points overlap the one with the lowest index wins. At a
    // zoom of 1.5 the 5 pixels become 7, as Zoomed truncates.
    if (std::abs(view.Column(points[i]->x) - x) <= view.Zoomed(kPointReach) &&
        std::abs(view.Row(points[i]->y) - y) <= view.Zoomed(kPointReach)) {
      return i;
    }
  }
  return -1;
}

// The segment needs a point after it. A handle off the curve sits where cx and c put it between
// the two points: -1 is at the first, 0 in the middle, 1 at the second. Between (0, 0) and (10,
// 4), cx = 0.5 and c = -0.5 give (7.5, 1). DragCurvature does the reverse, so the two formulas
// must change together.
void MEnvelopeGraphModel::ComputeCurvatureHandle(const MEnvelope& envelope, MEnvelopeComputer& computer,
                                                 int32_t segment, double& x, double& y) {
  const Point &a = *envelope.points[segment], &b = *envelope.points[segment + 1];
  if (!a.HasHandleOnCurve()) {
    x = ((1 - a.cx) * a.x + (1 + a.cx) * b.x) / 2;
    y = ((1 + a.c) * b.y + (1 - a.c) * a.y) / 2;
  } else if (std::fabs(b.x - a.x) < 0.00001) {
    // On a practically vertical segment the curve has no single value at x, so the handle goes
    // halfway up.
    x = a.x;
    y = (a.y + b.y) / 2;
  } else {
    x = (a.x + b.x) / 2;
    y = computer.GetValueAt(x);
  }
}

int32_t MEnvelopeGraphModel::HitTestCurvatureHandle(const View& view, int32_t x, int32_t y) {
  MLockGuard guard(lock);
  MEnvelopeComputer computer(*envelope);
  for (int32_t i = 0; i + 1 < envelope->points.Count(); ++i) {
    // A segment that uses neither value has no handle to hit.
    if (!envelope->points[i]->UsesCx() && !envelope->points[i]->UsesC()) continue;
    double handleX, handleY;
    ComputeCurvatureHandle(*envelope, computer, i, handleX, handleY);
    if (std::abs(view.Column(handleX) - x) <= view.Zoomed(kHandleReach) &&
        std::abs(view.Row(handleY) - y) <= view.Zoomed(kHandleReach))
      return i;
  }
  return -1;
}

int32_t MEnvelopeGraphModel::HitTestSmoothingHandle(const View& view, int32_t x, int32_t y, bool* isLeft) {
  MLockGuard guard(lock);
  const auto& points = envelope->points;
  // A lone point has no corner to round.
  for (int32_t i = 0; i < points.Count() && points.Count() > 1; ++i) {
    if (std::abs(view.Row(points[i]->y) - y) > view.Zoomed(kPointReach)) continue;
    const int32_t column = view.Column(points[i]->x);
    double start, end;
    envelope->GetSmoothingRange(i, start, end);
    // The mouse hits when it is near the point's column or anywhere within the rounded stretch,
    // however wide that is. The row is compared with the point's own height, not with the curve's.
    if (std::abs(column - x) > view.Zoomed(kSmoothingReach) && (x < view.Column(start) || x > view.Column(end)))
      continue;
    // Written on a hit alone, so callers must look at the index first. The point's own column
    // counts as right.
    if (isLeft) *isLeft = x < column;
    return i;
  }
  return -1;
}

int32_t MEnvelopeGraphModel::HitTestCurve(const View& view, int32_t x, int32_t y) {
  MLockGuard guard(lock);
  const double position = view.x.ToValue(x);
  // Measures the vertical distance in the mouse's column, so a steep curve is harder to hit from
  // the side.
  if (std::abs(view.Row(envelope->GetValueAt(position)) - y) > view.Zoomed(kCurveReach)) return -1;
  const int32_t segment = envelope->FindSegment(position);
  // Beyond the last point there is no second end, and so no segment.
  return segment < envelope->points.Count() - 1 ? segment : -1;
}

// Points go before the handles near them, and those before the curve.
MEnvelopeGraphModel::Hit MEnvelopeGraphModel::HitTest(const View& view, int32_t x, int32_t y) {
  const auto& points = envelope->points;
  // Covers the -1 of a miss as well, so the index is not used before it is checked.
  const auto isFree = [&](int32_t i) { return i >= 0 && !points[i]->Has(Point::Locked); };
  // A locked or wholly fixed point doesn't end the search: the handles and the curve near it can
  // still be hit.
  if (const int32_t i = HitTestPoint(view, x, y); isFree(i) && !IsFixed(*points[i])) {
    const bool isSelection = points[i]->Has(Point::Selected) && envelope->CountSelected() > 1;
    return {isSelection ? Drag::Selection : Drag::Point, i};
  }
  if (const int32_t i = HitTestCurvatureHandle(view, x, y); isFree(i)) return {Drag::Curvature, i};
  bool isLeft;
  if (const int32_t i = HitTestSmoothingHandle(view, x, y, &isLeft); isFree(i)) {
    return {isLeft ? Drag::SmoothingLeft : Drag::SmoothingRight, i};
  }
  // Dragging a segment moves both of its ends, so neither may be locked.
  if (const int32_t i = HitTestCurve(view, x, y); isFree(i) && isFree(i + 1)) return {Drag::Segment, i};
  return {Drag::Rectangle, -1};
}

std::optional<MStdCursor> MEnvelopeGraphModel::GetCursorAt(const View& view, const Input& mouse) {
  MLockGuard guard(lock);
  Drag drag = m_drag;
  if (drag == Drag::None) {
    // An empty answer leaves the cursor to the caller. A running drag doesn't get here and keeps
    // its cursor whatever lies under the mouse.
    if (mouse.alt) return {};
    if (envelope->drawingMode) return MStdCursor::Pen;
    drag = HitTest(view, mouse.x, mouse.y).drag;
    if (drag == Drag::Rectangle && mouse.ctrl) return MStdCursor::Pen;
  }
  switch (drag) {
    case Drag::Point:
    case Drag::Selection: return MStdCursor::Move;
    case Drag::Curvature: return MStdCursor::Link;
    case Drag::Segment: return MStdCursor::ArrowUD;
    case Drag::SmoothingLeft:
    case Drag::SmoothingRight: return MStdCursor::ArrowLR;
    default: return MStdCursor::Arrow;
  }
}

// The corners are in the envelope's units and may lie in either order, as the mouse can go any
// way. Answers false unless a rectangle is being dragged, so OnLeftUp has to ask before it resets
// m_drag.
bool MEnvelopeGraphModel::IsInRectangle(const Point& point) const {
  const auto isBetween = [](double value, double a, double b) {
    return value >= std::min(a, b) - 1e-50 && value <= std::max(a, b) + 1e-50;
  };
  return m_drag == Drag::Rectangle && isBetween(point.x, m_from.x, m_to.x) && isBetween(point.y, m_from.y, m_to.y);
}

// --- Events

bool MEnvelopeGraphModel::ProcessEvent(const View& view, const Input& input) {
  bool isHandled = false;
  if (input.kind == kKeyDown) {
    MLockGuard guard(lock);
    return UsesKey(*envelope, input);
  }
  switch (input.kind) {
    case Input::LeftDown: isHandled = OnLeftDown(view, input); break;
    case Input::RightDown:
      isHandled = input.ctrl;
      // Passing the same column twice means that there is no stroke yet.
      if (isHandled) ErasePoints(view, input.x, input.x);
      break;
    case Input::MiddleDown:
      isHandled = true;
      DrawAt(view, input.x, input.y, input.x);
      break;
    case Input::LeftUp: return OnLeftUp(input);
    // With a modifier the release ends an erasing stroke instead of opening the menu.
    case Input::RightUp: return input.shift || input.ctrl ? PostPending() : OnRightUp(view, input);
    case Input::MiddleUp: return PostPending();
    case Input::DoubleClick: isHandled = OnDoubleClick(view, input); break;
    case Input::Move:
      isHandled = true;
      OnMove(view, input);
      break;
    case Input::Wheel: return OnWheel(view, input);
    case Input::KeyUp: return OnKeyUp(input);
  }
  // Releases, wheel and keys have returned by now, so they leave the last mouse place as it was.
  if (isHandled) {
    m_lastX = input.x;
    m_lastY = input.y;
  }
  return isHandled;
}

bool MEnvelopeGraphModel::OnLeftDown(const View& view, const Input& input) {
  m_hasPending = false;
  if (postsChanges) NotifyChanged();
  m_drag = Drag::None;
  if (!view.Contains(input.x, input.y)) return false;
  if (input.ctrl || envelope->drawingMode) {
    // No drag begins here. OnMove goes on drawing because m_drag is None while the button is down.
    DrawAt(view, input.x, input.y, input.x);
    return true;
  }
  MLockGuard guard(lock);
  const Hit hit = HitTest(view, input.x, input.y);
  if (hit.drag == Drag::Rectangle) {
    m_drag = hit.drag;
    m_from = m_to = {view.x.ToValue(input.x), view.y.ToValue(input.y)};
    // With shift the new rectangle adds to the selection, both here and at the release.
    if (!input.shift) envelope->DeselectAll();
    Invalidate();
  } else {
    BeginDrag(hit.drag, envelope->points[hit.index]);
  }
  return true;
}

bool MEnvelopeGraphModel::OnLeftUp(const Input& input) {
  // Must be read before the reset below, as the result depends on it.
  const bool wasDragging = m_drag != Drag::None;
  if (m_drag == Drag::Rectangle) {
    MLockGuard guard(lock);
    for (Point* point : envelope->points) {
      if (IsInRectangle(*point)) {
        point->Set(Point::Selected, true);
      } else if (!input.shift) {
        point->Set(Point::Selected, false);
      }
    }
    Invalidate();
  }
  m_drag = Drag::None;
  // PostPending has to come first: behind wasDragging it would be skipped after a drag, and the
  // held-back changes would stay unposted.
  return PostPending() || wasDragging;
}

bool MEnvelopeGraphModel::OnRightUp(const View& view, const Input& input) {
  PointList points;
  bool showInsert = true;
  {
    MLockGuard guard(lock);
    const auto& all = envelope->points;
    // Same order as HitTest, but locked and fixed points count too, so the menu can be opened for
    // them.
    const int32_t point = HitTestPoint(view, input.x, input.y);
    if (envelope->drawingMode) {
      GetSelectedOrAllPoints(points);
    } else if (point >= 0) {
      showInsert = false;
      if (all[point]->Has(Point::Selected) && envelope->CountSelected() > 1) {
        GetSelectedOrAllPoints(points);
      } else {
        points.Append(all[point]);
      }
    } else if (const int32_t handle = HitTestCurvatureHandle(view, input.x, input.y); handle >= 0) {
      points.Append(all[handle]);
    } else if (const int32_t corner = HitTestSmoothingHandle(view, input.x, input.y); corner >= 0) {
      points.Append(all[corner]);
    } else if (const int32_t segment = HitTestCurve(view, input.x, input.y); segment >= 0) {
      points.Append(all[segment]);
      // A segment stands for both of its ends.
      points.Append(all[segment + 1]);
    } else {
      GetSelectedOrAllPoints(points);
    }
  }
  // The lock has been given back before the menu opens, so others can change the envelope
  // meanwhile. That is why the menu's actions look the points up again.
  ShowContextMenu(view, input, points, showInsert);
  return true;
}

bool MEnvelopeGraphModel::OnDoubleClick(const View& view, const Input& input) {
  if (!view.Contains(input.x, input.y)) return false;
  // Fails for a point that can't be deleted or when minPointCount is reached; the double click
  // then goes on to the handles.
  if (DeletePointAt(view, input.x, input.y)) return true;
  {
    MLockGuard guard(lock);
    const auto& points = envelope->points;
    const int32_t handle = HitTestCurvatureHandle(view, input.x, input.y);
    const int32_t corner = HitTestSmoothingHandle(view, input.x, input.y);
    if (handle >= 0 && !points[handle]->Has(Point::Locked)) {
      // A reset handle is back in the middle of its segment.
      points[handle]->cx = points[handle]->c = 0;
    } else if (corner >= 0 && !points[corner]->Has(Point::Locked)) {
      points[corner]->smoothX1 = points[corner]->smoothX2 = 0;
    } else {
      envelope->DeselectAll();
      // The new point can be dragged at once.
      if (Point* added = AddPointAt(view, input.x, input.y, 0)) BeginDrag(Drag::Point, added);
      // AddPointAt has already reported the change; the code below does so for the resets.
      return true;
    }
  }
  NotifyChanged();
  Invalidate();
  return true;
}

void MEnvelopeGraphModel::OnMove(const View& view, const Input& input) {
  if (m_drag == Drag::None) {
    if (input.middlePressed || (input.leftPressed && (envelope->drawingMode || input.ctrl))) {
      // Passing the last column lets one event cover the columns that a fast mouse skipped.
      DrawAt(view, input.x, input.y, m_lastX);
    } else if (input.ctrl && input.rightPressed) {
      ErasePoints(view, input.x, m_lastX);
    }
    return;
  }
  MLockGuard guard(lock);
  if (m_drag == Drag::Rectangle) {
    m_to = {view.x.ToValue(input.x), view.y.ToValue(input.y)};
    Invalidate();
    return;
  }
  // The point is looked up before it is used, since it may have been deleted since the last event.
  const int32_t index = IndexOf(m_dragged);
  const bool isSegment = m_drag == Drag::Curvature || m_drag == Drag::Segment;
  if (index < 0 || (isSegment && index + 1 >= envelope->points.Count())) {
    // Somebody else took the point away.
    m_drag = Drag::None;
    return;
  }
  switch (m_drag) {
    case Drag::Curvature: DragCurvature(view, input, *m_dragged, *envelope->points[index + 1]); break;
    case Drag::Segment: DragSegment(view, input); break;
    case Drag::SmoothingLeft:
    case Drag::SmoothingRight: DragSmoothing(view, input, index); break;
    default:
      // The flags may have changed since the drag began. Then nothing moves and nothing is posted.
      if (IsFixed(*m_dragged) || m_dragged->Has(Point::Locked)) return;
      DragPoints(view, input);
  }
  SetChanged();
}

void MEnvelopeGraphModel::BeginDrag(Drag drag, Point* dragged) {
  m_drag = drag;
  m_dragged = dragged;
  m_starts.clear();
  m_way = {};
  // Starts with the whole range both ways and is narrowed by the points that move. Zero stays
  // within the limits, so staying put is allowed.
  m_leastWay = {envelope->minX - envelope->maxX, envelope->minY - envelope->maxY};
  m_mostWay = {-m_leastWay.x, -m_leastWay.y};

  const auto& points = envelope->points;
  const int32_t index = IndexOf(dragged);
  const auto isMoved = [&](int32_t i) {
    const bool belongs = (drag == Drag::Selection && points[i]->Has(Point::Selected)) ||
                         (drag == Drag::Segment && i == index + 1) || i == index;
    // Locked points stay behind even when they are selected.
    return belongs && !points[i]->Has(Point::Locked);
  };
  const auto isMovedAcross = [&](int32_t i) { return isMoved(i) && !points[i]->Has(Point::FixedX); };
  // Narrows the common way so that no point leaves its bounds. With a range from 0 to 1 and points
  // at 0.2 and 0.7, least becomes -0.2 through the first and most 0.3 through the second, so the
  // group can go from -0.2 to 0.3.
  const auto limit = [](double& least, double& most, double value, double low, double high) {
    least = std::clamp(low - value, least, 0.0);
    most = std::clamp(high - value, 0.0, most);
  };
  for (int32_t i = 0; i < points.Count(); ++i) {
    if (!isMoved(i)) continue;
    const MCurvePosition at = {points[i]->x, points[i]->y};
    m_starts.push_back({points[i], at});
    if (!points[i]->Has(Point::FixedY)) limit(m_leastWay.y, m_mostWay.y, at.y, envelope->minY, envelope->maxY);
    if (points[i]->Has(Point::FixedX)) continue;
    // A neighbour that moves sideways too is no obstacle, as the distance stays the same. One that
    // stays stops the point at its x; without a neighbour the edge of the range does.
    const bool hasLeft = i > 0 && !isMovedAcross(i - 1), hasRight = i + 1 < points.Count() && !isMovedAcross(i + 1);
    limit(m_leastWay.x, m_mostWay.x, at.x, hasLeft ? points[i - 1]->x : envelope->minX,
          hasRight ? points[i + 1]->x : envelope->maxX);
  }
}

// Places the points from where they started, so a call replaces the one before instead of adding
// to it, and an empty way puts them back. Limits are not applied here: DragPoints clamps the way
// itself, while DragSegment passes it on unclamped.
void MEnvelopeGraphModel::MoveDragged(MCurvePosition way) {
  m_way = way;
  for (const auto& [point, at] : m_starts) {
    // Must precede any use of the point, which may be gone by now.
    if (IndexOf(point) < 0) continue;
    if (!point->Has(Point::FixedX)) point->x = at.x + way.x;
    if (!point->Has(Point::FixedY)) point->y = at.y + way.y;
  }
  envelope->Validate();
}

// The selection keeps its shape: when one of its points can't go on, none does.
void MEnvelopeGraphModel::DragPoints(const View& view, const Input& input) {
  MCurvePosition way = m_way;
  if (input.shift) {
    // Fine moves are relative and ignore the grid: 100 pixels are one hundredth of the range.
    way.x += (input.x - m_lastX) * kFineStep * (envelope->maxX - envelope->minX);
    way.y += (m_lastY - input.y) * kFineStep * (envelope->maxY - envelope->minY);
  } else {
    // The way so far plus what is missing to the mouse is the whole way from the start. A point
    // that started at 2 and stands at 3 has gone 1; with the mouse at 3.5 the way becomes 1.5.
    way.x += PixelToX(view, input.x, envelope->snapToGridX) - m_dragged->x;
    way.y += PixelToY(view, input.y, envelope->snapToGridY) - m_dragged->y;
  }
  // The clamped way is what gets stored, so the points respond at once when the mouse turns back.
  // A dragged point that is fixed in one direction holds the whole selection in it.
  MoveDragged({m_dragged->Has(Point::FixedX) ? 0 : std::clamp(way.x, m_leastWay.x, m_mostWay.x),
               m_dragged->Has(Point::FixedY) ? 0 : std::clamp(way.y, m_leastWay.y, m_mostWay.y)});
}

void MEnvelopeGraphModel::DragCurvature(const View& view, const Input& input, Point& a, const Point& b) {
  if (a.HasHandleOnCurve()) {
    // The curve goes where the mouse goes.
    const double up = (m_lastY - input.y) * kCurvatureStep;
    if (a.UsesCx()) a.cx += (m_lastX - input.x) * kCurvatureStep;
    // The sign depends on whether the segment rises or falls, so that the curve goes up with the
    // mouse in both. From the middle to either end takes 200 pixels.
    if (a.UsesC()) a.c += b.y > a.y ? -up : up;
  } else {
    // The handle itself does, unless the points leave it no room.
    if (a.UsesCx() && b.x != a.x) a.cx = 2 * (view.x.ToValue(input.x) - a.x) / (b.x - a.x) - 1;
    if (a.UsesC() && b.y != a.y) a.c = 2 * (view.y.ToValue(input.y) - a.y) / (b.y - a.y) - 1;
  }
  // The mouse can go beyond the points, which would give values outside -1 to 1.
  a.cx = std::clamp(a.cx, -1.0, 1.0);
  a.c = std::clamp(a.c, -1.0, 1.0);
}

// Moves both points so that the curve passes through the mouse. One that is at the edge stays there, and the other goes
// on.
void MEnvelopeGraphModel::DragSegment(const View& view, const Input& input) {
  const double height = envelope->maxY - envelope->minY;
  if (input.ctrl) return MoveDragged({0, m_way.y + (m_lastY - input.y) * kFineStep * height});

  const double x = PixelToX(view, input.x, envelope->snapToGridX);
  // Outside the range the curve could never reach the mouse, and the search below would have no
  // goal.
  const double y = std::clamp(PixelToY(view, input.y, envelope->snapToGridY), envelope->minY, envelope->maxY);
  // Back to the start first, so that the gap to the mouse is measured on the curve as it was when
  // the drag began.
  MoveDragged({});
  // Right at once when both ends can go the whole way, as the curve then shifts as one.
  MoveDragged({0, y - envelope->GetValueAt(x)});
  const double tolerance = height / 1000;
  if (std::fabs(envelope->GetValueAt(x) - y) < tolerance) return;
  // Otherwise one end may be held back and the curve rises less than the way. Halving finds the
  // way, provided that the curve doesn't fall as the way grows. The interval shrinks from twice
  // the height to a thousandth of it in 11 rounds.
  for (double low = -height, high = height; high - low > tolerance;) {
    const double middle = (low + high) / 2;
    MoveDragged({0, middle});
    (envelope->GetValueAt(x) < y ? low : high) = middle;
  }
}

void MEnvelopeGraphModel::DragSmoothing(const View& view, const Input& input, int32_t index) {
  Point& point = *envelope->points[index];
  double left, right;
  envelope->GetSmoothingBounds(index, left, right);
  const bool isLeft = m_drag == Drag::SmoothingLeft;
  const double bound = isLeft ? left : right;
  // There is no room on this side, and the division below would be by zero.
  if (bound == point.x) return;
  double& smoothing = isLeft ? point.smoothX1 : point.smoothX2;
  // The share of the way from the point to the bound, the same for both sides since the signs
  // cancel. With the point at 4, the left bound at 2 and the mouse at 3.5 it is 0.25. Across the
  // point it is negative and becomes 0.
  smoothing = std::clamp((view.x.ToValue(input.x) - point.x) / (bound - point.x), 0.0, 1.0);
  if (point.Has(Point::LockSides)) point.smoothX1 = point.smoothX2 = smoothing;
}

bool MEnvelopeGraphModel::OnWheel(const View& view, const Input& input) {
  MLockGuard guard(lock);
  const int32_t index = envelope->drawingMode ? -1 : HitTestSmoothingHandle(view, input.x, input.y);
  if (index < 0) return false;
  const Point* hit = envelope->points[index];
  for (Point* point : envelope->points) {
    // A selected corner takes the other selected ones along; an unselected one changes alone.
    if (point != hit && !(hit->Has(Point::Selected) && point->Has(Point::Selected))) continue;
    point->smoothX1 = std::clamp(point->smoothX1 + 0.05 * input.wheelSteps, 0.0, 1.0);
    point->smoothX2 = std::clamp(point->smoothX2 + 0.05 * input.wheelSteps, 0.0, 1.0);
    if (point->Has(Point::LockSides)) point->smoothX2 = point->smoothX1;
  }
  // Posted directly, whatever postsChanges says, since a wheel has no release that would do it
  // later.
  NotifyChanged();
  Invalidate();
  return true;
}

bool MEnvelopeGraphModel::OnKeyUp(const Input& input) {
  MLockGuard guard(lock);
  if (!UsesKey(*envelope, input)) return false;
  if (input.key == kKeyDelete) {
    envelope->DeleteSelected();
    NotifyChanged();
  } else {
    // Selecting is repainted but not posted, as the curve stays the same.
    envelope->SelectAll();
  }
  Invalidate();
  return true;
}

// --- Changes

Point* MEnvelopeGraphModel::AddPointAt(const View& view, int32_t x, int32_t y, int32_t direction) {
  MLockGuard guard(lock);
  auto& points = envelope->points;
  if (points.Count() >= maxPointCount) return nullptr;
  auto added =
      std::make_unique<Point>(PixelToX(view, x, envelope->snapToGridX), PixelToY(view, y, envelope->snapToGridY));
  // Goes behind points at the same x, and keeps the list in order.
  int32_t index = 0;
  while (index < points.Count() && points[index]->x <= added->x) ++index;
  if (!points.IsEmpty()) {
    // It continues the curve as it is.
    const Point& model = *points[std::max(index - 1, 0)];
    // Takes after the point to its left, or after the first one when it becomes the leftmost.
    added->type = model.type;
    added->smoothingType = model.smoothingType;
    added->Set(Point::LockSides, model.Has(Point::LockSides));
    added->Set(Point::Proportional, model.Has(Point::Proportional));
  }
  Point* point = added.get();
  // Inserted before the release, so that the point still has an owner if the insertion throws.
  points.Insert(index, point);
  added.release();
  envelope->Validate();
  // Validate may have moved or removed the point, so the old index no longer counts.
  index = IndexOf(point);
  if (index >= 0 && direction != 0) ThinOut(view, x, y, index, direction < 0 ? -1 : 1);
  SetChanged();
  return index < 0 ? nullptr : point;
}

// Freehand strokes need no point on the straight line between its neighbours.
void MEnvelopeGraphModel::ThinOut(const View& view, int32_t x, int32_t y, int32_t index, int32_t side) {
  auto& points = envelope->points;
  // Looks towards where the mouse came from: near is the last point of the stroke, far the one
  // before it.
  const int32_t near = index + side, far = near + side;
  // When far is in the list, so is near, which lies between it and the new point.
  if (far < 0 || far >= points.Count() || !CanDelete(*points[near])) return;
  const double farX = view.x.ToPixel(points[far]->x), farY = view.y.ToPixel(points[far]->y);
  const double nearX = view.x.ToPixel(points[near]->x), nearY = view.y.ToPixel(points[near]->y);
  // A vertical line would divide by zero.
  if (farX == x) return;
  // The row of the straight line in near's column. With far at (0, 90), the new point at (10, 100)
  // and near in column 4 it is 94, so near goes if its row lies between 93.5 and 94.5.
  const double line = farY + (y - farY) * (nearX - farX) / (x - farX);
  if (std::fabs(nearY - line) <= 0.5) points.Delete(near);
}

bool MEnvelopeGraphModel::DeletePointAt(const View& view, int32_t x, int32_t y) {
  MLockGuard guard(lock);
  auto& points = envelope->points;
  const int32_t index = points.Count() > minPointCount ? HitTestPoint(view, x, y) : -1;
  if (index < 0 || !CanDelete(*points[index])) return false;
  points.Delete(index);
  envelope->Validate();
  SetChanged();
  return true;
}

void MEnvelopeGraphModel::DrawAt(const View& view, int32_t x, int32_t y, int32_t previousX) {
  MLockGuard guard(lock);
  auto& points = envelope->points;
  // A click, or a move straight up or down, clears both sides: column 20 gives 17 to 23.
  Sweep sweep = x == previousX ? Sweep{x - kPenWidth, x + kPenWidth} : SweptColumns(x, previousX);
  if (envelope->snapToGridX) {
    // Reaches one pixel past the snapped columns, so that points on the grid lines are found
    // despite rounding.
    sweep.first = view.Column(PixelToX(view, sweep.first, true)) - 1;
    sweep.last = view.Column(PixelToX(view, sweep.last, true)) + 1;
  }
  sweep.first = std::max(sweep.first, View::Limit(RoundHalfUp(view.x.ToPixel(envelope->minX))));
  sweep.last = std::min(sweep.last, View::Limit(RoundHalfUp(view.x.ToPixel(envelope->maxX))));

  const double value = PixelToY(view, y, envelope->snapToGridY);
  bool isOccupied = false;
  // Goes backwards, so that deleting doesn't shift the points still to come.
  for (int32_t i = points.Count() - 1; i >= 0; --i) {
    Point& point = *points[i];
    if (!sweep.Contains(view.Column(point.x))) continue;
    // Without a grid the stroke replaces the old points. With one they stay and take the new
    // height below.
    if (CanDelete(point) && !envelope->snapToGridX) {
      points.Delete(i);
      continue;
    }
    // A point that stays takes the place of a new one, even if it is fixed or locked and keeps its
    // height.
    isOccupied = true;
    if (!point.Has(Point::FixedY | Point::Locked)) point.y = value;
  }
  envelope->Validate();
  envelope->RemoveDuplicatePoints();
  SetChanged();
  // Turns the move into the way the mouse came from: 10 to 20 gives -10, so the left is thinned
  // out. A click gives 0 and thins out nothing.
  if (!isOccupied) AddPointAt(view, x, y, previousX - x);
}

void MEnvelopeGraphModel::ErasePoints(const View& view, int32_t x, int32_t previousX) {
  MLockGuard guard(lock);
  auto& points = envelope->points;
  const Sweep sweep = x == previousX ? Sweep{x, x + kPenWidth} : SweptColumns(x, previousX);
  const int32_t count = points.Count();
  for (int32_t i = count - 1; i >= 0; --i) {
    if (sweep.Contains(view.Column(points[i]->x)) && CanDelete(*points[i])) points.Delete(i);
  }
  // A stroke that hits nothing posts nothing.
  if (points.Count() == count) return;
  envelope->Validate();
  SetChanged();
}

// --- The menu

void MEnvelopeGraphModel::GetSelectedOrAllPoints(PointList& points) {
  MLockGuard guard(lock);
  const bool all = envelope->CountSelected() == 0;
  for (Point* point : envelope->points) {
    if (all || point->Has(Point::Selected)) points.Append(point);
  }
}

void MEnvelopeGraphModel::Distribute(const PointList& points) {
  const int32_t count = points.Count();
  if (count < 3) return;
  {
    MLockGuard guard(lock);
    // The spacing depends on the count and on both ends, so if one point is gone, nothing is moved
    // at all.
    for (const Point* point : points)
      if (IndexOf(point) < 0) return;
    // The first and the last keep their places, so the list must run from left to right. Points at
    // 0, 1 and 10 become 0, 5 and 10.
    const double first = points[0]->x, step = (points[count - 1]->x - first) / (count - 1);
    for (int32_t i = 1; i < count - 1; ++i) points[i]->x = first + i * step;
    // The others may lie between them now.
    envelope->SortPoints();
    envelope->Validate();
  }
  NotifyChanged();
  Invalidate();
}

void MEnvelopeGraphModel::Randomize(const PointList& points) {
  const double range = (envelope->maxY - envelope->minY) * 0.1;
  ChangePoints(points, [range](Point& point) {
    // The low 15 bits less 0x3fff run from -16383 to 16384, so a point moves by at most a tenth of
    // the range either way.
    point.y += range * (static_cast<int32_t>(MRandom::Next() & 0x7fff) - 0x3fff) / 16384;
  });
}

void MEnvelopeGraphModel::ClearPoints(const PointList& points) {
  {
    MLockGuard guard(lock);
    for (const Point* point : points) {
      const int32_t index = IndexOf(point);
      // The index is looked up for each point, as deletions shift it, and checked first, so that a
      // deleted point isn't read.
      if (index >= 0 && !point->Has(Point::FixedX | Point::FixedY)) envelope->points.Delete(index);
    }
  }
  NotifyChanged();
  Invalidate();
}

MStepSequence& MEnvelopeGraphModel::GetSteps() {
  // A count of -1 means that no steps exist yet. All the values are filled, not just the first 8,
  // so that steps added later start at the base too.
  if (m_steps.count < 0) {
    m_steps.count = 8;
    std::fill(std::begin(m_steps.values), std::end(m_steps.values), static_cast<float>(baseValue));
  }
  return m_steps;
}

void MEnvelopeGraphModel::BuildFromSteps() {
  const MStepSequence& steps = GetSteps();
  {
    MLockGuard guard(lock);
    // Also removes points that a drag may still hold; it finds out through IndexOf.
    envelope->points.Clear();
    for (int32_t i = 0; i < steps.count; ++i) {
      // A point stands at the start of its step: 4 steps from 0 to 1 give 0, 0.25, 0.5 and 0.75.
      // With no steps the loop doesn't run, so nothing is divided by zero.
      const double x = envelope->minX + (envelope->maxX - envelope->minX) * i / steps.count;
      auto point = std::make_unique<Point>(x, steps.values[i]);
      point->type = MEnvelopePointType::Stairs;
      envelope->points.Append(std::move(point));
    }
    envelope->Validate();
  }
  NotifyChanged();
  Invalidate();
}
