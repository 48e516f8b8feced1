// What the graph of an envelope does with mouse and keyboard, without the graph.
//
// Points are selected, dragged, added, deleted and drawn freehand; segments are bent and corners rounded. The graph
// hands every event over, together with where it shows the envelope, and adds the painting. Each change of the envelope
// is made under the owner's lock and then posted, so that the owner hears of it on the user interface's thread.
#pragma once

#include <climits>
#include <cstdint>
#include <optional>
#include <vector>

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "core/threading/MLock.h"
#include "dsp/curves/MEnvelope.h"
#include "dsp/curves/MEnvelopeComputer.h"
#include "dsp/curves/MEnvelopePresetBase.h"
#include "dsp/curves/MStepSequence.h"
#include "values/MAxisMapping.h"
#include "values/styleParts.h"

class MEnvelopeGraphModel : public MEnvelopePresetBase {
 public:
  using Point = MEnvelope::Point;
  using PointList = MList<Point*>;

  // Where the envelope is shown.
  struct View {
    MAxisMapping x, y;
    int32_t left = 0, top = 0, right = 0, bottom = 0;  // the part that takes clicks, all included
    MList<double> gridX = {}, gridY = {};              // lines to snap to, as fractions of the range
    double zoom = 1;  // of the marks on the curve, and so of how near the mouse must come

    int32_t Zoomed(int32_t pixels) const { return static_cast<int32_t>(pixels * zoom); }
    // Whole pixels, truncated. What a deep zoom puts far outside stays a number that can be computed with.
    int32_t Column(double value) const { return Limit(x.ToPixel(value)); }
    int32_t Row(double value) const { return Limit(y.ToPixel(value)); }
    static int32_t Limit(double pixel) { return static_cast<int32_t>(std::fmin(std::fmax(pixel, -1e9), 1e9)); }

    bool Contains(int32_t px, int32_t py) const { return left <= px && px <= right && top <= py && py <= bottom; }
  };

  struct Input {
    enum Kind : int32_t {
      LeftDown = 0,
      RightDown = 1,
      MiddleDown = 2,
      LeftUp = 3,
      RightUp = 4,
      MiddleUp = 5,
      DoubleClick = 6,
      Move = 9,
      Wheel = 10,
      KeyUp = 14,
    };
    Kind kind;
    int32_t x = 0, y = 0;
    bool ctrl = false, shift = false, alt = false;
    bool leftPressed = false, middlePressed = false, rightPressed = false;
    int32_t wheelSteps = 0;
    int32_t key = 0;  // its virtual code
  };

  explicit MEnvelopeGraphModel(MEnvelope* shown) : envelope(shown) {}

  MEnvelope* envelope;
  MSynchronizer* lock = nullptr;  // the owner's; null when nobody else uses the envelope
  int32_t minPointCount = 0;
  int32_t maxPointCount = INT_MAX;
  double baseValue = 0;      // the area under the curve is filled from here
  bool postsChanges = true;  // else they wait for the mouse button's release

  MEvent<MOnNotifyParams> onChange;
  MEvent<MOnNotifyParams> onParameterChange;  // posted together with the other, for the host

  MEnvelope* GetEnvelope() override { return envelope; }
  MSynchronizer* GetLock() override { return lock; }
  void NotifyChanged() override;

  // Edits another envelope from now on; a running drag ends.
  void SetEnvelope(MEnvelope* shown);

  // Answers whether it used the event.
  bool ProcessEvent(const View& view, const Input& input);
  std::optional<MStdCursor> GetCursorAt(const View& view, const Input& mouse);

  // --- What lies under the mouse: an index, or -1. Segments have the index of their first point.
  int32_t HitTestPoint(const View& view, int32_t x, int32_t y);
  int32_t HitTestCurvatureHandle(const View& view, int32_t x, int32_t y);
  int32_t HitTestSmoothingHandle(const View& view, int32_t x, int32_t y, bool* isLeft = nullptr);
  int32_t HitTestCurve(const View& view, int32_t x, int32_t y);
  static void ComputeCurvatureHandle(const MEnvelope& envelope, MEnvelopeComputer& computer, int32_t segment, double& x,
                                     double& y);

  // --- Changes. A direction is the way that the mouse came from: positive for the right.
  // Null when there is no room for one more point.
  Point* AddPointAt(const View& view, int32_t x, int32_t y, int32_t direction);
  bool DeletePointAt(const View& view, int32_t x, int32_t y);
  void DrawAt(const View& view, int32_t x, int32_t y, int32_t previousX);
  void ErasePoints(const View& view, int32_t x, int32_t previousX);

  // --- What the menu does with the points that it was opened for. Those that are gone by then are left out.
  void GetSelectedOrAllPoints(PointList& points);
  template <class Change>
  void ChangePoints(const PointList& points, Change change);
  void Distribute(const PointList& points);
  void Randomize(const PointList& points);
  void ClearPoints(const PointList& points);  // but for fixed ones

  // The steps that the user last made an envelope from, and the envelope made from them.
  MStepSequence& GetSteps();
  void BuildFromSteps();

  int32_t IndexOf(const Point* point) const REQUIRES(lock);  // -1 when the envelope no longer has it

  // --- The running drag
  enum class Drag { None, Rectangle, Point, Selection, Curvature, Segment, SmoothingLeft, SmoothingRight };
  void EndDrag();  // without the button's release
  Drag GetDrag() const { return m_drag; }
  int32_t GetDraggedIndex() const REQUIRES(lock) { return IndexOf(m_dragged); }  // of the point or segment
  MCurvePosition GetRectangleStart() const { return m_from; }
  MCurvePosition GetRectangleEnd() const { return m_to; }
  // The points that it would select.
  bool IsInRectangle(const Point& point) const;

 protected:
  // For the graph.
  virtual void Invalidate() {}
  virtual void ShowContextMenu(const View&, const Input&, const PointList& /*points*/, bool /*showInsert*/) {}

 private:
  // What can be changed under the mouse.
  struct Hit {
    Drag drag = Drag::None;
    int32_t index = -1;
  };
  Hit HitTest(const View& view, int32_t x, int32_t y);

  bool OnLeftDown(const View& view, const Input& input);
  bool OnLeftUp(const Input& input);
  bool OnRightUp(const View& view, const Input& input);
  bool OnDoubleClick(const View& view, const Input& input);
  void OnMove(const View& view, const Input& input);
  bool OnWheel(const View& view, const Input& input);
  bool OnKeyUp(const Input& input);

  void BeginDrag(Drag drag, Point* dragged) REQUIRES(lock);
  void MoveDragged(MCurvePosition way) REQUIRES(lock);
  void DragPoints(const View& view, const Input& input) REQUIRES(lock);
  void DragCurvature(const View& view, const Input& input, Point& a, const Point& b);
  void DragSegment(const View& view, const Input& input) REQUIRES(lock);
  void DragSmoothing(const View& view, const Input& input, int32_t index);
  void ThinOut(const View& view, int32_t x, int32_t y, int32_t index, int32_t side);

  double PixelToX(const View& view, int32_t x, bool snap) const;
  double PixelToY(const View& view, int32_t y, bool snap) const;
  void SetChanged();  // posts the events, or has the button's release post them
  bool PostPending();

  Drag m_drag = Drag::None;
  Point* m_dragged = nullptr;  // or the first point of the dragged segment; not to be trusted between events
  // All the points that move with it, from where they were when the drag began. They have gone this way since, and can
  // go that far without being stopped one by one.
  struct Start {
    Point* point;
    MCurvePosition at;
  };
  std::vector<Start> m_starts;
  MCurvePosition m_way{}, m_leastWay{}, m_mostWay{};
  int32_t m_lastX = 0, m_lastY = 0;
  MCurvePosition m_from{}, m_to{};  // corners of the selection rectangle
  bool m_hasPending = false;
  MStepSequence m_steps{.count = -1};
};

template <class Change>
void MEnvelopeGraphModel::ChangePoints(const PointList& points, Change change) {
  {
    MLockGuard guard(lock);
    for (Point* point : points) {
      if (IndexOf(point) >= 0) change(*point);
    }
    envelope->Validate();
  }
  NotifyChanged();
  Invalidate();
}
