/*
 * Drives the spectrum analyzer in the equalizer's graph through a hosted editor: it clicks
 * buttons, plays sines and checks pixels, painted labels and the effect's settings. Pixel checks
 * compare a colour with one read earlier, so the baseline has to be taken before the sound or the
 * change under test. PlaySine takes a duration in milliseconds as its third argument, while
 * PassTime lets time go by without sound. InSettings runs a callback inside the modal settings
 * window and then closes it with its ok button.
 */
#include <random>

#include "dsp/editor/analyzer/CustomGraphEditor.h"
#include "dsp/editor/analyzer/MAdvancedSettings.h"
#include "dsp/editor/analyzer/MColorMapEditor.h"
#include "dsp/editor/analyzer/frequencyAxis.h"
#include "graphics/MBitmap.h"
#include "product/editor/MOmbrellEditor.h"
#include "richtext/help/helpPage.h"
#include "support/ProductEditorTest.h"
#include "support/RulerDrawer.h"
#include "support/seed.h"
#include "values/units.h"
#include "widgets/buttons/MButton.h"

namespace {

class AnalyzerTest : public ProductEditorTest {
 protected:
  CustomGraphEditor& Graph() { return Find<CustomGraphEditor>(Editor(), "Equalizer/Graph"); }
  MButton& Button(const char* name) { return Find<MButton>(Graph(), name); }
  MSpectralAnalyzerSettings& Settings() { return Effect().autoEqualizer.analyser.settings; }

  // At a height from 0, the bottom of the plot, to 1.
  Spot At(double frequency, double height) {
    // The horizontal axis is logarithmic, so the frequency goes through log10 before it becomes a
    // fraction of the plot. Pixels count downwards, which is why the height is taken off the
    // bottom: 0.7 lands 30% below the top.
    const MRect& plot = Graph().GetPlot();
    return {Graph(), plot.left + static_cast<int32_t>(kSpectrumWorld.FractionOf(std::log10(frequency)) * plot.Width()),
            plot.bottom - static_cast<int32_t>(height * plot.Height())};
  }
  void InSettings(const std::function<void(MControl&)>& act) {
    // The callback is registered before the click, because the click opens the window it is meant
    // for. Whatever the callback checks must hold before the ok button is pressed.
    WhenModal([&](MControl& window) {
      act(window);
      Click(Find(window, "okbutton"));
    });
    Click(Button("Settings"));
  }
  void Enter(MControl& window, const char* path, const char* text) {
    Find<MControlValue>(window, path).EnterText(text);
    Settle();
  }
};

TEST_F(AnalyzerTest, ShowsASineAtItsFrequencyUntilPausedAndReset) {
  // The sine will show at 3000 Hz, and 300 Hz is the control that must not change with it.
  const MColor atSine = PixelAt(At(3000, 0.7)), beside = PixelAt(At(300, 0.7));
  PlaySine(3000, 0.1);
  EXPECT_EQ(PixelAt(At(3000, 0.7)), atSine) << "it is off at first";

  Click(Button("Analyzer"));
  PlaySine(3000, 0.1, 400);
  EXPECT_NE(PixelAt(At(3000, 0.7)), atSine);
  EXPECT_EQ(PixelAt(At(300, 0.7)), beside);

  Click(Button("Pause"));
  // While paused, the graph keeps the old peak at 3000 Hz and takes up nothing of the new sine at
  // 300 Hz.
  PlaySine(300, 0.1, 400);
  EXPECT_NE(PixelAt(At(3000, 0.7)), atSine);
  EXPECT_EQ(PixelAt(At(300, 0.7)), beside);

  // Pause is still on here, so Reset has to clear the held picture by itself.
  Click(Button("Reset"));
  EXPECT_EQ(PixelAt(At(3000, 0.7)), atSine);
}

// What a paint of the graph writes over several lines: the labels of the peaks.
struct PeakLabel {
  MString text;
  MRect box;
  bool operator==(const PeakLabel&) const = default;
};
std::vector<PeakLabel> ReadPeakLabels(MGraphEditor& graph) {
  struct : RulerDrawer {
    void AlignedTextOut(MFont&, const MRect& box, const MString& text, int32_t, MColor, MColorOp) override {
      // Texts of a single line are dropped, so a peak label without a line break would go
      // unnoticed.
      if (text.IndexOf('\n') >= 0) labels.push_back({text, box});
    }
    std::vector<PeakLabel> labels;
  } drawer;
  drawer.bitmap.SetSize(graph.GetWidth(), graph.GetHeight());
  graph.Paint(drawer);
  return drawer.labels;
}

TEST_F(AnalyzerTest, TheLabelsOfPeaksHoldForHalfASecond) {
  Click(Button("Analyzer"));
  std::vector<PeakLabel> last;
  int changes = 0, steps = 0;
  // Steps of 4% give the labels a reason to change each time. From 200 to below 2000 Hz they make
  // 59 steps, or 2950 ms. Labels held for 500 ms then change about six times, between the limits
  // 59 / 14 = 4 and 59 / 10 + 2 = 7.
  for (double frequency = 200; frequency < 2000; frequency *= 1.04) {
    PlaySine(frequency, 0.1, 50);
    const std::vector<PeakLabel> labels = ReadPeakLabels(Graph());
    // The comparison adds 0 or 1. As last starts empty, the first labels to appear count as a
    // change too.
    changes += labels != last;
    last = labels;
    ++steps;
  }
  EXPECT_GE(changes, steps / 14);
  EXPECT_LE(changes, steps / 10 + 2);  // of 50 ms each
}

// Added to the graph editor as one more graph, it is painted along with the others and so counts
// the editor's paints.
struct PaintCounter : MGraph {
  void Paint(MGraphEditor&, MDrawer&) override { ++paints; }
  int paints = 0;
};

TEST_F(AnalyzerTest, IsPaintedOnlyWhileThereIsSomethingNewToSee) {
  PaintCounter counter;
  Graph().AddGraph(counter);
  const auto countPaints = [&](const std::function<void()>& pass) {
    // Paints still due from earlier clicks are worked off before the counter is cleared, so that
    // only those caused by the pass are counted.
    Settle();
    counter.paints = 0;
    pass();
    return counter.paints;
  };
  const auto stop = [&] { PassTime(1000); };
  const auto playSilence = [&] { PlaySine(1000, 0, 1000); };
  const auto playSound = [&] {
    // Steps of 5% from 500 Hz stay below 1000 Hz 15 times, so the 14 paints demanded below mean
    // nearly one for every 50 ms of sound.
    for (double frequency = 500; frequency < 1000; frequency *= 1.05) PlaySine(frequency, 0.1, 50);
  };
  for (const char* kind : {"Analyzer", "Sonogram"}) {
    SCOPED_TRACE(kind);
    Click(Button(kind));
    EXPECT_GE(countPaints(playSound), 14);
    // Labels are held for half a second, so one last paint falls due within these 600 ms. The
    // second after that must bring none.
    EXPECT_EQ(countPaints([&] { PassTime(600); }), 1) << "the labels of the last peaks";
    EXPECT_EQ(countPaints(stop), 0);
  }
  Click(Button("Sonogram"));
  // This silence is left out of the count. It lets the rest of the sound die away, so that the
  // next second has nothing new to show.
  PlaySine(1000, 0, 1000);
  EXPECT_EQ(countPaints(playSilence), 0);
  EXPECT_THAT(ReadPeakLabels(Graph()), testing::IsEmpty());
  // The editor refers to this local counter and outlives it, so the counter must be taken out
  // before the test returns.
  Graph().RemoveGraph(counter);
}

TEST_F(AnalyzerTest, TheLabelsOfPeaksKeepClearOfTheBands) {
  const uint32_t seed = GetSeed();
  std::mt19937 random(seed);
  // Dividing by 2 to the power of 32 turns the generator's 32 bits into a fraction from 0 to just
  // below 1.
  const auto draw = [&](double from, double to) { return from + (to - from) * random() / 4294967296.0; };
  Click(Button("Analyzer"));
  PlaySine(640, 0.1, 600);
  int32_t seen = 0;
  for (int round = 0; round < 50; ++round) {
    for (MDynamicBandPoint& band : Effect().equalizer.bands) {
      // The position is the log10 of a frequency. 2.3 to 3.3 is about 200 to 2000 Hz, which
      // scatters the bands around the peak at 640 Hz, or 2.81.
      band.x = draw(2.3, 3.3);
      band.y = draw(0, MBandPoint::kMaxGain);
      band.enabled = random() % 2;
      band.dynamics.depth = draw(-24, 24);
    }
    // The bands were written directly, without a control or parameter, so the repaint is asked for
    // here.
    Graph().Invalidate();
    Settle();
    const MGraph& bands = Find<MOmbrellEditor>(Editor(), "Equalizer").GetEqualizerGraphs().bands;
    RulerDrawer ruler;
    std::vector<MRect> marks;
    bands.AddMarks(ruler, marks);
    for (const PeakLabel& label : ReadPeakLabels(Graph())) {
      ++seen;
      for (const MRect& mark : marks)
        EXPECT_TRUE(label.box.Intersect(mark).IsEmpty()) << "seed " << seed << ", round " << round;
    }
  }
  // Without this the loops could pass with no label to check.
  EXPECT_GT(seen, 25);
}

TEST_F(AnalyzerTest, AnAreaDoesNotTintTheLabelsOfPeaks) {
  Click(Button("Analyzer"));
  PlaySine(640, 0.1, 600);
  const MRect label = ReadPeakLabels(Graph()).at(0).box;
  // Both spots are 3 pixels above the label's lower edge, one 3 pixels inside its left edge and
  // one 3 pixels outside, so they differ only in the label.
  const Spot ground(Graph(), label.left + 3, label.bottom - 3), beside(Graph(), label.left - 3, label.bottom - 3);
  const MColor before = PixelAt(ground), besideBefore = PixelAt(beside);
  MAreasGraph& areas = Find<MOmbrellEditor>(Editor(), "Equalizer").GetEqualizerGraphs().areas;
  auto area = std::make_unique<MAreasGraph::Item>();
  area->to = MAreasGraph::kFrequencies.max;
  areas.items.Append(std::move(area));
  areas.Commit();
  Settle();
  EXPECT_EQ(PixelAt(ground), before);
  // Proves that the area was painted here at all. Otherwise the unchanged ground of the label
  // would mean nothing.
  EXPECT_NE(PixelAt(beside), besideBefore);
}

TEST_F(AnalyzerTest, TheSonogramRisesFromTheBottom) {
  Click(Button("Sonogram"));
  // The baseline is read with the sonogram already on, so that switching it on is not mistaken for
  // sound.
  PassTime(100);
  const MColor low = PixelAt(At(3000, 0.02)), high = PixelAt(At(3000, 0.2));
  // 400 ms of sound must reach 2% of the height but not yet 20%. A further 2000 ms must get there.
  PlaySine(3000, 0.1, 400);
  EXPECT_NE(PixelAt(At(3000, 0.02)), low);
  EXPECT_EQ(PixelAt(At(3000, 0.2)), high);
  PlaySine(3000, 0.1, 2000);
  EXPECT_NE(PixelAt(At(3000, 0.2)), high);
}

TEST_F(AnalyzerTest, TheButtonsFollowTheSettings) {
  const MXMLItem atFirst = SaveState();
  // Fill is clicked while the analyzer is off and has to switch it on too. Loading the earlier
  // state must then release both buttons without a click.
  Click(Button("Fill"));
  PassTime(100);
  EXPECT_TRUE(Settings().curves[0].showColorValuesFill);
  EXPECT_TRUE(Button("Analyzer").IsSwitched());

  LoadState(atFirst);
  EXPECT_FALSE(Button("Analyzer").IsSwitched());
  EXPECT_FALSE(Button("Fill").IsSwitched());
  EXPECT_TRUE(Button("Normalize").IsSwitched());
}

TEST_F(AnalyzerTest, TheBarFitsTheLeastWidthOfTheEditor) { EXPECT_LT(Editor().GetWidth(), 780); }

TEST_F(AnalyzerTest, TheReadoutNamesTheNote) {
  // The point is given as the log10 of its frequency and its gain in dB.
  EXPECT_EQ(Graph().GetPointText({std::log10(440.0), 6}),
            FormatFrequency(440) + "\n" + FormatFrequencyAsNote(440) + "\n+6.00 dB");
}

TEST_F(AnalyzerTest, ACopiedSpectrumBecomesTheComparisonOfAnotherInstance) {
  Click(Button("Paste"));
  EXPECT_FALSE(Settings().comparison.enabled) << "the clipboard is empty";
  Click(Button("Analyzer"));
  // 632.456 Hz is the square root of 20 times 20000, the middle of that range on a logarithmic
  // scale. The peak of the pasted curve is expected near index 512.
  PlaySine(632.456, 0.1, 400);
  Click(Button("Copy"));

  // The second instance lives on the same desktop as the first, so what one copies the other can
  // paste.
  HostedProduct other(static_cast<Desktop&>(*this));
  Click(Find(other.Editor(), "Equalizer/Graph/Paste"));
  const MSpectralAnalyzerSettings& pasted = other.Effect().autoEqualizer.analyser.settings;
  EXPECT_TRUE(pasted.comparison.enabled);
  EXPECT_NEAR(std::ranges::max_element(pasted.comparisonCurve) - pasted.comparisonCurve.begin(), 512, 3);
}

TEST_F(AnalyzerTest, TheSettingsTakeEffectWhileTheirWindowIsOpen) {
  // All checks are made inside the callback, before ok is clicked, so they fail if the settings
  // are applied only on closing.
  InSettings([&](MControl& window) {
    Click(Find(window, "enabled"));
    Enter(window, "Resolution", "-90");
    Enter(window, "FFTSize", "8192");
    Click(Spot::Across(Find(window, "ViewType"), 0.9, 0.5));
    PassTime(100);
    EXPECT_TRUE(Button("Analyzer").IsSwitched());
    EXPECT_EQ(Graph().rightAxis.world.min, -90);
    EXPECT_EQ(Effect().autoEqualizer.analyser.GetBlockLength(), 8192);
    EXPECT_EQ(Settings().viewType, 2);

    EXPECT_FALSE(Find(window, "Curve2/Options").IsShowing());
    Click(Find(window, "Curve2/Enable"));
    Click(Find(window, "Curve2/FillInterior"));
    EXPECT_TRUE(Settings().curves[2].enabled && Settings().curves[2].fill);
  });
}

TEST_F(AnalyzerTest, TheWindowLimitsLoadedSettingsAndFollowsAState) {
  const MXMLItem atFirst = SaveState();
  // Both values are written past the window's limits. Opening it must bring them down to 0.2 and
  // 12.
  Settings().smoothness = 0.5;
  Settings().overlapPow = 40;
  InSettings([&](MControl& window) {
    EXPECT_EQ(Settings().smoothness, 0.2);
    EXPECT_EQ(Settings().overlapPow, 12);
    Click(Spot::Across(Find(window, "Header"), 0.75, 0.5));
    auto& graph = Find<MGraphEditor>(window, "Prefilter/Prefiltering");
    DoubleClick(Spot::Across(graph, 0.3, 0.6));
    EXPECT_EQ(Settings().prefiltering.points.Count(), 3);

    LoadState(atFirst);
    PassTime(100);
    EXPECT_EQ(Find<MControlValue>(window, "Overlap").GetValue()->GetText(), "4x");
    DoubleClick(Spot::Across(graph, 0.7, 0.6));
    // One double click made 3 points out of 2. The loaded state went back to 2, so the second
    // click gives 3 again; a graph still holding the old curve would reach 4.
    EXPECT_EQ(Settings().prefiltering.points.Count(), 3) << "the first new point went with the state";
  });
}

TEST_F(AnalyzerTest, PresetsRestoreTheSettingsAndTheColors) {
  InSettings([&](MControl& window) {
    auto& settingsWindow = dynamic_cast<MAdvancedSettings&>(window);
    auto& colors = Find<MColorMapEditor>(window, "Colors");
    const MColorMap usual = Settings().colors;
    MXMLItem all("preset"), yellow("preset");
    settingsWindow.StorePreset(all);

    Enter(window, "Slope", "-2");
    // The text is in the order red, green, blue, alpha, while the number has alpha first: FFFF00FF
    // becomes 0xFFFFFF00, an opaque yellow.
    yellow.SetAttribute("Color4", "FFFF00FF");
    colors.LoadPreset(yellow);
    Settle();
    EXPECT_EQ(Settings().colors[4], 0xFFFFFF00);
    const MColor atEnd = PixelAt({colors, colors.clientRect.right - 8, colors.clientRect.bottom - 8});
    EXPECT_TRUE(atEnd.red > 250 && atEnd.green > 250 && atEnd.blue < 5);

    // The full preset was stored before the slope and the colour were changed, so loading it has
    // to undo both.
    settingsWindow.LoadPreset(all);
    EXPECT_EQ(Settings().slope, 3);
    EXPECT_EQ(colors.GetColors(), usual);
  });
}

TEST_F(AnalyzerTest, GoesOnMeasuringInARebuiltEditor) {
  Click(Button("Analyzer"));
  Click(FindCaptionButton(Editor(), "settings"));
  ChooseFromMenu(*this, {"Sliders"});
  // Read only after the menu has rebuilt the editor. The analyzer button is not clicked again, so
  // a change shows that measuring went on.
  const MColor before = PixelAt(At(3000, 0.7));
  PlaySine(3000, 0.1, 400);
  EXPECT_NE(PixelAt(At(3000, 0.7)), before);
  InSettings([&](MControl& window) { EXPECT_NO_THROW(Find<MTracker>(window, "Slope")); });
}

TEST_F(AnalyzerTest, AllHelpIsWellFormed) {
  const auto check = [&](MControl& scope) {
    for (MControl* control : FindAll<MControl>(scope)) {
      EXPECT_NO_THROW(MContentDataRef::FromRichText(BuildHelpPage(*control).markup)) << Describe(*control);
    }
  };
  // The panel starts collapsed and is opened first, so that its controls can be checked as well.
  Find(Editor(), "AutoEqualizer").OnCollapseButton();
  check(Graph());
  check(Find(Editor(), "AutoEqualizer"));
  InSettings(check);
}

TEST_F(AnalyzerTest, TheSettingsOpenWhereTheyWereLeft) {
  MPoint left;
  InSettings([&](MControl& window) {
    DragBy({window, 40, 14}, -45, 35);
    // The position is noted after the drag but before ok closes the window, and the second opening
    // is compared with it.
    left = window.GetScreenPosition();
  });
  InSettings([&](MControl& window) { EXPECT_EQ(window.GetScreenPosition(), left); });
}

TEST_F(AnalyzerTest, TheSettingsCloseWithTheEditor) {
  // The editor is closed from inside the modal window, so the click below has to return although
  // its editor is gone.
  WhenModal([&](MControl&) { CloseEditor(); });
  Click(Button("Settings"));
  EXPECT_FALSE(IsOpen("AnalyzerSettings"));
}

}  // namespace
