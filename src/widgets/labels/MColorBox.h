// A field of one colour, with its content on top: a separating line, a swatch, a tinted heading. Its owner sets the
// fields directly.
#pragma once

#include "gui/content/MControlContent.h"

class MColorBox : public MControlContent {
 public:
  // Without `stretch` it keeps its width in a layout.
  MColorBox(MControl* parent, const MString& name, MContentDataRef content = "", bool stretch = true);

  MStdColor color = MStdColor::Shape;
  MColor ownColor;  // takes the place of the style's, unless its alpha is 0
  uint8_t opacity = 255;
  int32_t cornerRadius = 0;
  int32_t inset = 0;  // pixels that stay free on every side

  MSize GetMinimalContentSize() override;
  void Paint(MDrawer& drawer) override;
};
