// What only the picture of a sound needs: its columns, and their softening.
#include <algorithm>

#include "graphics/pixelops/blend.h"

namespace {

// The opacity doesn't weaken the colour: it is stored as the alpha of the pixels. That must come
// after the fill, which works on the same pixels. The second pass writes to rows directly, so it
// has to clip for itself.
void Modulate(MBitmap& bitmap, const MRect& rect, MColor color, uint8_t opacity) {
  bitmap.FillRectangle<MColorOp::Modulate>(rect, color);
  const MRect inside = rect.Intersect(bitmap.GetDrawRect());
  for (int32_t y = inside.top; y <= inside.bottom; ++y) {
    for (int32_t x = inside.left; x <= inside.right; ++x) bitmap.GetRow(y)[x].alpha = opacity;
  }
}

}  // namespace

void MBitmap::ModulateLineH(int32_t x1, int32_t y, int32_t x2, MColor color, uint8_t opacity) {
  Modulate(*this, {std::min(x1, x2), y, std::max(x1, x2), y}, color, opacity);
}

void MBitmap::ModulateLineV(int32_t x, int32_t y1, int32_t y2, MColor color, uint8_t opacity) {
  Modulate(*this, {x, std::min(y1, y2), x, std::max(y1, y2)}, color, opacity);
}

void MBitmap::Soften(float strength) {
  using namespace Blending;
  if (HasPalette()) return;
  // Strengths from 0 to 1 become weights from 0 to 255; 0.5 gives 127.
  const Lanes weight = Lanes{} + static_cast<uint8_t>(static_cast<int32_t>(strength * 255.0));
  const auto quarter = [](const MColor* pixel) -> Lanes { return Load<1>(pixel) >> 2; };
  // The outermost pixels lack a neighbour and stay as they are, so a bitmap less than 3 pixels
  // wide or high doesn't change.
  for (int32_t y = 1; y < GetHeight() - 1; ++y) {
    MColor* pixel = GetRow(y) + 1;
    // The neighbours above and on the left are soft already.
    for (int32_t x = 1; x < GetWidth() - 1; ++x, ++pixel) {
      // Quartering before adding keeps the sum within 8 bits: four times 255 gives 4 * 63 = 252.
      const Lanes around =
          quarter(pixel - GetWidth()) + quarter(pixel + GetWidth()) + quarter(pixel - 1) + quarter(pixel + 1);
      Store<1>(Mix(Load<1>(pixel), around, weight), pixel);
    }
  }
}
