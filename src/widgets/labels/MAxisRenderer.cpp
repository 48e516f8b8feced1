/*
 * Draws a whole axis: Render chooses and places the labels, and the loop then paints a tick and
 * the content for each, relying on the pixel and rect that Render has just set.
 */
#include "widgets/labels/MAxisRenderer.h"

namespace {

MRect GetTickRect(const MRect& strip, bool horizontal, int32_t pixel, const MAxisParameters& parameters) {
  // Both edges of a rectangle belong to it, so a tick of length 2 reaches 1 pixel further: from
  // bottom - 1 to bottom.
  const int32_t reach = parameters.tickLength - 1;
  if (horizontal) {
    const int32_t top = parameters.mirrored ? strip.top : strip.bottom - reach;
    return {pixel, top, pixel, top + reach};
  }
  const int32_t left = parameters.mirrored ? strip.left : strip.right - reach;
  return {left, pixel, left + reach, pixel};
}

}  // namespace

void MAxisRenderer::Draw(MDrawer& drawer, const MRect& strip, MOrientation orientation,
                         const MAxisParameters& parameters) {
  const bool horizontal = orientation == MOrientation::Horizontal;
  const MColor tickColor = drawer.GetColor(MStdColor::Shape).Faded(128);
  const MAxisRenderResult result = Render(drawer, strip, orientation, parameters, 0, 1);
  for (MAxisLabel* label : result.labels) {
    if (parameters.ticks) {
      drawer.FillRectangle(GetTickRect(strip, horizontal, static_cast<int32_t>(label->pixel), parameters), tickColor,
                           MColorOp::Alphablend);
    }
    // Here the ticks are at the right edge, so the text is set against them.
    if (!horizontal && !parameters.mirrored) label->content.MakeUnique().alignment = MAlignment::RightCenter;
    label->content->Draw(drawer, label->rect);
  }
}
