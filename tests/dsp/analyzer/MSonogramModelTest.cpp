/*
 * Feeds a sonogram one line at a time and reads its picture back as a string with a letter for
 * each row, the newest last. Blocks as long as the FFT and a rectangular window let each Feed make
 * one line from its own samples. Lines are gathered by Feed and brought into the picture by Paint,
 * which also sets the height.
 */
#include <gtest/gtest.h>

#include "dsp/analyzer/MSonogramModel.h"
#include "dsp/analyzer/MSpectralAnalyzer.h"

namespace {

constexpr int32_t kBlock = 1024;
constexpr int32_t kWidth = 64;

class MSonogramModelTest : public testing::Test {
 protected:
  MSonogramModelTest() {
    analyzer.Setup({.fftSize = kBlock, .windowType = MSignalWindowType::Rectangular});
    configuration = {kBlock, 44100, 1, 0, 0, {true}};
    source.Configure(configuration);
    source.listener = &sonogram;
    sonogram.SetEnabled(true, configuration);
    settings.colors = {0, 1, 2, 3, 4};
    MSpectrum correction;
    correction.fill(1);
    processor.Publish(settings, correction);
    processor.Update();
  }

  // One more line, loud or silent.
  void Feed(bool isLoud) {
    std::vector<float> samples(kBlock);
    // A single impulse has the same strength at all frequencies, so one column is enough to tell
    // loud from silent.
    samples[0] = isLoud ? kBlock : 0;
    analyzer.Feed(source, samples.data(), kBlock);
  }
  // A letter for each row.
  std::string Paint(int32_t height) {
    sonogram.Update(processor, kWidth, height, 0, 1);
    std::string rows;
    for (int32_t y = 0; y < height; ++y) rows += sonogram.GetRow(y)[kWidth - 1] ? 'X' : '.';
    return rows;
  }

  MSpectralAnalyzer analyzer;
  MSpectralAnalysisSource::Configuration configuration;
  MSpectralAnalysisSource source;
  MSpectrumDisplaySettings settings;
  PostProcessor processor;
  MSonogramModel sonogram;
};

TEST_F(MSonogramModelTest, ShowsTheNewestAtTheBottom) {
  Feed(true);  // nobody looks yet
  EXPECT_EQ(Paint(4), "....");
  Feed(true);
  EXPECT_EQ(Paint(4), "...X");
  Feed(false);
  Feed(true);
  EXPECT_EQ(Paint(4), ".X.X");
  Feed(false);
  EXPECT_EQ(Paint(4), "X.X.");
  EXPECT_EQ(Paint(4), "X.X.");
}

TEST_F(MSonogramModelTest, KeepsItsOrderInAnotherSize) {
  Paint(4);
  for (const bool isLoud : {true, false, false, true, true, false}) Feed(isLoud);
  EXPECT_EQ(Paint(4), ".XX.");
  // The first loud line is lost: the picture kept only four lines, and a greater height doesn't
  // bring it back.
  EXPECT_EQ(Paint(6), "...XX.");
  EXPECT_EQ(Paint(3), "XX.");
  EXPECT_EQ(Paint(0), "");
}

TEST_F(MSonogramModelTest, ShowsAsManyLinesAsItHasRows) {
  Paint(3);
  for (const bool isLoud : {false, false, false, true, false, true}) Feed(isLoud);
  EXPECT_EQ(Paint(3), "X.X");
  for (int32_t i = 0; i < 1000; ++i) Feed(i < 256);
  // The silent lines came last and still don't show, so what waits unpainted isn't pushed out by
  // later lines.
  EXPECT_EQ(Paint(3), "XXX");
}

TEST_F(MSonogramModelTest, ForgetsWhenItIsSwitchedOff) {
  Paint(3);
  Feed(true);
  EXPECT_EQ(Paint(3), "..X");
  sonogram.SetEnabled(false, configuration);
  Feed(true);
  sonogram.SetEnabled(true, configuration);
  EXPECT_EQ(Paint(3), "...");
}

}  // namespace
