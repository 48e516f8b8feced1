// A mouse cursor: a picture and the pixel of it that points. Styles fill and own them. The window system makes its own
// cursor from one when it is first shown, so Clear it before it gets another picture.
#pragma once

#include <cstdint>
#include <memory>

#include "core/containers/MUserData.h"
#include "graphics/MBitmap.h"

class MCursor : public MObject {
 public:
  void Clear() {
    attachments.Clear();
    image.reset();
  }

  std::unique_ptr<MBitmap> image;
  int16_t hotX = 0;
  int16_t hotY = 0;
  int32_t minAlpha = 0;  // pixels with less are transparent, all others opaque
  MUserDataTable<8> attachments;
};
