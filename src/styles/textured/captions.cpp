// MTexturedStyle: the text of a caption, and the way to its buttons.
#include <algorithm>

#include "graphics/drawer/MDrawer.h"
#include "gui/content/MContentDataRef.h"
#include "gui/content/textMeasures.h"
#include "gui/controls/MControl.h"
#include "styles/MStyleServices.h"
#include "styles/textured/Sections.h"

namespace {

// In the middle of the whole bar, unless the buttons are in the way: then in the middle of what they leave.
MRect CenterText(const MRect& free, const MRect& bar, int32_t width) {
  const auto narrowed = [&](MRect rect) {
    const int32_t margin = std::max(rect.Width() - width, 0) / 2;
    return MRect{rect.left + margin, rect.top, rect.right - margin, rect.bottom};
  };
  const MRect centred = narrowed(bar);
  return centred.Intersect(free) == centred ? centred : narrowed(free);
}

}  // namespace

void MTexturedStyle::AttachControl(MControl& control) {
  MBaseStyle::AttachControl(control);
  if (const auto* bars = g_StyleServices.captionBars) {
    bars->attach(control, GetCaptionRecord(control.controlType, control.captionType));
  }
}

void MTexturedStyle::ForgetControl(MControl& control) {
  if (const auto* bars = g_StyleServices.captionBars) bars->forget(control);
}

MControl* MTexturedStyle::GetCaptionButtonControl(MCaptionButton& button) const {
  const auto* bars = g_StyleServices.captionBars;
  return bars ? bars->getButtonControl(button) : nullptr;
}

void MTexturedStyle::DrawCaptionText(MControl& control, MDrawer& drawer, const Caption& caption) {
  const MRect whole = caption.GetBarRect(control.GetWidth());
  ClientRects rects = {whole, whole};
  if (const auto* bars = g_StyleServices.captionBars) rects = bars->getRects(control).value_or(rects);
  const MRect free = rects.client.MovedBy({0, caption.textOffset}),
              bar = rects.content.MovedBy({0, caption.textOffset});
  const MColor color = FadeForState(caption.textColor, control.GetDrawState());

  // A text that is too long ends where the buttons begin: they may have no background to hide it.
  const MDrawerClipGuard clip(drawer, {0, 0, free.right, control.GetHeight() - 1}, true);
  if (control.captionContent) {
    MContentDataRef copy = *control.captionContent;
    MContentData& content = copy.MakeUnique();
    content.font = caption.font;
    content.SetTextColor(color);
    content.alignment = MAlignment::LeftCenter;
    content.Draw(drawer, caption.centerText ? CenterText(free, bar, content.GetMinimalSize(drawer).width) : free);
  } else {
    MFont& font = *GetFont(caption.font);
    const MRect rect = caption.centerText ? CenterText(free, bar, font.GetTextWidth(control.caption)) : free;
    drawer.AlignedTextOut(font, rect, CutToWidth(font, control.caption, free.Width()), MTextMiddle | MTextSingleLine,
                          color, caption.textOp);
  }
}
