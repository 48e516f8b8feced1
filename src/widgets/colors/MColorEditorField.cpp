#include "widgets/colors/MColorEditorField.h"

#include <algorithm>

#include "graphics/drawer/MDrawer.h"

namespace {

// Sizes are for a zoom of 1, at which each number has its pixel.
constexpr int32_t kMost = 255;
constexpr int32_t kSide = kMost + 1;
constexpr int32_t kGap = 16;
constexpr int32_t kStripWidth = 24;
constexpr int32_t kMarkLength = 8;
constexpr int32_t kPointRadius = 4;

uint8_t ToPart(int32_t number) { return static_cast<uint8_t>(std::clamp(number, 0, kMost)); }

}  // namespace

MColor MHueSaturationValue::ToColor(uint8_t alpha) const {
  MColor color(0, 0, 0, alpha);
  color.FromHSV(parts[Hue], parts[Saturation], parts[Value]);
  return color;
}

void MHueSaturationValue::Follow(MColor color) {
  if (ToColor(color.alpha) == color) return;  // several lead to it, and a step to the next one must not be lost
  uint8_t hue, saturation;
  color.ToHSV(hue, saturation, parts[Value]);
  if (parts[Value] == 0) return;
  parts[Saturation] = saturation;
  if (saturation != 0) parts[Hue] = hue;
}

MColorEditorField::MColorEditorField(MControl* parentControl, const MString& fieldName)
    : MControl(parentControl, fieldName), m_field(kSide, kSide), m_strip(kStripWidth, kSide) {
  controlType = MControlType::NoBackground;
  flags.tabStop = false;
  SetColor(m_color);
}

void MColorEditorField::SetColor(const MHueSaturationValue& color) {
  m_color = color;
  RenderStrip();
  RenderField();
  Invalidate();
}

void MColorEditorField::SetMode(Component mode) {
  m_mode = mode;
  SetColor(m_color);
}

void MColorEditorField::RenderStrip() {
  MHueSaturationValue shade = m_mode == Component::Hue ? MHueSaturationValue{{0, kMost, kMost}} : m_color;
  for (int32_t y = 0; y < kSide; ++y) {
    shade.parts[m_mode] = ToPart(kMost - y);
    std::fill_n(m_strip.GetRow(y), kStripWidth, shade.ToColor());
  }
}

void MColorEditorField::RenderField() {
  MHueSaturationValue shade = m_color;
  for (int32_t y = 0; y < kSide; ++y) {
    shade.parts[GetUpwards()] = ToPart(kMost - y);
    MColor* row = m_field.GetRow(y);
    for (int32_t x = 0; x < kSide; ++x) {
      shade.parts[GetAcross()] = ToPart(x);
      row[x] = shade.ToColor();
    }
  }
}

MSize MColorEditorField::GetMinimalContentSize() {
  return {ScaleX(kSide) + ScaleX(kGap) + ScaleX(kStripWidth) + ScaleX(kGap), ScaleY(kSide)};
}

// Each number has its share of the field, and is marked in the middle of that.
int32_t MColorEditorField::NumberAcross(int32_t x) const { return x * kSide / ScaleX(kSide); }
int32_t MColorEditorField::NumberUpwards(int32_t y) const { return kMost - y * kSide / ScaleY(kSide); }

void MColorEditorField::Paint(MDrawer& drawer) {
  const int32_t left = clientRect.left, top = clientRect.top;
  const int32_t width = ScaleX(kSide), bottom = top + ScaleY(kSide) - 1;
  const auto yOf = [&](int32_t number) { return top + (2 * (kMost - number) + 1) * ScaleY(kSide) / (2 * kSide); };
  drawer.StretchBlt({left, top, left + width - 1, bottom}, m_field, m_field.GetBounds(), 255, MColorOp::Copy);
  const int32_t x = left + (2 * m_color.parts[GetAcross()] + 1) * width / (2 * kSide);
  drawer.Circle({x, yOf(m_color.parts[GetUpwards()])}, ScaleX(kPointRadius), m_color.ToColor().GetContrastColor(),
                MColorOp::Alphablend);

  const int32_t stripLeft = left + width + ScaleX(kGap), stripEnd = stripLeft + ScaleX(kStripWidth);
  drawer.StretchBlt({stripLeft, top, stripEnd - 1, bottom}, m_strip, m_strip.GetBounds(), 255, MColorOp::Copy);
  const int32_t y = yOf(m_color.parts[m_mode]), markLength = ScaleX(kMarkLength);
  const MColor mark = drawer.GetColor(MStdColor::Shape);
  drawer.MoveTo({stripLeft - markLength, y});
  drawer.LineTo({stripLeft - 1, y}, mark, MColorOp::Alphablend);
  drawer.MoveTo({stripEnd, y});
  drawer.LineTo({stripEnd + markLength, y}, mark, MColorOp::Alphablend);
}

bool MColorEditorField::ProcessEvent(const MSystemEvent& event) {
  if (event.type != MSystemEvent::LeftDown && event.type != MSystemEvent::MouseMove) {
    return MControl::ProcessEvent(event);
  }
  if (flags.leftPressed) Pick({ToOwn(event).x - clientRect.left, ToOwn(event).y - clientRect.top});
  return true;
}

void MColorEditorField::Pick(MPoint point) {
  const uint8_t upwards = ToPart(NumberUpwards(point.y));
  if (point.x >= ScaleX(kSide) + ScaleX(kGap) / 2) {
    m_color.parts[m_mode] = upwards;
    RenderField();
  } else {
    m_color.parts[GetAcross()] = ToPart(NumberAcross(point.x));
    m_color.parts[GetUpwards()] = upwards;
    RenderStrip();
  }
  Invalidate();
  PostChangeEvent();
}
