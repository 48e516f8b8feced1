/*
 * Draws a bar of separate segments, first the whole scale faintly and then each enabled range over
 * it in the order of adding. The ranges don't paint by themselves but call back into DrawRange,
 * which turns values into segments, so scale, direction and clipping are settled in one place. An
 * optional caption button passes its clicks on as the bar's own event.
 */
#include "graphs/meters/MBarMeter.h"

#include "graphics/drawer/MDrawer.h"
#include "graphs/meters/MFixedSize.h"
#include "graphs/pixels.h"
#include "gui/layouts/layouts.h"
#include "widgets/buttons/MButton.h"

namespace {

constexpr int32_t kUnlitOpacity = 32;

}  // namespace

MColor MBarMeter::Color::Get(MDrawer& drawer) const { return fixed.alpha != 0 ? fixed : drawer.GetColor(index); }

// A range that starts above its end is dropped by DrawRange; Range2Colors relies on this.
void MBarMeter::RangeColor::Paint(const MBarMeter& bar, MDrawer& drawer) const {
  bar.DrawRange(drawer, from, to, color.Get(drawer));
}

void MBarMeter::Range2Colors::Paint(const MBarMeter& bar, MDrawer& drawer) const {
  // With a split of 0.5, a range from 0.2 to 0.8 becomes 0.2 to 0.5 and 0.5 to 0.8. One from 0.6
  // to 0.8 asks here for 0.6 to 0.5, which draws nothing.
  bar.DrawRange(drawer, from, std::min(to, split), first.Get(drawer));
  if (split < to) bar.DrawRange(drawer, std::max(split, from), to, second.Get(drawer));
}

MBarMeter::MBarMeter(MControl* parentControl, const MString& barName, const std::optional<Caption>& captionBox)
    : MControl(parentControl, barName) {
  flags.tabStop = false;
  controlType = MControlType::NoBackground;
  if (!captionBox) return;

  m_caption = &Add<MFixedSize<MButton>>("text", captionBox->size);
  if (captionBox->onTheRight) {
    m_caption->layoutRatioY = 100;
    AddLayout<MLayoutRight>().AddControl(*m_caption);
  } else {
    m_caption->layoutRatioX = 100;
    AddLayout<MLayoutBottom>().AddControl(*m_caption);
  }
  m_caption->font = captionBox->font;
  m_caption->clickEvent.Connect(this, [this] { notifyEvent.Raise({nullptr, this}); });
}

void MBarMeter::SetCaptionContent(const MContentDataRef& content) {
  if (m_caption) m_caption->AssignContent(content);
}

void MBarMeter::Paint(MDrawer& drawer) {
  DrawRange(drawer, minimum, maximum, drawer.GetColor(MStdColor::Shape).Faded(kUnlitOpacity));
  for (const Range* range : m_ranges) {
    if (range->enabled) range->Paint(*this, drawer);
  }
}

void MBarMeter::DrawRange(MDrawer& drawer, double from, double to, MColor color) const {
  const double start = (from - minimum) / (maximum - minimum);
  const double end = (to - minimum) / (maximum - minimum);
  const bool showsAnything = from <= to && start <= 1 && end > 1e-50;  // false for NaN
  const int32_t step = drawer.ScaleY(pitch), gap = drawer.ScaleY(1);
  // Returning here also keeps a step of zero out of the division below.
  if (!showsAnything || step <= gap) return;

  const MRect& bar = clientRect;
  const bool isLying = bar.Height() < bar.Width();
  const int32_t count = (isLying ? bar.right - bar.left : bar.bottom - bar.top) / step;
  const int32_t last = RoundPixel(std::min(end, 1.0) * count);
  // Both ends are included, so equal values light one segment. At 100 pixels and a step of 4, the
  // range from 0.2 to 0.4 lights segments 5 to 10.
  for (int32_t segment = RoundPixel(std::max(start, 0.0) * count); segment <= last; ++segment) {
    const int32_t x = bar.left + step * segment;
    const int32_t y = bar.bottom - step * segment;
    const int32_t length = step - gap - 1;
    const MRect rect = isLying ? MRect{x, bar.top, std::min(x + length, bar.right), bar.bottom}
                               : MRect{bar.left, std::max(y - length, bar.top), bar.right, y};
    drawer.FillRectangle(rect, color, MColorOp::Alphablend);
  }
}
