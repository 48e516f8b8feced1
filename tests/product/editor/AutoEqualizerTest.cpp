/*
 * Checks the panel that matches one sound to another: a source and a target are measured, dropped,
 * loaded or drawn, and Equalize sets bands that bring the target's spectrum to the source's. The
 * fixture opens the panel first, and its helpers pick the buttons and write wave files to drop.
 * Clicking Source or Target starts an analysis, the sound played next is measured, and a second
 * click ends it. Dialogs and message boxes are answered by handlers that have to be registered
 * before the action that opens them.
 */
#include "graphs/MGraphEditor.h"
#include "product/editor/MOmbrellEditor.h"
#include "richtext/help/helpPage.h"
#include "support/Bytes.h"
#include "support/ProductEditorTest.h"
#include "support/TemporaryFolder.h"
#include "widgets/buttons/MButton.h"

namespace {

using testing::ElementsAre;

class AutoEqualizerTest : public ProductEditorTest {
 protected:
  AutoEqualizerTest() {
    Panel().OnCollapseButton();
    Settle();
  }

  MControl& Panel() { return Find(Editor(), "AutoEqualizer"); }
  PirrovantCore& Core() { return Effect().autoEqualizer; }
  MOmbrellEditor& Product() { return Find<MOmbrellEditor>(Editor(), "Equalizer"); }

  // Their names repeat.
  enum Main { Source, Target, Equalize, Separate };
  // Filters the panel's buttons by name and indexes the rest with the enum, so the enumerators
  // must keep the order in which FindAll returns the buttons. The File button is removed so that
  // it cannot shift the indexes. A missing button makes at() throw.
  MButton& Button(Main which) {
    std::vector<MButton*> buttons = FindAll<MButton>(Panel());
    std::erase_if(buttons, [](MButton* button) { return button->name != "analyse" && button->name != "equalize"; });
    std::erase(buttons, &Button("File"));
    return *buttons.at(which);
  }
  MButton& Button(const char* text) { return FindByText<MButton>(Panel(), text); }
  // Other buttons lie inside these, so the click goes near the left edge to meet the button
  // itself.
  Spot On(Main which) { return Spot::Across(Button(which), 0.2, 0.5); }
  // The order is Source, Target, Equalize, File, Draw, Save, and the lists in the tests depend on
  // it.
  std::vector<bool> Enabled() {
    return {Button(Source).IsEnabled(), Button(Target).IsEnabled(), Button(Equalize).IsEnabled(),
            Button("File").IsEnabled(), Button("Draw").IsEnabled(), Button("Save").IsEnabled()};
  }

  MString WriteWave(const char* name, const std::vector<float>& samples) {
    Bytes wave("RIFF");
    // The header describes 16-bit mono at 48000 samples a second, hence 2 bytes a sample and 96000
    // bytes a second. 24000 samples last half a second.
    wave.Little32(0).Text("WAVEfmt ").Little32(16).Little16(1).Little16(1).Little32(48000).Little32(96000);
    wave.Little16(2).Little16(16).Text("data").Little32(static_cast<uint32_t>(2 * samples.size()));
    // Samples have to lie between -1 and 1. The cast goes through the signed type first, because
    // converting a negative float straight to an unsigned one is undefined: -0.5 becomes -16383
    // and is written as 49153.
    for (const float sample : samples) wave.Little16(static_cast<uint16_t>(static_cast<int16_t>(sample * 32767)));
    return folder.Write(name, wave);
  }

  const TemporaryFolder folder;
};

TEST_F(AutoEqualizerTest, OnlyWhatMakesSenseIsEnabled) {
  EXPECT_THAT(Enabled(), ElementsAre(true, true, false, true, true, false));
  MGraphEditor& graph = Product().GetGraph();
  // Half the height of the plot is where the curve runs while no band changes anything.
  const Spot onCurve(graph, graph.GetPlot().left + 20, (graph.GetPlot().top + graph.GetPlot().bottom) / 2);
  const MColor curve = PixelAt(onCurve);
  Click(On(Target));
  EXPECT_THAT(Enabled(), ElementsAre(false, true, false, false, false, false));
  EXPECT_TRUE(Button(Target).IsSwitched());
  EXPECT_NE(PixelAt(onCurve), curve) << "the equalizer is off meanwhile";
  PlaySine(1000, 0.1);
  // The second click ends the analysis, and the equalizer's curve has to come back.
  Click(On(Target));
  EXPECT_EQ(PixelAt(onCurve), curve);

  Click(On(Source));
  EXPECT_THAT(Enabled(), ElementsAre(true, false, false, false, false, false));
  Click(On(Source));
  EXPECT_THAT(Enabled(), ElementsAre(true, true, false, true, true, false)) << "silence is no source";
  Click(On(Source));
  PlaySine(500, 0.1);
  Click(On(Source));
  EXPECT_THAT(Enabled(), ElementsAre(true, true, true, true, true, true));
  // Draw lies within the Source button. While drawing, only these two stay enabled.
  Click(Button("Draw"));
  EXPECT_THAT(Enabled(), ElementsAre(true, false, false, false, true, false));
  EXPECT_FALSE(Core().IsAnalysing()) << "the click was not the surrounding button's";
}

TEST_F(AutoEqualizerTest, AnAnalysisEndsWithTheEditor) {
  Click(On(Target));
  PlaySine(1000, 0.1);
  // The analysis is still running here. Closing the editor must switch the bands on again and keep
  // what was measured so far as the target.
  CloseEditor();
  EXPECT_TRUE(Effect().equalizer.processesBands);
  EXPECT_TRUE(Core().GetTarget().isDefined);
}

TEST_F(AutoEqualizerTest, ADroppedFileIsMatchedToAnother) {
  std::vector<float> dull = Noise(0.3, 96000);
  const MString white = WriteWave("white.wav", dull);
  // The same file on both sides leaves no difference to equalize, which brings up the message. Of
  // two files dropped together only the first is used.
  Drop(On(Source), {white});
  Drop(On(Target), {white, "C:/ignored.wav"});
  WhenModal([&](MControl& box) {
    EXPECT_TRUE(ShowsText(box, "There is nothing to equalize, because the analysis shows it is already perfect."));
    PressKey(VK_RETURN);
  });
  Click(Button(Equalize));

  // Filters in place, so dull[i - 1] is already the filtered value: each sample is 0.7 of the
  // previous output plus 0.3 of the input. That takes about 11 dB off 10000 Hz and almost nothing
  // off 200 Hz.
  for (size_t i = 1; i < dull.size(); ++i) dull[i] = std::lerp(dull[i - 1], dull[i], 0.3f);
  Drop(On(Source), {WriteWave("dull.wav", dull)});
  Click(Button(Equalize));
  EXPECT_FALSE(host.automation.empty());
  // The result of this first tone is dropped; the two that are compared come after it. The
  // expected -11 dB is the loss of the filter above, as the target is made to sound like the
  // source.
  PlaySine(200, 0.1);
  EXPECT_NEAR(20 * std::log10(PlaySine(10000, 0.1) / PlaySine(200, 0.1)), -11, 1.5);
}

TEST_F(AutoEqualizerTest, AFileThatIsNoSoundIsRefused) {
  WhenModal([&](MControl&) { PressKey(VK_RETURN); });
  Drop(On(Target), {folder.Write("text.wav", Bytes("no sound"))});
  EXPECT_FALSE(Core().IsAnalysing() || Core().GetTarget().isDefined);
}

TEST_F(AutoEqualizerTest, ADrawnSourceIsEqualizedTo) {
  Drop(On(Target), {WriteWave("white.wav", Noise(0.3, 96000))});
  Click(Button("Draw"));
  DoubleClick(Spot::Across(Product().GetGraph(), 0.7, 0.7));
  // An untouched drawing has 4 points, and the double click adds one.
  EXPECT_EQ(Core().sourceEnvelope.points.Count(), 5);
  Click(Button("Draw"));
  Click(Button(Equalize));
  // Exactly the first four bands may be on.
  for (int32_t i = 0; i < 7; ++i) EXPECT_EQ(Effect().equalizer.bands[i].enabled, i < 4) << i;
}

// The graph holds both, and what holds for the points of a drawing would do other things to bands.
TEST_F(AutoEqualizerTest, HelpIsAboutTheBandsUntilSomethingIsDrawn) {
  const auto tells = [this](const char* words) {
    return BuildHelpPage(Product().GetGraph()).markup.FindString(words) >= 0;
  };
  EXPECT_TRUE(tells("vertical handles"));
  EXPECT_FALSE(tells("curvature circle"));
  Click(Button("Draw"));
  EXPECT_TRUE(tells("curvature circle"));
}

TEST_F(AutoEqualizerTest, OnlyTheAreaBelowTheDrawingIsFilled) {
  MGraphEditor& graph = Product().GetGraph();
  const MRect plot = graph.GetPlot();
  // Both spots are near the right edge, one close to the top and one close to the bottom, with the
  // drawn curve between them.
  const Spot above = {graph, plot.right - 20, plot.top + 20}, below = {graph, plot.right - 20, plot.bottom - 20};
  const MColor emptyAbove = PixelAt(above), emptyBelow = PixelAt(below);
  Click(Button("Draw"));
  EXPECT_EQ(PixelAt(above), emptyAbove);
  EXPECT_NE(PixelAt(below), emptyBelow);
}

TEST_F(AutoEqualizerTest, AStateLoadedDuringADragReplacesTheDrawing) {
  const MXMLItem atFirst = SaveState();
  const Spot spot = Spot::Across(Product().GetGraph(), 0.7, 0.7);
  Click(Button("Draw"));
  DoubleClick(spot);
  // Holds the point that the double click has just made. The state loaded meanwhile removes it,
  // and the rest of the drag must neither bring it back nor add to the 4 points.
  Press(spot);
  LoadState(atFirst);
  MoveMouseBy(10, 10);
  Release();
  EXPECT_EQ(Core().sourceEnvelope.points.Count(), 4);
}

TEST_F(AutoEqualizerTest, ASourceComesFromAFileAndIsSavedAndLoaded) {
  const MString sound = WriteWave("sine.wav", Sine(1000, 0.3, 24000));
  AnswerFileDialog(*this, sound);
  Click(Button("File"));
  ASSERT_TRUE(Core().GetSource().isDefined);
  // A copy, since the source itself is replaced by the drawing below.
  const MSpectrum measured = Core().GetSource().spectrum;

  const MString saved = PirrovantCore::GetFolder() + "/sine.LunnecComparison";
  AnswerFileDialog(*this, saved);
  Click(Button("Save"));
  Click(Button("Draw"));
  DoubleClick(Spot::Across(Product().GetGraph(), 0.7, 0.7));
  Click(Button("Draw"));
  // Ensures that the drawing really replaced the measurement, so that the last comparison can only
  // succeed through loading.
  ASSERT_NE(Core().GetSource().spectrum, measured);
  AnswerFileDialog(*this, saved);
  Click(Button("Load"));
  EXPECT_EQ(Core().GetSource().spectrum, measured);
}

TEST_F(AutoEqualizerTest, CancelKeepsWhatWasSet) {
  WhenModal([&](MControl& window) {
    Find<MControlValue>(window, "maxbands").EnterText("2");
    Find<MControlValue>(window, "topfreq").EnterText("5000");
    Click(Find(window, "neveramplify"));
    DoubleClick(Spot::Across(Find(window, "envelope"), 0.4, 0.3));
    // The settings take effect as they are entered, and Cancel closes the window without undoing
    // them. All four changes are therefore expected afterwards.
    Click(FindByText(window, "Cancel"));
  });
  Click(FindCaptionButton(Panel(), "settings"));
  EXPECT_EQ(Core().maxBands.Get(), 2);
  EXPECT_EQ(Core().highestFrequency.Get(), 5000);
  EXPECT_TRUE(Core().neverAmplify);
  EXPECT_EQ(Core().transformation.points.Count(), 3);
}

}  // namespace
