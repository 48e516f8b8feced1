// The curves of modulators and multiparameters, edited in their own windows and judged by what is heard.
#include "graphs/curves/MADSREditor.h"
#include "graphs/curves/MSignalGeneratorEditor.h"
#include "graphs/curves/plotSpots.h"
#include "modulation/editor/ModulationEditorTest.h"
#include "widgets/buttons/MButton.h"
#include "widgets/tabs/MTabSet.h"

namespace {

using testing::Contains;
using testing::DoubleNear;
using testing::Pair;

// Measures a curve through the gain it causes: a steady tone is played, and its level at a given
// moment tells where the modulator or multiparameter stood between the two ends of the interval.
class CurvesInTheirWindows : public ModulationEditorTest {
 protected:
  // Its target is the output gain, from -12 dB to 0 dB.
  MControl& OpenWithTarget(const char* button) {
    MControl& window = OpenWindowOf(button);
    TargetOutputGain(window);
    SetInterval(window, "-12 dB", "0 dB");
    return window;
  }
  // Makes the first modulator's wave come round once a second.
  MControl& OpenRunningModulator() {
    Click(Find(Editor(), "enable0"));
    MControl& window = OpenWithTarget("lfo0");
    TypeValue(*this, Find(window, "Frequency/Frequency"), "1 Hz");
    return window;
  }
  static MControl& WaveEditor(MControl& window) { return *FindAll<MSignalGeneratorEditor>(window).at(0); }
  void SetFull(MControl& scope, const char* depth) { TypeValue(*this, Find(scope, depth), "100"); }

  // The wave at these phases of the next second, from the level of what comes out.
  std::vector<double> HearWave(std::initializer_list<double> phases) {
    // One second is a whole turn at 1 Hz, so each call leaves the wave at the phase where it found
    // it, and calls can follow one another.
    const std::vector<float> heard = Play(Sine(1000, 0.1, 48000));
    std::vector<double> wave;
    for (const double phase : phases) {
      const auto at = heard.begin() + static_cast<int>(phase * 48000);
      // The 48 samples hold one period of the tone, so their peak is its amplitude at that moment.
      // Full level gives 1 + 0 = 1, and -12 dB gives 1 - 0.6 / 0.3 = -1, so the interval reads as
      // a wave from -1 to 1.
      wave.push_back(1 + std::log10(Peak({at, at + 48}) / 0.1) / 0.3);
    }
    return wave;
  }
  double HearWave(double phase) { return HearWave({phase}).at(0); }
};

TEST_F(CurvesInTheirWindows, ATargetsShapeBendsTheMultiparameter) {
  MControl& window = OpenWithTarget("multiparam0");
  MControl& shape = *FindAll<MGraphEditor>(window).at(0)->parent;
  auto& graph = *FindAll<MGraphEditor>(shape).at(0);
  Click(FindCaptionButton(shape, "ShapeEnabled"));
  const auto gainAtHalf = [&] {
    // Going to 0 first makes 0.5 a real change of the value even when it stood there already.
    for (const double position : {0.0, 0.5}) {
      Find<MControlValue>(Editor(), "multiparam0/value").SetPosition(position);
      Settle();
    }
    return 20 * std::log10(PlaySine(1000, 0.1) / 0.1);
  };
  DoubleClick(InPlot(graph, 0.5, 0.75));
  // The new point lifts the middle to 0.75, and -12 + 0.75 * 12 = -3 dB. Without it the line is
  // straight and gives -6 dB.
  EXPECT_NEAR(gainAtHalf(), -3, 0.1);
  DoubleClick(InPlot(graph, 0.5, 0.75));
  EXPECT_NEAR(gainAtHalf(), -6, 0.1);

  DoubleClick(InPlot(graph, 0.2, 0.75));
  // The answer is prepared before the right click that opens the menu. Distributing moves the
  // point from 0.2 to 0.5 and keeps its height, hence -3 dB again.
  WhenModal([&](MControl& menu) {
    Click(Find(menu, "Distribute"));
    Click(Find(menu, "okbutton"));
  });
  RightClick(InPlot(graph, 0.7, 0.1));
  EXPECT_NEAR(gainAtHalf(), -3, 0.1);
}

TEST_F(CurvesInTheirWindows, TheWaveIsShiftedAndChosen) {
  MControl& viewer = Find(OpenRunningModulator(), "Viewer");
  DragBy(viewer, viewer.clientRect.Width() / 4, 0);
  // A quarter of a turn moves the host's value by 0.125 from its middle of 0.5. The crest then
  // comes at phase 0.5 instead of 0.25, until the double click takes the shift back.
  EXPECT_NEAR(host.LastValueOf(plugin.FindParameterByID("LFO 1 - Shape - Transformations - Phase")), 0.625, 0.002);
  EXPECT_NEAR(HearWave(0.5), 1, 0.03);
  DoubleClick(viewer);
  EXPECT_NEAR(HearWave(0.25), 1, 0.03);
  RightClick(viewer);
  ChooseFromMenu(*this, {"Rectangle"});
  EXPECT_THAT(HearWave({0.1, 0.6}), testing::ElementsAre(DoubleNear(1, 0.01), DoubleNear(-1, 0.01)));
}

TEST_F(CurvesInTheirWindows, ADrawnShapeIsHeardUntilItIsCancelled) {
  MControl& editor = WaveEditor(OpenRunningModulator());
  SetFull(editor, "EnvelopeDepth");
  // This runs while the click on "edit" below holds the window open. Height 0.75 in the graph is
  // 0.5 in a wave from -1 to 1, and cancelling brings the crest back to 1.
  WhenModal([&](MControl& shape) {
    auto& graph = Find<MGraphEditor>(shape, "graph");
    Drag(InPlot(graph, 0.25, 1), InPlot(graph, 0.25, 0.75));
    EXPECT_NEAR(HearWave(0.25), 0.5, 0.05);
    Click(Find(shape, "cancelbutton"));
  });
  Click(Find(editor, "edit"));
  EXPECT_NEAR(HearWave(0.25), 1, 0.05);
}

TEST_F(CurvesInTheirWindows, AnAddedHarmonicIsHeard) {
  Click(Find(WaveEditor(OpenRunningModulator()), "Advanced"));
  TypeValue(*this, Find(FindWindow("Advanced settings"), "2"), "50");
  // The sum sin(x) + 0.5 sin(2x) has its crest of 1.299 at 60 degrees and is scaled by it: 1.2071
  // / 1.299 = 0.9292 at phase 0.125, and 1 / 1.299 = 0.7698 at 0.25.
  EXPECT_THAT(HearWave({0.125, 0.25}), testing::ElementsAre(DoubleNear(0.9292, 0.04), DoubleNear(0.7698, 0.04)));
}

TEST_F(CurvesInTheirWindows, TheEnvelopePageTellsTheHostAndOpensThePencil) {
  MControl& window = OpenWindowOf("lfo0");
  auto& tabs = Find<MTabSet>(window, "Mode");
  Click({tabs, tabs.GetTabRect(2).left + 10, 10});
  auto& adsr = *FindAll<MADSREditor>(window).at(0);
  SetFull(adsr, "Sustain");
  EXPECT_THAT(host.automation, Contains(Pair(plugin.FindParameterByID("LFO 1 - Envelope - Sustain"), 1)));
  Click(FindCaptionButton(adsr, "CustomShape"));
  Click(Find(adsr, "Selector"));  // "Attack" is in the middle
  DoubleClick(InPlot(*FindAll<MGraphEditor>(adsr).at(0), 0.25, 0.9));
  // The double click adds one place to the attack's curve, between the first place and the one at
  // 0.5.
  EXPECT_EQ(PlacesOf(Modulator().envelope.adsr.envelopeAttack), (Places{{0, 0}, {0.25, 0.9}, {0.5, 1}, {1, 0.5}}));
}

}  // namespace
