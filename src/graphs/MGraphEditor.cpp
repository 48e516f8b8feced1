/*
 * Turns the positions of two zoomers into a view, hands that view to the graphs and routes input
 * between zoom gestures, graphs and the base control. Changes to the view reach the graphs through
 * ReadView, which copies the zoomers into m_viewX and m_viewY and then updates each graph's
 * mapping. An event goes first to the Alt gestures, then to the graphs in list order, and last to
 * the wheel, the keys or MControl. The vertical zoomer runs downwards while the view runs upwards,
 * so code that passes between them subtracts from 1.
 */
#include "graphs/MGraphEditor.h"

#include "core/text/Translate.h"
#include "graphics/drawer/MDrawer.h"
#include "gui/layouts/layouts.h"
#include "io/xml/MXMLItem.h"
#include "platform/windows/keys.h"
#include "values/units.h"
#include "widgets/builtInHelp.h"
#include "widgets/scrolling/MScrollBar.h"
#include "widgets/scrolling/MZoomer.h"

namespace {

constexpr MZoomerOptions kZoomerOptions = {.minimalPage = 1e-8};

// In pixels. A rectangle that is no wider or higher comes from a click, in which the hand has moved a little.
constexpr double kSlip = 3.5;

// Whether the right button went down with Alt. Then its release is no click on a graph, even if Alt is up by then.
constinit bool g_isRightPressTaken = false;

// The name holds the place in the list, not the graph itself: a state is loaded into whichever
// graph stands at the same index as when it was saved.
MString GetStateName(size_t graph) { return "graph" + MString::FromInt64(static_cast<int64_t>(graph)); }

}  // namespace

// Gives a graph with ownLayer a child control to be painted in, so that it lies over the editor.
// It has no state or input of its own; InsertGraph makes it and RemoveGraph deletes it.
class MGraph::MOverlayPainter final : public MControl {
 public:
  MOverlayPainter(MControl* editor, const MString& painterName, MGraph& graph)
      : MControl(editor, painterName), m_graph(graph) {
    controlType = MControlType::NoBackground;
    flags.overlay = true;
    flags.acceptsInput = flags.tabStop = flags.enableSaveState = flags.helpEnabled = false;
  }

  void Paint(MDrawer& drawer) override {
    // Moves the origin back to the editor's corner, so a graph paints with the same coordinates
    // with or without a layer. With the layer at x = 40, the graph's pixel 40 lands on the layer's
    // pixel 0.
    MDrawer inEditor(drawer, {-posX, -posY});
    if (m_graph.shown) m_graph.Paint(*m_graph.GetEditor(), inEditor);
  }

 private:
  MGraph& m_graph;
};

MString MGraphAxis::GetText(double value) const { return text ? text(value) : FormatPercents(value); }

MGraphEditor::MGraphEditor(MControl* parentControl, const MString& editorName)
    : MControl(parentControl, editorName),
      m_zoomerX(Add<MZoomer>("ZoomerX", MOrientation::Horizontal, kZoomerOptions)),
      m_zoomerY(Add<MZoomer>("ZoomerY", MOrientation::Vertical, kZoomerOptions)) {
  auto& corners = AddLayout<MLayoutCorner>();
  corners.Place(m_zoomerX, MLayoutCorner::Target::Bottom);
  corners.Place(m_zoomerY, MLayoutCorner::Target::Right);
  for (MZoomer* zoomer : {&m_zoomerX, &m_zoomerY}) zoomer->changeEvent.Connect(this, [this] { OnZoomerChange(); });
}

// Graphs from AddGraph may live on, so their pointers to the editor and its child control are
// cleared. This body runs before m_ownedGraphs is destroyed, so the owned graphs are detached as
// well when they go.
MGraphEditor::~MGraphEditor() {
  for (MGraph* graph : m_graphs) {
    graph->m_editor = nullptr;
    graph->m_painter = nullptr;
  }
}

// --- Graphs

void MGraphEditor::AddGraph(MGraph& graph, bool takeRanges) {
  InsertGraph(static_cast<int32_t>(m_graphs.size()), graph, takeRanges);
}

// The index is limited to the end of the list. A negative one becomes huge as size_t, so with
// three graphs both -1 and 7 append.
void MGraphEditor::InsertGraph(int32_t index, MGraph& graph, bool takeRanges) {
  // A graph is in one editor at a time. If it is already in this one, the list gets shorter here:
  // AddGraph then passed 3, say, for a list that now holds 2, and the limit below puts the graph
  // at the end.
  if (graph.m_editor) graph.m_editor->RemoveGraph(graph);
  if (takeRanges && m_graphs.empty()) {
    const MGraphRanges ranges = graph.GetRanges();
    bottomAxis.world = ranges.x;
    leftAxis.world = ranges.y;
  }
  m_graphs.insert(m_graphs.begin() + std::min<size_t>(index, m_graphs.size()), &graph);
  // The back pointer comes before the mapping and the layer, as the painter reaches the editor
  // through the graph.
  graph.m_editor = this;
  graph.UpdateMapping(*this);
  // ownLayer is read just here, so it has to be set before the graph is added. The new layer has
  // no place until Relayout.
  if (graph.ownLayer) {
    graph.m_painter = &Add<MGraph::MOverlayPainter>("", graph);
    Relayout();
  }
  Invalidate();
}

void MGraphEditor::RemoveGraph(MGraph& graph) {
  // A graph that is not in this list keeps its pointers, since they may belong to another editor.
  if (std::erase(m_graphs, &graph) == 0) return;
  graph.m_editor = nullptr;
  // Null for a graph without a layer, which delete accepts. An owned graph leaves the list here
  // but stays in m_ownedGraphs until the editor is destroyed.
  delete std::exchange(graph.m_painter, nullptr);
  Invalidate();
}

MString MGraphEditor::GetPointText(MPointD point) const {
  return pointText ? pointText(point) : GetTextX(point.x) + "\n" + GetTextY(point.y);
}

// --- Geometry

MRect MGraphEditor::GetMargins() const {
  return {ScaleX(options.labelsLeft ? 41 : 5), ScaleY(5), ScaleX(options.labelsRight ? 41 : 5),
          ScaleY(options.labelsBelow ? 17 : 5)};
}

MSize MGraphEditor::GetMinimalContentSize() {
  // Whether they show counts for the room that the layout asks.
  m_zoomerX.flags.visible = options.zoomX;
  m_zoomerY.flags.visible = options.zoomY;
  const MRect margins = GetMargins();
  return {margins.left + bottomAxis.labelSpacing + margins.right, margins.top + 30 + margins.bottom};
}

MSize MGraphEditor::GetPreferredContentSize() {
  const MSize minimal = GetMinimalContentSize();
  return {minimal.width + 96, minimal.height + 96};
}

// The order matters: the zoomers' visibility is set before the base lays them out, the plot is cut
// from the resulting clientRect, and the mappings and layers follow from the plot.
void MGraphEditor::Realign() {
  m_zoomerX.flags.visible = options.zoomX;
  m_zoomerY.flags.visible = options.zoomY;
  MControl::Realign();
  const MRect margins = GetMargins();
  m_plot = {clientRect.left + margins.left, clientRect.top + margins.top, clientRect.right - margins.right,
            clientRect.bottom - margins.bottom};
  ReadView();
  for (MGraph* graph : m_graphs) {
    if (!graph->m_painter) continue;
    const MRect layer = GetOverlayRect();
    graph->m_painter->posX = layer.left;
    graph->m_painter->posY = layer.top;
    // In an editor smaller than its margins the rectangle turns inside out, and its negative size
    // becomes 0.
    graph->m_painter->sizeX = std::max(layer.Width(), 0);
    graph->m_painter->sizeY = std::max(layer.Height(), 0);
    graph->m_painter->RealignSubtree();
  }
}

// Finds how far across the plot the pixel is and takes that part of the view. In a plot from 46 to
// 446, pixel 146 passes 0.25 to At. Pixels outside the plot are not limited, so a drag may leave
// it; the lower bound of 1 prevents a division by zero.
double MGraphEditor::PixelToViewX(double x) const {
  return m_viewX.At((x - m_plot.left) / std::max(m_plot.right - m_plot.left, 1));
}

double MGraphEditor::PixelToViewY(double y) const {
  return m_viewY.At((m_plot.bottom - y) / std::max(m_plot.bottom - m_plot.top, 1));
}

// --- Zoom. The vertical zoomer counts from the top.

void MGraphEditor::ReadView() {
  m_viewX = {m_zoomerX.GetViewPosition(), m_zoomerX.GetViewPosition() + m_zoomerX.GetViewSize()};
  // With the zoomer at 0.1 from the top and a size of 0.3, the view goes from 0.6 to 0.9 from the
  // bottom.
  m_viewY = {1 - m_zoomerY.GetViewSize() - m_zoomerY.GetViewPosition(), 1 - m_zoomerY.GetViewPosition()};
  for (MGraph* graph : m_graphs) graph->UpdateMapping(*this);
}

void MGraphEditor::OnZoomerChange() {
  ReadView();
  Invalidate();
}

void MGraphEditor::ZoomInAt(MPoint point) {
  if (options.zoomX) m_zoomerX.ZoomInAt(PixelToViewX(point.x), false);
  if (options.zoomY) m_zoomerY.ZoomInAt(1 - PixelToViewY(point.y), false);
  OnZoomerChange();
}

void MGraphEditor::ZoomOutAt(MPoint point) {
  if (options.zoomX) m_zoomerX.ZoomOutAt(PixelToViewX(point.x), false);
  if (options.zoomY) m_zoomerY.ZoomOutAt(1 - PixelToViewY(point.y), false);
  OnZoomerChange();
}

// Moves the view so that the point gripped at the start of the drag stays under the mouse. If that
// was 0.5 and the mouse is now on 0.4, the horizontal position grows by 0.1. The vertical
// difference is reversed because its zoomer counts from the top.
void MGraphEditor::ScrollTo(MPoint point) {
  const MPointD now = PixelToView(point);
  m_zoomerX.SetViewPosition(m_zoomerX.GetViewPosition() + m_dragStart.x - now.x, false);
  m_zoomerY.SetViewPosition(m_zoomerY.GetViewPosition() + now.y - m_dragStart.y, false);
  OnZoomerChange();
  // Read again with the new view. If a zoomer did not take the whole step, the drag goes on from
  // the point that is under the mouse now.
  m_dragStart = PixelToView(point);
}

void MGraphEditor::ZoomToRectangle() {
  const auto [left, right] = std::minmax(m_dragStart.x, m_dragEnd.x);
  const auto [bottom, top] = std::minmax(m_dragStart.y, m_dragEnd.y);
  // The slip as a fraction of the world at the current zoom; the difference of two pixels removes
  // the plot's offset. With the whole world on 350 pixels it is 0.01.
  const double slipX = PixelToViewX(kSlip) - PixelToViewX(0), slipY = PixelToViewY(0) - PixelToViewY(kSlip);
  // Both sides must exceed the slip, so a long but flat rectangle does not zoom either.
  if (right - left > slipX && top - bottom > slipY) {
    m_zoomerX.SetRange(0, 1, left, right - left, false);
    // A rectangle from 0.6 to 0.9 from the bottom starts at 0.1 from the top.
    m_zoomerY.SetRange(0, 1, 1 - top, top - bottom, false);
  }
  // Needed without a zoom too, as the repaint removes the rectangle.
  OnZoomerChange();
}

// --- Input

bool MGraphEditor::ProcessEvent(const MSystemEvent& event) {
  // Comes before the handlers below, which may end the method, so the readout follows the mouse
  // even during a gesture or when a graph takes the move.
  if (event.type == MSystemEvent::MouseMove && options.positionReadout) Invalidate();
  if (options.zoomX && options.zoomY && ProcessGesture(event)) return true;

  // A graph's handler may destroy this editor, so the guard is asked before the base class is
  // called.
  const MLifeGuard alive(*this);
  if (OfferToGraphs(event)) {
    // The control keeps track of the buttons and the focus.
    if (alive && !event.IsKeyboard()) MControl::ProcessEvent(event);
    return true;
  }
  if (event.type == MSystemEvent::MouseWheel) {
    event.GetWheelSteps() < 0 ? ZoomOutAt(ToOwn(event)) : ZoomInAt(ToOwn(event));
    return true;
  }
  return event.IsKeyboard() ? ProcessKey(event) : MControl::ProcessEvent(event);
}

// Returns true if the event is used up, which keeps it from the graphs. Alt and the plot count
// only when a button goes down; a gesture that has begun goes on and ends without them.
bool MGraphEditor::ProcessGesture(const MSystemEvent& event) {
  const MPoint point = ToOwn(event);
  const bool isAltInPlot = event.HasAlt() && m_plot.Contains(point.x, point.y);
  switch (event.type) {
    // Zooms out and then starts a gesture as a single press does, with its start read from the new
    // view. If the mouse stays put, the release finds an empty rectangle and leaves the zoom
    // alone.
    case MSystemEvent::LeftDoubleClick:
      if (isAltInPlot) ZoomOutAt(point);
      [[fallthrough]];
    case MSystemEvent::LeftDown:
      if (!isAltInPlot) return false;
      m_dragStart = m_dragEnd = PixelToView(point);
      m_gesture = event.HasCtrl() ? Gesture::Scroll : Gesture::ZoomRectangle;
      Invalidate();
      return true;
    case MSystemEvent::LeftUp: {
      const Gesture ended = std::exchange(m_gesture, Gesture::None);
      if (ended == Gesture::ZoomRectangle) ZoomToRectangle();
      return ended != Gesture::None;
    }
    case MSystemEvent::RightDoubleClick:
      if (isAltInPlot) ZoomInAt(point);
      [[fallthrough]];
    // Assigns and returns the same value. A press without Alt or outside the plot therefore also
    // clears a mark left from before.
    case MSystemEvent::RightDown: return g_isRightPressTaken = isAltInPlot;
    case MSystemEvent::RightUp: return std::exchange(g_isRightPressTaken, false);
    case MSystemEvent::MouseMove:
      if (m_gesture == Gesture::Scroll) ScrollTo(point);
      if (m_gesture == Gesture::ZoomRectangle) {
        m_dragEnd = PixelToView(point);
        Invalidate();
      }
      return m_gesture != Gesture::None;
    default: return false;
  }
}

// A graph may open a modal window, behind which anything may happen to the list and to this editor.
bool MGraphEditor::OfferToGraphs(const MSystemEvent& event) {
  if (m_plot.IsEmpty()) return false;
  const MLifeGuard alive(*this);
  // Goes by index and reads the size each time, because a handler may add or remove graphs and so
  // invalidate iterators.
  for (size_t i = 0; i < m_graphs.size(); ++i) {
    MGraph& graph = *m_graphs[i];
    // The guard is asked after the handler and before the next look at m_graphs. A destroyed
    // editor reports true, so that the caller stops as well.
    if ((graph.shown && graph.interactive && graph.ProcessEvent(*this, event)) || !alive) return true;
  }
  return false;
}

bool MGraphEditor::ProcessKey(const MSystemEvent& event) {
  if (event.type == MSystemEvent::Character) {
    if (event.character < '0' || event.character > '9' || (!options.zoomX && !options.zoomY)) return false;
    // Each digit shows three quarters of what the one before shows: 1 gives the whole world, 5
    // gives 0.75^4 or about 0.32, and 0 comes after 9 with 0.75^9 or about 0.075.
    const double level = std::pow(0.75, event.character == '0' ? 9 : event.character - '1');
    if (options.zoomX) m_zoomerX.SetZoom(level, true);
    if (options.zoomY) m_zoomerY.SetZoom(level, true);
    return true;
  }
  const bool isAcross = event.key == VK_LEFT || event.key == VK_RIGHT;
  if (!isAcross && event.key != VK_UP && event.key != VK_DOWN) return MControl::ProcessEvent(event);
  // The release of an arrow key does nothing but is still used up, so the base class sees neither
  // half of the stroke.
  if (event.type == MSystemEvent::KeyDown) {
    MScrollBar& bar = *(isAcross ? m_zoomerX : m_zoomerY).GetScrollBar();
    event.key == VK_LEFT || event.key == VK_UP ? bar.StepBack(true) : bar.StepForward(true);
  }
  return true;
}

// Drops a gesture without carrying it out: a rectangle that is still open does not zoom.
void MGraphEditor::OnCaptureLost() {
  if (std::exchange(m_gesture, Gesture::None) != Gesture::None) Invalidate();
  for (MGraph* graph : m_graphs) graph->OnCaptureLost(*this);
  MControl::OnCaptureLost();
}

void MGraphEditor::OnMouseLeave() {
  MControl::OnMouseLeave();
  Invalidate();  // graphs, too, may show what the mouse is on
}

MStdCursor MGraphEditor::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  // A running gesture keeps its cursor wherever the mouse goes, ahead of the graphs.
  if (m_gesture != Gesture::None) return m_gesture == Gesture::Scroll ? MStdCursor::Move : MStdCursor::Cross;
  for (MGraph* graph : m_graphs) {
    if (!graph->shown || !graph->interactive) continue;
    if (const auto cursor = graph->GetCursor(*this, x, y)) return *cursor;
  }
  const uint8_t held = GetInputState();
  if (held & MModifierAlt && (options.zoomX || options.zoomY)) {
    return held & MModifierCtrl ? MStdCursor::Move : MStdCursor::Cross;
  }
  return MControl::GetCursorAt(x, y, custom);
}

// --- Help and state

void MGraphEditor::FillHelp(MXMLItem& help) {
  MControl::FillHelp(help);
  const auto when = [](bool applies, const char* text) { return applies ? text : nullptr; };
  const bool hasBoth = options.zoomX && options.zoomY;
  AddBuiltInHelp(
      help, "Graph editor", "Graph editor will show and edit one or more graphs.",
      {when(options.zoomX || options.zoomY,
            "<control>Zoomers</control> below and on the right control zoom and position of the view."),
       when(hasBoth,
            "<control>Mouse wheel</control> zooms in or out. Alternatively you can zoom in using <control>Alt + "
            "right button double click</control> and out using <control>Alt + left button double "
            "click</control>. You can also use keyboard <control>numbers 0 to 9</control> to quickly set zoom "
            "level."),
       when(hasBoth,
            "<control>Drag a rectangle using the left mouse button while holding Alt</control> zooms into the "
            "selected rectangle if possible."),
       when(hasBoth,
            "<control>Drag using the left mouse button while holding Alt and Ctrl</control> to scroll the view. "
            "This is not possible when zoomed all the way out.")});
  for (MGraph* graph : m_graphs) {
    if (graph->shown && graph->interactive) graph->FillHelp(help);
  }
}

bool MGraphEditor::SaveState(MXMLItem& state) {
  bool hasWritten = MControl::SaveState(state);
  // The |= calls SaveState for every graph, even when something has been written already.
  for (size_t i = 0; i < m_graphs.size(); ++i)
    hasWritten |= m_graphs[i]->SaveState(*state.GetOrAddSubItem(GetStateName(i)));
  return hasWritten;
}

void MGraphEditor::LoadState(MXMLItem& state) {
  MControl::LoadState(state);
  // The file also holds the zoomers' ranges, which are not its to choose.
  for (MZoomer* zoomer : {&m_zoomerX, &m_zoomerY}) {
    // Keeps the loaded position and size but puts the range back to 0 to 1, on which all the
    // fractions here rely.
    zoomer->SetRange(0, 1, zoomer->GetViewPosition(), zoomer->GetViewSize(), false);
  }
  for (size_t i = 0; i < m_graphs.size(); ++i) {
    // A graph without an entry, such as one added since the state was saved, keeps what it has.
    if (MXMLItem* item = state.FindSubItem(GetStateName(i))) m_graphs[i]->LoadState(*item);
  }
  OnZoomerChange();
}
