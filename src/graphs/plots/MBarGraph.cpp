/*
 * Draws values as bars and lets the mouse edit them in strokes. Painting goes from a bar or value
 * to its fraction of the whole, then through the editor's view to a pixel; editing goes the same
 * way back. HasBars decides for both, so that what is not drawn cannot be changed. Between two
 * events only the last place of the stroke is kept, from which the next one continues.
 */
#include "graphs/plots/MBarGraph.h"

#include "graphics/drawer/MDrawer.h"
#include "graphs/MGraphEditor.h"
#include "graphs/pixels.h"

bool MBarGraph::HasBars(const MGraphEditor& editor) const {
  const int32_t count = GetCount();
  // The count is tested first because it divides. A plot 600 pixels wide that shows half the bars
  // has 12 pixels for each of 100 bars, but only 1.2 for each of 1000, which is too few.
  return count > 0 && (!editor.options.zoomX || editor.GetPlot().Width() / editor.GetViewX().Size() / count >= 2);
}

int32_t MBarGraph::PixelToBar(const MGraphEditor& editor, int32_t x) const {
  const MRect& plot = editor.GetPlot();
  return TruncatePixel(editor.GetViewX().At(static_cast<double>(x - plot.left) / plot.Width()) * GetCount());
}

double MBarGraph::PixelToValue(const MGraphEditor& editor, int32_t y) const {
  const MRect& plot = editor.GetPlot();
  const double fraction = editor.GetViewY().At(1 - static_cast<double>(y - plot.top) / plot.Height());
  return range.At(std::clamp(fraction, 0.0, 1.0));
}

void MBarGraph::Paint(MGraphEditor& editor, MDrawer& drawer) {
  if (!HasBars(editor)) return;
  const MRect& plot = editor.GetPlot();
  const int32_t count = GetCount();
  const auto xOf = [&](int32_t bar) {
    return plot.left + TruncatePixel(editor.GetViewX().FractionOf(static_cast<double>(bar) / count) * plot.Width());
  };
  const auto yOf = [&](double value) {
    return plot.bottom - TruncatePixel(editor.GetViewY().FractionOf(range.FractionOf(value)) * plot.Height());
  };

  const MDrawerClipGuard clip(drawer, plot, true);
  const MColor color = GetColor(drawer);
  const int32_t base = yOf(restValue);
  for (int32_t bar = 0; bar < count; ++bar) {
    const int32_t y = yOf(GetValue(bar));
    // The right edge belongs to the bar, so it ends one pixel before the next, but a narrow bar
    // keeps at least one pixel. Values below restValue hang down from the base, hence the sorting
    // of y and base.
    const MRect rect = {xOf(bar), std::max(std::min(y, base), plot.top), std::max(xOf(bar + 1) - 1, xOf(bar)),
                        std::min(std::max(y, base), plot.bottom)};
    if (rect.Intersect(plot).IsEmpty()) continue;
    drawer.FillRectangle(rect, color.Faded(bar % 2 == 0 ? 100 : 80), MColorOp::Alphablend);
    if (interactive) drawer.Rectangle(rect, color, MColorOp::Alphablend);
  }
}

bool MBarGraph::ProcessEvent(MGraphEditor& editor, const MSystemEvent& event) {
  const bool isMove = event.type == MSystemEvent::MouseMove;
  const bool draws = event.type == MSystemEvent::LeftDown || (isMove && editor.flags.leftPressed);
  const bool resets = event.type == MSystemEvent::RightDown || (isMove && editor.flags.rightPressed);
  // Anything but a move ends the stroke, even an event that is not handled below. Otherwise the
  // next press would be joined to the old stroke by a line.
  if (!isMove) m_last.reset();
  if ((!draws && !resets) || !HasBars(editor)) return false;

  const MPoint point = editor.ToOwn(event);
  const Place place = {PixelToBar(editor, point.x), draws ? PixelToValue(editor, point.y) : restValue};
  // The first event of a stroke has no predecessor and takes its own place as the last one, which
  // makes the distance 0.
  const Place last = std::exchange(m_last, place).value_or(place);
  const int32_t step = last.bar < place.bar ? 1 : -1, distance = std::abs(place.bar - last.bar);
  // The last bar was set by the event before, so the loop starts behind it, except at distance 0,
  // where the one bar is set. From bar 3 at 0.2 to bar 6 at 0.8, bars 4, 5 and 6 get 0.4, 0.6 and
  // 0.8.
  for (int32_t i = std::min(distance, 1); i <= distance; ++i) {
    const int32_t bar = last.bar + i * step;
    // A stroke may leave the bars and return. Places outside still count for the slope of the
    // line, but set nothing.
    if (bar < 0 || bar >= GetCount()) continue;
    SetValue(bar, std::lerp(last.value, place.value, distance > 0 ? static_cast<double>(i) / distance : 1));
    itemEvent.Post(&g_EventProcessor, {nullptr, this, bar});
  }
  changeEvent.Post(&g_EventProcessor, {nullptr, this});
  editor.Invalidate();
  return true;
}
