/*
 * Checks how a spectrum becomes the levels, peak labels, columns and colors of a graph. In the
 * fixture a test changes the settings or the correction and calls Show, which publishes them to
 * the processor, updates the graph and then its levels; a change has no effect before that. The
 * graph lives as long as the test, so what one Show leaves behind, such as a falling curve, is the
 * start of the next.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "dsp/analyzer/MSpectrumGraphModel.h"

namespace {

// How a curve looks with some settings.
class MSpectrumGraphModelTest : public testing::Test {
 protected:
  MSpectrumGraphModelTest() {
    settings.slope = 0;
    settings.smoothness = 0;
    correction.fill(1);
  }

  // Returns the highest value from graph.Update; the levels are brought up to date only
  // afterwards, by UpdateLevels.
  float Show(const MSpectrum& spectrum) {
    graph.SetSpectrum(spectrum);
    processor.Publish(settings, correction);
    processor.Update();
    const float highest = graph.Update(processor);
    graph.UpdateLevels(processor, 1);
    return highest;
  }
  // Maps 60 dB to the range from 0 to 1: amplitude 1 gives 1, 0.1 gives 0.667 and 0.001 gives 0.
  static float ToLevel(double amplitude) { return static_cast<float>(20 * std::log10(amplitude) / 60 + 1); }

  MSpectrumDisplaySettings settings;
  MSpectrum correction;
  PostProcessor processor;
  MConstantSpectrumGraphModel graph;
  // Bound once to the graph's own array, so it has to be declared after graph and shows the result
  // of the latest Show.
  const MSpectrum& levels = graph.GetLevels();
};

TEST_F(MSpectrumGraphModelTest, TiltsAndShifts) {
  MSpectrum flat;
  flat.fill(0.1f);
  settings.slope = 3;
  settings.gain = -6;
  correction[500] = 0.5;
  Show(flat);
  // 0.1 is -20 dB and the gain takes off 6 more, which leaves -26 dB; the slope adds nothing at
  // point 0.
  EXPECT_NEAR(levels[0], 1 - 26 / 60.0, 1e-5);
  EXPECT_NEAR((levels[1023] - levels[0]) * 60, 29.868, 1e-3);
  // Halving takes off 6.02 dB, and one point of slope between the two makes up the other 0.03 dB.
  EXPECT_NEAR((levels[500] - levels[501]) * 60, -6.05, 0.01);
}

TEST_F(MSpectrumGraphModelTest, SmoothsAndJoinsBands) {
  MSpectrum peak;
  peak.fill(1e-3f);
  peak[500] = 1;
  EXPECT_EQ(Show(peak), 1);

  settings.smoothness = 0.01;
  EXPECT_LT(Show(peak), 0.2);
  settings.maximizedSmoothing = true;
  EXPECT_NEAR(Show(peak), 1, 1e-6);
  // Five points from the peak the amplitude has fallen to 1/e, or -8.69 dB, which is the level
  // 0.855.
  EXPECT_NEAR(levels[505], ToLevel(std::exp(-1)), 1e-5);

  settings.smoothness = 0;
  settings.viewType = 2;  // octaves
  Show(peak);
  EXPECT_LT(levels[408], 0.1);
  // The band with point 500 covers 103 points, 409 to 511, and takes the height of its highest
  // point throughout.
  for (int32_t i = 409; i < 512; ++i) ASSERT_EQ(levels[i], 1) << i;
  EXPECT_LT(levels[512], 0.1);
}

TEST_F(MSpectrumGraphModelTest, FallsSlowly) {
  MSpectrum loud = {}, silent = {};
  loud[10] = 1;
  settings.decay = 0.25;
  Show(loud);
  // One Show is one step of the fall. The values are powers of two, so they can be compared
  // exactly.
  EXPECT_EQ(Show(silent), 0.5);
  EXPECT_EQ(Show(silent), 0.25);
  settings.decay = 0;
  EXPECT_EQ(Show(silent), 0);
}

TEST_F(MSpectrumGraphModelTest, LabelsTheHighestPeaks) {
  MSpectrum spectrum = {};
  Show(spectrum);
  EXPECT_TRUE(graph.FindPeaks().empty());

  const std::pair<int32_t, float> peaks[] = {{100, 0.5f}, {200, 1},    {300, 0.05f},
                                             {400, 0.7f}, {500, 0.6f}, {600, 0.8f}};
  for (const auto& [point, value] : peaks) {
    spectrum[point] = value;
    // Equal neighbours on both sides keep the top of the peak at the point itself, so its
    // frequency can be checked.
    spectrum[point - 1] = spectrum[point + 1] = value / 4;
  }
  Show(spectrum);
  std::vector<float> found;
  for (const auto& peak : graph.FindPeaks()) found.push_back(peak.level);
  // Only the four highest are labelled, highest first; 0.5 and 0.05 are left out.
  EXPECT_THAT(found, testing::Pointwise(testing::FloatNear(1e-5f),
                                        std::vector{ToLevel(1), ToLevel(0.8), ToLevel(0.7), ToLevel(0.6)}));
  EXPECT_NEAR(graph.FindPeaks()[0].frequency, GetSpectrumFrequencies()[200], 1);

  // Levels that can't be told apart.
  spectrum = {};
  spectrum[700] = 1;
  settings.gain = -48;
  settings.resolutiondB = -30;
  Show(spectrum);
  EXPECT_EQ(graph.FindPeaks().size(), 1u);
  EXPECT_TRUE(std::isfinite(graph.FindPeaks()[0].frequency));
}

TEST(ReadColumns, KeepsPeaksAtEveryZoom) {
  MSpectrum levels = {};
  levels[512] = 1;
  const struct {
    double from, to;
    // At width 64 a column stands for 16 points and must not skip the peak. From 0.49 to 0.51
    // about 20 points are stretched over 800 columns, and the last case has a range of no length.
    int32_t width;
  } cases[] = {{0, 1, 64}, {0, 1, 600}, {0, 1, 1024}, {0.49, 0.51, 800}, {0.5, 0.5, 1}};
  for (const auto& [from, to, width] : cases) {
    SCOPED_TRACE(width);
    std::vector<float> columns(width);
    ReadColumns(levels, from, to, columns.data(), width);
    EXPECT_GT(*std::max_element(columns.begin(), columns.end()), width == 1 ? 0.49 : 0.95);
  }
}

TEST(ColorMap, GoesThroughTheColors) {
  const MSpectrumDisplaySettings settings;
  // Values below and above the range take the colors at its ends, and NAN counts as the lowest.
  EXPECT_EQ(ColorMap(settings.colors, -1), 0u);
  EXPECT_EQ(ColorMap(settings.colors, 0.3f), 0xBE00007Eu);  // between black and blue
  EXPECT_EQ(ColorMap(settings.colors, 5), 0xFEFE0000u);
  EXPECT_EQ(ColorMap(settings.colors, NAN), 0u);
}

}  // namespace
