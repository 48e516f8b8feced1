/*
 * Shows a value as a vertical line that can be dragged sideways. A press near the line starts the
 * drag, each move turns the pixel into a position within the range and that into the value, and a
 * release or the loss of the capture ends it. The logarithmic kind replaces only the conversion
 * between value and position.
 */
#include "graphs/plots/MLineGraphVertical.h"

#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"
#include "graphs/pixels.h"

bool MLineGraphVertical::HitTest(int32_t x) const {
  constexpr int32_t kReach = 3;
  return value && GetEditor() && std::abs(TruncatePixel(GetPixel()) - x) <= GetEditor()->ScaleX(kReach);
}

double MLineGraphVertical::MouseToPosition(int32_t x) const {
  const double position = mappingX.ToValue(x);
  // Written as a comparison so that a position that is not a number ends at the minimum;
  // std::clamp would let it through.
  return position > ranges.x.min ? std::min(position, ranges.x.max) : ranges.x.min;
}

void MLineGraphVertical::Paint(MGraphEditor& editor, MDrawer& drawer) {
  if (!value) return;
  const MRect& plot = editor.GetPlot();
  const MColor color = GetColor(drawer).Faded(120);
  const int32_t x = RoundPixel(GetPixel());
  if (x >= plot.left && x <= plot.right) {
    drawer.DrawVerticalLine(x, plot.top, plot.bottom, color, MColorOp::Alphablend);
    for (const int32_t side : {x - 1, x + 1}) {
      if (thick) drawer.DrawVerticalLine(side, plot.top, plot.bottom, color.Faded(128), MColorOp::Alphablend);
    }
  }
  if (m_isDragged) editor.SetInfoText(editor.GetTextX(*value));
}

bool MLineGraphVertical::ProcessEvent(MGraphEditor& editor, const MSystemEvent& event) {
  const int32_t x = editor.ToOwn(event).x;
  // A press elsewhere is answered with false and so left unhandled.
  if (event.type == MSystemEvent::LeftDown) return m_isDragged = HitTest(x);
  if (!m_isDragged || !value) return false;
  if (event.type == MSystemEvent::LeftUp) {
    OnCaptureLost(editor);
  } else if (event.type == MSystemEvent::MouseMove) {
    *value = PositionToValue(MouseToPosition(x));
    editor.Invalidate();
    changeEvent.Post(&g_EventProcessor, {nullptr, this});
  } else {
    return false;
  }
  return true;
}

void MLineGraphVertical::OnCaptureLost(MGraphEditor& editor) {
  // Repaints only if a drag was on, since the paint without one no longer sets the info text.
  if (std::exchange(m_isDragged, false)) editor.Invalidate();
}

std::optional<MStdCursor> MLineGraphVertical::GetCursor(MGraphEditor&, int32_t x, int32_t) {
  // During a drag the cursor stays even where the mouse has left the line behind at the end of the
  // range.
  if (m_isDragged || HitTest(x)) return MStdCursor::ArrowLR;
  return {};
}

double MLineGraphVerticalLogFrequency::ValueToPosition(double shownValue) const {
  // The value is the logarithm of a frequency, and the range covers three decades: 20 Hz lies at
  // 0, 200 Hz at a third and 20000 Hz at 1.
  return std::clamp((shownValue - std::log10(20.0)) / 3, 0.0, 1.0);
}

double MLineGraphVerticalLogFrequency::PositionToValue(double position) const {
  return std::clamp(3 * position + std::log10(20.0), std::log10(20.0), std::log10(20000.0));
}
