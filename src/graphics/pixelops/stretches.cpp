// Parts of bitmaps drawn at another size. Each pixel takes the colour at one place in the source, mixed from the four
// pixels around it; shrinking averages nothing.
#include <algorithm>
#include <cmath>

#include "graphics/pixelops/blend.h"

namespace {

// One direction of the copy: the pixels that are drawn, and where in the source each of them looks. Places are rounded
// to float at every step.
struct Axis {
  // The ends of the source part come to lie on the ends of the target.
  static Axis Stretch(int32_t first, int32_t last, int32_t clipFirst, int32_t clipLast, int32_t partFirst,
                      int32_t partLast, int32_t size) {
    if (first > last || partFirst > partLast || size < 1) return {};
    double from = first, to = last;
    float start = static_cast<float>(partFirst), end = static_cast<float>(partLast);
    const float step = from == to ? 0 : static_cast<float>((double{end} - start) / (to - from));
    const double inverse = step == 0 ? 0 : static_cast<float>(1.0 / step);
    if (from < clipFirst) {
      start = static_cast<float>(start + (clipFirst - from) * step);
      from = clipFirst;
    }
    if (start < 0) {
      from -= std::trunc(start * inverse);
      start = 0;
    }
    if (to > clipLast) {
      end = static_cast<float>(end - (to - clipLast) * step);
      to = clipLast;
    }
    if (end >= size) to = std::min(to, from + std::trunc((size - 1.0 - start) * inverse));
    if (!(from <= to)) return {};
    return {static_cast<int32_t>(from), static_cast<int32_t>(to), start, step, 0, 0};
  }

  // The source part is repeated as it is, from the first pixel of the target on.
  static Axis Repeat(int32_t first, int32_t last, int32_t clipFirst, int32_t clipLast, int32_t partFirst,
                     int32_t partLast, int32_t size) {
    const int32_t start = std::max(partFirst, 0), end = std::min(partLast, size - 1);
    if (start > end) return {};
    return {std::max(first, clipFirst), std::min(last, clipLast), static_cast<float>(start), 0, first, end - start + 1};
  }

  float At(int32_t pixel) const {
    if (period) return start + static_cast<float>((int64_t{pixel} - origin) % period);
    return static_cast<float>(start + (pixel - first) * double{step});
  }

  int32_t first = 0;
  int32_t last = -1;
  float start = 0;
  float step = 0;
  int32_t origin = 0;
  int32_t period = 0;  // 0 for a stretched axis
};

// A place between two pixels of a row or column: the first one, and the weights of both. Together they weigh 255 of
// 256, so that every mix loses a little.
struct Between {
  Between() = default;
  Between(float place, int32_t size, uint16_t whole = 255) {
    place = std::fmin(std::fmax(place, 0.0f), static_cast<float>(size - 1));
    first = std::min(static_cast<int32_t>(place), std::max(size - 2, 0));
    nextWeight = static_cast<uint16_t>(double{place - first} * 255);
    weight = whole - nextWeight;
  }

  int32_t first = 0;
  uint16_t weight = 0;
  uint16_t nextWeight = 0;
};

// A single column has nothing to be mixed with, and loses nothing.
Between FindColumn(const MBitmap& source, float x) {
  return Between(x, source.GetWidth(), source.GetWidth() > 1 ? 255 : 256);
}

// The colours at some places of one row.
void Sample(const MBitmap& source, const Between* columns, int32_t count, const Between& row, MColor* colours) {
  using namespace Blending;
  const int32_t nextRow = std::min(row.first + 1, source.GetHeight() - 1);
  const auto sample = [=](auto read) {
    for (int32_t i = 0; i < count; ++i) {
      const __m128i upper = ToInts(read(columns[i].first, row.first)), lower = ToInts(read(columns[i].first, nextRow));
      const Lanes left = ToLanes(_mm_unpacklo_epi64(upper, lower)), right = ToLanes(_mm_unpackhi_epi64(upper, lower));
      const Lanes mixed = (left * columns[i].weight + right * columns[i].nextWeight) >> 8;
      const Lanes mixedLower = ToLanes(_mm_unpackhi_epi64(ToInts(mixed), ToInts(mixed)));
      Store<1>((mixed * row.weight + mixedLower * row.nextWeight) >> 8, colours + i);
    }
  };
  if (!source.HasPalette() && source.GetWidth() > 1) {
    const MColor* const pixels = source.GetRow(0);
    const int64_t width = source.GetWidth();
    sample([=](int32_t x, int32_t y) { return Load<2>(pixels + y * width + x); });
  } else {
    sample([&](int32_t x, int32_t y) {
      MColor pair[2];
      source.CopyPixels(x, y, std::min(source.GetWidth(), 2), pair);
      return Load<2>(pair);
    });
  }
}

template <MColorOp op>
void Draw(MBitmap& target, const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity,
          decltype(&Axis::Stretch) makeAcross, decltype(&Axis::Stretch) makeDown) {
  const MRect clip = target.GetDrawRect();
  const Axis across = makeAcross(to.left, to.right, clip.left, clip.right, part.left, part.right, source.GetWidth());
  const Axis down = makeDown(to.top, to.bottom, clip.top, clip.bottom, part.top, part.bottom, source.GetHeight());
  constexpr int32_t kPiece = 256;  // columns whose places are worked out once for all rows
  Between columns[kPiece];
  MColor pixels[kPiece];
  for (int32_t left = across.first; left <= across.last; left += kPiece) {
    const int32_t count = std::min(kPiece, across.last - left + 1);
    for (int32_t i = 0; i < count; ++i) columns[i] = FindColumn(source, across.At(left + i));
    for (int32_t y = down.first; y <= down.last; ++y) {
      const Between row(down.At(y), source.GetHeight());
      Sample(source, columns, count, row, pixels);
      BlendPixels<op>(target.GetRow(y) + left, pixels, count, opacity);
    }
  }
}

}  // namespace

MColor MBitmap::GetPixelBilinear(float x, float y) const {
  const Between column = FindColumn(*this, x);
  MColor colour;
  Sample(*this, &column, 1, Between(y, GetHeight()), &colour);
  return colour;
}

template <MColorOp op>
void MBitmap::StretchBlt(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity) {
  Draw<op>(*this, to, source, part, opacity, Axis::Stretch, Axis::Stretch);
}

template <MColorOp op>
void MBitmap::StretchBltH(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity) {
  Draw<op>(*this, to, source, part, opacity, Axis::Stretch, Axis::Repeat);
}

template <MColorOp op>
void MBitmap::StretchBltV(const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity) {
  Draw<op>(*this, to, source, part, opacity, Axis::Repeat, Axis::Stretch);
}

#define INSTANCES(op)                                                                          \
  template void MBitmap::StretchBlt<op>(const MRect&, const MBitmap&, const MRect&, uint8_t);  \
  template void MBitmap::StretchBltH<op>(const MRect&, const MBitmap&, const MRect&, uint8_t); \
  template void MBitmap::StretchBltV<op>(const MRect&, const MBitmap&, const MRect&, uint8_t);
INSTANCES(kAlphablendExact)
#include "graphics/pixelops/instances.inc"

void MBitmap::ScaleTo(const MBitmap& source, int32_t width, int32_t height) {
  if (source.GetWidth() == width && source.GetHeight() == height) return CopyFrom(source);
  SetSize(width, height, true);
  const MRect whole = {0, 0, source.GetWidth() - 1, source.GetHeight() - 1};
  StretchBlt<MColorOp::Copy>({0, 0, width - 1, height - 1}, source, whole);
}

void MBitmap::Resize(int32_t width, int32_t height) {
  if (width == GetWidth() && height == GetHeight()) return;
  MBitmap scaled;
  scaled.ScaleTo(*this, width, height);
  TakeOver(scaled);
}
