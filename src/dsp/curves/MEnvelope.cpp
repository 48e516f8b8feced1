/*
 * Keeps the points that define a curve, edits them, and reads and writes them as XML. Loading
 * takes the limits first and then the points, each of which fills itself from its own item, and
 * ends in Validate, which brings them inside those limits. The segment search and
 * MEnvelopeComputer both walk the points in list order, so ascending x is what the rest of the
 * code leans on. The smoothing methods say only how far a corner reaches; the computer asks them
 * for that and works out the curve itself.
 */
#include "dsp/curves/MEnvelope.h"

#include <algorithm>
#include <cmath>

#include "core/rounding.h"
#include "core/text/MFormat.h"
#include "dsp/curves/MEnvelopeComputer.h"
#include "io/xml/MXMLExchange.h"

namespace {

constexpr double kEqual = 1e-50;
constexpr double kLeastDistance = 1e-10;  // between two points that can be moved
// Finite rather than infinity: GetSmoothingRange multiplies bounds made from it by the smoothing,
// and 0 times infinity would be NaN where 0 is needed.
constexpr double kUnlimited = 1.7e308;

double Clamp(double value, double low, double high) { return std::max(std::min(value, high), low); }

// By x; at the same x a point that is fixed both ways comes first.
bool IsBefore(const MEnvelope::Point* a, const MEnvelope::Point* b) {
  constexpr uint8_t kFixed = MEnvelope::Point::FixedX | MEnvelope::Point::FixedY;
  if (std::fabs(a->x - b->x) >= kEqual) return a->x < b->x;
  return (a->flags & kFixed) == kFixed && (b->flags & kFixed) != kFixed;
}

// What the curvatures do in each type.
enum Parameter : uint8_t { Horizontal = 1, Vertical = 2, HandleOnCurve = 4 };
// Indexed by the numeric value of the type, so the rows must stay in the order of the enumeration.
// The assertion below notices a missing row, but not two that are swapped.
constexpr uint8_t kParameters[] = {
    Vertical | HandleOnCurve,
    Vertical | HandleOnCurve,
    Vertical | HandleOnCurve,
    Horizontal | Vertical,
    Vertical | HandleOnCurve,
    HandleOnCurve,
    HandleOnCurve,
    Vertical,
    Vertical,
    Vertical,
    Vertical,
    Vertical,
};
static_assert(std::size(kParameters) == kMemberCount<MEnvelopePointType>, "each type has its parameters");

bool HasParameter(MEnvelopePointType type, Parameter parameter) {
  const auto index = static_cast<size_t>(type);
  return index < std::size(kParameters) && kParameters[index] & parameter;
}

// Reads back as the same number: the curve runs otherwise on the two sides of an edge.
void ExchangeExactly(const MXMLExchange& exchange, const char* name, double& value) {
  exchange.ExchangeUnlessDefault(name, value);
  constexpr int32_t kAllDigits = 17;
  // The text just written is parsed again, and only if it gives another number is it replaced by
  // one with 17 digits, which is enough to restore any double. Short numbers thus stay short in
  // the file.
  if (exchange.storing && MString::ToDouble(exchange.GetAttribute(name)) != value) {
    exchange.item->SetAttribute(name, MString::FromDouble(value, kAllDigits));
  }
}

MString Counted(int32_t count, const char* one, const char* several) {
  return count < 2 ? MString(one) : MString::FromInt64(count) + several;
}

}  // namespace

bool MEnvelope::Point::UsesCx() const { return HasParameter(type, Horizontal); }
bool MEnvelope::Point::UsesC() const { return HasParameter(type, Vertical); }
bool MEnvelope::Point::HasHandleOnCurve() const { return HasParameter(type, HandleOnCurve); }

// A curvature counts only if the type uses it, so a leftover cx does not bend a Mode1 segment. The
// smooth types use neither and are reported as straight too; MakeSegment therefore sorts them out
// before it asks.
bool MEnvelope::Point::IsStraight() const {
  return !(UsesCx() && std::fabs(cx) >= 1e-20) && !(UsesC() && std::fabs(c) >= 1e-20);
}

MString MEnvelope::Point::GetCurvatureText() const {
  // For the types that repeat, c is shown as the resulting count: 0.25 gives 64 * 0.0625 = 4,
  // hence "4 stairs".
  const int32_t count = MEnvelopeComputer::StepCount(c);
  switch (type) {
    case MEnvelopePointType::Mode1:
    case MEnvelopePointType::Mode2:
    case MEnvelopePointType::Mode3:
    case MEnvelopePointType::Double1: return MString::FromInt64(RoundHalfUp(c * 100)) + "%";
    case MEnvelopePointType::Free1: return Format("{0}% x {1}%", RoundHalfUp(cx * 100), RoundHalfUp(c * 100));
    case MEnvelopePointType::Stairs: return Counted(count, "1 stair", " stairs");
    case MEnvelopePointType::Pulses: return Counted(count, "1 pulse", " pulses");
    case MEnvelopePointType::Saw: return Counted(count, "1 tooth", " teeth");
    case MEnvelopePointType::Triangles: return Counted(count, "1 triangle", " triangles");
    case MEnvelopePointType::Sines: return Counted(count, "1 wave", " waves");
    default: return {};
  }
}

void MEnvelope::Point::Store(const MXMLExchange& exchange) {
  MXMLItem& item = *exchange.item;
  ExchangeExactly(exchange, "x", x);
  ExchangeExactly(exchange, "y", y);
  // Has to come before the usual type is chosen, which depends on c. An item with c = 0.5 and no
  // Type loads as Mode3, and a Mode2 point with that c must write its type.
  ExchangeExactly(exchange, "c", c);
  ExchangeExactly(exchange, "cx", cx);
  ExchangeExactly(exchange, "SmoothX1", smoothX1);
  // The type that is understood when none is written.
  const auto usualType = c == 0 ? MEnvelopePointType::Mode2 : MEnvelopePointType::Mode3;
  if (exchange.storing) {
    if (type != usualType) item.SetAttribute("Type", EnumToString(type));
    item.SetAttributeInt("Flags", flags);
    if (smoothingType != MEnvelopeSmoothingType::Mode1) {
      item.SetAttribute("SmoothingType", EnumToString(smoothingType));
    }
  } else {
    c = Clamp(c, -1, 1);
    cx = Clamp(cx, -1, 1);
    type = item.HasAttribute("Type") ? FindIdentifier<MEnvelopePointType>(item.GetAttribute()) : usualType;
    smoothingType = FindIdentifier<MEnvelopeSmoothingType>(exchange.GetAttribute("SmoothingType"));
    // Items without Flags hold them under "fixed", where the two rounding flags are not expected;
    // both are switched on, as in a new point.
    const bool isOlder = !item.HasAttribute("Flags");
    flags = static_cast<uint8_t>(MLocale::ParseInt64(exchange.GetAttribute(isOlder ? "fixed" : "Flags"), 10));
    if (isOlder) Set(LockSides | Proportional, true);
  }
  // Needs the flags, so it follows their loading. With locked sides SmoothX2 is not exchanged but
  // copied, and storing such a point also overwrites its smoothX2.
  if (Has(LockSides)) {
    smoothX2 = smoothX1;
  } else {
    ExchangeExactly(exchange, "SmoothX2", smoothX2);
  }
  if (!exchange.storing) {
    smoothX1 = Clamp(smoothX1, 0, 1);
    smoothX2 = Clamp(smoothX2, 0, 1);
  }
}

void MEnvelope::Store(const MXMLExchange& exchange) {
  exchange.ExchangeUnlessDefault("DrawingMode", drawingMode);
  exchange.ExchangeUnlessDefault("SnapToGridX", snapToGridX);
  exchange.ExchangeUnlessDefault("SnapToGridY", snapToGridY);
  exchange.ExchangeUnlessDefault("OverrideUnitsX", overrideUnitsX);
  exchange.ExchangeUnlessDefault("OverrideUnitsY", overrideUnitsY);
  // The limits go before the points because Validate clamps to them. The switch itself is not
  // stored, so the owner sets it before loading; otherwise the limits it already has apply.
  if (storeRanges) {
    exchange.ExchangeUnlessDefault("MinX", minX);
    exchange.ExchangeUnlessDefault("MinY", minY);
    exchange.ExchangeUnlessDefault("MaxX", maxX, 1);
    exchange.ExchangeUnlessDefault("MaxY", maxY, 1);
  }
  if (exchange.storing) exchange.item->RemoveSubItems("Point");
  exchange.ExchangeList(points, "Point", true);
  if (!exchange.storing) Validate();
}

void MEnvelope::Validate() {
  bool isOrdered = true;
  double previous = -kUnlimited;
  for (Point* point : points) {
    point->x = Clamp(point->x, minX, maxX);
    point->y = Clamp(point->y, minY, maxY);
    isOrdered = isOrdered && point->x >= previous;
    previous = point->x;
  }

  // Points without a place gather behind the others.
  int32_t kept = 0;
  // Each movable point is compared with the last one kept and then with its successor. With x at
  // 0.2, 0.7 and 0.5, the second passes the first but not the third, and lands at 0.5 - 1e-10.
  // Fixed and locked points are not moved here, so they may share an x and form a jump.
  for (int32_t i = 0; i < points.Count(); ++i) {
    Point& point = *points[i];
    bool fits = true;
    if (!point.Has(Point::FixedX | Point::Locked)) {
      if (kept > 0 && points[kept - 1]->x >= point.x) {
        point.x = points[kept - 1]->x + kLeastDistance;
        fits = point.x <= maxX;
      }
      if (fits && i + 1 < points.Count() && point.x >= points[i + 1]->x) {
        point.x = points[i + 1]->x - kLeastDistance;
        fits = point.x >= minX;
      }
    }
    // Only places up to i are exchanged, so the successor that the next round looks at is still
    // the original one. Truncate then drops what has gathered at the end.
    if (fits) points.Swap(kept++, i);
  }
  points.Truncate(kept);

  if (!isOrdered) SortPoints();
}

void MEnvelope::SortPoints() { std::stable_sort(points.begin(), points.end(), IsBefore); }

double MEnvelope::GetValueAt(double x) const { return MEnvelopeComputer(*this).GetValue(x); }

int32_t MEnvelope::FindSegment(double x) const {
  for (int32_t i = 0; i < points.Count(); ++i) {
    // With points at 0, 0.5 and 1, an x of 0.5 gives 1, but an x of 1 gives 3, which is no valid
    // index; callers check both ends before they use the result.
    if (points[i]->x > x) return i - 1;
  }
  return points.Count();
}

int32_t MEnvelope::CountSelected() const {
  return static_cast<int32_t>(
      std::count_if(points.begin(), points.end(), [](const Point* point) { return point->Has(Point::Selected); }));
}

bool MEnvelope::HasSamePoints(const MEnvelope& other) const {
  return std::equal(points.begin(), points.end(), other.points.begin(), other.points.end(),
                    [](const Point* a, const Point* b) { return *a == *b; });
}

void MEnvelope::GetSmoothingBounds(int32_t index, double& left, double& right) const {
  const double x = points[index]->x;
  const bool hasPrevious = index > 0, hasNext = index + 1 < points.Count();
  const double toPrevious = hasPrevious ? (x - points[index - 1]->x) / 2 : kUnlimited;
  const double toNext = hasNext ? (points[index + 1]->x - x) / 2 : kUnlimited;
  // Half the way to each neighbour is the most a corner gets, so two neighbouring corners can meet
  // but not overlap. For points at 0, 0.2 and 1, the middle one gets 0.1 to 0.3 if proportional,
  // else 0.1 to 0.6. A point at either end borrows the distance of its only neighbour.
  const bool isSymmetric = points[index]->Has(Point::Proportional) || !hasPrevious || !hasNext;
  const double nearer = std::min(toPrevious, toNext);
  left = x - (isSymmetric ? nearer : toPrevious);
  right = x + (isSymmetric ? nearer : toNext);
}

void MEnvelope::GetSmoothingRange(int32_t index, double& start, double& end) const {
  const Point& point = *points[index];
  double left, right;
  GetSmoothingBounds(index, left, right);
  // Runs from the point at smoothing 0 to the bound at 1: for x = 0.2, a left bound of 0.1 and a
  // smoothing of 0.5, the rounding starts at 0.15.
  start = (1 - point.smoothX1) * point.x + point.smoothX1 * left;
  end = (1 - point.SmoothingToRight()) * point.x + point.SmoothingToRight() * right;
}

void MEnvelope::AddEndPoints(double startValue, double endValue) {
  for (const auto& [x, y] : {std::pair(minX, startValue), std::pair(maxX, endValue)}) {
    auto point = std::make_unique<Point>(x, y);
    point->Set(Point::FixedX, true);
    // Appended behind whatever is there, so a list that already has points must be sorted
    // afterwards.
    points.Append(std::move(point));
  }
}

void MEnvelope::Reset(double startValue, double endValue) {
  points.Clear();
  AddEndPoints(startValue, endValue);
}

void MEnvelope::SetSelected(bool selected) {
  for (Point* point : points) point->Set(Point::Selected, selected);
}

void MEnvelope::DeleteSelected() {
  // Backwards, so that a deletion does not shift the points still to be visited. Locked alone does
  // not protect a point here.
  for (int32_t i = points.Count() - 1; i >= 0; --i) {
    if (points[i]->Has(Point::Selected) && !points[i]->Has(Point::FixedX | Point::FixedY)) points.Delete(i);
  }
}

void MEnvelope::RemoveDuplicatePoints() {
  for (int32_t i = 1; i < points.Count();) {
    const Point &previous = *points[i - 1], &point = *points[i];
    if (std::fabs(point.x - previous.x) < kEqual && std::fabs(point.y - previous.y) < kEqual) {
      // The index stays, since the next point moves into this place; a run of equal points shrinks
      // to its first, whose type and curvature then shape the segment that follows. Both
      // references are stale from here on.
      points.Delete(i);
    } else {
      ++i;
    }
  }
}

void MEnvelope::ScaleY(double factor, bool alsoRange) {
  for (Point* point : points) point->y *= factor;
  if (!alsoRange) return;
  minY *= factor;
  maxY *= factor;
}

void MEnvelope::Offset(double dx, double dy, bool alsoRange) {
  for (Point* point : points) {
    point->x += dx;
    point->y += dy;
  }
  if (!alsoRange) return;
  minX += dx;
  maxX += dx;
  minY += dy;
  maxY += dy;
}

void MEnvelope::NormalizeY() {
  if (points.IsEmpty()) return;
  const auto [lowest, highest] =
      std::minmax_element(points.begin(), points.end(), [](const Point* a, const Point* b) { return a->y < b->y; });
  // Copied as numbers, because the loop below overwrites the very points that the two iterators
  // refer to.
  const double low = (*lowest)->y, high = (*highest)->y;
  // A flat curve has nothing to stretch and would divide by zero. Written as a negation, the test
  // also stops on NaN.
  if (!(low < high - 1e-20)) return;
  for (int32_t i = 1; i < points.Count(); ++i) {
    points[i]->y = (points[i]->y - low + minY) * (maxY - minY) / (high - low);
  }
}
