/*
 * Checks the real Fourier transform, circular convolution through the spectrum of a frame, and the
 * shapes of the signal windows. One object is used for several sizes or types in a row, so
 * anything kept from the former one would show.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <numbers>
#include <vector>

#include "dsp/spectrum/MFrameSpectrum.h"
#include "dsp/spectrum/MSignalWindow.h"

using Floats = std::vector<float>;

namespace {

TEST(MRealFFT, ComesBackFromEverySize) {
  MRealFFT fft;
  for (const int32_t size : {64, 4096, 64, 2}) {
    fft.SetSize(size);
    Floats block(size, 0);
    block[1] = 1;
    fft.Forward(block.data());
    // The second slot holds the real value at half the sample rate. There a lone 1 at index 1
    // counts with the sign -1.
    EXPECT_NEAR(block[1], -1, 1e-6);
    fft.Inverse(block.data());
    EXPECT_NEAR(block[0], 0, 1e-6);
    EXPECT_NEAR(block[1], 1, 1e-6);
  }
}

TEST(MFrameSpectrum, ConvolvesAroundTheEnds) {
  const Floats frame = {1, 2, 3};
  MFrameSpectrum spectrum;
  spectrum.Compute(frame.data(), 3, 16);
  Floats block(16, 0);
  block[2] = 1;
  block[15] = 10;
  spectrum.Convolve(block.data());
  // The 10 at the last index spreads 10, 20, 30, and the last two wrap around to the start.
  const Floats expected = {20, 30, 1, 2, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 10};
  EXPECT_THAT(block, testing::Pointwise(testing::FloatNear(1e-5f), expected));
}

TEST(MSignalWindow, HasTheShapeOfItsType) {
  // Kaiser's formula for the shape parameter at an attenuation of 170 dB, about 17.8.
  constexpr double kBeta = 0.1102 * (170 - 8.7);
  const struct {
    MSignalWindowType type;
    double first, quarter, centre;  // of 5 values
  } cases[] = {
      {MSignalWindowType::Rectangular, 1, 1, 1},
      {MSignalWindowType::Hamming, 0.07672, 0.53836, 1},
      {MSignalWindowType::Hann, 0, 0.5, 1},
      {MSignalWindowType::Blackman, 0, 0.34, 1},
      {MSignalWindowType::Cosine, 0, std::numbers::sqrt2 / 2, 1},
      {MSignalWindowType::Lanczos, std::sin(1), std::sin(0.5) / 0.5, 1},
      {MSignalWindowType::Bartlett, 0, 0.5, 1},
      {MSignalWindowType::Gauss, std::exp(-3.125), std::exp(-0.78125), 1},
      {MSignalWindowType::Kaiser, 1 / std::cyl_bessel_i(0, kBeta),
       std::cyl_bessel_i(0, kBeta * 0.8) / std::cyl_bessel_i(0, kBeta),
       std::cyl_bessel_i(0, kBeta * std::sqrt(0.96)) / std::cyl_bessel_i(0, kBeta)},
  };
  MSignalWindow window;
  for (const auto& [type, first, quarter, centre] : cases) {
    SCOPED_TRACE(static_cast<int>(type));
    window.Create(5, type);
    ASSERT_EQ(window.GetLength(), 5);
    const float* const values = window.GetValues();
    EXPECT_NEAR(values[0], first, 1e-4);
    EXPECT_NEAR(values[1], quarter, 1e-4);
    EXPECT_NEAR(values[2], centre, 1e-4);
    float sum = 0, squares = 0;
    for (int i = 0; i < 5; ++i) {
      sum += values[i];
      squares += values[i] * values[i];
    }
    EXPECT_NEAR(window.GetSum(), sum, 1e-6);
    EXPECT_NEAR(window.GetSquareSum(), squares, 1e-6);

    // A single value is 1 for each type, even for those that begin with 0.
    window.Create(1, type);
    EXPECT_EQ(window.GetValues()[0], 1);
  }
}

}  // namespace
