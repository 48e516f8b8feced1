#include "dsp/curves/MEnvelopeComputer.h"

#include <algorithm>
#include <cmath>

#include "core/rounding.h"
#include "dsp/curves/MEnvelope.h"
#include "dsp/curves/MEnvelopeItems.h"

namespace {

using Point = MEnvelope::Point;

constexpr double kUnlimited = 1.7e308;
constexpr double kSamePlace = 1e-8;  // points this close make a jump
constexpr double kEqual = 1e-50;

MCurvePosition PositionOf(const Point& point) { return {point.x, point.y}; }

// Wide enough to change an x of any size.
double SlopeStep(double x) { return 1e-10 * std::max(1.0, std::fabs(x)); }

// The slope that a smooth curve takes at a point between its neighbours: level at the lowest of the three and at the
// ends of the envelope.
double AverageSlope(const Point& previous, const Point& point, const Point& next) {
  const double before = point.x - previous.x, after = next.x - point.x;
  if (std::fabs(before) < kEqual || std::fabs(after) < kEqual) return 0;
  if (!(std::min(previous.y, next.y) < point.y - 1e-20)) return 0;
  return ((next.y - point.y) / after + (point.y - previous.y) / before) / 2;
}

// The curve from a to b. Null for the smooth types, which need the segments beside them.
std::unique_ptr<MEnvelopeComputer::Item> NewSegment(const Point& a, const Point& b) {
  using Computer = MEnvelopeComputer;
  const MCurvePosition from = PositionOf(a), to = PositionOf(b);
  const auto constant = [&] { return std::make_unique<Computer::ItemConstant>(b.x, a.y); };
  if (std::fabs(b.x - a.x) <= kSamePlace) return constant();
  switch (a.type) {
    case MEnvelopePointType::Smooth1:
    case MEnvelopePointType::Smooth2: return nullptr;
    case MEnvelopePointType::Stairs:
      if (Computer::StepCount(a.c) < 2) return constant();
      return std::make_unique<Computer::ItemStairs>(from, to, a.c);
    case MEnvelopePointType::Pulses: return std::make_unique<Computer::ItemPulses>(from, to, a.c);
    case MEnvelopePointType::Saw: return std::make_unique<Computer::ItemSaw>(from, to, a.c);
    case MEnvelopePointType::Triangles: return std::make_unique<Computer::ItemTriangles>(from, to, a.c);
    case MEnvelopePointType::Sines: return std::make_unique<Computer::ItemSines>(from, to, a.c);
    case MEnvelopePointType::Mode1:
    case MEnvelopePointType::Mode2:
    case MEnvelopePointType::Mode3:
    case MEnvelopePointType::Free1:
    case MEnvelopePointType::Double1: break;
    default: throw MException("", "Invalid control point type.", MExceptionGeneral);
  }
  if (std::fabs(a.y - b.y) < 1e-20) return constant();
  if (a.IsStraight()) return std::make_unique<Computer::ItemLinear>(from, to);
  switch (a.type) {
    case MEnvelopePointType::Mode1: return std::make_unique<Computer::ItemQuadratic>(from, to, a.c);
    case MEnvelopePointType::Mode2: return std::make_unique<Computer::ItemFourthOrder>(from, to, a.c);
    case MEnvelopePointType::Mode3: return std::make_unique<Computer::ItemExponencial>(from, to, a.c);
    case MEnvelopePointType::Free1: return std::make_unique<Computer::ItemBezier>(from, to, a.cx, a.c);
    default: return std::make_unique<Computer::ItemDouble>(from, to, a.c);
  }
}

// Joins the ends of two segments with a curve that leaves the first and enters the second in their own directions.
std::unique_ptr<MEnvelopeComputer::Item> NewCorner(const MCurvePosition& from, double slopeFrom,
                                                   const MCurvePosition& to, double slopeTo,
                                                   MEnvelopeSmoothingType type) {
  const double turn = slopeTo - slopeFrom;
  if (type == MEnvelopeSmoothingType::Mode1 && std::fabs(turn) >= kEqual) {
    // Where the two tangents meet.
    const double distance = (from.y - to.y + slopeTo * (to.x - from.x)) / turn;
    if (distance >= 1e-10 && from.x + distance < to.x - 1e-10) {
      const MCurvePosition control{from.x + distance, from.y + slopeFrom * distance};
      return std::make_unique<MEnvelopeComputer::ItemBezier>(from, control, to);
    }
  }
  return std::make_unique<MEnvelopeComputer::ItemCubic>(from, slopeFrom, to, slopeTo);
}

// The first sample behind `first` that isInside refuses, or the count. The estimate is right but for rounding.
template <class Inside>
int32_t FindRunEnd(int32_t first, int32_t count, double estimate, Inside isInside) {
  int32_t end = first + 1;
  if (estimate > end) end = estimate < count ? static_cast<int32_t>(std::ceil(estimate)) : count;
  while (end > first + 1 && !isInside(end - 1)) --end;
  while (end < count && isInside(end)) ++end;
  return end;
}

}  // namespace

MEnvelopeComputer::MEnvelopeComputer(const MEnvelopeComputer& other)
    : m_cursor(other.m_cursor),
      m_lastX(other.m_lastX),
      m_minX(other.m_minX),
      m_maxX(other.m_maxX),
      m_endX(other.m_endX) {
  for (const Item* item : other.m_items) m_items.Append(item->Clone());
}

MEnvelopeComputer& MEnvelopeComputer::operator=(MEnvelopeComputer other) noexcept {
  m_items.Swap(other.m_items);
  m_cursor = other.m_cursor;
  m_lastX = other.m_lastX;
  m_minX = other.m_minX;
  m_maxX = other.m_maxX;
  m_endX = other.m_endX;
  return *this;
}

double MEnvelopeComputer::Item::GetSlopeBefore(double x) const {
  const double before = x - SlopeStep(x);
  return (GetValue(x) - GetValue(before)) / (x - before);
}

double MEnvelopeComputer::Item::GetSlopeAfter(double x) const {
  const double after = x + SlopeStep(x);
  return (GetValue(after) - GetValue(x)) / (after - x);
}

int32_t MEnvelopeComputer::StepCount(double c) {
  return static_cast<int32_t>(std::clamp<int64_t>(RoundHalfUp(64 * c * c), 1, 64));
}

double MEnvelopeComputer::GetValue(double x) {
  if (m_items.IsEmpty()) return 0;
  MoveForward(x);
  m_lastX = x;
  return m_items[m_cursor]->GetValue(x);
}

void MEnvelopeComputer::SetPosition(double x) {
  if (!(x < m_lastX)) return;
  while (m_cursor > 0 && m_items[m_cursor - 1]->xEnd > x) --m_cursor;
  m_lastX = x;
}

template <class T>
void MEnvelopeComputer::Fill(T* out, double start, double step, int32_t count) {
  if (m_items.IsEmpty()) {
    std::fill_n(out, std::max(count, 0), T(0));
    return;
  }
  for (int32_t k = 0; k < count;) {
    const double position = start + k * step;
    MoveForward(position);
    const Item& item = *m_items[m_cursor];
    const int32_t end =
        m_cursor == m_items.Count() - 1
            ? count
            : FindRunEnd(k, count, (item.xEnd - start) / step, [&](int32_t i) { return start + i * step < item.xEnd; });
    if constexpr (std::is_same_v<T, float>) {
      item.FillFloat(out + k, position, step, end - k);
    } else {
      item.FillDouble(out + k, position, step, end - k);
    }
    k = end;
  }
  m_lastX = start + count * step;
}
template void MEnvelopeComputer::Fill(float*, double, double, int32_t);
template void MEnvelopeComputer::Fill(double*, double, double, int32_t);

void MEnvelopeComputer::Build(const MEnvelope& envelope) {
  m_items.Clear();
  m_cursor = 0;
  m_minX = m_lastX = envelope.minX;
  m_maxX = envelope.maxX;
  m_endX = kUnlimited;

  const int32_t count = envelope.points.Count();
  if (count < 2) {
    const double value = count ? envelope.points[0]->y : (envelope.minY + envelope.maxY) / 2;
    m_items.Append(std::make_unique<ItemConstant>(kUnlimited, value));
    return;
  }
  try {
    BuildSegments(envelope);
    RoundCorners(envelope);
  } catch (...) {
    m_items.Clear();
    throw;
  }
}

// Item i ends at point i, and one more follows the last point.
void MEnvelopeComputer::BuildSegments(const MEnvelope& envelope) {
  const auto& points = envelope.points;
  const int32_t last = points.Count() - 1;
  m_items.Append(std::make_unique<ItemConstant>(points[0]->x, points[0]->y));
  for (int32_t i = 1; i <= last; ++i) m_items.Append(NewSegment(*points[i - 1], *points[i]));
  m_items.Append(std::make_unique<ItemConstant>(kUnlimited, points[last]->y));

  for (int32_t i = 1; i <= last; ++i) {
    if (m_items[i]) continue;
    const Point &a = *points[i - 1], &b = *points[i];
    double slopeA, slopeB;
    if (a.type == MEnvelopePointType::Smooth1) {
      slopeA = m_items[i - 1]->GetSlopeBefore(a.x);
      slopeB = m_items[i + 1] ? m_items[i + 1]->GetSlopeAfter(b.x) : 0;
    } else {
      slopeA = AverageSlope(*points[std::max(i - 2, 0)], a, b);
      slopeB = AverageSlope(a, b, *points[std::min(i + 1, last)]);
    }
    m_items[i] = new ItemCubic(PositionOf(a), slopeA, PositionOf(b), slopeB);
  }
}

void MEnvelopeComputer::RoundCorners(const MEnvelope& envelope) {
  const auto& points = envelope.points;
  // Each item, and the corner behind it.
  MOwnedList<Item> items;
  items.AppendFill(2 * m_items.Count(), nullptr);
  bool isZeroFromHere = true;
  const auto follow = [&](double x, double value) {
    if (std::fabs(value) >= kEqual) isZeroFromHere = false;
    if (isZeroFromHere) m_endX = x;
  };
  for (int32_t i = points.Count() - 1; i >= 0; --i) {
    const Point& point = *points[i];
    follow(point.x, point.y);
    if (i > 0 && std::fabs(point.x - points[i - 1]->x) <= kSamePlace) continue;
    if (i + 1 < points.Count() && std::fabs(points[i + 1]->x - point.x) <= kSamePlace) continue;
    if (std::fabs(point.smoothX1) < 1e-5 && std::fabs(point.smoothX2) < 1e-5) continue;

    MCurvePosition from, to;
    envelope.GetSmoothingRange(i, from.x, to.x);
    from.y = m_items[i]->GetValue(from.x);
    to.y = m_items[i + 1]->GetValue(to.x);
    if (std::fabs(from.y - to.y) < kEqual && std::fabs(from.y - point.y) < kEqual) continue;
    items[2 * i + 1] = NewCorner(from, m_items[i]->GetSlopeBefore(from.x), to, m_items[i + 1]->GetSlopeAfter(to.x),
                                 point.smoothingType)
                           .release();
    m_items[i]->xEnd = from.x;
    follow(to.x, to.y);
  }
  for (int32_t i = 0; i < m_items.Count(); ++i) items[2 * i] = std::exchange(m_items[i], nullptr);
  items.Truncate(static_cast<int32_t>(std::remove(items.begin(), items.end(), nullptr) - items.begin()), true);
  m_items.Swap(items);
}
