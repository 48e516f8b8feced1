// One set of data in a graph editor: a curve, a row of bars, the points of the bands. It is no control. The editor
// tells it when to paint and offers it the input; coordinates are the editor's own.
//
// A graph and its editor may go in either order. Window thread only; a graph whose data another thread writes copies it
// under that data's lock, and paints without.
#pragma once

#include <optional>
#include <vector>

#include "core/events/MEventTarget.h"
#include "graphics/MColor.h"
#include "gui/controls/MSystemEvent.h"
#include "values/MAxisMapping.h"
#include "values/styleParts.h"

class MControl;
class MDrawer;
class MGraphEditor;
class MXMLItem;
struct MRect;

struct MGraphRange {
  double min = 0;
  double max = 1;

  // The value at a fraction of the way, and back.
  double At(double fraction) const { return min + (max - min) * fraction; }
  double FractionOf(double value) const { return (value - min) / (max - min); }
  double Size() const { return max - min; }
};

struct MGraphRanges {
  MGraphRange x;
  MGraphRange y;
};

class MGraph : public MEventTarget {
 public:
  MGraph() = default;
  ~MGraph() override;
  MGraph(const MGraph&) = delete;
  MGraph& operator=(const MGraph&) = delete;

  bool shown = true;
  bool interactive = true;  // takes input while it is shown
  bool foreground = false;  // is painted after all that are not
  bool ownLayer = false;    // is painted by a control of its own, over the editor; set it before adding the graph

  MStdColor colorIndex = MStdColor::Shape;
  MColor ownColor;  // takes its place, unless its alpha is 0
  float opacity = 1;
  // Never quite transparent.
  virtual MColor GetColor(MDrawer& drawer) const;

  // Null while it is in none.
  MGraphEditor* GetEditor() const { return m_editor; }

  virtual MGraphRanges GetRanges() const { return {}; }
  // The plot or the view has changed.
  virtual void UpdateMapping(MGraphEditor& /*editor*/) {}
  virtual void Paint(MGraphEditor& /*editor*/, MDrawer& /*drawer*/) {}
  // Comes when all graphs are painted, for texts that none of them may cover.
  virtual void PaintLabels(MGraphEditor& /*editor*/, MDrawer& /*drawer*/) {}
  // What texts of other graphs keep clear of: handles, names, strong lines.
  virtual void AddMarks(MDrawer& /*drawer*/, std::vector<MRect>& /*marks*/) const {}

  // Answers whether it has handled the event. Its point is in root coordinates: see MControl::ToOwn.
  virtual bool ProcessEvent(MGraphEditor& /*editor*/, const MSystemEvent& /*event*/) { return false; }
  // The mouse has been taken away: a drag ends here, and its release never comes.
  virtual void OnCaptureLost(MGraphEditor& /*editor*/) {}
  // Nothing leaves the choice to others.
  virtual std::optional<MStdCursor> GetCursor(MGraphEditor& /*editor*/, int32_t /*x*/, int32_t /*y*/) { return {}; }

  virtual void FillHelp(MXMLItem& /*help*/) {}
  virtual bool SaveState(MXMLItem& /*state*/) { return false; }
  virtual void LoadState(MXMLItem& /*state*/) {}

 private:
  friend class MGraphEditor;
  class MOverlayPainter;

  MGraphEditor* m_editor = nullptr;
  MControl* m_painter = nullptr;  // a child of the editor
};

// A graph that turns the values of its ranges into pixels and back.
class MGraphWithRanges : public MGraph {
 public:
  void UpdateMapping(MGraphEditor& editor) override;

  // As of the last UpdateMapping.
  MGraphRanges ranges;
  MAxisMapping mappingX;
  MAxisMapping mappingY;
};
