#include "widgets/scrolling/MScrollBar.h"

#include "core/rounding.h"
#include "core/text/Translate.h"
#include "gui/style/MStyle.h"
#include "gui/xml/attributes.h"

MScrollBar::MScrollBar(MControl* parent, const MString& name, MOrientation orientation, const MScrollRange& range)
    : MControl(parent, name), m_range(range) {
  flags.unscrolled = true;
  SetHelpText(Translate("<name>Scroll bar</name> moves through what is too large to be shown at once."));
  flags.listedInParentHelp = false;
  SetOrientation(orientation);
  m_range.position = ClampPosition(range.position);
}

void MScrollBar::SetOrientation(MOrientation orientation) {
  const bool horizontal = orientation == MOrientation::Horizontal;
  controlType = horizontal ? MControlType::HScrollBar : MControlType::VScrollBar;
  SetLayoutRatio(horizontal ? 100 : 0, horizontal ? 0 : 100);
  SetStyleDefaultSize();
}

// --- The range

int32_t MScrollBar::ClampPosition(int64_t position) const {
  const int64_t last = std::min<int64_t>(int64_t{m_range.max} - m_range.pageSize + 1, INT32_MAX);
  return static_cast<int32_t>(std::max<int64_t>(m_range.min, std::min(position, last)));
}

void MScrollBar::SetRange(int32_t min, int32_t max, int32_t position, int32_t pageSize, bool notify) {
  m_range.min = min;
  m_range.max = max;
  m_range.pageSize = static_cast<int32_t>(std::max<int64_t>(0, std::min<int64_t>(pageSize, GetUnitCount())));
  m_range.position = ClampPosition(position);
  SetEnabled(m_range.pageSize < GetUnitCount());
  Invalidate();
  if (notify) PostChangeEvent();
}

void MScrollBar::ResetRange(bool notify) {
  SetRange(0, 100, 0, 100, notify);
  SetEnabled(false);
}

int32_t MScrollBar::FitTo(int32_t viewSize, int32_t contentSize) {
  if (viewSize < contentSize) {
    SetRange(0, contentSize - 1, m_range.position, viewSize);
  } else {
    ResetRange();
  }
  return m_range.position;
}

bool MScrollBar::BringIntoView(int32_t start, int32_t size) {
  const int32_t before = m_range.position, page = m_range.pageSize;
  if (!flags.visible) return false;
  if (start < before || size > page) {
    SetPosition(start);
  } else if (start + size > before + page) {
    SetPosition(start + size - page);
  }
  return m_range.position != before;
}

void MScrollBar::SetPosition(int64_t position, bool notify) {
  const int32_t clamped = ClampPosition(position);
  if (std::exchange(m_range.position, clamped) == clamped) return;
  Invalidate();
  if (notify) PostChangeEvent();
}

// --- The thumb

MScrollBarFace::Thumb MScrollBar::UpdateThumb(int32_t arrowSize, int32_t minimalLength) {
  const double track = GetLength() - 2.0 * arrowSize;
  double start = 0;
  double end = track;
  if (const auto units = static_cast<double>(GetUnitCount()); units > 0) {
    const double before = static_cast<double>(m_range.position) - m_range.min;
    start = std::clamp(before / units, 0.0, 1.0) * track;
    end = std::clamp((before + m_range.pageSize) / units, 0.0, 1.0) * track;
  }

  // A short thumb grows around its middle, and stays on the track.
  if (const double missing = minimalLength - (end - start + 1); missing > 0) {
    start -= missing / 2;
    end += missing / 2;
    if (start < 0) end -= std::exchange(start, 0);
    if (end > track) {
      start = std::max(0.0, start - (end - track));
      end = track;
    }
  }
  m_thumb = {arrowSize + static_cast<int32_t>(RoundHalfUp(start)), arrowSize + static_cast<int32_t>(RoundHalfUp(end))};
  return m_thumb;
}

// Arrows and track step for every event that comes here: at the press, and again at the release.
bool MScrollBar::HandleMouse(int32_t arrowSize, const MSystemEvent& event) {
  const MPoint point = ToOwn(event);
  const int32_t pointer = std::max(0, std::min(IsHorizontal() ? point.x : point.y, GetLength() - 1));

  if (!m_isDragging && pointer < arrowSize) {
    StepBack(true);
  } else if (!m_isDragging && pointer > GetLength() - arrowSize) {
    StepForward(true);
  } else if (!m_isDragging && pointer < m_thumb.start) {
    PageBack(true);
  } else if (!m_isDragging && pointer > m_thumb.end) {
    PageForward(true);
  } else if (event.type == MSystemEvent::LeftDown) {
    m_isDragging = true;
    m_dragOffset = pointer - m_thumb.start;
  } else if (event.type == MSystemEvent::LeftUp) {
    m_isDragging = false;
  } else if (event.type == MSystemEvent::MouseMove && m_isDragging) {
    DragThumb(arrowSize, pointer);
  }
  return true;
}

void MScrollBar::DragThumb(int32_t arrowSize, int32_t pointer) {
  const int32_t track = GetLength() - 2 * arrowSize;
  if (track < 1) return;
  SetPosition(m_range.min + GetUnitCount() * (pointer - m_dragOffset - arrowSize) / track, true);
}

MStdCursor MScrollBar::GetZoneCursor(int32_t arrowSize, int32_t x, int32_t y) const {
  const int32_t pointer = IsHorizontal() ? x : y;
  if (m_isDragging) return MStdCursor::Move;
  if (pointer < arrowSize || pointer > GetLength() - arrowSize) return MStdCursor::Link;
  return m_thumb.start <= pointer && pointer <= m_thumb.end ? MStdCursor::Move : MStdCursor::Arrow;
}

MStdCursor MScrollBar::GetCursorAt(int32_t x, int32_t y, MCursor**) {
  return GetStyle().GetScrollBarCursor(*this, {x, y});
}

// --- Input

bool MScrollBar::ProcessEvent(const MSystemEvent& event) {
  switch (event.type) {
    case MSystemEvent::MouseMove:
      if (!flags.leftPressed) break;
      [[fallthrough]];
    case MSystemEvent::LeftDown:
    case MSystemEvent::LeftUp: GetStyle().HandleScrollBarMouse(*this, event); return true;
    case MSystemEvent::MouseLeave:  // during a drag only when the capture is lost
      m_isDragging = false;
      break;
    case MSystemEvent::MouseWheel: TurnWheel(event.wheelDelta); return true;
    case MSystemEvent::KeyDown:
    case MSystemEvent::KeyUp:
      if (ProcessKey(event)) return true;
      break;
    default: break;
  }
  return MControl::ProcessEvent(event);
}

void MScrollBar::TurnWheel(int32_t delta) {
  const double turn = static_cast<double>(delta) / MSystemEvent::kWheelNotch;
  const double notches = std::abs(turn) >= 1 ? turn : (delta > 0) - (delta < 0);
  const int64_t units = RoundHalfUp(notches * m_range.increment);
  MoveBy(IsHorizontal() ? units : -units, true);
}

bool MScrollBar::ProcessKey(const MSystemEvent& event) {
  static constexpr std::pair<int32_t, void (MScrollBar::*)(bool)> kKeys[] = {
      {VK_PRIOR, &MScrollBar::PageBack},   {VK_NEXT, &MScrollBar::PageForward}, {VK_HOME, &MScrollBar::ToStart},
      {VK_END, &MScrollBar::ToEnd},        {VK_UP, &MScrollBar::StepBack},      {VK_RIGHT, &MScrollBar::StepBack},
      {VK_DOWN, &MScrollBar::StepForward}, {VK_LEFT, &MScrollBar::StepForward},
  };
  for (const auto& [key, move] : kKeys) {
    if (key != event.key) continue;
    if (event.type == MSystemEvent::KeyDown) (this->*move)(true);
    return true;
  }
  return false;
}

// --- Description and state

void MScrollBar::LoadFromXML(MXMLItem& element) {
  MControl::LoadFromXML(element);
  const bool vertical = FindIntAttribute(element, "vertical").value_or(1) != 0;
  if (vertical == IsHorizontal()) SetOrientation(vertical ? MOrientation::Vertical : MOrientation::Horizontal);
  ReadAttribute(element, "mmin", m_range.min);
  ReadAttribute(element, "mmax", m_range.max);
  ReadAttribute(element, "pagesize", m_range.pageSize);
  ReadAttribute(element, "increase", m_range.increment);
  ReadAttribute(element, "position", m_range.position);
}

bool MScrollBar::SaveState(MXMLItem& state) {
  MControl::SaveState(state);
  state.SetAttributeInt("mmin", m_range.min);
  state.SetAttributeInt("mmax", m_range.max);
  state.SetAttributeInt("pos", m_range.position);
  state.SetAttributeInt("pagesize", m_range.pageSize);
  return true;
}

void MScrollBar::LoadState(MXMLItem& state) {
  MControl::LoadState(state);
  MScrollRange range = m_range;
  ReadAttribute(state, "mmin", range.min);
  ReadAttribute(state, "mmax", range.max);
  ReadAttribute(state, "pos", range.position);
  ReadAttribute(state, "pagesize", range.pageSize);
  SetRange(range.min, range.max, range.position, range.pageSize);
}
