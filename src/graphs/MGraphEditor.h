// The control in which graphs are shown and edited: a plot with a grid, labels on three sides, a zoomer for each axis,
// and a box with a text near the mouse.
//
//   auto& editor = panel.AddClient<MGraphEditor>("Graph");
//   editor.options.zoomY = false;
//   editor.bottomAxis.renderer = &m_frequencies;
//   editor.AddGraph(m_curve, MGraphEditor::TakeRanges);
//
// The first graph gets the input first, and is painted last. "World" is an axis' whole range of values, "view" the part
// of it that shows, in fractions from the left and from the bottom. Painting is in MGraphEditor-paint.cpp.
#pragma once

#include <functional>
#include <vector>

#include "graphs/MGraph.h"
#include "gui/controls/MControl.h"
#include "gui/controls/MControlInvalidator.h"

class MAxisRenderer;
class MZoomer;

struct MGraphEditorOptions {
  bool zoomX = true;
  bool zoomY = true;
  bool labelsBelow = true;
  bool labelsLeft = true;
  bool labelsRight = false;
  bool axisLines = true;
  bool positionReadout = false;  // the point under the mouse is told in the box
};

// One of the strips beside the plot.
struct MGraphAxis {
  MGraphRange world;
  // Whoever sets them keeps them alive. Without one, and when zoomed far in, the strip is divided evenly.
  MAxisRenderer* renderer = nullptr;
  MAxisRenderer* overrideRenderer = nullptr;  // goes first
  std::function<MString(double value)> text;  // without one, values are percents
  int32_t labelSpacing = 30;                  // when it is divided evenly; pixels before the style's zoom
  int32_t subdivisions = 4;                   // cells of the grid between two labels

  MString GetText(double value) const;
};

class MGraphEditor : public MControl {
 public:
  enum Ranges : bool { KeepRanges = false, TakeRanges = true };

  MGraphEditor(MControl* parentControl, const MString& editorName);
  ~MGraphEditor() override;

  // Once it shows, call Actualise after a change.
  MGraphEditorOptions options;
  MGraphAxis bottomAxis{.world = {}, .text = {}, .labelSpacing = 60};
  MGraphAxis leftAxis;
  MGraphAxis rightAxis;
  std::function<MString(MPointD point)> pointText;  // without one, the texts of the two axes
  MSynchronizer* dataLock = nullptr;                // is held while the renderers place their labels

  // --- Graphs. With TakeRanges, the first one gives the editor its world.

  void AddGraph(MGraph& graph, bool takeRanges = KeepRanges);
  void InsertGraph(int32_t index, MGraph& graph, bool takeRanges = KeepRanges);
  // A new graph that goes with the editor.
  template <class Graph, class... Arguments>
  Graph& EmplaceGraph(Arguments&&... arguments) {
    auto owned = std::make_unique<Graph>(std::forward<Arguments>(arguments)...);
    Graph& graph = *owned;
    m_ownedGraphs.push_back(std::move(owned));
    AddGraph(graph, TakeRanges);
    return graph;
  }
  void RemoveGraph(MGraph& graph);
  const std::vector<MGraph*>& GetGraphs() const { return m_graphs; }

  // --- For the graphs

  const MRect& GetPlot() const { return m_plot; }
  // The plot with its border, and as far as marks that stand on its edges may reach.
  MRect GetFrameRect() const { return {m_plot.left - 1, m_plot.top - 1, m_plot.right + 1, m_plot.bottom + 1}; }
  MRect GetOverlayRect() const { return {m_plot.left - 2, clientRect.top, clientRect.right, m_plot.bottom + 2}; }
  MGraphRange GetViewX() const { return m_viewX; }
  MGraphRange GetViewY() const { return m_viewY; }
  // Fractions of the world.
  double PixelToViewX(double x) const;
  double PixelToViewY(double y) const;
  // The lines that the renderers gave the grid at the last paint, and the nearest of them.
  const MList<double>& GetGridX() const { return m_gridX; }
  const MList<double>& GetGridY() const { return m_gridY; }
  double SnapX(double fraction) const { return SnapToGrid(m_gridX, fraction); }
  double SnapY(double fraction) const { return SnapToGrid(m_gridY, fraction); }

  MString GetTextX(double value) const { return bottomAxis.GetText(value); }
  MString GetTextY(double value) const { return leftAxis.GetText(value); }
  MString GetPointText(MPointD point) const;
  // While a graph paints: the text is shown near the mouse, for this paint only.
  void SetInfoText(const MString& text) { m_infoText = text; }

  // Has it repainted soon. Any thread; neither waits nor allocates.
  void InvalidateAll() { m_invalidator.InvalidateAll(); }

  // --- Zoom. The points are pixels.

  MZoomer& GetZoomerX() const { return m_zoomerX; }
  MZoomer& GetZoomerY() const { return m_zoomerY; }
  void ZoomInAt(MPoint point);
  void ZoomOutAt(MPoint point);
  // Takes the view from the zoomers.
  void OnZoomerChange();

  // --- MControl

  MSize GetMinimalContentSize() override;
  MSize GetPreferredContentSize() override;
  uint8_t GetStretchDirections() override { return MStretchBoth; }
  void Realign() override;
  void Paint(MDrawer& drawer) override;
  bool IsFramedWhenFocused() override { return true; }
  void Actualise() override { Relayout(); }
  void FillHelp(MXMLItem& help) override;
  bool HasBuiltInHelp() const override { return true; }
  bool ProcessEvent(const MSystemEvent& event) override;
  void OnCaptureLost() override;
  void OnMouseLeave() override;
  MStdCursor GetCursorAt(int32_t x, int32_t y, MCursor** custom) override;
  bool SaveState(MXMLItem& state) override;
  void LoadState(MXMLItem& state) override;

 private:
  enum class Gesture { None, ZoomRectangle, Scroll };
  class AxisPainter;

  MRect GetMargins() const;
  MPointD PixelToView(MPoint point) const { return {PixelToViewX(point.x), PixelToViewY(point.y)}; }
  void ReadView();

  bool ProcessGesture(const MSystemEvent& event);
  void ScrollTo(MPoint point);
  void ZoomToRectangle();
  bool OfferToGraphs(const MSystemEvent& event);
  bool ProcessKey(const MSystemEvent& event);

  void PaintAxes(MDrawer& drawer);
  void PaintGraphs(MDrawer& drawer);
  void PaintInfo(MDrawer& drawer);
  void DrawInfoText(MDrawer& drawer, const MString& text);
  MRect PlaceInfoBox(MPoint mouse, MSize size) const;
  void PaintZoomRectangle(MDrawer& drawer);

  std::vector<MGraph*> m_graphs;
  std::vector<std::unique_ptr<MGraph>> m_ownedGraphs;
  MZoomer& m_zoomerX;
  MZoomer& m_zoomerY;
  MRect m_plot;
  MGraphRange m_viewX;
  MGraphRange m_viewY;
  MList<double> m_gridX;
  MList<double> m_gridY;

  Gesture m_gesture = Gesture::None;
  MPointD m_dragStart;  // in fractions of the world
  MPointD m_dragEnd;
  MString m_infoText;
  MControlInvalidator m_invalidator{this};
};
