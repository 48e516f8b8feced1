#include "richtext/MSTMLItem.h"

#include "graphics/pixelops/MColorOp.h"
#include "richtext/MSTMLAttributes.h"
#include "richtext/shading.h"

void MSTMLItem::Frame::ReadAttributes(const MSTMLAttributes& attributes) {
  attributes.ReadDecimal("padding", padding);
  attributes.ReadDecimal("border", border);
  attributes.ReadHexadecimal("borderalpha", borderAlpha);
}

void MSTMLItem::ReadFillAttributes(const MSTMLAttributes& attributes) {
  attributes.ReadFlag<int32_t>("invert", m_invert);
  attributes.ReadHexadecimal("fillalpha", m_fillAlpha);
  attributes.Read("fill", m_fillColor);
}

bool MSTMLItem::PaintBackground(const MSTMLContext& context, MRect rect, bool inverted, int32_t border,
                                uint8_t borderAlpha) const {
  MDrawer& drawer = context.drawer;
  const auto textColor = [&](uint8_t opacity) {
    const MColor color = drawer.GetColor(MStdColor::Text).Faded(opacity);
    return inverted ? color.Inverted() : color;
  };
  if (m_invert) {
    FillShaded(drawer, rect, textColor(255));
    return !inverted;
  }
  for (int32_t i = 0; i < border && !rect.Intersect(drawer.GetClipRect()).IsEmpty(); ++i) {
    drawer.Rectangle(rect, textColor(borderAlpha), MColorOp::Alphablend);
    rect = InsetRect(rect, 1);
  }
  if (m_fillAlpha > 0) {
    FillShaded(drawer, rect, textColor(m_fillAlpha));
  } else if (m_fillColor.alpha > 0) {
    FillShaded(drawer, rect, inverted ? InvertBrightness(m_fillColor) : m_fillColor);
    return false;
  }
  return inverted;
}
