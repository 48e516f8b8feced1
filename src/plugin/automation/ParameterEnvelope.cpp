/*
 * Publishes the first five points of an envelope, four values for each, as a fixed list of twenty
 * parameters. An index divides into a point and a field: 6 is the curvature of the second point.
 * Points may come and go, so HasValue decides which parameters are alive, and the public readers
 * hold the processing lock from that check until the value is read.
 */
#include "plugin/automation/ParameterEnvelope.h"

#include <algorithm>

#include "core/text/MFormat.h"
#include "plugin/MAudioPlugin.h"

namespace {

constexpr int32_t kPoints = 5;
constexpr double kLeastDistance = 1e-10;  // between the places of two points

// The order is the hosts' numbering and that of kNames; another field would shift the parameters
// of all later points.
enum Field : int32_t { X, Y, Curvature, Smoothness, kFieldCount };

// An empty range gives 0 instead of a division by zero.
double ToFraction(double value, double low, double high) { return high > low ? (value - low) / (high - low) : 0.0; }

}  // namespace

ParameterEnvelope::ParameterEnvelope(MAudioPlugin& plugin, MEnvelope& envelope, const MString& name)
    : ParameterSpecialMainBase(plugin, kPoints * kFieldCount, name), m_envelope(envelope) {}

double ParameterEnvelope::GetParameter(int32_t index) {
  // Covers both the count check and the access to the point, which could otherwise be deleted in
  // between.
  MLockGuard guard(&owner->processingLock);
  return ParameterSpecialMainBase::GetParameter(index);
}

MString ParameterEnvelope::GetParameterValueName(int32_t index) {
  MLockGuard guard(&owner->processingLock);
  return ParameterSpecialMainBase::GetParameterValueName(index);
}

MString ParameterEnvelope::GetParameterValueNameFrom01(int32_t index, double value) {
  MLockGuard guard(&owner->processingLock);
  return ParameterSpecialMainBase::GetParameterValueNameFrom01(index, value);
}

bool ParameterEnvelope::HasValue(int32_t index) const {
  // With two points, indices 0 to 7 have values; 8 to 19 keep their names but read as 0 and as
  // empty text.
  return IsInRange(index) && index / kFieldCount < m_envelope.points.Count();
}

MString ParameterEnvelope::GetValueName(int32_t index) const {
  constexpr const char* kNames[] = {"Point {0} X", "Point {0} Y", "Point {0} curvature", "Point {0} smoothness"};
  return Format(kNames[index % kFieldCount], index / kFieldCount + 1);
}

const ParameterSpecialMainBase::Scale& ParameterEnvelope::GetScale(int32_t index) const {
  return index % kFieldCount == Curvature ? kBipolar : kFraction;
}

double ParameterEnvelope::GetValue(int32_t index) const {
  const MEnvelope::Point& point = *m_envelope.points[index / kFieldCount];
  switch (index % kFieldCount) {
    case X: return ToFraction(point.x, m_envelope.minX, m_envelope.maxX);
    case Y: return ToFraction(point.y, m_envelope.minY, m_envelope.maxY);
    case Curvature: return point.c;
    default: return point.smoothX1;
  }
}

void ParameterEnvelope::SetValue(int32_t index, double value) {
  const int32_t i = index / kFieldCount;
  MEnvelope::Point& point = *m_envelope.points[i];
  // A locked or fixed point keeps its value without an error, and the caller notifies all the
  // same.
  if (point.Has(MEnvelope::Point::Locked)) return;
  switch (index % kFieldCount) {
    case X:
      if (point.Has(MEnvelope::Point::FixedX)) return;
      // Between its neighbours.
      point.x = m_envelope.minX + value * (m_envelope.maxX - m_envelope.minX);
      // Points must stay in order and apart. Between neighbours at 0.2 and 0.6 in a range from 0
      // to 1, a value of 0.9 ends just below 0.6.
      if (i > 0) point.x = std::max(point.x, m_envelope.points[i - 1]->x + kLeastDistance);
      if (i + 1 < m_envelope.points.Count()) point.x = std::min(point.x, m_envelope.points[i + 1]->x - kLeastDistance);
      m_envelope.Validate();
      break;
    case Y:
      if (!point.Has(MEnvelope::Point::FixedY)) {
        point.y = m_envelope.minY + value * (m_envelope.maxY - m_envelope.minY);
      }
      break;
    case Curvature: point.c = value; break;
    // Both sides are set together, so GetValue can read the first for both.
    case Smoothness: point.smoothX1 = point.smoothX2 = value; break;
  }
}
