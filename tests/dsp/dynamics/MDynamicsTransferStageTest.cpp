/*
 * Checks that a transfer stage turns a level into a gain by interpolating a two-point curve in the
 * domain it was prepared for.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "dsp/curves/MEnvelope.h"
#include "dsp/dynamics/MDynamicsTransferStage.h"

using Domain = MDynamicsTransferStage::Domain;

namespace {

TEST(MDynamicsTransferStage, TakesLevelsToTheCurve) {
  MEnvelope curve;
  for (const auto& [x, y] : {std::pair(0.01, 0.01), std::pair(1.0, 0.1)})
    curve.points.Append(new MEnvelope::Point(x, y));
  const struct {
    Domain domain;
    double atQuarter;  // the new level for 0.25
  } cases[] = {
      {Domain::Linear, 0.01 + 0.24 * 0.09 / 0.99},
      {Domain::SquareRoot, std::pow(0.1 + 0.4 * (std::sqrt(0.1) - 0.1) / 0.9, 2)},
      {Domain::Logarithmic, std::pow(10, -2 + (2 + std::log10(0.25)) / 2)},
  };
  for (const auto& [domain, atQuarter] : cases) {
    SCOPED_TRACE(static_cast<int>(domain));
    MDynamicsTransferStage stage;
    stage.PrepareTransferCurve(curve, domain);
    EXPECT_NEAR(stage.GetGain(1), 0.1, 1e-9);
    // The gain is the new level over the old one: the logarithmic domain takes 0.25 to 0.05, which
    // makes 0.2.
    EXPECT_NEAR(stage.GetGain(0.25), atQuarter / 0.25, 1e-9);
    // Silence has no such ratio and gets a gain of one.
    EXPECT_EQ(stage.GetGain(0), 1);
  }
}

}  // namespace
