#include "widgets/colors/MColorEditorField.h"

#include <algorithm>

#include "graphics/drawer/MDrawer.h"

namespace {

// A pixel for each number, whatever the style's zoom.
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

MSize MColorEditorField::GetMinimalContentSize() { return {kSide + kGap + kStripWidth + kGap, kSide}; }

void MColorEditorField::Paint(MDrawer& drawer) {
  const int32_t left = clientRect.left, top = clientRect.top, bottom = top + kMost;
  drawer.BitBlt({left, top, left + kMost, bottom}, m_field, {0, 0}, 255, MColorOp::Copy);
  drawer.Circle({left + m_color.parts[GetAcross()], bottom - m_color.parts[GetUpwards()]}, kPointRadius,
                m_color.ToColor().GetContrastColor(), MColorOp::Alphablend);

  const int32_t stripLeft = left + kSide + kGap, stripEnd = stripLeft + kStripWidth;
  drawer.BitBlt({stripLeft, top, stripEnd - 1, bottom}, m_strip, {0, 0}, 255, MColorOp::Copy);
  const int32_t y = bottom - m_color.parts[m_mode];
  const MColor mark = drawer.GetColor(MStdColor::Shape);
  drawer.MoveTo({stripLeft - kMarkLength, y});
  drawer.LineTo({stripLeft - 1, y}, mark, MColorOp::Alphablend);
  drawer.MoveTo({stripEnd, y});
  drawer.LineTo({stripEnd + kMarkLength, y}, mark, MColorOp::Alphablend);
}

bool MColorEditorField::ProcessEvent(const MSystemEvent& event) {
  if (event.type != MSystemEvent::LeftDown && event.type != MSystemEvent::MouseMove) {
    return MControl::ProcessEvent(event);
  }
  if (flags.leftPressed) Pick({ToOwn(event).x - clientRect.left, ToOwn(event).y - clientRect.top});
  return true;
}

void MColorEditorField::Pick(MPoint point) {
  if (point.x >= kSide + kGap / 2) {
    m_color.parts[m_mode] = ToPart(kMost - point.y);
    RenderField();
  } else {
    m_color.parts[GetAcross()] = ToPart(point.x);
    m_color.parts[GetUpwards()] = ToPart(kMost - point.y);
    RenderStrip();
  }
  Invalidate();
  PostChangeEvent();
}
