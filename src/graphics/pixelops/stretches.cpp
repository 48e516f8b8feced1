// Parts of bitmaps drawn at another size. Each pixel takes the colour at one place in the source, mixed from the four
// pixels around it; shrinking averages nothing.
//
// There are two ways to mix. Most operations have always lost a little in it, and let the colours of transparent pixels
// shine through. What the screen shows (kAlphablendExact) comes out as if the picture had been drawn at that size.
#include <algorithm>
#include <cmath>
#include <functional>

#include "graphics/pixelops/blend.h"

namespace {

using namespace Blending;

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

// What the weights of two pixels add up to. Only 256 loses nothing.
template <bool isExact>
constexpr uint16_t kWhole = isExact ? 256 : 255;

// A place between two pixels of a row or column: the first one, and the weight of each.
struct Between {
  Between() = default;
  Between(float place, int32_t size, uint16_t whole) {
    place = std::fmin(std::fmax(place, 0.0f), static_cast<float>(size - 1));
    first = std::min(static_cast<int32_t>(place), std::max(size - 2, 0));
    const auto next = static_cast<uint16_t>(double{place - first} * whole);
    const auto weight = static_cast<uint16_t>(whole - next);
    weights = Lanes{weight, weight, weight, weight, next, next, next, next};
  }

  int32_t first = 0;
  Lanes weights = {};
};

// A single column has nothing to be mixed with, and loses nothing.
template <bool isExact>
Between FindColumn(const MBitmap& source, float x) {
  return Between(x, source.GetWidth(), source.GetWidth() > 1 ? kWhole<isExact> : 256);
}

// Two pixels multiplied by their alpha, which the opacity joins.
Lanes Premultiply(Lanes pixels, uint8_t opacity) {
  const Lanes alpha = Spread<3>(pixels) * (opacity + Lanes{} + 1) >> 8;
  constexpr Lanes kOpaque = {0, 0, 0, 255, 0, 0, 0, 255};
  return (pixels | kOpaque) * (alpha + 1) >> 8;
}

// The colours at some places of one row, mixed from what `prepare` makes of two neighbours.
template <class Prepare>
void MixColumns(const MBitmap& source, int32_t y, const Between* columns, int32_t count, MColor* mixed,
                Prepare prepare) {
  const auto mix = [=](auto read) {
    for (int32_t i = 0; i < count; ++i) {
      const Lanes weighted = prepare(read(columns[i].first)) * columns[i].weights;
      Store<1>((weighted + ToLanes(_mm_unpackhi_epi64(ToInts(weighted), ToInts(weighted)))) >> 8, mixed + i);
    }
  };
  if (!source.HasPalette() && source.GetWidth() > 1) {
    mix([row = source.GetRow(y)](int32_t x) { return Load<2>(row + x); });
  } else {
    mix([&](int32_t x) {
      MColor pair[2];
      source.CopyPixels(x, y, std::min(source.GetWidth(), 2), pair);
      return Load<2>(pair);
    });
  }
}

// Mixes two such rows.
void MixRows(const MColor* upper, const MColor* lower, const Between& row, int32_t count, MColor* mixed) {
  const Lanes weight = Lanes{} + row.weights[0], next = Lanes{} + row.weights[4];
  const auto mix = [&](Lanes a, Lanes b) -> Lanes { return (a * weight + b * next) >> 8; };
  int32_t i = 0;
  for (; i + 1 < count; i += 2) Store<2>(mix(Load<2>(upper + i), Load<2>(lower + i)), mixed + i);
  if (i < count) Store<1>(mix(Load<1>(upper + i), Load<1>(lower + i)), mixed + i);
}

int32_t RowBelow(const MBitmap& source, const Between& row) { return std::min(row.first + 1, source.GetHeight() - 1); }

template <MColorOp op>
void Draw(MBitmap& target, const MRect& to, const MBitmap& source, const MRect& part, uint8_t opacity,
          decltype(&Axis::Stretch) makeAcross, decltype(&Axis::Stretch) makeDown) {
  const MRect clip = target.GetDrawRect();
  const Axis across = makeAcross(to.left, to.right, clip.left, clip.right, part.left, part.right, source.GetWidth());
  const Axis down = makeDown(to.top, to.bottom, clip.top, clip.bottom, part.top, part.bottom, source.GetHeight());
  constexpr bool isExact = op == kAlphablendExact;
  constexpr int32_t kPiece = 256;  // columns whose places are worked out once for all rows
  Between columns[kPiece];
  MColor pixels[kPiece];
  for (int32_t left = across.first; left <= across.last; left += kPiece) {
    const int32_t count = std::min(kPiece, across.last - left + 1);
    for (int32_t i = 0; i < count; ++i) columns[i] = FindColumn<isExact>(source, across.At(left + i));
    // Where a picture is enlarged, many rows lie between the same two.
    struct {
      int32_t y = -1;
      MColor pixels[kPiece];
    } mixedRows[2];
    const auto mixColumns = [&](int32_t y) {
      auto& mixed = mixedRows[y % 2];
      if (mixed.y != y) {
        mixed.y = y;
        MixColumns(source, y, columns, count, mixed.pixels, [=](Lanes pair) {
          if constexpr (isExact) return Premultiply(pair, opacity);
          return pair;
        });
      }
      return mixed.pixels;
    };
    for (int32_t y = down.first; y <= down.last; ++y) {
      const Between row(down.At(y), source.GetHeight(), kWhole<isExact>);
      MixRows(mixColumns(row.first), mixColumns(RowBelow(source, row)), row, count, pixels);
      if constexpr (isExact) {
        BlendPixels<kAlphablendPremultiplied>(target.GetRow(y) + left, pixels, count, 255);
      } else {
        BlendPixels<op>(target.GetRow(y) + left, pixels, count, opacity);
      }
    }
  }
}

}  // namespace

MColor MBitmap::GetPixelBilinear(float x, float y) const {
  const Between column = FindColumn<false>(*this, x), row(y, GetHeight(), kWhole<false>);
  MColor upper, lower, color;
  MixColumns(*this, row.first, &column, 1, &upper, std::identity());
  MixColumns(*this, RowBelow(*this, row), &column, 1, &lower, std::identity());
  MixRows(&upper, &lower, row, 1, &color);
  return color;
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
  const MRect whole = source.GetBounds();
  StretchBlt<MColorOp::Copy>({0, 0, width - 1, height - 1}, source, whole);
}

void MBitmap::Resize(int32_t width, int32_t height) {
  if (width == GetWidth() && height == GetHeight()) return;
  MBitmap scaled;
  scaled.ScaleTo(*this, width, height);
  TakeOver(scaled);
}
