// A node of a rich text: a paragraph, a row or cell of a table, or a drawn object. Items are owned by the item that
// they stand in.
//
// `inverted` tells an item that what lies behind it has the colour of text, so that its own colours must be turned
// over.
#pragma once

#include <memory>

#include "core/MObject.h"
#include "richtext/MSTMLContext.h"

class MSTMLAttributes;

class MSTMLItem : public MObject {
 public:
  // A deep copy.
  virtual std::unique_ptr<MSTMLItem> Clone() const = 0;

  // Finds the height for painting, and keeps it.
  virtual int32_t Layout(const MSTMLContext& context, int32_t width, int32_t heightLimit) = 0;
  // The height at that width, and how much of the width is needed for it.
  virtual int32_t Measure(const MSTMLContext& context, int32_t width, int32_t& usedWidth) = 0;
  // The narrowest at which nothing must be cut.
  virtual int32_t MinimumWidth(const MSTMLContext& context) = 0;
  // With every paragraph in one line.
  virtual int32_t MinimumHeight(const MSTMLContext& context) = 0;
  // After Layout.
  virtual void Paint(const MSTMLContext& context, const MRect& rect, bool inverted) = 0;
  // Whether the height can depend on the width.
  virtual bool CanWrap() const { return false; }

  // What the last Layout found.
  int32_t GetHeight() const { return m_height; }

 protected:
  // The outlines around rows and cells, and the space inside them.
  struct Frame {
    int16_t padding = 0;
    int16_t border = 0;
    uint8_t borderAlpha = 255;

    void ReadAttributes(const MSTMLAttributes& attributes);
    int64_t GetInset() const { return padding + border; }
  };

  void ReadFillAttributes(const MSTMLAttributes& attributes);
  // Answers whether the item's content is inverted.
  bool PaintBackground(const MSTMLContext& context, MRect rect, bool inverted, int32_t border = 0,
                       uint8_t borderAlpha = 255) const;

  int32_t m_height = 0;

 private:
  // Of these the first that is set makes the background.
  bool m_invert = false;    // the colour of text
  uint8_t m_fillAlpha = 0;  // the same, translucent
  MColor m_fillColor;
};
