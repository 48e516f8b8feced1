/*
 * Compares the fast blending of pixel rows with BlendPlainly, a plain version of the rules, and
 * then fixes the results of the rules with numbers. The first part runs random pixels through each
 * operation and each of the three row functions. The second draws single pixels into a small
 * bitmap, so a mistake shared by both versions would still show.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "graphics/pixelops/blend.h"
#include "support/BlendPlainly.h"
#include "support/printGraphics.h"

namespace {

// Mostly any value, often one at which something changes.
MColor AnyColor(std::mt19937& random) {
  const auto part = [&] {
    constexpr uint8_t kEdges[] = {0, 1, 126, 127, 128, 254, 255};
    const uint32_t number = random();
    // Bit 8 decides between the low byte and an edge value, which is chosen by the bits above it.
    return static_cast<uint8_t>(number & 256 ? number : kEdges[(number >> 9) % std::size(kEdges)]);
  };
  // Braces evaluate from left to right, so a seed gives the same colours everywhere.
  return {part(), part(), part(), part()};
}

TEST(Blend, FollowsItsRulesInEveryOperation) {
  // 37 is no multiple of 4, 8 or 16, so code that takes pixels in groups has some left over.
  constexpr int32_t kRow = 37;
  ForEachColorOp([](auto op) {
    // Seeding again for each operation gives all of them the same pixels.
    std::mt19937 random(1);
    for (int i = 0; i < 3'000; ++i) {
      MColor below[kRow], drawn[kRow], pixels[kRow], one[kRow], many[kRow];
      uint8_t coverage[kRow];
      for (int32_t k = 0; k < kRow; ++k) {
        below[k] = AnyColor(random);
        drawn[k] = AnyColor(random);
        coverage[k] = AnyColor(random).red;
      }
      // The functions draw in place, so each needs its own copy of what lies below.
      std::copy_n(below, kRow, pixels);
      std::copy_n(below, kRow, one);
      std::copy_n(below, kRow, many);
      BlendPixels<op>(pixels, drawn, kRow, coverage[0]);
      BlendColor<op>(one, kRow, drawn[0], coverage[0]);
      BlendColor<op>(many, kRow, drawn[0], coverage);
      for (int32_t k = 0; k < kRow; ++k) {
        // A failure leaves just the inner lambda, so the next operation is still tried.
        ASSERT_EQ(pixels[k], BlendPlainly(op, below[k], drawn[k], coverage[0])) << below[k] << " " << drawn[k];
        ASSERT_EQ(one[k], BlendPlainly(op, below[k], drawn[0], coverage[0])) << below[k] << " " << drawn[0];
        ASSERT_EQ(many[k], BlendPlainly(op, below[k], drawn[0], coverage[k])) << below[k] << " " << drawn[0];
      }
    }
  });
}

// The rules themselves, by what they once gave.
TEST(Blend, GivesWhatDrawingsRelyOn) {
  const auto blend = [](MColorOp op, MColor below, MColor color, uint8_t coverage) {
    MBitmap bitmap(3, 2);
    bitmap.Fill(below);
    // The operation is a template argument, so WithColorOp turns the value known at run time into
    // a constant.
    WithColorOp(op, [&](auto op) { color.BlendPixel<op>(bitmap, 1, 1, coverage); });
    EXPECT_EQ(bitmap.GetPixel(0, 1), below);
    EXPECT_EQ(bitmap.GetPixel(2, 1), below);
    return bitmap.GetPixel(1, 1);
  };

  // Entry i belongs to operation i + 1. The third replaces the pixel and scales its alpha by the
  // coverage: 180 * 200 / 255 = 141.
  const MColor results[] = {{99, 103, 251, 200},  {46, 98, 251, 200},   {128, 32, 250, 141},  {99, 103, 251, 255},
                            {106, 120, 254, 200}, {133, 120, 113, 200}, {135, 210, 255, 200}, {0, 174, 117, 200},
                            {64, 192, 255, 200},  {63, 189, 252, 200},  {63, 85, 113, 200},   {28, 225, 254, 200},
                            {81, 159, 252, 200},  {88, 206, 255, 200},  {0, 133, 255, 200},   {192, 224, 249, 200}};
  for (int i = 0; i < 16; ++i) {
    EXPECT_EQ(blend(MColorOp(i + 1), {64, 192, 255, 200}, {128, 32, 250, 180}, 200), results[i])
        << "operation " << i + 1;
  }

  const MColor grey(128, 128, 128), white(255, 255, 255), black(0, 0, 0), red(255, 0, 0);
  // Some rules surprise. Alphablend costs a level even with coverage 0. AddAndOverflow ignores the
  // coverage and wraps: 192 + 128 = 320 gives 64. Lighten adds to the strongest part and scales
  // the others with it: 40 + 128 = 168 is 4.2 times as much, so 20 becomes 84; black has no ratio
  // to keep and takes the drawn grey.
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
