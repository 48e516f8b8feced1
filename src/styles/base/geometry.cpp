// MBaseStyle: what it answers about one control: its colours, borders and sizes.
#include <algorithm>

#include "gui/controls/MControl.h"
#include "styles/MBaseStyle.h"

// --- Colours

MColor MBaseStyle::FadeForState(MColor color, uint8_t state) const {
  // The factors multiply: an alpha of 200 that is disabled at 0.5 and highlighted at 0.5 ends at
  // 50.
  float factor = state & MDrawEnabled ? 1 : m_stateAlphas.disabled;
  if (state & MDrawFocused) factor *= m_stateAlphas.focused;
  if (state & MDrawHighlighted) factor *= m_stateAlphas.highlighted;
  if (state & MDrawPressed) factor *= m_stateAlphas.clicked;
  // The factors come from the definition without a range check. 200 times 1.5 would be 300, which
  // does not fit the byte, so it stops at 255.
  color.alpha = static_cast<uint8_t>(std::clamp(color.alpha * factor, 0.0f, 255.0f));
  return color;
}

MColor MBaseStyle::GetColor(MStdColor member, const MControl* control, uint8_t state) const {
  // Without a control, the state is ignored too: the colour comes straight from the table.
  if (!control) return m_colors.Get(member);
  MColor color = FadeForState(m_colors.Get(member), state);
  // The two flags cancel each other: a temporary inversion of an inverted control shows the plain
  // colours.
  const bool isInverted = control->flags.styleInvert != control->flags.temporaryInversion;
  // Relies on the order of the enumeration: the signal colours must stay at its end, from Red on.
  const bool isSignal = member >= MStdColor::Red;
  if (!isSignal && !isInverted) return color;

  uint8_t hue, saturation, value;
  color.ToHSV(hue, saturation, value);
  if (isSignal) {
    // Red stays red, but leans towards the brightness of the text, so that it can be read where the text can.
    const MColor text = m_colors.Get(MStdColor::Text);
    const int32_t brightness = std::max({text.red, text.green, text.blue});
    // Two thirds of the colour's own value and one third of the text's. A value of 240 with text
    // at 30 gives 160 + 10 = 170, or 160 + 75 = 235 when inverted. The most is 170 + 85 = 255, so
    // the byte holds it.
    value = static_cast<uint8_t>(2 * value / 3 + (isInverted ? 255 - brightness : brightness) / 3);
  } else {
    value = 255 - value;
  }
  color.FromHSV(hue, saturation, value);
  return color;
}

uint8_t MBaseStyle::GetTextShadowAlpha(const MControl& control) const {
  return m_contentRendering.Get(control.controlType).textShadowAlpha;
}

// The nearest type with a setting of 0 or 1 decides, beginning with the control itself; when there
// is none, it is not inverted. The answer is stored in the flag that GetColor reads, so it does
// not follow a later change of parent by itself.
void MBaseStyle::AttachControl(MControl& control) {
  control.flags.styleInvert = false;
  for (const MControl* deciding = &control; deciding; deciding = deciding->parent) {
    const int8_t invert = m_contentRendering.Get(deciding->controlType).invert;
    if (invert != 0 && invert != 1) continue;
    control.flags.styleInvert = invert == 1;
    return;
  }
}

// --- Borders and captions

MSize MBaseStyle::GetBorder(const MControl& control, Border border) const {
  if (!control.flags.windowBorder) return GetBorderSize(control.controlType, border);
  return {GetMetric(MStdMetric::WindowBorderSizeX), GetMetric(MStdMetric::WindowBorderSizeY)};
}

void MBaseStyle::GetCaptionRect(const MControl& control, MRect& rect) const {
  if (control.captionType == MCaptionType::None) return;
  // Replaces the top border instead of adding to it; without a caption, the caller's value stays.
  rect.top = GetCaptionHeight(control.controlType, control.captionType, control.flags.windowBorder);
}

int32_t MBaseStyle::GetOuterSize(const MControl& control, bool vertical, int32_t innerSize) const {
  const MSize border = GetBorder(control, Border::Client);
  // Counts the border on both sides, but no caption, even vertically.
  return innerSize + 2 * (vertical ? border.height : border.width);
}

int32_t MBaseStyle::GetInnerSize(const MControl& control, bool vertical, int32_t outerSize) const {
  // The outer size of nothing is the borders alone: with a border of 3, an outer 50 leaves 44. An
  // outer size smaller than the borders gives a negative result.
  return outerSize - GetOuterSize(control, vertical, 0);
}

MStyle::ClientRects MBaseStyle::ComputeClientRects(const MControl& control) const {
  const auto within = [&](Border variant) {
    const auto [x, y] = GetBorder(control, variant);
    // Right and bottom are the last pixels inside: a width of 100 with a border of 2 runs from 2
    // to 97.
    MRect rect = {x, y, control.GetWidth() - 1 - x, control.GetHeight() - 1 - y};
    GetCaptionRect(control, rect);
    return rect;
  };
  return {within(Border::Client), within(Border::Content)};
}

MSize MBaseStyle::ComputeClientRect(const MControl& control, MSize clientSize, Border border) const {
  const auto [x, y] = GetBorder(control, border);
  MRect client = {.top = y};
  GetCaptionRect(control, client);
  // The top already holds the border or the caption, so only the bottom border is added. A client
  // height of 50 with a border of 3 gives 56, or 73 under a caption of 20.
  return {clientSize.width + 2 * x, client.top + clientSize.height + y};
}

bool MBaseStyle::HitTest(const MControl& control, MPoint point) const {
  // Subtracting in 64 bits keeps extreme coordinates from overflowing.
  return control.visibleRect.Contains(int64_t{point.x} - control.originX, int64_t{point.y} - control.originY);
}

bool MBaseStyle::IsInCaption(const MControl& control, MPoint point) const {
  if (control.captionType == MCaptionType::None) {
    // The upper content border stands in for a missing caption. Only y is compared, so a point
    // above or beside the control passes as well.
    return point.y < GetBorderSize(control.controlType, Border::Content).height;
  }
  return point.y < GetCaptionHeight(control.controlType, control.captionType, false);
}

// --- Sizes

MSize MBaseStyle::GetDefaultClientSize(const MControl& control) const {
  // A type outside the table gets an empty size, not zero less its borders.
  if (!m_minimalSizes.Has(control.controlType)) return {};
  const MSize outer = m_minimalSizes.Get(control.controlType);
  return {GetInnerSize(control, false, outer.width), GetInnerSize(control, true, outer.height)};
}

MSize MBaseStyle::GetDefaultSize(const MControl& control) const {
  // The usual size is zoomed and the least is not: at zoom 0.5, a default of 40 becomes 20, but a
  // minimum of 30 still holds.
  const MSize usual = m_defaultSizes.Get(control.controlType), least = m_minimalSizes.Get(control.controlType);
  return {std::max(usual.width, least.width), std::max(usual.height, least.height)};
}

MSize MBaseStyle::GetCaptionSize(const MControl& control) const {
  if (control.captionType == MCaptionType::None) {
    return {0, 2 * GetBorderSize(control.controlType, Border::Content).height};
  }
  return {0, GetCaptionHeight(control.controlType, control.captionType, control.flags.windowBorder)};
}
