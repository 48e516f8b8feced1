/*
 * Feeds synthetic sines and harmonic tones to the analyzer and checks where the measured curves
 * peak and how high. A Measurement sets up the analyzer, configures a source to match, takes
 * samples and only then has the reader turn the source into a spectrum. Spectra are indexed by
 * point, not by hertz, so a peak is compared either with a known point or through
 * GetSpectrumFrequencies.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "dsp/analyzer/MSpectralAnalyzer.h"
#include "dsp/analyzer/MSpectrumReader.h"

namespace {

using Configuration = MSpectralAnalysisSource::Configuration;

// An analyser with one source whose curves are all measured.
struct Measurement {
  explicit Measurement(double sampleRate, int32_t fftSize = 4096, int32_t levelCount = 1,
                       MSpectralAnalyzer::Parameters parameters = {}) {
    // A sampleRate or fftSize that the caller put into parameters is overwritten; the other fields
    // go through as given.
    parameters.sampleRate = rate = sampleRate;
    parameters.fftSize = fftSize;
    analyzer.Setup(parameters);
    // Setup has to come first, because the rate used here is the one the analyzer reports.
    configuration = {fftSize, analyzer.GetAnalysisRate(), levelCount, fftSize * 3 / 4, 0.1, {true, true, true, true}};
    source.Configure(configuration);
  }

  // Feeds whole blocks, so the length is rounded up: 2 s at 32000 Hz become 146 blocks of 441, or
  // 64386 samples. The position runs on across blocks and calls, so no jump in phase adds other
  // frequencies.
  void FeedSine(double frequency, double seconds, int32_t blockSize = 441) {
    std::vector<float> block(blockSize);
    for (auto left = static_cast<int32_t>(seconds * rate); left > 0; left -= blockSize) {
      for (float& sample : block)
        sample = static_cast<float>(std::sin(2 * std::numbers::pi * frequency * position++ / rate));
      analyzer.Feed(source, block.data(), blockSize);
    }
  }

  MSpectrum Read(MSpectrumKind kind = MSpectrumKind::Average, double deharmonize = 0) {
    MSpectrum spectrum;
    reader.GetSpectrum(source, kind, deharmonize, spectrum);
    return spectrum;
  }

  double rate;
  MSpectralAnalyzer analyzer;
  Configuration configuration;
  MSpectralAnalysisSource source;
  MSpectrumReader reader;
  int64_t position = 0;
};

int32_t FindPeak(const MSpectrum& spectrum) {
  return static_cast<int32_t>(std::max_element(spectrum.begin(), spectrum.end()) - spectrum.begin());
}

TEST(MSpectralAnalyzer, ShowsASineAtItsFrequencyAndLevel) {
  Measurement measurement(44100);
  // A quarter of the sample rate: 4096 samples hold exactly 1024 periods, so nothing is lost
  // between bins and the level is the full 0.5.
  measurement.FeedSine(11025, 1);
  for (int32_t kind = 0; kind < kSpectrumKinds; ++kind) {
    SCOPED_TRACE(kind);
    const MSpectrum spectrum = measurement.Read(static_cast<MSpectrumKind>(kind));
    EXPECT_EQ(FindPeak(spectrum), 936);
    EXPECT_NEAR(spectrum[936], 0.5, 1e-4);
    EXPECT_LT(spectrum[935], 1e-4);
    EXPECT_LT(spectrum[937], 1e-4);
  }
}

TEST(MSpectralAnalyzer, FindsSinesAtEveryRateAndResolution) {
  const struct {
    double rate;
    int32_t levelCount;
  } cases[] = {{44100, 1}, {32000, 1}, {96000, 1}, {192000, 1}, {200000, 1}, {48000, 5}, {192000, 5}};
  for (const auto& [rate, levelCount] : cases) {
    for (const double frequency : {60.0, 100.0, 440.0, 1500.0, 6000.0, 12000.0}) {
      SCOPED_TRACE(testing::Message() << frequency << " Hz at " << rate << " Hz, " << levelCount << " levels");
      Measurement measurement(rate, levelCount > 1 ? 2048 : 16384, levelCount);
      measurement.FeedSine(frequency, 2);
      const MSpectrum spectrum = measurement.Read();
      const int32_t peak = FindPeak(spectrum);
      // 0.06 octaves are about 4 % either way, for 440 Hz from 422 to 459 Hz.
      EXPECT_NEAR(std::log2(GetSpectrumFrequencies()[peak] / frequency), 0, 0.06);
      // Half of full scale, less what falls between the bins.
      EXPECT_GT(spectrum[peak], 0.36);
      EXPECT_LT(spectrum[peak], 0.501);
    }
  }
}

TEST(MSpectralAnalyzer, LeavesTheFundamentalWhenItDeharmonizes) {
  for (const double frequency : {55.0, 82.4, 110.0, 196.0, 440.0, 1000.0}) {
    SCOPED_TRACE(frequency);
    Measurement measurement(48000, 16384);
    std::vector<float> tone(48000);
    // Harmonic n has the amplitude 1/n, so the octave starts at half the fundamental and has to
    // end below 0.3 of it.
    for (int32_t harmonic = 1; harmonic * frequency < 20000; ++harmonic) {
      for (size_t i = 0; i < tone.size(); ++i)
        tone[i] += static_cast<float>(std::sin(2 * std::numbers::pi * harmonic * frequency * i / 48000) / harmonic);
    }
    measurement.analyzer.Feed(measurement.source, tone.data(), static_cast<int32_t>(tone.size()));
    const MSpectrum spectrum = measurement.Read(MSpectrumKind::Average, 1);
    const int32_t peak = FindPeak(spectrum);
    EXPECT_NEAR(std::log2(GetSpectrumFrequencies()[peak] / frequency), 0, 0.06);
    // An octave is about 103 points. The search covers 83 to 122 points above the peak, which
    // leaves out the fundamental itself.
    constexpr int32_t kOctave = 103;
    EXPECT_LT(*std::max_element(spectrum.begin() + peak + kOctave - 20, spectrum.begin() + peak + kOctave + 20),
              0.3f * spectrum[peak]);
  }
}

}  // namespace
