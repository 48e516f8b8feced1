// A curve that the user draws: points in ascending x, and how the curve runs from each one to the next.
//
// Modulators, bands, followers and the analyser keep envelopes among their settings. To evaluate one, build an
// MEnvelopeComputer from it. No lock: the owner guards the envelope against its editor.
#pragma once

#include <cstdint>

#include "core/containers/MList.h"
#include "values/Enumerations.h"

struct MXMLExchange;

// The curve from one point of an envelope to the next.
enum class MEnvelopePointType : int32_t {
  Mode1,
  Mode2,
  Mode3,
  Free1,
  Double1,
  Smooth1,
  Smooth2,
  Stairs,
  Pulses,
  Saw,
  Triangles,
  Sines,
};
MEMBER_NAMES(MEnvelopePointType, "Mode 1", "Mode 2", "Mode 3", "Free 1", "Double 1", "Smooth 1", "Smooth 2", "Stairs",
             "Pulses", "Saw", "Triangles", "Sines");

// How the corner at a point of an envelope is rounded.
enum class MEnvelopeSmoothingType : int32_t { Mode1, Mode2 };
MEMBER_NAMES(MEnvelopeSmoothingType, "Mode 1", "Mode 2");

class MEnvelope {
 public:
  struct Point {
    enum Flag : uint8_t {
      FixedX = 0x01,        // stays where it is, and can't be deleted by editing
      FixedY = 0x02,        // the same for its value
      LockSides = 0x04,     // smoothX2 follows smoothX1
      Proportional = 0x08,  // the corner is rounded equally far to both sides, as the nearer neighbour allows
      Selected = 0x10,
      Locked = 0x40,  // the mouse leaves it alone
    };

    Point() = default;
    Point(double px, double py, double curvature = 0) : x(px), y(py), c(curvature) {}

    bool operator==(const Point&) const = default;

    bool Has(uint8_t anyOf) const { return flags & anyOf; }
    void Set(uint8_t all, bool on) { flags = static_cast<uint8_t>(on ? flags | all : flags & ~all); }

    // What the type makes of the curvatures.
    bool UsesCx() const;
    bool UsesC() const;
    // The handle that changes the curvature lies on the curve, not at a control point beside it.
    bool HasHandleOnCurve() const;
    bool IsStraight() const;
    double SmoothingToRight() const { return Has(LockSides) ? smoothX1 : smoothX2; }

    // What the graph shows while the curvature is dragged, such as "50%" or "3 stairs".
    MString GetCurvatureText() const;

    void Store(const MXMLExchange& exchange);

    double x = 0;
    double y = 0;
    uint8_t flags = LockSides | Proportional;
    double cx = 0;  // -1 to 1: the curvatures of the segment that starts here
    double c = 0;
    double smoothX1 = 0;  // 0 to 1: how far the corner is rounded to the left and to the right
    double smoothX2 = 0;
    MEnvelopePointType type = MEnvelopePointType::Mode2;  // of the segment that starts here
    MEnvelopeSmoothingType smoothingType = MEnvelopeSmoothingType::Mode1;
  };

  MOwnedList<Point> points;
  double minX = 0;
  double maxX = 1;
  double minY = 0;
  double maxY = 1;

  // How its graph edits it.
  bool drawingMode = false;
  bool snapToGridX = false;
  bool snapToGridY = false;
  int32_t overrideUnitsX = 0;  // 0, or the number of grid units
  int32_t overrideUnitsY = 0;

  bool storeRanges = false;  // the four limits are stored with the points

  // Loading replaces all points and ends with Validate.
  void Store(const MXMLExchange& exchange);

  // Brings the points into the limits and into ascending x. Whoever changed points calls it; the changes below don't. A
  // point that went past its neighbour stops beside it.
  void Validate();
  void SortPoints();

  double GetValueAt(double x) const;  // for single values; builds a computer each time

  // The last point at or before x; -1 in front of the first, and the count when no point lies beyond x.
  int32_t FindSegment(double x) const;
  int32_t CountSelected() const;
  bool HasSamePoints(const MEnvelope& other) const;

  // Where the rounding of the corner at a point may reach, and where it does.
  void GetSmoothingBounds(int32_t index, double& left, double& right) const;
  void GetSmoothingRange(int32_t index, double& start, double& end) const;

  // Appends a point at each end of the x range, which stays there.
  void AddEndPoints(double startValue, double endValue);
  // The straight line between two such points, and nothing else.
  void Reset(double startValue, double endValue);

  void SelectAll() { SetSelected(true); }
  void DeselectAll() { SetSelected(false); }
  void DeleteSelected();         // but for fixed ones
  void RemoveDuplicatePoints();  // those exactly on their predecessor
  void ScaleY(double factor, bool alsoRange);
  void Offset(double dx, double dy, bool alsoRange);
  // Stretches the values over the whole range; the first point keeps its own.
  void NormalizeY();

 private:
  void SetSelected(bool selected);
};
