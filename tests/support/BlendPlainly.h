// The rules of the colour operations written down plainly, one channel after the other, for comparison.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>

#include "graphics/MColor.h"
#include "graphics/pixelops/MColorOp.h"

// What becomes of d when x is drawn over it, with an opacity or coverage of `strength`.
inline MColor BlendPlainly(MColorOp op, MColor d, MColor x, int strength) {
  // Adding 1 makes an opaque colour keep the full strength: 255 * 256 >> 8 = 255.
  const int a = strength * (x.alpha + 1) >> 8;
  // The weights add up to 255 but the shift divides by 256, so a little is lost even where nothing
  // changes: 255 mixed with 255 gives 254. The exact blend at the end divides by 255 and keeps
  // 255.
  const auto mix = [&](int v, int c) { return (v * a + c * (255 - a)) >> 8; };
  const auto limit = [](int v) { return std::clamp(v, 0, 255); };
  const int value = std::max({d.red, d.green, d.blue}), drawnValue = std::max({x.red, x.green, x.blue});
  // The hue of x with the saturation and brightness of d.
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
        // Under a transparent pixel there is no colour worth mixing, so x is taken as it is.
        case MColorOp::Overlay: return d.alpha ? mix(v, c) : v;
        case MColorOp::Color: return mix(recoloured.*part, c);
        case MColorOp::Invert: return mix(255 - c, c);
        case MColorOp::Add: return limit(c + ((a * (v + 1)) >> 8));
        case MColorOp::Subtract: return limit(c - ((a * (v + 1)) >> 8));
        case MColorOp::Lighten:
        case MColorOp::Darken: {
          const int newValue = op == MColorOp::Lighten ? limit(value + ((a * (drawnValue + 1)) >> 8))
                                                       : limit(value - ((a * (256 - drawnValue)) >> 8));
          // The brightest channel moves and the others keep their proportion: with 100 raised to
          // 155, a channel of 50 becomes 77. Black has no proportions, and dividing by its 0 must
          // be avoided, so it turns grey.
          return value ? c * newValue / value : newValue;
        }
        case MColorOp::Difference: return mix(std::max(v - c, 0), c);
        // The factor falls from 17 at v = 0 to 1 at v = 255; 127 stays where it is.
        case MColorOp::IncContrast: return mix(limit(127 + ((4335 - 16 * v) * (c - 127)) / 255), c);
        case MColorOp::DecContrast: return mix(127 + (v * (c - 127)) / 255, c);
        case MColorOp::LightenByContrast: {
          const int k = (a * (v + 1)) >> 8;
          // At 255 the divisor would be 0.
          return k == 255 ? 255 : limit(c * 255 / (255 - k));
        }
        case MColorOp::DarkenByContrast: {
          const int k = (a * (256 - v)) >> 8;
          return k == 255 ? 0 : limit((c - k) * 255 / (255 - k));
        }
        // Wraps instead of stopping at 255, so 200 + 100 gives 44; the strength plays no part.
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
  // `test` receives the operation as a compile-time constant, so it can serve as a template
  // argument.
  for (int i = 0; i <= 17; ++i) {
    SCOPED_TRACE(testing::Message() << "operation " << i);
    WithColorOp(MColorOp(i), test);
  }
  test(std::integral_constant<MColorOp, kAlphablendExact>());
}
