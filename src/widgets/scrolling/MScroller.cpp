#include "widgets/scrolling/MScroller.h"

#include "gui/layouts/MLayoutCorner.h"
#include "gui/style/MStyle.h"
#include "gui/xml/attributes.h"
#include "widgets/scrolling/MScrollBar.h"

namespace {

constexpr MScrollRange kInitialRange{.increment = 16};

// Fits the bar and the container to the room that there is in one direction.
void ArrangeAxis(MScrollBar& bar, int32_t room, int32_t needed, int32_t& size, int32_t& scrollOffset) {
  if (!bar.flags.visible) {
    size = room;
    return;
  }
  size = std::max(needed, room);
  scrollOffset = -bar.FitTo(room, needed);
}

}  // namespace

MScroller::MScroller(MControl* parent, const MString& name, uint8_t bars, MControlType type)
    : MControl(parent, name),
      m_horizontalBar(Add<MScrollBar>("hscrollbar", MOrientation::Horizontal, kInitialRange)),
      m_verticalBar(Add<MScrollBar>("vscrollbar", MOrientation::Vertical, kInitialRange)),
      m_container(Add<MContainer>("container")) {
  controlType = type;
  flags.partOfParentHelp = true;
  flags.absoluteChildrenCount = false;  // or the scroller would grow around its container

  auto& frame = AddLayout<MLayoutCorner>();
  frame.spacing = GetStyle().GetMetric(MStdMetric::ScrollerLayoutSpace);
  frame.Place(m_horizontalBar, MLayoutCorner::Target::Bottom);
  frame.Place(m_verticalBar, MLayoutCorner::Target::Right);
  m_horizontalBar.flags.visible = bars & HorizontalBar;
  m_verticalBar.flags.visible = bars & VerticalBar;
  for (MScrollBar* bar : {&m_horizontalBar, &m_verticalBar}) bar->changeEvent.Connect(this, [this] { Relayout(); });
  SetStyleDefaultSize();
}

void MScroller::LoadFromXML(MXMLItem& element) {
  MControl::LoadFromXML(element);
  if (const auto shown = FindIntAttribute(element, "hscrollbar")) m_horizontalBar.SetVisible(*shown != 0);
  if (const auto shown = FindIntAttribute(element, "vscrollbar")) m_verticalBar.SetVisible(*shown != 0);
}

int32_t MScroller::GetBarGap() const {
  return GetStyle().GetMetric(MStdMetric::DefLayoutSpace) + GetStyle().GetMetric(MStdMetric::ScrollerLayoutSpace);
}

MSize MScroller::GetMinimalContentSize() {
  const bool scrollsX = m_horizontalBar.flags.visible;
  const bool scrollsY = m_verticalBar.flags.visible;
  const int32_t gap = scrollsX || scrollsY ? GetBarGap() : 0;
  return {scrollsX ? 0 : m_container.minimalSizeX + gap, scrollsY ? 0 : m_container.minimalSizeY + gap};
}

void MScroller::Realign() {
  MControl::Realign();
  if (!m_horizontalBar.flags.visible && !m_verticalBar.flags.visible) return;
  ArrangeAxis(m_horizontalBar, innerRect.Width(), m_container.minimalSizeX, m_container.sizeX,
              m_container.scrollOffsetX);
  ArrangeAxis(m_verticalBar, innerRect.Height(), m_container.minimalSizeY, m_container.sizeY,
              m_container.scrollOffsetY);
}

void MScroller::Actualise() {
  m_container.ComputeMinimalSizes();
  Relayout();
}

void MScroller::ScrollTo(const MControl& control) {
  const bool hasMovedX = m_horizontalBar.BringIntoView(control.originX - m_container.originX, control.GetWidth());
  const bool hasMovedY = m_verticalBar.BringIntoView(control.originY - m_container.originY, control.GetHeight());
  if (hasMovedX || hasMovedY) Relayout();
}

bool MScroller::ProcessEvent(const MSystemEvent& event) {
  return event.type == MSystemEvent::MouseWheel ? m_verticalBar.ProcessEvent(event) : MControl::ProcessEvent(event);
}
