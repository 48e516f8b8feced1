/*
 * Checks the analyser's settings as they go to and from XML, then the analyser at work. The
 * fixture makes two sines, feeds them in blocks under the analyser's lock and reads levels from
 * its graphs as short strings. Settings other than freeze are passed on by ApplySettings, which
 * also prepares the memory, so that feeding needs none. Levels are read after UpdateGraphs has
 * brought them up to date. A level of 0 stands for -60 dB and 1 for 0 dB.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <numbers>
#include <thread>

#include "dsp/analyzer/MSpectralAnalyzerAdvanced.h"
#include "io/streams/MMemoryStream.h"
#include "io/xml/MXMLExchange.h"
#include "support/CountAllocations.h"
#include "support/print.h"

namespace {

MString Describe(const MXMLItem& item) {
  MString text;
  for (const MAttribute& attribute : item.GetAttributes()) text = text + attribute.name + "=" + attribute.value + " ";
  return text;
}

TEST(MSpectralAnalyzerSettings, StoreWhatDiffersFromTheDefaults) {
  MXMLItem item("Analyzer");
  MSpectralAnalyzerSettings settings;
  // True writes the settings to the item, false reads them from it, so one method serves both
  // directions.
  settings.Store({true, &item});
  EXPECT_EQ(Describe(item),
            "AnalyzerChannelMode=Mix Enabled=1 EnableWhenHidden=1 Pre=0 UseSideChain=0 WindowType=Hann ");
  MString names;
  for (const MXMLItem* subItem : item.GetSubItems()) names = names + subItem->name + " ";
  EXPECT_EQ(names, "Prefiltering Processor0 Processor1 Processor2 Processor3 Sonogram Colors ");
  EXPECT_EQ(Describe(*item.GetRequiredSubItem("Processor0")),
            "Color=0000ACFF Enabled=1 Fill=1 OverrideColor=0 Peaks=1 ShowColorValues=1 ShowColorValuesFill=0 ");
  EXPECT_EQ(Describe(*item.GetRequiredSubItem("Sonogram")), "Alpha=1 Enabled=0 ");
  EXPECT_EQ(Describe(*item.GetRequiredSubItem("Colors")),
            "Color0=00000000 Color1=00000080 Color2=0000FFFF Color3=00FF00FF Color4=FF0000FF ");
}

TEST(MSpectralAnalyzerSettings, LoadWhatWasStored) {
  MSpectralAnalyzerSettings changed;
  changed.slope = -1.5;
  changed.normalize = false;
  changed.channelMode = MSpectralAnalyzerChannelMode::LeftAndRight;
  changed.windowType = MSignalWindowType::Kaiser;
  changed.fftSizePow = 13;
  changed.comparison.enabled = true;
  changed.comparisonCurve[0] = 1;
  changed.comparisonCurve[1023] = 0.25f;
  changed.curves[2].color = 0x12345678;
  changed.prefiltering.points[0]->y = -20;
  changed.depth = 0.5;
  MXMLItem item("Analyzer");
  changed.Store({true, &item});
  // Each value is written as the bytes of a float, lowest first, in eight hex digits: 1 is
  // 0x3F800000 and gives 0000803F, the 0 behind it 00000000.
  EXPECT_EQ(item.GetRequiredSubItem("Comparison")->text.Mid(0, 16), "0000803F00000000");

  MSpectralAnalyzerSettings loaded;
  loaded.gain = 3;  // whatever it was: a default isn't stored, and comes back
  loaded.Store({false, &item});
  MXMLItem again("Analyzer");
  loaded.Store({true, &again});
  EXPECT_EQ(Describe(again), Describe(item));
  EXPECT_EQ(loaded.gain, 0);
  EXPECT_EQ(loaded.comparisonCurve, changed.comparisonCurve);
  EXPECT_EQ(loaded.curves[2].color, 0x12345678);
  EXPECT_EQ(loaded.prefiltering.points[0]->y, -20);
  EXPECT_EQ(loaded.depth, 0.5);
}

TEST(MSpectralAnalyzerSettings, UnderstandOlderAndDamagedForms) {
  MXMLItem item("Analyzer");
  // FFTSize wins over FFTSizePow, and 6000 goes down to the power of two below it, 4096, so the
  // result is 12.
  item.SetAttribute("FFTSize", "6000");
  item.SetAttribute("FFTSizePow", "17");
  item.SetAttribute("Overlap", "1");
  // An unknown channel mode becomes the default Mix, but an unknown window becomes Rectangular and
  // not the default Hann.
  item.SetAttribute("AnalyzerChannelMode", "sideways");
  item.SetAttribute("WindowType", "glass");
  item.SetAttribute("Enabled", "256");
  item.SetAttribute("ComparisonEnable", "0");
  item.SetAttribute("ShowComparison", "1");
  // One value where a whole curve is due: it is not taken in part, and the ones filled in below
  // must give way to zeros.
  item.AddSubItem("Comparison")->text = "0000803F";
  MSpectralAnalyzerSettings settings;
  settings.comparisonCurve.fill(1);
  settings.Store({false, &item});
  EXPECT_EQ(settings.fftSizePow, 12);
  EXPECT_EQ(settings.overlapPow, 0);
  EXPECT_EQ(settings.channelMode, MSpectralAnalyzerChannelMode::Mix);
  EXPECT_EQ(settings.windowType, MSignalWindowType::Rectangular);
  EXPECT_FALSE(settings.enabled);
  EXPECT_TRUE(settings.comparison.enabled);
  EXPECT_EQ(settings.comparisonCurve, MSpectrum{});
  // Without a Sonogram item this is 0.5, although fresh settings store an Alpha of 1.
  EXPECT_EQ(settings.sonogramAlpha, 0.5);
}

// --- The analyser

constexpr int32_t kBlock = 441;

class MSpectralAnalyzerAdvancedTest : public testing::Test, public MSpectralAnalyzerDisplay {
 protected:
  MSpectralAnalyzerAdvancedTest() {
    analyser.settings.normalize = false;
    analyser.settings.slope = 0;
    analyser.settings.smoothness = 0;
    analyser.ApplySettings();
    analyser.SetDisplay(this);
    for (int32_t i = 0; i < kBlock; ++i) {
      const double time = 2 * std::numbers::pi * i / kBlock;
      low[i] = static_cast<float>(std::sin(5 * time));    // 500 Hz
      high[i] = static_cast<float>(std::sin(50 * time));  // 5 kHz
    }
  }
  void Invalidate() override { ++invalidations; }

  void Feed(int32_t channelCount = 2, int32_t blocks = 100) {
    // The third channel repeats the second, so a mix of three has one part low and two parts high.
    const float* const channels[] = {low, high, high};
    for (int32_t i = 0; i < blocks; ++i) {
      MLockGuard guard(analyser.lock);
      analyser.FeedInput(channels, kBlock, channelCount);
    }
  }

  // The two sines as the shown curves have them: their levels in tenths, 0 for silence.
  std::string Look() {
    analyser.UpdateGraphs();
    std::string text;
    for (MSpectrumGraphModel* graph : analyser.GetGraphs()) {
      if (!graph->GetAppearance().isShown) continue;
      text += text.empty() ? "" : " ";
      for (const double frequency : {500, 5000}) {
        const auto point = static_cast<int32_t>((std::log10(frequency) - std::log10(20)) * kSpectrumPoints / 3);
        const auto place = graph->GetLevels().begin() + point;
        // Takes the highest of three neighbours, as the peak may lie beside the computed point.
        // Silence lies far below 0 and is raised to it, or its last digit would look like a level.
        // Only one digit is kept, so 0.9 gives 9, but a full 1 would read as 0.
        text += std::to_string(std::lround(std::max(*std::max_element(place - 1, place + 2), 0.0f) * 10)).back();
      }
    }
    return text;
  }

  MLock lock;
  MSpectralAnalyzerAdvanced analyser;
  float low[kBlock], high[kBlock];
  std::atomic<int32_t> invalidations{0};
};

TEST_F(MSpectralAnalyzerAdvancedTest, ShowsTheChosenChannels) {
  using enum MSpectralAnalyzerChannelMode;
  // A full sine shows at -6 dB, level 0.9. Mixing two channels halves it to -12 dB, 0.8; of three,
  // low keeps a third, -15.5 dB or 0.74, and high two thirds, -9.5 dB or 0.84. With one channel,
  // Right falls back to it and LeftAndRight shows silence as its second curve.
  const struct {
    MSpectralAnalyzerChannelMode mode;
    int32_t channelCount;
    const char* expected;
  } cases[] = {{Left, 2, "90"},  {Right, 2, "09"},          {Mix, 2, "88"}, {Mix, 3, "78"}, {LeftAndRight, 2, "90 09"},
               {Right, 1, "90"}, {LeftAndRight, 1, "90 00"}};
  for (const auto& [mode, channelCount, expected] : cases) {
    SCOPED_TRACE(testing::Message() << static_cast<int32_t>(mode) << " with " << channelCount);
    analyser.settings.channelMode = mode;
    analyser.ApplySettings();
    analyser.Reset();
    Feed(channelCount);
    EXPECT_EQ(Look(), expected);
  }
}

TEST_F(MSpectralAnalyzerAdvancedTest, MeasuresWhileItIsSeen) {
  Feed();
  EXPECT_EQ(Look(), "88");
  analyser.Reset();
  // Works without ApplySettings, and blocks fed meanwhile are not measured.
  analyser.settings.freeze = true;
  Feed();
  EXPECT_EQ(Look(), "00");
  analyser.settings.freeze = false;
  analyser.SetDisplay(nullptr);
  Feed();
  EXPECT_EQ(Look(), "00");
  analyser.SetDisplay(this);
  Feed();
  EXPECT_EQ(Look(), "88");
  for (int32_t i = 0; i < 100; ++i) analyser.FeedSilence(kBlock);
  EXPECT_EQ(Look(), "00");
  analyser.settings.enabled = false;
  analyser.ApplySettings();
  EXPECT_EQ(Look(), "");
}

TEST_F(MSpectralAnalyzerAdvancedTest, EachCurveFallsInItsTime) {
  for (MSpectrumCurveSettings& curve : analyser.settings.curves) curve.enabled = true;
  analyser.ApplySettings();
  const auto measure = [&] {
    analyser.UpdateGraphs();
    std::vector<double> levels;  // in dB
    for (MSpectrumGraphModel* graph : analyser.GetGraphs())
      if (graph->GetAppearance().isShown) levels.push_back(60 * std::ranges::max(graph->GetLevels()) - 60);
    return levels;
  };
  Feed();
  const std::vector<double> before = measure();
  for (int32_t i = 0; i < 100; ++i) analyser.FeedSilence(kBlock);  // a second
  const std::vector<double> after = measure();
  const std::pair<MSpectrumKind, double> falls[] = {{MSpectrumKind::Average, 187},  // to silence
                                                    {MSpectrumKind::AverageInfinite, 3},
                                                    {MSpectrumKind::Maximum, 8.7},
                                                    {MSpectrumKind::MaximumInfinite, 0}};
  for (const auto& [kind, fall] : falls) {
    // The kind serves as index because all four curves are shown in that order and the comparison,
    // graph 0, is not.
    const auto place = static_cast<size_t>(kind);
    EXPECT_NEAR(before.at(place) - after.at(place), fall, 1) << place;
  }
}

TEST_F(MSpectralAnalyzerAdvancedTest, KeepsWhatItMeasuredWhenOtherCurvesCome) {
  analyser.settings.curves[1].enabled = true;
  analyser.ApplySettings();
  Feed();
  analyser.settings.curves[3].enabled = true;
  analyser.ApplySettings();
  // The third text is the new curve, which starts empty while the others keep their levels.
  EXPECT_EQ(Look(), "88 88 00");
  // The bins stand for other frequencies then.
  analyser.SetSampleRate(96000);
  analyser.SetSampleRate(44100);
  EXPECT_EQ(Look(), "00 00 00");
  Feed();
  EXPECT_EQ(Look(), "88 88 88");
  analyser.settings.fftSizePow = 13;
  analyser.ApplySettings();
  EXPECT_EQ(Look(), "00 00 00");
}

TEST_F(MSpectralAnalyzerAdvancedTest, LimitsWhatAStrangersPresetAsksFor) {
  MSpectralAnalyzerSettings& settings = analyser.settings;
  // Finite as a double but beyond what a float can hold; and as exponents 60 and -60 would ask for
  // impossible sizes. ApplySettings has to limit them all before it makes anything from them.
  for (const double extreme : {1e300, -1e300}) {
    const int32_t whole = extreme > 0 ? 60 : -60;
    settings.overlapPow = settings.viewType = settings.resolutiondB = settings.fftSizePow = whole;
    settings.averageLength = settings.timeResolution = settings.peakDetection = settings.peakDetectionThreshold =
        settings.slope = settings.gain = settings.decay = settings.alpha = settings.smoothness = settings.depth =
            extreme;
    settings.superResolution = extreme > 0;
    analyser.ApplySettings();
    Feed(2, 12);
    analyser.UpdateGraphs();
    for (const float level : analyser.GetGraphs()[1]->GetLevels()) ASSERT_TRUE(std::isfinite(level));
  }
}

TEST_F(MSpectralAnalyzerAdvancedTest, PrefilteringLowersWhatItRaises) {
  analyser.settings.prefiltering.Reset(6, 6);
  // Fed once, so the two looks below share one measurement and differ just in the correction for
  // the prefiltering.
  Feed();
  analyser.ApplySettings();
  analyser.UpdateGraphs();
  // The point of 500 Hz: log10(500 / 20) * 1024 / 3 is 477.2. Graph 1 is the first curve, as 0 is
  // the comparison.
  const float lowered = analyser.GetGraphs()[1]->GetLevels()[477];
  analyser.settings.depth = 0;
  analyser.ApplySettings();
  analyser.UpdateGraphs();
  EXPECT_NEAR((analyser.GetGraphs()[1]->GetLevels()[477] - lowered) * 60, 6, 1e-3);
}

TEST_F(MSpectralAnalyzerAdvancedTest, NumbersTheStripsAndColorsTheSecondChannel) {
  MSpectralAnalyzerSettings& settings = analyser.settings;
  settings.channelMode = MSpectralAnalyzerChannelMode::LeftAndRight;
  settings.curves[0].overrideColor = true;
  settings.curves[0].color = 0x80C80064;
  settings.comparison.enabled = settings.comparison.showColorValues = true;
  analyser.ApplySettings();
  const auto look = [&](size_t index) { return analyser.GetGraphs()[index]->GetAppearance(); };
  EXPECT_EQ(look(1).stripIndex, 0);
  EXPECT_EQ(look(2).stripIndex, 1);
  // The comparison comes first among the graphs but last among the strips.
  EXPECT_EQ(look(0).stripIndex, 2);
  EXPECT_EQ(look(1).color, 0x80C80064);
  // Each lower byte is 0.68 of the first channel's: 0xC8 (200) gives 0x88 (136), 0x64 (100) gives
  // 0x44 (68). The top byte stays.
  EXPECT_EQ(look(2).color, 0x80880044);
}

TEST_F(MSpectralAnalyzerAdvancedTest, ExchangesSpectraWithOthers) {
  MMemoryStream data;
  EXPECT_FALSE(analyser.CopySpectrum(2, data));
  Feed();
  EXPECT_TRUE(analyser.CopySpectrum(-1, data));
  // Copying leaves the stream at its end, so it is wound back before it is read.
  data.Seek(0, 0);
  MSpectralAnalyzerAdvanced other;
  other.PasteComparison(data);
  EXPECT_TRUE(other.settings.comparison.enabled);
  // The curve holds amplitudes, not levels: half for a full sine and half again by the mix.
  EXPECT_NEAR(*std::max_element(other.settings.comparisonCurve.begin(), other.settings.comparisonCurve.end()), 0.25,
              0.03);
}

TEST_F(MSpectralAnalyzerAdvancedTest, AllocatesNothingWhileSoundRuns) {
  if (!kCountsAllocations) GTEST_SKIP();
  for (const bool superResolution : {false, true}) {
    analyser.settings.superResolution = superResolution;
    analyser.settings.sonogramEnabled = true;
    analyser.settings.deharmonize = 0.5;
    for (MSpectrumCurveSettings& curve : analyser.settings.curves) curve.enabled = true;
    g_Allocations = 0;
    analyser.ApplySettings();
    // Shows that the count works, and that the memory is made here, before the sound.
    EXPECT_GT(g_Allocations, 0);
    g_Allocations = 0;
    Feed(2, 300);
    EXPECT_EQ(g_Allocations, 0);
  }
}

// A host that saves waits for it.
TEST_F(MSpectralAnalyzerAdvancedTest, LeavesTheLockFreeWhileItMakesWhatIsLarge) {
  if (!kCountsAllocations) GTEST_SKIP();
  static MSynchronizer* lock;
  static int32_t free, held;
  lock = analyser.lock;
  free = held = 0;
  {
    const MLockGuard guard(lock);
    analyser.settings.fftSizePow = 18;
    for (MSpectrumCurveSettings& curve : analyser.settings.curves) curve.enabled = true;
  }
  // The try has to come from another thread, since the lock lets its owner in again and would hide
  // that ApplySettings holds it.
  g_BeforeLargeAllocation = [] { std::thread([] { ++(MTryLockGuard(lock) ? free : held); }).join(); };
  analyser.ApplySettings();
  g_BeforeLargeAllocation = nullptr;
  EXPECT_GT(free, 0);
  EXPECT_EQ(held, 0);
}

// For the thread sanitizer, above all.
TEST_F(MSpectralAnalyzerAdvancedTest, WorksWhileSettingsAndPictureChange) {
  std::atomic<bool> isDone{false};
  std::thread audio([&] {
    while (!isDone) Feed(2, 1);
  });
  std::thread host([&] {
    MXMLItem item("Analyzer");
    for (int32_t i = 0; i < 100; ++i) {
      // The audio thread feeds under this lock too, so settings don't change in the middle of a
      // block. ApplySettings may be called with it held, and the drawing loop below takes none
      // itself.
      MLockGuard guard(analyser.lock);
      analyser.settings.Store({true, &item});
      analyser.settings.Store({false, &item});
      analyser.settings.superResolution = i % 7 == 0;
      analyser.settings.fftSizePow = 10 + i % 3;
      analyser.settings.sonogramEnabled = i % 20 < 15;
      analyser.ApplySettings();
      analyser.SetSmoothing(i * 0.001);
    }
    isDone = true;
  });
  while (!isDone) {
    analyser.UpdateGraphs();
    analyser.GetSonogram().Update(analyser.GetPostProcessor(), 100, 50, 0, 1);
  }
  audio.join();
  host.join();
  EXPECT_GT(invalidations, 100);
}

}  // namespace
