#include "widgets/scrolling/MSplitter.h"

#include "core/text/MFormat.h"
#include "gui/style/MStyle.h"
#include "gui/xml/attributes.h"
#include "widgets/builtInHelp.h"

namespace {

// Limits for what a description or a saved state says.
constexpr int32_t kMostStrips = 256;
constexpr double kLargestStrip = 1e6;

// One is singular and the other plural, as they stand in users' files.
constexpr const char* kRowKey = "row{0}";
constexpr const char* kColumnKey = "columns{0}";

}  // namespace

// --- One direction

int32_t MSplitter::Strips::GetStart(size_t index) const {
  int32_t start = 0;
  for (size_t i = 0; i < index; ++i) start += static_cast<int32_t>(strips[i].size) + barSize;
  return start;
}

int32_t MSplitter::Strips::GetBarsSize() const {
  return strips.empty() ? 0 : static_cast<int32_t>(strips.size() - 1) * barSize;
}

int32_t MSplitter::Strips::GetMinimalSize() const {
  int32_t size = GetBarsSize();
  for (const Strip& strip : strips) size += strip.minimum;
  return size;
}

std::optional<MSplitter::Strips::Grab> MSplitter::Strips::FindBar(int32_t position) const {
  for (size_t bar = 0; bar + 1 < strips.size(); ++bar) {
    const int32_t offset = position - GetBarStart(bar);
    if (0 <= offset && offset < barSize) return Grab{bar, offset};
  }
  return std::nullopt;
}

void MSplitter::Strips::FitSizes(int32_t extent) {
  const double target = std::max(extent - GetBarsSize(), 0);
  double sum = 0;
  for (Strip& strip : strips) sum += strip.size = std::max(strip.size, 1.0);
  if (target != sum) {
    for (Strip& strip : strips) strip.size = std::max(1.0, std::min(target, 1 / sum * (target * strip.size)));
  }

  // Strips that are too small take from the first ones that have pixels to spare, if there are enough for all.
  const auto getSpare = [](const Strip& strip) { return static_cast<int32_t>(strip.size - strip.minimum); };
  int32_t deficit = 0;
  int32_t surplus = 0;
  for (const Strip& strip : strips) (getSpare(strip) < 0 ? deficit : surplus) += std::abs(getSpare(strip));
  if (deficit == 0 || surplus < deficit) return;
  for (Strip& strip : strips) {
    if (getSpare(strip) < 0) {
      strip.size = strip.minimum;
    } else {
      const int32_t given = std::min(getSpare(strip), deficit);
      strip.size -= given;
      deficit -= given;
    }
  }
}

void MSplitter::Strips::MoveBar(size_t bar, int32_t position) {
  Strip& before = strips[bar];
  Strip& after = strips[bar + 1];
  // Fractions that add up to a hair less than a pixel must not lose it.
  const auto both = static_cast<int32_t>(before.size + after.size + 1e-6);
  before.size = std::max(before.minimum, std::min(position - GetStart(bar), both - after.minimum));
  after.size = both - before.size;
}

void MSplitter::Strips::Save(MXMLItem& state, const MString& key) const {
  for (size_t i = 0; i < strips.size(); ++i) state.SetAttributeDouble(Format(key, i), strips[i].size);
}

void MSplitter::Strips::Load(MXMLItem& state, const MString& key) {
  for (size_t i = 0; i < strips.size(); ++i) {
    ReadAttribute(state, Format(key, i), strips[i].size);
    strips[i].size = std::clamp(strips[i].size, 0.0, kLargestStrip);
  }
}

// --- The cells

MSplitter::MSplitter(MControl* parent, const MString& name, bool background) : MPanel(parent, name, background) {
  if (!background) controlType = MControlType::NoBackground;
  flags.partOfParentHelp = true;
  SetStyleDefaultSize();
}

void MSplitter::SetGridSize(int32_t columns, int32_t rows) {
  m_columns.strips.resize(std::clamp(columns, 0, kMostStrips));
  m_rows.strips.resize(std::clamp(rows, 0, kMostStrips));
  m_cells.resize(m_rows.strips.size());
  for (auto& row : m_cells) row.resize(m_columns.strips.size());
  SetDraggedBars({});
  Relayout();
}

void MSplitter::SetCellControl(int32_t column, int32_t row, MControl* control) {
  if (static_cast<size_t>(column) >= m_columns.strips.size() || static_cast<size_t>(row) >= m_rows.strips.size()) {
    throw MException("", "Index out of range.", MExceptionGeneral);
  }
  m_cells[row][column] = control;
  if (!control) return;
  control->flags.placedByLayout = true;  // so that the size it is given doesn't count as one that it needs
  control->ComputeMinimalSizes();
  m_columns.strips[column].size = control->layoutRatioX;
  m_rows.strips[row].size = control->layoutRatioY;
}

template <class Visit>
void MSplitter::ForEachCell(Visit visit) const {
  for (size_t row = 0; row < m_cells.size(); ++row) {
    for (size_t column = 0; column < m_cells[row].size(); ++column) {
      if (MControl* control = m_cells[row][column].Get()) visit(column, row, *control);
    }
  }
}

void MSplitter::ComputeMinimums() {
  m_columns.barSize = GetStyle().GetMetric(MStdMetric::VSplitterSize);
  m_rows.barSize = GetStyle().GetMetric(MStdMetric::HSplitterSize);
  for (Strips* direction : {&m_columns, &m_rows}) {
    for (Strips::Strip& strip : direction->strips) strip.minimum = 1;
  }
  ForEachCell([&](size_t column, size_t row, MControl& control) {
    int32_t& width = m_columns.strips[column].minimum;
    int32_t& height = m_rows.strips[row].minimum;
    width = std::max(width, 1 + control.minimalSizeX);
    height = std::max(height, 1 + control.minimalSizeY);
  });
}

MSize MSplitter::GetMinimalContentSize() {
  ComputeMinimums();
  return {m_columns.GetMinimalSize(), m_rows.GetMinimalSize()};
}

uint8_t MSplitter::GetStretchDirections() {
  uint8_t directions = MStretchNone;
  ForEachCell([&](size_t, size_t, MControl& control) {
    if (control.flags.visible && control.layoutRatioX > 0) directions |= MStretchX;
    if (control.flags.visible && control.layoutRatioY > 0) directions |= MStretchY;
  });
  return directions;
}

void MSplitter::Realign() {
  MPanel::Realign();
  ComputeMinimums();
  m_columns.FitSizes(innerRect.Width());
  m_rows.FitSizes(innerRect.Height());
  ForEachCell([&](size_t column, size_t row, MControl& control) {
    control.PlaceInRect({innerRect.left + m_columns.GetStart(column), innerRect.top + m_rows.GetStart(row),
                         innerRect.left + m_columns.GetBarStart(column) - 1,
                         innerRect.top + m_rows.GetBarStart(row) - 1});
  });
}

// --- The bars

void MSplitter::Paint(MDrawer& drawer) {
  for (size_t bar = 0; bar + 1 < m_columns.strips.size(); ++bar) {
    const int32_t left = innerRect.left + m_columns.GetBarStart(bar);
    GetStyle().DrawSplitterBar(*this, drawer, {left, innerRect.top, left + m_columns.barSize - 1, innerRect.bottom},
                               /*vertical=*/true, m_columns.IsDragged(bar));
  }
  for (size_t bar = 0; bar + 1 < m_rows.strips.size(); ++bar) {
    const int32_t top = innerRect.top + m_rows.GetBarStart(bar);
    GetStyle().DrawSplitterBar(*this, drawer, {innerRect.left, top, innerRect.right, top + m_rows.barSize - 1},
                               /*vertical=*/false, m_rows.IsDragged(bar));
  }
}

MSplitter::Bars MSplitter::FindBars(MPoint point) const {
  if (!innerRect.Contains(point.x, point.y)) return {};
  return {m_columns.FindBar(point.x - innerRect.left), m_rows.FindBar(point.y - innerRect.top)};
}

void MSplitter::SetDraggedBars(const Bars& bars) {
  if (IsDragging() || bars.column || bars.row) Invalidate();
  m_columns.dragged = bars.column;
  m_rows.dragged = bars.row;
}

void MSplitter::DragBars(MPoint point) {
  if (const auto& grab = m_columns.dragged) m_columns.MoveBar(grab->bar, point.x - innerRect.left - grab->offset);
  if (const auto& grab = m_rows.dragged) m_rows.MoveBar(grab->bar, point.y - innerRect.top - grab->offset);
  Relayout();
}

bool MSplitter::ProcessEvent(const MSystemEvent& event) {
  switch (event.type) {
    case MSystemEvent::LeftDown: SetDraggedBars(FindBars(ToOwn(event))); return true;
    case MSystemEvent::LeftUp: SetDraggedBars({}); return true;
    case MSystemEvent::MouseMove:
      if (flags.leftPressed && IsDragging()) DragBars(ToOwn(event));
      return true;
    case MSystemEvent::MouseLeave:  // during a drag only when the capture is lost
      SetDraggedBars({});
      [[fallthrough]];
    default: return MPanel::ProcessEvent(event);
  }
}

MStdCursor MSplitter::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  const Bars bars = IsDragging() ? Bars{m_columns.dragged, m_rows.dragged} : FindBars({x, y});
  if (bars.column) return bars.row ? MStdCursor::Size : MStdCursor::ArrowLR;
  return bars.row ? MStdCursor::ArrowUD : MPanel::GetCursorAt(x, y, custom);
}

// --- Description, help and state

void MSplitter::LoadFromXML(MXMLItem& element) {
  MPanel::LoadFromXML(element);
  if (const auto background = FindIntAttribute(element, "background")) {
    controlType = static_cast<uint8_t>(*background) != 0 ? MControlType::Control : MControlType::NoBackground;
  }
  SetGridSize(FindIntAttribute(element, "columns").value_or(0), FindIntAttribute(element, "rows").value_or(0));

  const auto columns = static_cast<int32_t>(m_columns.strips.size());
  const int32_t count = std::min(children.Count(), columns * static_cast<int32_t>(m_rows.strips.size()));
  for (int32_t i = 0; i < count; ++i) SetCellControl(i % columns, i / columns, children[i]);
}

void MSplitter::FillHelp(MXMLItem& help) {
  MPanel::FillHelp(help);
  AddBuiltInHelp(help, "Splitter", "Splitter is typically used to subdivide an area between multiple editors. ",
                 {"<control>Drag a separator</control> to resize a row or column.",
                  "<control>Drag a crossing of two separators</control> to resize all affected rows and columns."});
}

bool MSplitter::SaveState(MXMLItem& state) {
  MPanel::SaveState(state);
  m_rows.Save(state, kRowKey);
  m_columns.Save(state, kColumnKey);
  return true;
}

void MSplitter::LoadState(MXMLItem& state) {
  MPanel::LoadState(state);
  m_rows.Load(state, kRowKey);
  m_columns.Load(state, kColumnKey);
}
