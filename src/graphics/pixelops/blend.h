// The arithmetic of the colour operations: what becomes of a pixel when a colour is drawn over it. Every drawing
// routine writes its pixels through BlendPixel, BlendColor or BlendPixels. They don't clip.
//
// Whatever is drawn has a strength besides its own alpha: the coverage of a shape's pixel, or the opacity of a picture.
// Results are exact to the last bit, and drawings that were made with them rely on it: the divisions by 256 where 255
// would be right, and the level that they lose, are part of the look.
#pragma once

#include <emmintrin.h>

#include <cstring>

#include "graphics/MBitmap.h"

// kAlphablendExact for drawn pixels that are multiplied by their alpha already, at full opacity.
inline constexpr MColorOp kAlphablendPremultiplied = static_cast<MColorOp>(18);

namespace Blending {

// Two pixels side by side, each with its blue, green, red and alpha in 16 bits. Whatever leaves 0 to 255 in the end is
// brought back when the pixels are stored.
using Lanes = uint16_t __attribute__((vector_size(16)));

inline __m128i ToInts(Lanes lanes) { return reinterpret_cast<__m128i>(lanes); }
inline Lanes ToLanes(__m128i ints) { return reinterpret_cast<Lanes>(ints); }

// From a to b by a weight out of 255.
inline Lanes Mix(Lanes a, Lanes b, Lanes weight) { return (b * weight + a * (255 - weight)) >> 8; }

// These two are for values that a signed 16-bit number holds.
inline Lanes Max(Lanes a, Lanes b) { return ToLanes(_mm_max_epi16(ToInts(a), ToInts(b))); }
inline Lanes Min(Lanes a, Lanes b) { return ToLanes(_mm_min_epi16(ToInts(a), ToInts(b))); }
// a - b, but not below 0.
inline Lanes Above(Lanes a, Lanes b) { return ToLanes(_mm_subs_epu16(ToInts(a), ToInts(b))); }
// a b / 65536
inline Lanes MultiplyHigh(Lanes a, Lanes b) { return ToLanes(_mm_mulhi_epu16(ToInts(a), ToInts(b))); }
// All bits of a lane that is equal to the value.
inline Lanes IsEqual(Lanes a, int16_t value) { return ToLanes(_mm_cmpeq_epi16(ToInts(a), _mm_set1_epi16(value))); }

// Rounded; for values up to 255 times 255.
inline Lanes DivideBy255(Lanes a) { return MultiplyHigh(a + 128, Lanes{} + 257); }

// One channel of each pixel in all its lanes.
template <int channel>
Lanes Spread(Lanes pixels) {
  constexpr int kOrder = channel * 0x55;
  return ToLanes(_mm_shufflehi_epi16(_mm_shufflelo_epi16(ToInts(pixels), kOrder), kOrder));
}
// The largest of red, green and blue.
inline Lanes SpreadValue(Lanes pixels) { return Max(Max(Spread<0>(pixels), Spread<1>(pixels)), Spread<2>(pixels)); }

// a b / c, cut towards zero. The numbers are signed, and a b lies below 2^24: up to there float is exact enough.
inline Lanes MultiplyDivide(Lanes a, Lanes b, Lanes c) {
  const auto toFloats = [](__m128i twice) { return _mm_cvtepi32_ps(_mm_srai_epi32(twice, 16)); };
  const auto divide = [](__m128 x, __m128 y, __m128 z) { return _mm_cvttps_epi32(_mm_div_ps(_mm_mul_ps(x, y), z)); };
  const auto low = [&](Lanes x) { return toFloats(_mm_unpacklo_epi16(ToInts(x), ToInts(x))); };
  const auto high = [&](Lanes x) { return toFloats(_mm_unpackhi_epi16(ToInts(x), ToInts(x))); };
  return ToLanes(_mm_packs_epi32(divide(low(a), low(b), low(c)), divide(high(a), high(b), high(c))));
}

// The pixels with the hue of others.
inline Lanes WithHueOf(Lanes pixels, Lanes others) {
  for (int i = 0; i < 8; i += 4) {
    const auto at = [i](const Lanes& lanes) {
      return MColor(static_cast<uint8_t>(lanes[i + 2]), static_cast<uint8_t>(lanes[i + 1]),
                    static_cast<uint8_t>(lanes[i]));
    };
    uint8_t hue, saturation, value, ignored;
    at(others).ToHSV(hue, ignored, ignored);
    MColor pixel = at(pixels);
    pixel.ToHSV(ignored, saturation, value);
    pixel.FromHSV(hue, saturation, value);
    pixels[i] = pixel.blue;
    pixels[i + 1] = pixel.green;
    pixels[i + 2] = pixel.red;
  }
  return pixels;
}

// The first pixels with the alpha of the second ones.
inline Lanes WithAlpha(Lanes colors, Lanes alpha) {
  constexpr Lanes kAlpha = {0, 0, 0, 0xFFFF, 0, 0, 0, 0xFFFF};
  return (colors & ~kAlpha) | (alpha & kAlpha);
}

// How strongly something is drawn over two pixels, in units of 1 / 256. It is not drawn over their alpha, which so
// stays as it is.
inline Lanes Strength(uint16_t first, uint16_t second) {
  return Lanes{first, first, first, 0, second, second, second, 0} << 8;
}

// What is drawn over two pixels.
struct Paint {
  Paint(Lanes drawn, Lanes strength) : colors(drawn), weight(MultiplyHigh(strength, Spread<3>(drawn) + 1)) {}

  Lanes colors;
  Lanes weight;
};

// What becomes of the pixels `d`.
template <MColorOp op>
Lanes Blend(Lanes d, const Paint& paint) {
  const Lanes x = paint.colors, a = paint.weight;
  const auto mix = [&](Lanes v) -> Lanes {
    constexpr Lanes kWhole = {255, 255, 255, 256, 255, 255, 255, 256};
    return (v * a + d * (kWhole - a)) >> 8;
  };

  if constexpr (op == MColorOp::Alphablend) {
    return mix(x);
  } else if constexpr (op == MColorOp::Modulate) {
    return mix(x * (d + 1) >> 8);
  } else if constexpr (op == MColorOp::Copy) {
    return WithAlpha(x, Spread<0>(a));
  } else if constexpr (op == MColorOp::Overlay) {
    const Lanes isTransparent = IsEqual(Spread<3>(d), 0);
    return WithAlpha((x & isTransparent) | (mix(x) & ~isTransparent), d + Spread<0>(a));
  } else if constexpr (op == MColorOp::Color) {
    return mix(WithHueOf(d, x));
  } else if constexpr (op == MColorOp::Invert) {
    return mix(255 - d);
  } else if constexpr (op == MColorOp::Add) {
    return d + (a * (x + 1) >> 8);
  } else if constexpr (op == MColorOp::Subtract) {
    return d - (a * (x + 1) >> 8);
  } else if constexpr (op == MColorOp::Lighten || op == MColorOp::Darken) {
    // The largest channel gets a new value, and the others keep their proportion to it. Black has none.
    const Lanes value = SpreadValue(d), drawn = SpreadValue(x);
    const Lanes newValue = op == MColorOp::Lighten ? Min(value + (a * (drawn + 1) >> 8), Lanes{} + 255)
                                                   : Above(value, a * (256 - drawn) >> 8);
    return WithAlpha(MultiplyDivide(d, newValue, Max(value, Lanes{} + 1)) | (newValue & IsEqual(value, 0)), d);
  } else if constexpr (op == MColorOp::Difference) {
    return mix(Above(x, d));
  } else if constexpr (op == MColorOp::IncContrast) {
    const Lanes v = 127 + MultiplyDivide(4335 - 16 * x, d - 127, Lanes{} + 255);
    return mix(Max(Min(v, Lanes{} + 255), Lanes{}));
  } else if constexpr (op == MColorOp::DecContrast) {
    return mix(127 + MultiplyDivide(x, d - 127, Lanes{} + 255));
  } else if constexpr (op == MColorOp::LightenByContrast) {
    const Lanes k = a * (x + 1) >> 8;
    return MultiplyDivide(d, Lanes{} + 255, Max(255 - k, Lanes{} + 1)) | (IsEqual(k, 255) & 255);
  } else if constexpr (op == MColorOp::DarkenByContrast) {
    const Lanes k = a * (256 - x) >> 8;
    return MultiplyDivide(d - k, Lanes{} + 255, Max(255 - k, Lanes{} + 1));
  } else if constexpr (op == MColorOp::AddAndOverflow) {
    return WithAlpha((d + x) & 255, d);
  } else if constexpr (op == kAlphablendPremultiplied) {
    return WithAlpha(x + DivideBy255(d * (255 - a)), d);
  } else {
    static_assert(op == kAlphablendExact);
    return DivideBy255(x * a + d * (255 - a));
  }
}

// One or two pixels from and to memory.
template <int count>
Lanes Load(const MColor* pixels) {
  int64_t bits = 0;
  std::memcpy(&bits, pixels, count * sizeof(MColor));
  return ToLanes(_mm_unpacklo_epi8(_mm_cvtsi64_si128(bits), _mm_setzero_si128()));
}
template <int count>
void Store(Lanes lanes, MColor* pixels) {
  const int64_t bits = _mm_cvtsi128_si64(_mm_packus_epi16(ToInts(lanes), ToInts(lanes)));
  std::memcpy(static_cast<void*>(pixels), &bits, count * sizeof(MColor));
}

// Blends a row of pixels. paintAt(i, two) answers the paint for the pixels i and i + 1, or with one for i alone.
template <MColorOp op, class PaintAt>
void BlendRow(MColor* pixels, int32_t count, PaintAt paintAt) {
  constexpr std::integral_constant<int, 1> one;
  constexpr std::integral_constant<int, 2> two;
  int32_t i = 0;
  for (; i + 3 < count; i += 4) {
    const Lanes low = Blend<op>(Load<2>(pixels + i), paintAt(i, two));
    const Lanes high = Blend<op>(Load<2>(pixels + i + 2), paintAt(i + 2, two));
    _mm_storeu_si128(reinterpret_cast<__m128i*>(pixels + i), _mm_packus_epi16(ToInts(low), ToInts(high)));
  }
  for (; i < count; ++i) Store<1>(Blend<op>(Load<1>(pixels + i), paintAt(i, one)), pixels + i);
}

inline Lanes RepeatColor(MColor color) {
  const MColor twice[2] = {color, color};
  return Load<2>(twice);
}

}  // namespace Blending

// Draws a colour over `count` pixels that follow each other, all covered alike.
template <MColorOp op>
void BlendColor(MColor* pixels, int32_t count, MColor color, uint8_t coverage = 255) {
  using namespace Blending;
  const Paint paint(RepeatColor(color), Strength(coverage, coverage));
  BlendRow<op>(pixels, count, [=](int32_t, auto) { return paint; });
}

// The same with a coverage for each pixel.
template <MColorOp op>
void BlendColor(MColor* pixels, int32_t count, MColor color, const uint8_t* coverage) {
  using namespace Blending;
  const Lanes colors = RepeatColor(color);
  BlendRow<op>(pixels, count, [=](int32_t i, auto two) {
    return Paint(colors, Strength(coverage[i], two == 2 ? coverage[i + 1] : 0));
  });
}

// Draws pixels over others.
template <MColorOp op>
void BlendPixels(MColor* pixels, const MColor* drawn, int32_t count, uint8_t opacity) {
  using namespace Blending;
  const Lanes strength = Strength(opacity, opacity);
  BlendRow<op>(pixels, count, [=](int32_t i, auto two) { return Paint(Load<two>(drawn + i), strength); });
}

template <MColorOp op>
void MColor::BlendPixel(MBitmap& target, int32_t x, int32_t y, uint8_t coverage) const {
  BlendColor<op>(target.GetRow(y) + x, 1, *this, coverage);
}
