/*
 * Paints up to four edge lines, fills what they leave with a vertical gradient, and lets MStatic
 * draw the content on top. Colours come from the style's shades or from the owner's own colours,
 * and that choice also decides whether the text is inverted.
 */
#include "widgets/labels/MPanelGradient.h"

namespace {

constexpr MColor kWhite(255, 255, 255);

MColor Resolve(MDrawer& drawer, const MPanelGradient::Shade& shade) {
  MColor color = drawer.GetColor(shade.color);
  // The product is limited before the cast, which could not hold it: 200 at brightness 2 gives 400
  // and ends as 255.
  for (uint8_t* part : {&color.red, &color.green, &color.blue}) {
    *part = static_cast<uint8_t>(std::clamp(*part * shade.brightness, 0.0f, 255.0f));
  }
  return color;
}

MColor ResolveFill(MDrawer& drawer, MColor own, const MPanelGradient::Shade& shade) {
  MColor color = own.alpha != 0 ? own : Resolve(drawer, shade);
  // The alpha of an own colour only tells whether it is set; the gradient itself is opaque.
  color.alpha = 255;
  return color;
}

// Answers the thickness of what it has drawn.
int32_t DrawLine(MDrawer& drawer, const std::optional<MPanelGradient::Shade>& shade, MPoint from, MPoint to) {
  if (!shade) return 0;
  drawer.MoveTo(from);
  drawer.LineTo(to, Resolve(drawer, *shade), MColorOp::Alphablend);
  return 1;
}

}  // namespace

MPanelGradient::MPanelGradient(MControl* parent, const MString& name, MContentDataRef content)
    : MStatic(parent, name, std::move(content), Stretched) {
  controlType = MControlType::NoBackground;
}

void MPanelGradient::Paint(MDrawer& drawer) {
  auto [left, top, right, bottom] = innerRect;
  // Each line that is drawn moves its edge inwards before the next one starts, so no corner is
  // blended twice. With left at 0 and a left line, the top line begins at 1, and the gradient does
  // too.
  left += DrawLine(drawer, leftLine, {left, top}, {left, bottom});
  top += DrawLine(drawer, topLine, {left, top}, {right, top});
  right -= DrawLine(drawer, rightLine, {right, top}, {right, bottom});
  bottom -= DrawLine(drawer, bottomLine, {left, bottom}, {right, bottom});
  drawer.FillRectangleGradient({left, top, right, bottom}, ResolveFill(drawer, ownTopColor, topShade),
                               ResolveFill(drawer, ownBottomColor, bottomShade), MGradient::Down, MColorOp::Alphablend);
  // The style's shades are colours of text, so the text on them is their opposite.
  flags.temporaryInversion = ownTopColor.alpha == 0;
  MStatic::Paint(drawer);
  // The inversion holds for this one drawing of the content only.
  flags.temporaryInversion = false;
}

// The press goes on to the parent: a window without a caption is moved by its heading.
bool MPanelGradient::ProcessEvent(const MSystemEvent& event) {
  if (event.type != MSystemEvent::LeftDown) return MStatic::ProcessEvent(event);
  OnClick();
  return false;
}

MStdCursor MPanelGradient::GetCursorAt(int32_t x, int32_t y, MCursor** custom) {
  return flags.passive ? MStatic::GetCursorAt(x, y, custom) : MStdCursor::Link;
}

MPanelGradientRed::MPanelGradientRed(MControl* parent, const MString& name, MContentDataRef content)
    : MPanelGradient(parent, name, content.WithBorder(5, 5)) {
  ownTopColor = {128, 32, 32};
  ownBottomColor = {64, 0, 0};
  // With an own top colour Paint does not invert the text, so its colour is set here.
  m_content.MakeUnique().SetTextColor(kWhite);
}

MPanelGradientBlack::MPanelGradientBlack(MControl* parent, const MString& name, MContentDataRef content, bool bordered)
    : MPanelGradient(parent, name, bordered ? content.WithBorder(8, 8) : content) {
  ownTopColor = {64, 64, 64};
  ownBottomColor = {0, 0, 0};
  m_content.MakeUnique().SetTextColor(kWhite);
}
