// The colour operations, against their rules written down plainly, one channel after the other.
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "graphics/pixelops/blend.h"
#include "support/printGraphics.h"

namespace {

// What becomes of d when x is drawn over it, with an opacity or coverage of `strength`.
MColor BlendPlainly(MColorOp op, MColor d, MColor x, int strength) {
  const int a = strength * (x.alpha + 1) >> 8;
  const auto mix = [&](int v, int c) { return (v * a + c * (255 - a)) >> 8; };
  const auto limit = [](int v) { return std::clamp(v, 0, 255); };
  const int value = std::max({d.red, d.green, d.blue}), drawnValue = std::max({x.red, x.green, x.blue});
  MColor recoloured = d;
  uint8_t hue, saturation, brightness, ignored;
  d.ToHSV(ignored, saturation, brightness);
  x.ToHSV(hue, ignored, ignored);
  recoloured.FromHSV(hue, saturation, brightness);

  const auto channel = [&](uint8_t MColor::*part) -> uint8_t {
    const int c = d.*part, v = x.*part;
    const auto blend = [&] {
      switch (op) {
        case MColorOp::Alphablend: return mix(v, c);
        case MColorOp::Modulate: return mix((v * (c + 1)) >> 8, c);
        case MColorOp::Copy: return v;
        case MColorOp::Overlay: return d.alpha ? mix(v, c) : v;
        case MColorOp::Color: return mix(recoloured.*part, c);
        case MColorOp::Invert: return mix(255 - c, c);
        case MColorOp::Add: return limit(c + ((a * (v + 1)) >> 8));
        case MColorOp::Subtract: return limit(c - ((a * (v + 1)) >> 8));
        case MColorOp::Lighten:
        case MColorOp::Darken: {
          const int newValue = op == MColorOp::Lighten ? limit(value + ((a * (drawnValue + 1)) >> 8))
                                                       : limit(value - ((a * (256 - drawnValue)) >> 8));
          return value ? c * newValue / value : newValue;
        }
        case MColorOp::Difference: return mix(std::max(v - c, 0), c);
        case MColorOp::IncContrast: return mix(limit(127 + ((4335 - 16 * v) * (c - 127)) / 255), c);
        case MColorOp::DecContrast: return mix(127 + (v * (c - 127)) / 255, c);
        case MColorOp::LightenByContrast: {
          const int k = (a * (v + 1)) >> 8;
          return k == 255 ? 255 : limit(c * 255 / (255 - k));
        }
        case MColorOp::DarkenByContrast: {
          const int k = (a * (256 - v)) >> 8;
          return k == 255 ? 0 : limit((c - k) * 255 / (255 - k));
        }
        case MColorOp::AddAndOverflow: return (c + v) & 255;
        default: return (v * a + c * (255 - a) + 127) / 255;  // kAlphablendExact
      }
    };
    return static_cast<uint8_t>(blend());
  };
  const int alpha = op == MColorOp::Copy ? a : op == MColorOp::Overlay ? std::min(d.alpha + a, 255) : d.alpha;
  return {channel(&MColor::red), channel(&MColor::green), channel(&MColor::blue), static_cast<uint8_t>(alpha)};
}

template <class Test>
void ForEachColorOp(Test test) {
  for (int i = 0; i <= 17; ++i) {
    SCOPED_TRACE(testing::Message() << "operation " << i);
    WithColorOp(MColorOp(i), test);
  }
  test(std::integral_constant<MColorOp, kAlphablendExact>());
}

// Mostly any value, often one at which something changes.
MColor AnyColour(std::mt19937& random) {
  const auto part = [&] {
    constexpr uint8_t kEdges[] = {0, 1, 126, 127, 128, 254, 255};
    const uint32_t number = random();
    return static_cast<uint8_t>(number & 256 ? number : kEdges[(number >> 9) % std::size(kEdges)]);
  };
  return {part(), part(), part(), part()};
}

TEST(Blend, FollowsItsRulesInEveryOperation) {
  constexpr int32_t kRow = 37;
  ForEachColorOp([](auto op) {
    std::mt19937 random(1);
    for (int i = 0; i < 3'000; ++i) {
      MColor below[kRow], drawn[kRow], pixels[kRow], one[kRow], many[kRow];
      uint8_t coverage[kRow];
      for (int32_t k = 0; k < kRow; ++k) {
        below[k] = AnyColour(random);
        drawn[k] = AnyColour(random);
        coverage[k] = AnyColour(random).red;
      }
      std::copy_n(below, kRow, pixels);
      std::copy_n(below, kRow, one);
      std::copy_n(below, kRow, many);
      BlendPixels<op>(pixels, drawn, kRow, coverage[0]);
      BlendColour<op>(one, kRow, drawn[0], coverage[0]);
      BlendColour<op>(many, kRow, drawn[0], coverage);
      for (int32_t k = 0; k < kRow; ++k) {
        ASSERT_EQ(pixels[k], BlendPlainly(op, below[k], drawn[k], coverage[0])) << below[k] << " " << drawn[k];
        ASSERT_EQ(one[k], BlendPlainly(op, below[k], drawn[0], coverage[0])) << below[k] << " " << drawn[0];
        ASSERT_EQ(many[k], BlendPlainly(op, below[k], drawn[0], coverage[k])) << below[k] << " " << drawn[0];
      }
    }
  });
}

// The rules themselves, by what they once gave.
TEST(Blend, GivesWhatDrawingsRelyOn) {
  const auto blend = [](MColorOp op, MColor below, MColor colour, uint8_t coverage) {
    MBitmap bitmap(3, 2);
    bitmap.Fill(below);
    WithColorOp(op, [&](auto op) { colour.BlendPixel<op>(bitmap, 1, 1, coverage); });
    EXPECT_EQ(bitmap.GetPixel(0, 1), below);
    EXPECT_EQ(bitmap.GetPixel(2, 1), below);
    return bitmap.GetPixel(1, 1);
  };

  const MColor results[] = {{99, 103, 251, 200},  {46, 98, 251, 200},   {128, 32, 250, 141},  {99, 103, 251, 255},
                            {106, 120, 254, 200}, {133, 120, 113, 200}, {135, 210, 255, 200}, {0, 174, 117, 200},
                            {64, 192, 255, 200},  {63, 189, 252, 200},  {63, 85, 113, 200},   {28, 225, 254, 200},
                            {81, 159, 252, 200},  {88, 206, 255, 200},  {0, 133, 255, 200},   {192, 224, 249, 200}};
  for (int i = 0; i < 16; ++i) {
    EXPECT_EQ(blend(MColorOp(i + 1), {64, 192, 255, 200}, {128, 32, 250, 180}, 200), results[i])
        << "operation " << i + 1;
  }

  const MColor grey(128, 128, 128), white(255, 255, 255), black(0, 0, 0), red(255, 0, 0);
  const struct {
    MColorOp op;
    MColor below, drawn, result;
    uint8_t coverage = 255;
  } cases[] = {
      {MColorOp::Alphablend, black, white, {254, 254, 254}},
      {MColorOp::Alphablend, grey, white, {127, 127, 127}, 0},
      {MColorOp::Invert, black, red, {254, 254, 254}},
      {MColorOp::IncContrast, {64, 192, 255}, black, {0, 254, 254}},
      {MColorOp::DecContrast, red, black, {126, 126, 126}},
      {MColorOp::Lighten, {40, 20, 0}, grey, {168, 84, 0}},
      {MColorOp::Lighten, black, grey, grey},
      {MColorOp::Darken, white, black, black},
      {MColorOp::Color, {32, 64, 192}, red, {191, 31, 31}},
      {MColorOp::DarkenByContrast, {64, 192, 255}, grey, {0, 129, 255}},
      {MColorOp::AddAndOverflow, {64, 192, 255}, grey, {192, 64, 127}, 0},
      {MColorOp::Overlay, {9, 9, 9, 0}, {128, 32, 250, 100}, {128, 32, 250, 100}},
      {MColorOp::None, grey, white, grey},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(blend(c.op, c.below, c.drawn, c.coverage), c.result) << "operation " << static_cast<int>(c.op);
  }
}

}  // namespace
