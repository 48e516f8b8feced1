/*
 * Turns the points of an envelope into a row of items, each knowing its curve and the x where it
 * ends, and evaluates them. Build first makes plain segments, then gives the smooth types their
 * slopes, which need the neighbouring segments, and finally copies everything into the item list
 * with corners in between. Evaluation finds the item through a cursor that moves forward and is
 * shared by single values and fills; only SetPosition takes it back. The ends must therefore
 * ascend.
 */
#include "dsp/curves/MEnvelopeComputer.h"

#include <algorithm>
#include <cmath>

#include "core/MException.h"
#include "core/rounding.h"
#include "dsp/curves/MEnvelope.h"
#include "dsp/curves/MEnvelopeItems.h"

namespace {

using Point = MEnvelope::Point;

constexpr double kUnlimited = 1.7e308;
constexpr double kSamePlace = 1e-8;  // points this close make a jump
constexpr double kEqual = 1e-50;

MCurvePosition PositionOf(const Point& point) { return {point.x, point.y}; }

// The slope that a smooth curve takes at a point between its neighbours: level at the lowest of the three and at the
// ends of the envelope.
double AverageSlope(const Point& previous, const Point& point, const Point& next) {
  const double before = point.x - previous.x, after = next.x - point.x;
  if (std::fabs(before) < kEqual || std::fabs(after) < kEqual) return 0;
  if (!(std::min(previous.y, next.y) < point.y - 1e-20)) return 0;
  // The mean of the slopes on both sides: through (0, 0), (1, 1) and (3, 2) it is (0.5 + 1) / 2 =
  // 0.75.
  return ((next.y - point.y) / after + (point.y - previous.y) / before) / 2;
}

// The smooth types need the segments beside them.
bool IsSmooth(const Point& a, const Point& b) {
  if (std::fabs(b.x - a.x) <= kSamePlace) return false;
  return a.type == MEnvelopePointType::Smooth1 || a.type == MEnvelopePointType::Smooth2;
}

// The curve from a to b; a constant for the smooth types.
MEnvelopeComputer::Item::Curve MakeSegment(const Point& a, const Point& b) {
  using Computer = MEnvelopeComputer;
  const MCurvePosition from = PositionOf(a), to = PositionOf(b);
  const Computer::ItemConstant constant(a.y);
  // Holds the old value up to b, where the next segment takes over with the new one: that is the
  // jump.
  if (std::fabs(b.x - a.x) <= kSamePlace) return constant;
  switch (a.type) {
    case MEnvelopePointType::Smooth1:
    // A placeholder that BuildSegments replaces once the neighbours exist.
    case MEnvelopePointType::Smooth2: return constant;
    case MEnvelopePointType::Stairs:
      if (Computer::StepCount(a.c) < 2) return constant;
      return Computer::ItemStairs(from, to, a.c);
    case MEnvelopePointType::Pulses: return Computer::ItemPulses(from, to, a.c);
    case MEnvelopePointType::Saw: return Computer::ItemSaw(from, to, a.c);
    case MEnvelopePointType::Triangles: return Computer::ItemTriangles(from, to, a.c);
    case MEnvelopePointType::Sines: return Computer::ItemSines(from, to, a.c);
    case MEnvelopePointType::Mode1:
    case MEnvelopePointType::Mode2:
    case MEnvelopePointType::Mode3:
    case MEnvelopePointType::Free1:
    case MEnvelopePointType::Double1: break;
    default: throw MException("", "Invalid control point type.", MExceptionGeneral);
  }
  // Comes after the repeating types, which thus keep their own curve even between two equal
  // values.
  if (std::fabs(a.y - b.y) < 1e-20) return constant;
  if (a.IsStraight()) return Computer::ItemLinear(from, to);
  switch (a.type) {
    case MEnvelopePointType::Mode1: return Computer::ItemQuadratic(from, to, a.c);
    case MEnvelopePointType::Mode2: return Computer::ItemFourthOrder(from, to, a.c);
    case MEnvelopePointType::Mode3: return Computer::ItemExponencial(from, to, a.c);
    case MEnvelopePointType::Free1: return Computer::ItemBezier(from, to, a.cx, a.c);
    default: return Computer::ItemDouble(from, to, a.c);
  }
}

// Power curves end upright, and the ones that repeat themselves can be very steep. What goes on from there for a width
// is only as steep as it can be without leaving the envelope's range by more than its height.
double LimitSlope(double slope, double width, const MEnvelope& envelope) {
  // A cubic that is level at one end and has slope s at the other strays by at most 4/27 * s *
  // width. For a height of 1 and a width of 0.1 the limit is 67.5, and 67.5 * 0.1 * 4/27 is just
  // that height. The width must be positive.
  const double steepest = 27.0 / 4 * (envelope.maxY - envelope.minY) / width;
  return std::clamp(slope, -steepest, steepest);
}

// Joins the ends of two segments with a curve that leaves the first and enters the second in their own directions.
MEnvelopeComputer::Item::Curve MakeCorner(const MCurvePosition& from, double slopeFrom, const MCurvePosition& to,
                                          double slopeTo, MEnvelopeSmoothingType type) {
  const double turn = slopeTo - slopeFrom;
  if (type == MEnvelopeSmoothingType::Mode1 && std::fabs(turn) >= kEqual) {
    // Where the two tangents meet.
    const double distance = (from.y - to.y + slopeTo * (to.x - from.x)) / turn;
    // From (0, 0) with slope 1 to (2, 0) with slope -1, the tangents meet at distance 1, in (1,
    // 1). A meeting point outside the two ends would make the curve run back in x, so the cubic
    // takes those cases, as it does parallel tangents.
    if (distance >= 1e-10 && from.x + distance < to.x - 1e-10) {
      const MCurvePosition control{from.x + distance, from.y + slopeFrom * distance};
      return MEnvelopeComputer::ItemBezier(from, control, to);
    }
  }
  return MEnvelopeComputer::ItemCubic(from, slopeFrom, to, slopeTo);
}

// The first sample behind `first` that isInside refuses, or the count. The estimate is right but for rounding.
template <class Inside>
int32_t FindRunEnd(int32_t first, int32_t count, double estimate, Inside isInside) {
  // At least one sample is taken, so Fill advances even if the estimate is useless.
  int32_t end = first + 1;
  // Compared as a double before the cast, since an estimate beyond the range of int32_t could not
  // be converted. The loops below then correct it sample by sample.
  if (estimate > end) end = estimate < count ? static_cast<int32_t>(std::ceil(estimate)) : count;
  while (end > first + 1 && !isInside(end - 1)) --end;
  while (end < count && isInside(end)) ++end;
  return end;
}

}  // namespace

// Defined here and not in the header, because the vectors need the complete Item, which the header
// only declares.
MEnvelopeComputer::MEnvelopeComputer() = default;
MEnvelopeComputer::MEnvelopeComputer(const MEnvelope& envelope) { Build(envelope); }
MEnvelopeComputer::MEnvelopeComputer(const MEnvelopeComputer& other) = default;
MEnvelopeComputer::MEnvelopeComputer(MEnvelopeComputer&& other) noexcept = default;
MEnvelopeComputer& MEnvelopeComputer::operator=(const MEnvelopeComputer& other) = default;
MEnvelopeComputer& MEnvelopeComputer::operator=(MEnvelopeComputer&& other) noexcept = default;
MEnvelopeComputer::~MEnvelopeComputer() = default;

int32_t MEnvelopeComputer::StepCount(double c) {
  // The sign of c has no effect: 0 gives 1, 0.5 and -0.5 give 16, and 1 gives 64.
  return static_cast<int32_t>(std::clamp<int64_t>(RoundHalfUp(64 * c * c), 1, 64));
}

// An x exactly at an end belongs to the next item, and the last item serves everything beyond.
// There must be at least one item; the callers check that.
void MEnvelopeComputer::MoveForward(double x) {
  while (m_items[m_cursor].xEnd <= x && m_cursor + 1 < m_items.size()) ++m_cursor;
}

double MEnvelopeComputer::GetValue(double x) {
  if (m_items.empty()) return 0;
  MoveForward(x);
  // Tells SetPosition where the cursor has been. Passing a smaller x straight to GetValue would
  // lower this while the cursor stays ahead, and a later step back could go unnoticed.
  m_lastX = x;
  return m_items[m_cursor].GetValue(x);
}

void MEnvelopeComputer::SetPosition(double x) {
  if (x >= m_lastX) return;  // never so after a NaN, which leaves the cursor anywhere
  while (m_cursor > 0 && m_items[m_cursor - 1].xEnd > x) --m_cursor;
  m_lastX = x;
}

template <class T>
void MEnvelopeComputer::Fill(T* out, double start, double step, int32_t count) {
  if (m_items.empty()) {
    std::fill_n(out, std::max(count, 0), T(0));
    return;
  }
  for (int32_t k = 0; k < count;) {
    // Computed from k each time instead of added up, so rounding errors do not grow along the
    // block.
    const double position = start + k * step;
    MoveForward(position);
    const Item& item = m_items[m_cursor];
    // One run covers the samples that fall into the same item. With start 0, step 0.25 and an end
    // at 1, samples 0 to 3 belong to it and the run ends at 4.
    const int32_t end =
        m_cursor + 1 == m_items.size()
            ? count
            : FindRunEnd(k, count, (item.xEnd - start) / step, [&](int32_t i) { return start + i * step < item.xEnd; });
    item.Fill(out + k, position, step, end - k);
    k = end;
  }
  m_lastX = start + count * step;
}
// The header's inline functions call Fill from other files, which can't see the template's body,
// so both versions are instantiated here.
template void MEnvelopeComputer::Fill(float*, double, double, int32_t);
template void MEnvelopeComputer::Fill(double*, double, double, int32_t);

void MEnvelopeComputer::Build(const MEnvelope& envelope) {
  // Emptied before anything can throw, so a failed build leaves no items, and with none the value
  // is 0.
  m_items.clear();
  m_cursor = 0;
  m_lastX = envelope.minX;
  m_endX = kUnlimited;

  const int32_t count = envelope.points.Count();
  if (count < 2) {
    const double value = count ? envelope.points[0]->y : (envelope.minY + envelope.maxY) / 2;
    m_items.push_back({kUnlimited, ItemConstant(value)});
    return;
  }
  BuildSegments(envelope);
  RoundCorners(envelope);
}

// Segment i ends at point i, and one more follows the last point.
void MEnvelopeComputer::BuildSegments(const MEnvelope& envelope) {
  const auto& points = envelope.points;
  const int32_t last = points.Count() - 1;
  m_segments.clear();
  m_segments.reserve(last + 2);
  m_segments.push_back({points[0]->x, ItemConstant(points[0]->y)});
  for (int32_t i = 1; i <= last; ++i) m_segments.push_back({points[i]->x, MakeSegment(*points[i - 1], *points[i])});
  m_segments.push_back({kUnlimited, ItemConstant(points[last]->y)});

  // A second pass, since Smooth1 reads the slopes of both neighbours. It runs left to right: a
  // smooth neighbour on the left is already final, while one on the right is still its constant.
  for (int32_t i = 1; i <= last; ++i) {
    const Point &a = *points[i - 1], &b = *points[i];
    if (!IsSmooth(a, b)) continue;
    double slopeA, slopeB;
    if (a.type == MEnvelopePointType::Smooth1) {
      slopeA = m_segments[i - 1].GetSlopeBefore(a.x);
      slopeB = m_segments[i + 1].GetSlopeAfter(b.x);
    } else {
      // At the ends of the envelope the index is held back, so the point is its own neighbour; the
      // zero distance makes AverageSlope return 0.
      slopeA = AverageSlope(*points[std::max(i - 2, 0)], a, b);
      slopeB = AverageSlope(a, b, *points[std::min(i + 1, last)]);
    }
    m_segments[i].curve = ItemCubic(PositionOf(a), LimitSlope(slopeA, b.x - a.x, envelope), PositionOf(b),
                                    LimitSlope(slopeB, b.x - a.x, envelope));
  }
}

void MEnvelopeComputer::RoundCorners(const MEnvelope& envelope) {
  const auto& points = envelope.points;
  const int32_t count = points.Count();
  // Remembers the first x of the latest stretch of zeros: values of 1, 0 and 0 at 0, 0.5 and 1
  // leave 0.5, and any later value other than zero takes that back.
  const auto follow = [&](double x, double value) {
    if (std::fabs(value) >= kEqual) {
      m_endX = kUnlimited;
    } else if (m_endX == kUnlimited) {
      m_endX = x;
    }
  };
  const auto isRound = [&](int32_t i) {
    const Point& point = *points[i];
    // A point beside a jump stays sharp, or the jump would be smeared into a slope.
    if (i > 0 && std::fabs(point.x - points[i - 1]->x) <= kSamePlace) return false;
    if (i + 1 < count && std::fabs(points[i + 1]->x - point.x) <= kSamePlace) return false;
    return std::fabs(point.smoothX1) >= 1e-5 || std::fabs(point.smoothX2) >= 1e-5;
  };

  // Each point adds one segment and at most one corner, and the tail adds one more. Later builds
  // reuse this capacity.
  m_items.reserve(2 * count + 1);
  for (int32_t i = 0; i < count; ++i) {
    const Point& point = *points[i];
    // Read from the uncut segments, so a corner does not depend on how its neighbours were
    // rounded.
    const Item &before = m_segments[i], &after = m_segments[i + 1];
    m_items.push_back(before);
    if (isRound(i)) {
      MCurvePosition from, to;
      envelope.GetSmoothingRange(i, from.x, to.x);
      from.y = before.GetValue(from.x);
      to.y = after.GetValue(to.x);
      // If the point and both ends of the rounding have the same value, there is nothing to round.
      if (std::fabs(from.y - to.y) >= kEqual || std::fabs(from.y - point.y) >= kEqual) {
        // Cuts only the copy in the item list. The segment behind needs no cut: the corner ends at
        // to.x, so the cursor enters that segment there.
        m_items.back().xEnd = from.x;
        const double slopeFrom = LimitSlope(before.GetSlopeBefore(from.x), to.x - from.x, envelope);
        const double slopeTo = LimitSlope(after.GetSlopeAfter(to.x), to.x - from.x, envelope);
        m_items.push_back({to.x, MakeCorner(from, slopeFrom, to, slopeTo, point.smoothingType)});
        follow(to.x, to.y);
      }
    }
    // After the corner's end, so that when both values are 0 the later x is the one kept.
    follow(point.x, point.y);
  }
  m_items.push_back(m_segments[count]);
  // Clearing keeps the memory for the next build.
  m_segments.clear();
}
