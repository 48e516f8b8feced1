// What a rich text draws besides text: lines, rectangles, value bars and pictures. An object has a natural size, may
// ask for a larger one, and is placed inside the area that it gets.
#pragma once

#include <variant>

#include "graphics/geometry.h"
#include "gui/content/MObjectLayout.h"
#include "richtext/MSTMLItem.h"

class MSTMLObject : public MSTMLItem {
 public:
  int32_t Layout(const MSTMLContext& context, int32_t width, int32_t heightLimit) override;
  int32_t Measure(const MSTMLContext& context, int32_t width, int32_t& usedWidth) override;
  int32_t MinimumWidth(const MSTMLContext& context) override { return GetNaturalSize(context).width; }
  int32_t MinimumHeight(const MSTMLContext& context) override { return GetNaturalSize(context).height; }
  void Paint(const MSTMLContext& context, const MRect& rect, bool inverted) override;

  virtual MSize GetNaturalSize(const MSTMLContext&) const { return {1, 1}; }

 protected:
  void ReadPlacementAttributes(const MSTMLAttributes& attributes);
  virtual void DrawObject(const MSTMLContext& context, const MRect& rect, bool inverted) const = 0;

  MSTMLSize m_wantedWidth;

 private:
  MSTMLSize m_wantedHeight;
  MHorizontalObjectLayout m_alignment = MHorizontalObjectLayout::Left;
  MVerticalObjectLayout m_verticalAlignment = MVerticalObjectLayout::Center;
};

// A horizontal line in one of the style's colours.
class MSTMLLine : public MSTMLObject {
 public:
  MSTMLLine() { m_wantedWidth = {MSTMLSize::Kind::Percentage, 100}; }

  std::unique_ptr<MSTMLItem> Clone() const override { return std::make_unique<MSTMLLine>(*this); }
  void ReadAttributes(const MSTMLAttributes& attributes);
  MSize GetNaturalSize(const MSTMLContext& context) const override;

 private:
  void DrawObject(const MSTMLContext& context, const MRect& rect, bool inverted) const override;

  int32_t m_size = 1;
  MStdColor m_color = MStdColor::Shape;
  uint8_t m_alpha = 200;
  int32_t m_horizontalSpace = 6;
  int32_t m_verticalSpace = 6;
};

// Filled, framed or both: a colour without any alpha leaves its part out.
class MSTMLRectangle : public MSTMLObject {
 public:
  std::unique_ptr<MSTMLItem> Clone() const override { return std::make_unique<MSTMLRectangle>(*this); }
  void ReadAttributes(const MSTMLAttributes& attributes);

 private:
  void DrawObject(const MSTMLContext& context, const MRect& rect, bool inverted) const override;

  MColor m_color{255, 0, 0};
  MColor m_borderColor;
};

// A bar from the middle value to the value, in a frame that stands for the range.
class MSTMLIndicator : public MSTMLObject {
 public:
  std::unique_ptr<MSTMLItem> Clone() const override { return std::make_unique<MSTMLIndicator>(*this); }
  void ReadAttributes(const MSTMLAttributes& attributes);

 private:
  void DrawObject(const MSTMLContext& context, const MRect& rect, bool inverted) const override;

  MColor m_color{255, 0, 0};
  MColor m_borderColor{0, 0, 0};
  double m_value = 0;
  double m_min = 0;
  double m_max = 1;
  double m_middle = 0;
};

// One of the style's pictures, or one that is registered in the document.
class MSTMLImage : public MSTMLObject {
 public:
  MSTMLImage() = default;
  explicit MSTMLImage(MStdIcon icon) : m_source(icon) {}

  std::unique_ptr<MSTMLItem> Clone() const override { return std::make_unique<MSTMLImage>(*this); }
  void ReadAttributes(const MSTMLAttributes& attributes);
  MSize GetNaturalSize(const MSTMLContext& context) const override;

 private:
  // May be null.
  const MBitmap* GetPicture(const MSTMLContext& context) const;
  void DrawObject(const MSTMLContext& context, const MRect& rect, bool inverted) const override;

  std::variant<std::monostate, uint32_t, MStdIcon, MStdBitmap> m_source;  // a number is a key in the document
};
