// The bands of an equalizer as points that the user drags to a frequency and a gain. Each has a strip to both sides for
// its width, and may have a handle above or below it for its dynamic gain.
//
// It holds no points itself: a subclass reads and edits its owner's, under whatever lock those have.
#pragma once

#include <functional>
#include <vector>

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "graphics/MRect.h"
#include "graphics/geometry.h"
#include "graphs/MGraph.h"

struct MPullPoint {
  double x = 0;
  double y = 0;
  bool enabled = true;
  double width = 0;        // 0 to 1
  double dynamicGain = 0;  // dB

  // Which handles it has while it is enabled.
  bool hasWidth = false;
  bool hasDynamicGain = false;
};

class MPullPointGraph : public MGraphWithRanges {
 public:
  static constexpr int32_t kNoPoint = -1;

  // Both are posted, with the index of the point.
  MEvent<MOnItemParams<int32_t>> pointChangedEvent;
  MEvent<MOnItemParams<int32_t>> pointRightClickEvent;

  MPoint ToPixel(const MPullPoint& point) const;

  MGraphRanges GetRanges() const override;
  void Paint(MGraphEditor& editor, MDrawer& drawer) override;
  void AddMarks(MDrawer& drawer, std::vector<MRect>& marks) const override;
  bool ProcessEvent(MGraphEditor& editor, const MSystemEvent& event) override;
  void OnCaptureLost(MGraphEditor& editor) override { EndDrag(editor); }
  std::optional<MStdCursor> GetCursor(MGraphEditor& editor, int32_t x, int32_t y) override;
  void FillHelp(MXMLItem& help) override;

 protected:
  using Change = std::function<void(MPullPoint& point)>;

  virtual std::vector<MPullPoint> ReadPoints() const = 0;
  virtual void EditPoint(int32_t index, const Change& change) = 0;
  // Everything else that belongs to the point gets its default.
  virtual void ResetPoint(int32_t index) = 0;
  // Whether that would lose anything.
  virtual bool IsPointTuned(int32_t index) const = 0;
  virtual MString GetWidthText(int32_t index) const = 0;
  // The mouse has taken the point or one of its handles; kNoPoint when it lets go.
  virtual void OnPointHeld(int32_t index) = 0;

 private:
  enum class Part { Point, Width, DynamicGain };
  struct Hit {
    int32_t index = kNoPoint;
    Part part = Part::Point;
    bool isLeft = false;  // of the point
    explicit operator bool() const { return index != kNoPoint; }
  };

  Hit HitTest(MPoint mouse) const;
  void Edit(MGraphEditor& editor, int32_t index, const Change& change);
  void ResetHandle(MGraphEditor& editor, Hit hit);

  bool BeginDrag(MGraphEditor& editor, Hit hit, MPoint mouse);
  void DragPoint(MGraphEditor& editor, const MSystemEvent& event);
  void DragHandle(MGraphEditor& editor, const MSystemEvent& event);
  bool EndDrag(MGraphEditor& editor);
  bool OnDoubleClick(MGraphEditor& editor, MPoint mouse);
  bool EnableFreePoint(MGraphEditor& editor, MPoint mouse);
  bool OnRightRelease(MGraphEditor& editor, MPoint mouse);
  bool OnWheel(MGraphEditor& editor, const MSystemEvent& event);

  // A bar from the rim of the point, and a knob across its end.
  struct Handle {
    MRect bar;
    MRect knob;
  };
  std::vector<Handle> PlaceHandles(MDrawer& drawer, int32_t index, const MPullPoint& point) const;
  MRect PlaceDisc(int32_t index, const MPullPoint& point) const;
  void PaintPoint(MDrawer& drawer, int32_t index, const MPullPoint& point, bool isPointedAt) const;
  MString GetDragText(const MGraphEditor& editor, const MPullPoint& point) const;

  Hit m_dragged;
  int32_t m_pointedAt = kNoPoint;  // by the mouse, which may have left
  MPoint m_lastMouse;
  int32_t m_rightPressed = kNoPoint;
};
