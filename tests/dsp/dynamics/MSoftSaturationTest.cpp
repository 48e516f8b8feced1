/*
 * Sends single samples through the saturation and compares them with known points of its shapes.
 * Setup chooses the shape and the level at which bending begins, while the mix and the even
 * harmonics are fields that act on top of it.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "dsp/dynamics/MSoftSaturation.h"

using Shape = MSoftSaturation::Shape;

namespace {

float Saturate(const MSoftSaturation& saturation, float sample) {
  // The sample is a copy, so working in place leaves the caller's value alone.
  saturation.ProcessMix(&sample, 1);
  return sample;
}

TEST(MSoftSaturation, BendsTowardsFullScale) {
  const struct {
    Shape shape;
    double half;  // what becomes of 0.5
  } cases[] = {
      {Shape::Sine, std::sqrt(0.5)},
      {Shape::Cubic, 0.70595},
      {Shape::Parabola, 0.75},
      {Shape::Rational, 0.8},
      {Shape::Tanh, std::tanh(1.5707963) / std::tanh(3.1415927)},
      {Shape::FastTanh, 1.625 / 5.25 * 3},
      {Shape::Atan, std::atan(3.1415927) / std::atan(6.2831853)},
      {Shape::Clip, 0.5},
  };
  for (const auto& [shape, half] : cases) {
    SCOPED_TRACE(static_cast<int>(shape));
    MSoftSaturation saturation;
    saturation.Setup(shape, 0);
    EXPECT_NEAR(Saturate(saturation, 0.5f), half, 1e-4);
    EXPECT_NEAR(Saturate(saturation, -0.5f), -half, 1e-4);
    EXPECT_NEAR(Saturate(saturation, 0.9999f), 1, 1e-3);
    // Beyond full scale the result is exactly the limit.
    EXPECT_EQ(Saturate(saturation, -3), -1);
    // Goes on smoothly behind the knee.
    saturation.Setup(shape, 0.6f);
    EXPECT_NEAR(Saturate(saturation, 0.61f) - Saturate(saturation, 0.6f),
                Saturate(saturation, 0.6f) - Saturate(saturation, 0.59f), 1e-3);
  }
}

TEST(MSoftSaturation, MixesAndAddsEvenHarmonics) {
  MSoftSaturation saturation;
  saturation.Setup(Shape::Rational, 0);
  saturation.mix = 0.5f;
  // Half of the dry 0.5 and half of the bent 0.8 make 0.65.
  EXPECT_FLOAT_EQ(Saturate(saturation, 0.5f), 0.65f);
  saturation.evenHarmonics = 2;
  EXPECT_FLOAT_EQ(Saturate(saturation, 0.5f), 0.74f);
  // The even part adds 0.09 whatever the sign: 0.65 becomes 0.74, and -0.65 becomes -0.56.
  EXPECT_FLOAT_EQ(Saturate(saturation, -0.5f), -0.56f);
  EXPECT_FLOAT_EQ(Saturate(saturation, -3), -2) << "above full scale they would become an offset";

  // A new object drops the mix and the even harmonics from above.
  saturation = {};
  saturation.Setup(Shape::Sine, 1);
  EXPECT_EQ(Saturate(saturation, 0.7f), 0.7f);
  EXPECT_EQ(Saturate(saturation, 1.5f), 1);
}

}  // namespace
