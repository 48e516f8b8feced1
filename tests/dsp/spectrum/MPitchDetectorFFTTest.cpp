/*
 * Plays synthetic tones to a pitch detector and checks which frequency it reports. The fixture's
 * Play feeds it in short blocks, and GetPitch is read afterwards. Changed settings take effect
 * through SetSettings, and the detector keeps its state from one Play to the next within a test.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

#include "dsp/spectrum/MPitchDetectorFFT.h"

namespace {

constexpr double kRate = 44100;

class PitchDetector : public testing::Test {
 protected:
  PitchDetector() { detector.SetSampleRate(kRate); }

  // A tone with harmonics of these amplitudes.
  void Play(double seconds, double frequency, const std::vector<double>& harmonics = {0.5}) {
    std::vector<float> samples(static_cast<size_t>(seconds * kRate));
    for (float& sample : samples) {
      // The phase counts cycles and outlives the call, so a following tone starts without a jump.
      phase += frequency / kRate;
      for (size_t k = 0; k < harmonics.size(); ++k)
        sample +=
            static_cast<float>(harmonics[k] * std::sin(2 * std::numbers::pi * phase * static_cast<double>(k + 1)));
    }
    // In blocks that have nothing to do with the frames.
    for (size_t i = 0; i < samples.size(); i += 300)
      detector.Process(&samples[i], static_cast<int32_t>(std::min<size_t>(300, samples.size() - i)));
  }

  MPitchDetectorFFT detector;
  MPitchDetectorFFT::Settings settings;
  double phase = 0;
};

TEST_F(PitchDetector, FindsTheFundamental) {
  const struct {
    const char* name;
    double frequency;
    std::vector<double> harmonics;
  } cases[] = {
      {"sine", 441.7, {0.5}},
      {"low", 82.4, {0.5, 0.3, 0.2, 0.1}},
      {"strong second harmonic", 220, {0.1, 0.6, 0.2, 0.2}},
      {"high", 1750, {0.2, 0.1}},
  };
  // One detector hears all the cases in turn, so each pitch has to replace the one before.
  for (const auto& [name, frequency, harmonics] : cases) {
    SCOPED_TRACE(name);
    Play(0.3, frequency, harmonics);
    EXPECT_NEAR(detector.GetPitch(), frequency, 0.5);
  }
}

TEST_F(PitchDetector, KeepsThePitchWhenThereIsNone) {
  EXPECT_EQ(detector.GetPitch(), 0);
  Play(0.3, 300);
  // Zero amplitude is silence, which leaves the last pitch in place.
  Play(0.3, 300, {0});
  EXPECT_NEAR(detector.GetPitch(), 300, 1);

  settings.maxFrequency = 1000;
  settings.levelThreshold = 0.5;
  detector.SetSettings(settings);
  // This tone is loud enough but above the highest frequency, and the later one at 500 Hz is in
  // range but too quiet. The silence between them clears the loud tone out of the frames.
  Play(0.3, 1500, {1.5});
  Play(0.3, 1500, {0});
  Play(0.3, 500, {0.4});
  EXPECT_NEAR(detector.GetPitch(), 300, 1);
  Play(0.3, 500, {1.5});
  EXPECT_NEAR(detector.GetPitch(), 500, 0.5);

  detector.SetSampleRate(0);
  Play(0.3, 300);
  EXPECT_EQ(detector.GetPitch(), 0);
}

TEST_F(PitchDetector, WaitsForANewPitchToLast) {
  settings.confirmTime = 0.2;
  detector.SetSettings(settings);
  // The tone lasts no longer than the confirmation time, so it is not reported yet.
  Play(0.2, 300);
  EXPECT_EQ(detector.GetPitch(), 0);
  Play(0.2, 300);
  EXPECT_NEAR(detector.GetPitch(), 300, 0.5);
}

TEST_F(PitchDetector, GlidesAsFastAsItMay) {
  settings.smoothing = 0;
  settings.overlap = 0.75;
  detector.SetSettings(settings);
  Play(0.2, 300);
  const double before = detector.GetPitch();
  Play(1, 600);
  // An octave is 0.301 in this logarithm, but one second covers just 0.01 of it: 300 Hz gets to
  // about 307.
  EXPECT_NEAR(std::log10(detector.GetPitch() / before), 0.01, 0.001);
}

}  // namespace
