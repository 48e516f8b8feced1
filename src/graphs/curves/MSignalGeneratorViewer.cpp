/*
 * Draws a generator's cycle as a filled curve and turns mouse input into shifts of a phase that
 * the owner may supply. Dragging and the wheel meet in ShiftPhase, and every edit ends in
 * OnPhaseChanged, which tells the listeners. Painting reads the generator and not the phase, so a
 * shift shows only once the wave has been remade.
 */
#include "graphs/curves/MSignalGeneratorViewer.h"

#include <vector>

#include "core/rounding.h"
#include "graphics/drawer/MDrawer.h"

namespace {

constexpr int32_t kHeight = 92;
constexpr int32_t kMargin = 5;
constexpr double kWheelStep = 0.01;

}  // namespace

MSignalGeneratorViewer::MSignalGeneratorViewer(MControl* parent, const MString& name, const MSignalGeneratorLink& link)
    : MControl(parent, name) {
  m_link.Attach(link);
  controlType = MControlType::NoBackground;
  flags.tabStop = false;
}

MSize MSignalGeneratorViewer::GetMinimalContentSize() { return {1, ScaleY(kHeight)}; }

void MSignalGeneratorViewer::Paint(MDrawer& drawer) {
  if (clientRect.IsEmpty()) return;
  constexpr MColorOp kBlend = MColorOp::Alphablend;
  const MColor color = drawer.GetColor(MStdColor::Highlight);
  const int32_t left = clientRect.left + kMargin, centre = (clientRect.top + clientRect.bottom) / 2;
  drawer.MoveTo({left, centre});
  drawer.LineTo({clientRect.right - kMargin, centre}, color.Faded(80), kBlend);

  const int32_t width = clientRect.Width() - 2 * kMargin, amplitude = (clientRect.Height() - 2 * kMargin) / 2;
  if (width <= 0 || amplitude <= 0) return;
  // The values are fetched in one go, so that the generator's lock is not held while drawing. The
  // width is at least 1 here, which values[0] below relies on.
  std::vector<float> values(width);
  {
    const MLockGuard guard(m_link.target->lockRef);
    for (int32_t i = 0; i < width; ++i) values[i] = m_link.target->GetValue(static_cast<double>(i) / width);
  }
  // With a height and bottom of 92, the amplitude is 41, and the values 1, 0 and -1 land on rows
  // 5, 46 and 87.
  const auto rowOf = [&](double value) { return clientRect.bottom - kMargin - amplitude * (1 + value); };
  drawer.MoveToD({static_cast<double>(left), rowOf(values[0])});
  for (int32_t i = 0; i < width; ++i) {
    const double row = rowOf(values[i]);
    drawer.DrawVerticalLine(left + i, centre, static_cast<int32_t>(RoundHalfUp(row)), color.Faded(100), kBlend);
    drawer.LineToD({static_cast<double>(left + i), row}, color.Faded(200), kBlend);
  }
}

bool MSignalGeneratorViewer::ProcessEvent(const MSystemEvent& event) {
  if (!phase) return MControl::ProcessEvent(event);
  switch (event.type) {
    case MSystemEvent::LeftDown:
      m_isDragging = true;
      m_anchor = ToOwn(event);
      return true;
    case MSystemEvent::LeftUp: m_isDragging = false; return true;
    case MSystemEvent::LeftDoubleClick: {
      const MLockGuard guard(m_link.target->lockRef);
      *phase = 0;
      OnPhaseChanged();
      return true;
    }
    case MSystemEvent::MouseWheel: ShiftPhase(event.GetWheelSteps() * kWheelStep); return true;
    case MSystemEvent::MouseMove:
      if (!m_isDragging) break;
      DragTo(ToOwn(event));
      return true;
    default: break;
  }
  return MControl::ProcessEvent(event);
}

// Each move counts from the anchor, to which the pointer is then put back, so the edge of the
// screen does not end a drag. The move that this causes arrives at the anchor and is ignored. If
// the pointer cannot be put back, the anchor follows it instead. In a control 200 wide, 10 pixels
// shift the phase by 0.05.
void MSignalGeneratorViewer::DragTo(MPoint point) {
  if (point == m_anchor || clientRect.IsEmpty()) return;
  ShiftPhase(static_cast<double>(point.x - m_anchor.x) / clientRect.Width());
  if (!SetMousePosition(m_anchor.x, m_anchor.y)) m_anchor = point;
}

// Needs a phase, which ProcessEvent has checked. The phase stops at its ends and does not wrap:
// 0.995 and one wheel step give 1, not -0.995.
void MSignalGeneratorViewer::ShiftPhase(double offset) {
  {
    const MLockGuard guard(m_link.target->lockRef);
    *phase = std::clamp(*phase + offset, -1.0, 1.0);
  }
  OnPhaseChanged();
}

void MSignalGeneratorViewer::OnPhaseChanged() {
  PostChangeEvent();
  phaseChanged.Post(&g_EventProcessor, {nullptr, this});
}

// Without this, a drag that loses the mouse before the button is released would go on with the
// next move.
void MSignalGeneratorViewer::OnCaptureLost() {
  m_isDragging = false;
  MControl::OnCaptureLost();
}

MStdCursor MSignalGeneratorViewer::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  if (m_isDragging) return MStdCursor::Hollow;
  return phase ? MStdCursor::ArrowLR : MControl::GetCursorAt(x, y, custom);
}
