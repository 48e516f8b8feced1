// Rectangles, and the straight lines that they are made of. Nothing here is antialiased.
#include <algorithm>

#include "graphics/pixelops/blend.h"
#include "vector/simd.h"

// Writes the colour over whatever was there, alpha included, without a blending operation. Right
// and bottom edges belong to the rectangle, hence the + 1: columns 2 to 5 make 4 pixels.
void MBitmap::FillRect(const MRect& rect, MColor color) {
  const MRect inside = rect.Intersect(GetDrawRect());
  if (inside.IsEmpty()) return;
  SimdSet2D32u(&color, GetRow(inside.top) + inside.left, GetWidth() * 4, inside.right - inside.left + 1,
               inside.bottom - inside.top + 1);
}

template <MColorOp op>
void MBitmap::FillRectangle(const MRect& rect, MColor color) {
  // Clipping once here lets the loop address rows directly, and the lines and outlines built on
  // this method need no clipping of their own.
  const MRect inside = rect.Intersect(GetDrawRect());
  if (inside.IsEmpty()) return;
  for (int32_t y = inside.top; y <= inside.bottom; ++y) {
    BlendColor<op>(GetRow(y) + inside.left, inside.right - inside.left + 1, color);
  }
}

template <MColorOp op>
void MBitmap::HLine(int32_t x1, int32_t y, int32_t x2, MColor color) {
  // Sorted because a rectangle whose left edge exceeds its right one counts as empty; the ends may
  // come in either order.
  FillRectangle<op>({std::min(x1, x2), y, std::max(x1, x2), y}, color);
}

template <MColorOp op>
void MBitmap::VLine(int32_t x, int32_t y1, int32_t y2, MColor color) {
  FillRectangle<op>({x, std::min(y1, y2), x, std::max(y1, y2)}, color);
}

template <MColorOp op>
void MBitmap::RectangleOutline(const MRect& rect, MColor color) {
  HLine<op>(rect.left, rect.top, rect.right, color);
  HLine<op>(rect.left, rect.bottom, rect.right, color);
  // With top 3 and bottom 4 the sides would run from 4 to 3, which VLine would sort and draw over
  // the corners. The subtraction is done in 64 bits so that it can't overflow.
  if (rect.bottom - int64_t{rect.top} < 2) return;  // nothing lies between the two
  VLine<op>(rect.left, rect.top + 1, rect.bottom - 1, color);
  VLine<op>(rect.right, rect.top + 1, rect.bottom - 1, color);
}

#define INSTANCES(op)                                                  \
  template void MBitmap::FillRectangle<op>(const MRect&, MColor);      \
  template void MBitmap::HLine<op>(int32_t, int32_t, int32_t, MColor); \
  template void MBitmap::VLine<op>(int32_t, int32_t, int32_t, MColor); \
  template void MBitmap::RectangleOutline<op>(const MRect&, MColor);
#include "graphics/pixelops/instances.inc"
