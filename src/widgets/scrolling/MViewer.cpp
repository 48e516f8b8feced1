/*
 * Puts a text into a label inside a scroller and, if asked to, sets minimal sizes that suit the
 * text. ChooseSize finds the text's size in pixels; the constructor turns it into unscaled units
 * for the label, then adds borders and bar gaps for the scroller itself.
 */
#include "widgets/scrolling/MViewer.h"

#include "gui/layouts/MLayoutOccupyBorder.h"
#include "gui/style/MStyle.h"
#include "widgets/labels/MStatic.h"
#include "widgets/unscale.h"

namespace {

constexpr int32_t kMargin = 10;
constexpr int32_t kMinimalTextWidth = 200;

}  // namespace

MViewer::MViewer(MControl* parent, const MString& name, const MContentDataRef& content, bool autoSize)
    : MScroller(parent, name, BothBars, MControlType::Panel),
      m_label(GetContainer().Add<MStaticMultiLine>("static", content)) {
  AddLayout<MLayoutOccupyBorder>(kMargin, kMargin, kMargin, kMargin);
  m_label.minClientSizeX = kMinimalTextWidth;
  m_label.flags.plastic = true;
  GetContainer().SetClientControl(&m_label);
  if (!autoSize) return;

  const MSize size = ChooseSize(*content);
  const MStyle& look = GetStyle();
  // The label has to get its size first, because the outer size below is computed from it.
  m_label.SetMinClientSize(UnscaleX(look, size.width), UnscaleY(look, size.height));
  // With the label's borders and the gaps, or a text that fits would scroll by as much.
  const MSize outer = look.ComputeClientRect(m_label, {ScaleX(m_label.minClientSizeX), ScaleY(m_label.minClientSizeY)});
  SetMinClientSize(UnscaleX(look, outer.width + GetBarGap()), UnscaleY(look, outer.height + GetBarGap()));
}

MSize MViewer::ChooseSize(const MContentData& content) {
  const MMeasureDrawer drawer(*this);
  const MRect screen = GetScreenWorkArea();
  // The height is at least 1 because the proportions below divide by it.
  const MSize limit{screen.Width() / 2, std::max(1, screen.Height() / 2)};
  const auto wrapAt = [&](int32_t width) {
    MSize size{width, 0};
    size.height = content.GetHeightForWidth(*drawer, width, &size.width);
    return size;
  };

  MSize size = content.GetMinimalSize(*drawer);
  if (size.width > limit.width) {
    size = wrapAt(limit.width);
    if (size.height > limit.height) return {size.width, limit.height};
  }
  // Keeps the area but takes the proportions of the limit. With a limit of 960 by 540 and a text
  // of 960 by 80, the width is the root of 76800 * 960 / 540, about 369; a quarter of the limit,
  // 240, is the least.
  const double area = static_cast<double>(size.width) * size.height;
  size = wrapAt(std::max(static_cast<int32_t>(std::sqrt(area * limit.width / limit.height)), limit.width / 4));
  // Many short lines don't get fewer by being given more width.
  return {size.width, std::min(size.height, limit.height)};
}
