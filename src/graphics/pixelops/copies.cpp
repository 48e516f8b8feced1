// Parts of bitmaps and of alpha masks, drawn one to one.
#include <algorithm>

#include "graphics/MAlphaMask.h"
#include "graphics/pixelops/blend.h"
#include "vector/simd.h"

// Cuts `to` to the draw rectangle and to what the source has, and moves `from` along so that each
// remaining pixel keeps its source pixel. Answers true when nothing is left to draw; `to` and
// `from` may then be cut in one direction only and must not be used. Right and bottom belong to
// the rectangle.
bool MBitmap::ClipBlit(MRect& to, const MBaseBitmap& source, MPoint& from) const {
  if (to.IsEmpty()) return true;
  // Cuts one direction; answers whether nothing is left.
  const auto cut = [](int32_t& first, int32_t& last, int32_t clipFirst, int32_t clipLast, int32_t& start,
                      int32_t size) {
    // With first = -5, clipFirst = 0 and start = 2, five pixels are hidden: first becomes 0 and
    // start 7. A negative start hides pixels too. The sums are in 64 bits because far-off places
    // would overflow 32.
    const int64_t hidden = std::max({int64_t{clipFirst} - first, -int64_t{start}, int64_t{0}});
    const int64_t newFirst = first + hidden, newStart = start + hidden;
    // In the same example a source of 10 pixels ends the row at 0 + 10 - 7 - 1 = 2. A start behind
    // the source's end gives a last before the first, so nothing is left.
    const int64_t newLast = std::min({int64_t{last}, int64_t{clipLast}, newFirst + size - newStart - 1});
    if (newLast < newFirst) return true;
    first = static_cast<int32_t>(newFirst);
    last = static_cast<int32_t>(newLast);
    start = static_cast<int32_t>(newStart);
    return false;
  };
  const MRect clip = GetDrawRect();
  return cut(to.left, to.right, clip.left, clip.right, from.x, source.GetWidth()) ||
         cut(to.top, to.bottom, clip.top, clip.bottom, from.y, source.GetHeight());
}

namespace {

constexpr int32_t kPiece = 256;  // pixels that are drawn in one go

}  // namespace

template <MColorOp op>
void MBitmap::BitBlt(MRect to, const MBitmap& source, MPoint from, uint8_t opacity) {
  if (ClipBlit(to, source, from)) return;
  // A bitmap drawn into itself reads what it has drawn before.
  const int32_t piece = &source == this ? 1 : kPiece;
  MColor buffer[kPiece];
  for (int32_t y = to.top; y <= to.bottom; ++y) {
    for (int32_t x = to.left; x <= to.right; x += piece) {
      const int32_t count = std::min(piece, to.right - x + 1);
      const MColor* pixels = source.ReadPixels(from.x + x - to.left, from.y + y - to.top, count, buffer);
      BlendPixels<op>(GetRow(y) + x, pixels, count, opacity);
    }
  }
}

void MBitmap::CopyRect(MRect to, const MBitmap& source, MPoint from) {
  if (ClipBlit(to, source, from)) return;
  const int32_t width = to.right - to.left + 1, height = to.bottom - to.top + 1;
  // Rows are copied as raw 32-bit pixels here, which holds only for a source without a palette;
  // the strides are in bytes.
  if (&source != this && !source.HasPalette()) {
    SimdCopy2D32u(source.GetRow(from.y) + from.x, source.GetWidth() * 4, GetRow(to.top) + to.left, GetWidth() * 4,
                  width, height);
    return;
  }
  const bool isMovedDown = to.top > from.y;  // then the last row goes first, before it is overwritten
  for (int32_t i = 0; i < height; ++i) {
    const int32_t row = isMovedDown ? height - 1 - i : i;
    source.CopyPixels(from.x, from.y + row, width, GetRow(to.top + row) + to.left);
  }
}

// The pattern is anchored at `origin` and not at the corner of `to`, so neighbouring rectangles
// with the same origin continue each other's pattern. A tile that reaches beyond the source is
// cut, and then repeats at its smaller size.
template <MColorOp op>
void MBitmap::PatBlt(const MRect& to, const MBitmap& source, const MRect& tile, uint8_t opacity, MPoint origin) {
  const MRect inside = to.Intersect(GetDrawRect());
  const MRect part = tile.Intersect(source.GetBounds());
  if (inside.IsEmpty() || part.IsEmpty()) return;
  const int32_t width = part.right - part.left + 1, height = part.bottom - part.top + 1;
  MColor pixels[kPiece];
  // How far into the tile a place lies.
  const auto phase = [](int64_t distance, int32_t size) {
    // The remainder of a negative number is negative in C++: -3 with size 8 gives -3, then 5.
    return static_cast<int32_t>((distance % size + size) % size);
  };
  for (int32_t y = inside.top; y <= inside.bottom; ++y) {
    const int32_t row = part.top + phase(int64_t{y} - origin.y, height);
    int32_t column = phase(int64_t{inside.left} - origin.x, width);
    for (int32_t x = inside.left; x <= inside.right; x += kPiece) {
      const int32_t count = std::min(kPiece, inside.right - x + 1);
      // Fills the buffer run by run up to the tile's right edge. For width 100 and column 30 the
      // runs are 70, 100 and 86, and the next piece goes on at column 86.
      for (int32_t i = 0; i < count;) {
        const int32_t run = std::min(count - i, width - column);
        source.CopyPixels(part.left + column, row, run, pixels + i);
        i += run;
        column = (column + run) % width;
      }
      BlendPixels<op>(GetRow(y) + x, pixels, count, opacity);
    }
  }
}

template <MColorOp op>
void MBitmap::FillAlphaMask(MRect to, const MAlphaMask& mask, MPoint from, MColor color) {
  if (ClipBlit(to, mask, from)) return;
  // In the mask's coordinates, like the rows and columns that `fill` takes.
  const int32_t lastColumn = from.x + to.right - to.left, lastRow = from.y + to.bottom - to.top;
  const auto fill = [&](int32_t row, int32_t first, int32_t last) {
    MColor* const pixels = GetRow(to.top + row - from.y) + (to.left + first - from.x);
    BlendColor<op>(pixels, last - first + 1, color, mask.GetRow(row) + first);
  };
  if (const auto* spans = mask.GetSpans()) {
    for (const auto& span : *spans) {
      // Relies on spans sorted by row.
      if (span.row > lastRow) break;
      // A span beside the cut part gets a last column before its first; the count is then not
      // positive, and BlendColor draws nothing.
      if (span.row >= from.y) fill(span.row, std::max(span.first, from.x), std::min(span.last, lastColumn));
    }
  } else {
    for (int32_t row = from.y; row <= lastRow; ++row) fill(row, from.x, lastColumn);
  }
}

// The templates' bodies are in this .cpp, so other files can link only to the operations
// instantiated here.
#define INSTANCES(op)                                                        \
  template void MBitmap::BitBlt<op>(MRect, const MBitmap&, MPoint, uint8_t); \
  template void MBitmap::PatBlt<op>(const MRect&, const MBitmap&, const MRect&, uint8_t, MPoint);
INSTANCES(kAlphablendExact)
#include "graphics/pixelops/instances.inc"

#define INSTANCES(op) template void MBitmap::FillAlphaMask<op>(MRect, const MAlphaMask&, MPoint, MColor);
#include "graphics/pixelops/instances.inc"
