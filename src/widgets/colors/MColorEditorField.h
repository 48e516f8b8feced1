// Picks a colour by hue, saturation and value: one of them on a strip, the other two in a square beside it. What the
// mouse changes posts the changeEvent.
#pragma once

#include <array>

#include "graphics/MBitmap.h"
#include "gui/controls/MControl.h"

struct MHueSaturationValue {
  enum Component : size_t { Hue, Saturation, Value };

  MColor ToColor(uint8_t alpha = 255) const;
  // Keeps what the colour leaves open, as the hue for grey, and the saturation too for black.
  void Follow(MColor color);

  std::array<uint8_t, 3> parts = {0, 128, 128};
};

class MColorEditorField : public MControl {
 public:
  using Component = MHueSaturationValue::Component;

  MColorEditorField(MControl* parentControl, const MString& fieldName);

  const MHueSaturationValue& GetChosenColor() const { return m_color; }
  void SetColor(const MHueSaturationValue& color);
  // What the strip shows.
  Component GetMode() const { return m_mode; }
  void SetMode(Component mode);

  MSize GetMinimalContentSize() override;
  void Paint(MDrawer& drawer) override;
  bool ProcessEvent(const MSystemEvent& event) override;

 private:
  Component GetAcross() const { return m_mode == Component::Hue ? Component::Saturation : Component::Hue; }
  Component GetUpwards() const { return m_mode == Component::Value ? Component::Saturation : Component::Value; }
  int32_t NumberAcross(int32_t x) const;
  int32_t NumberUpwards(int32_t y) const;
  void RenderStrip();
  void RenderField();
  void Pick(MPoint point);

  MHueSaturationValue m_color;
  Component m_mode = Component::Hue;
  MBitmap m_field;
  MBitmap m_strip;
};
