// Text, painted from the glyphs that its font keeps.
#include "graphics/MAlphaMask.h"
#include "graphics/MBitmap.h"
#include "graphics/text/MTextSource.h"

template <MColorOp op>
void MBitmap::AlignedTextOut(const MRect& rect, const MString& text, MFont& font, int32_t flags, MColor color) {
  MTextSource source(text, font);
  MTextLayout layout(rect, source, flags);
  layout.ForEachItem([&](const MTextSource::Item& item, int32_t x, int32_t y) {
    // Glyphs without a picture, such as a space, have no mask.
    const MAlphaMask* mask = item.glyph->mask.get();
    if (!mask) return;
    const int32_t left = x + item.glyph->left, top = y + item.glyph->top;
    // The mask's place is the item's position plus the glyph's own offset. Edges are inclusive: a
    // mask 8 wide at left 10 ends at 17.
    FillAlphaMask<op>({left, top, left + mask->GetWidth() - 1, top + mask->GetHeight() - 1}, *mask, {}, color);
  });
}

#define INSTANCES(op) template void MBitmap::AlignedTextOut<op>(const MRect&, const MString&, MFont&, int32_t, MColor);
#include "graphics/pixelops/instances.inc"
