// Something that a content shows in place of its text and image, and that measures and draws itself: rich text, above
// all. The sizes are without the content's borders.
#pragma once

#include <memory>

#include "core/MObject.h"
#include "graphics/MColor.h"
#include "graphics/geometry.h"
#include "values/styleParts.h"

class MDrawer;

class MContentObject : public MObject {
 public:
  // An independent copy.
  virtual std::unique_ptr<MContentObject> Clone() const = 0;

  // Whether it can trade width for height.
  virtual bool IsPlastic() const = 0;

  // The font is the content's.
  virtual int32_t GetMinimalWidth(MDrawer& drawer, MStdFont font) = 0;  // wrapped wherever it can be
  virtual int32_t GetHeight(MDrawer& drawer, MStdFont font) = 0;        // not wrapped at all
  virtual int32_t GetWidthForHeight(MDrawer& drawer, MStdFont font, int32_t height) = 0;
  // The height, and how much of the width it then uses.
  virtual MSize GetSizeForWidth(MDrawer& drawer, MStdFont font, int32_t width) = 0;
  virtual MSize GetMinimalSize(MDrawer& drawer, MStdFont font) {
    const int32_t height = GetHeight(drawer, font);
    return {GetWidthForHeight(drawer, font, height), height};
  }

  // The colour is all zero unless the content has a text colour of its own.
  virtual void Draw(MDrawer& drawer, MStdFont font, const MRect& rect, MColor color) = 0;
};
