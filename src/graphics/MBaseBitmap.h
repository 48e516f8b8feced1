// What every picture has: a size, and a clip rectangle that bounds whatever is drawn into it.
#pragma once

#include <cstdint>

#include "core/MObject.h"
#include "graphics/MRect.h"

class MBaseBitmap : public MObject {
 public:
  int32_t GetWidth() const { return m_width; }
  int32_t GetHeight() const { return m_height; }
  bool IsEmpty() const { return m_width == 0; }
  MRect GetBounds() const { return {0, 0, m_width - 1, m_height - 1}; }
  const MRect& GetClipRect() const { return m_clip; }

 protected:
  // The clip rectangle becomes the whole picture. A size that is not above 0 stands for the empty picture.
  void SetExtent(int32_t width, int32_t height) {
    const bool isEmpty = width <= 0 || height <= 0;
    m_width = isEmpty ? 0 : width;
    m_height = isEmpty ? 0 : height;
    m_clip = GetBounds();
  }

  MRect m_clip;

 private:
  int32_t m_width = 0;
  int32_t m_height = 0;
};
