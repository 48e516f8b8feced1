/*
 * Operates the signal generator's editor and its step, advanced and harmonics windows, and judges
 * the result mostly by what the generator then plays. A control writes into the generator's
 * settings, the waveform is computed again, and Wave reads a value of it at a phase from 0 to 1.
 * Tests that write settings directly have to request that computation themselves. Expectations for
 * modal windows, file dialogs and messages are registered before the click that opens them.
 */
#include <gmock/gmock.h>

#include "core/MException.h"
#include "graphics/MBitmap.h"
#include "graphs/curves/MSignalGeneratorEditor.h"
#include "graphs/curves/MStepSequencerEditor.h"
#include "graphs/curves/curvePictures.h"
#include "graphs/curves/plotSpots.h"
#include "io/xml/MXMLItem.h"
#include "support/Sound.h"
#include "support/WriteWave.h"
#include "support/windows/WindowTest.h"
#include "support/windows/choosing.h"
#include "widgets/buttons/MButton.h"
#include "widgets/edits/MEdit.h"
#include "widgets/menus/MMenu.h"

namespace {

using testing::ElementsAre;

// Inherited ahead of WindowTest, so the generator outlives the editor linked to it. The settings
// are a reference into the generator, which therefore has to be declared first.
struct GeneratorModel {
  const std::unique_ptr<MSignalGenerator> generator = std::make_unique<MSignalGenerator>();
  MSignalGeneratorSettings& settings = generator->settings;
  std::vector<int32_t> items;
};

class SignalGeneratorEditorTest : protected GeneratorModel, public WindowTest {
 protected:
  SignalGeneratorEditorTest() {
    window.SetMinClientSize(560, 320);
    editor.SetCaption("Shape");
    Open(window);
  }
  float Wave(double phase) const { return generator->GetValue(phase); }
  // The position is a fraction of the control's travel, not the value itself. Settling afterwards
  // lets the change reach the generator before the test reads it.
  void Set(MControl& scope, const char* name, double position) {
    Find<MControlValue>(scope, name).SetPosition(position);
    Settle();
  }
  void Record(MEvent<MOnItemParams<int32_t>>& event) {
    event.Connect(&window, [this](MOnItemParams<int32_t>* params) { items.push_back(params->item); });
  }
  // Shape, conversion, harmonics.
  MControl& ModeButton(int index) { return *FindAll<MButton>(editor).at(IndexOfFirst("ModeNormal") + index); }
  // Custom shape, step sequencer.
  MControl& EditButton(int index) { return *FindAll<MButton>(editor).at(IndexOfFirst("edit") + index); }
  // The buttons of one group share a name and follow each other, so a group is addressed by its
  // first button plus an offset. With an unknown name the index equals the number of buttons, and
  // at() in the callers throws.
  size_t IndexOfFirst(const char* name) {
    const auto buttons = FindAll<MButton>(editor);
    return std::ranges::find(buttons, MString(name), &MButton::name) - buttons.begin();
  }
  MControl& OpenSteps() {
    // At full depth the steps alone decide the wave, so their values can be read from it directly.
    Set(editor, "StepDepth", 1);
    Click(EditButton(1));
    return FindWindow("Step sequencer");
  }
  MControl& OpenAdvanced() {
    Click(Find(editor, "Advanced"));
    return FindWindow("Advanced settings");
  }
  MControl& OpenHarmonicsGenerator() {
    // The generator button belongs to the harmonics panel, so that mode is chosen first.
    Click(ModeButton(2));
    Click(Find(editor, "Generator"));
    return FindWindow("MSignalGeneratorHarmonicsGenerator");
  }

  MWindow& window = MakeWindow();
  MSignalGeneratorEditor& editor =
      window.AddClient<MSignalGeneratorEditor>("Editor", MSignalGeneratorLink{generator.get()});
  MControl& viewer = Find(editor, "Viewer");
};

TEST_F(SignalGeneratorEditorTest, DraggingShiftsThePhase) {
  SavePicture(window, "generator");
  DragBy(viewer, viewer.clientRect.Width() / 4, 0);
  EXPECT_NEAR(settings.operations.phase, 0.25, 0.003);
  // A sine moved to the right by a quarter period starts at its lowest point.
  EXPECT_NEAR(Wave(0), -1, 0.001);
  DoubleClick(viewer);
  EXPECT_EQ(settings.operations.phase, 0);
  Wheel(viewer, -3);
  // Each notch is worth 0.01, and a phase below 0 is kept rather than wrapped round to 0.97.
  EXPECT_NEAR(settings.operations.phase, -0.03, 1e-9);
}

TEST_F(SignalGeneratorEditorTest, TheMenuChoosesAShape) {
  RightClick(viewer);
  SavePicture(FindOpenMenu(*this), "generator-menu");
  ChooseFromMenu(*this, {"Rectangle"});
  EXPECT_EQ(Wave(0.1), 1);
  EXPECT_EQ(Find<MControlValue>(editor, "Shape").GetValue()->GetText(), "Rectangle");
  RightClick(viewer);
  PressKey(VK_ESCAPE);
  EXPECT_EQ(settings.shape, 11);
}

TEST_F(SignalGeneratorEditorTest, LeavesTheHostsChangesAloneAndShowsThem) {
  settings.shape = 11;
  // The shape was set without the editor's knowledge. Moving another control must not write the
  // old shape back.
  Set(editor, "Smoothness", 0.01);
  EXPECT_EQ(settings.shape, 11);

  settings.shape = 5;
  settings.smoothness = 0;
  generator->RequestUpdate(false);
  editor.Actualise();
  // An eighth of a period into a sine is 45 degrees, whose sine is the root of one half.
  EXPECT_NEAR(Wave(0.125), std::sqrt(0.5), 1e-4);
  EXPECT_EQ(Find<MControlValue>(editor, "Shape").GetValue()->GetText(), "Sine");
}

TEST_F(SignalGeneratorEditorTest, ACancelledShapeIsNoLongerHeard) {
  Set(editor, "EnvelopeDepth", 1);
  WhenModal([&](MControl& shape) {
    auto& graph = Find<MGraphEditor>(shape, "graph");
    Drag(InPlot(graph, 0.25, 1), InPlot(graph, 0.25, 0.75));
    // The plot reaches from -1 to 1, so a height of 0.75 means 0.5.
    EXPECT_NEAR(Wave(0.25), 0.5, 0.02);
    SavePicture(shape, "generator-shape");
    Click(Find(shape, "cancelbutton"));
  });
  Click(EditButton(0));
  EXPECT_NEAR(Wave(0.25), 1, 1e-4);
}

TEST_F(SignalGeneratorEditorTest, MayGoWhileItsModalWindowIsOpen) {
  // Deletes the editor while its own click is still waiting for the modal window. That window has
  // to go and the main one to stay; the fixture's editor and viewer are not to be used afterwards.
  WhenModal([&](MControl&) { window.DeleteChildren(); });
  Click(EditButton(0));
  EXPECT_EQ(OpenWindows().size(), 1u);
}

TEST_F(SignalGeneratorEditorTest, StepsAreHeardAtOnceAndCancelKeepsOnlyTheBase) {
  MControl& steps = OpenSteps();
  auto& graph = Find<MGraphEditor>(steps, "graph");
  Record(editor.stepTypeChanged);
  // With 8 steps, 0.2 * 8 = 1.6 lies in step 1, and the height 0.75 is the value 0.5.
  Click(InPlot(graph, 0.2, 0.75));
  EXPECT_NEAR(Wave(0.2), 0.5, 0.02);

  Click(Find(steps, "Type3"));
  Click(InPlot(graph, 0.3, 0.9));
  // A second click lets go of the type, so the following click in step 3 changes just its value.
  // That is why a single type change, for step 2, is recorded.
  Click(Find(steps, "Type3"));
  Click(InPlot(graph, 0.45, 0.9));
  EXPECT_THAT(items, ElementsAre(2));
  EXPECT_EQ(settings.steps.types[2], 3);
  EXPECT_EQ(settings.steps.types[3], 0);
  SavePicture(steps, "generator-steps");

  RightClick(InPlot(graph, 0.05, 0.5));
  EXPECT_EQ(settings.steps.values[0], -1);
  // A right click puts a step back to the base. This button moves the base from -1 to 0, and the
  // choice survives the cancel below, unlike count, types and values.
  Click(FindCaptionButton(steps, "StepBaseLowest"));
  RightClick(InPlot(graph, 0.05, 0.5));
  EXPECT_EQ(settings.steps.values[0], 0);
  Set(steps, "Count", 1);
  Click(Find(steps, "RandomValues"));
  Click(Find(steps, "RandomShapes"));

  Click(Find(steps, "cancelbutton"));
  EXPECT_FALSE(IsOpen("Step sequencer"));
  EXPECT_EQ(settings.steps.count, 8);
  EXPECT_EQ(settings.steps.types[2], 0);
  EXPECT_FALSE(settings.steps.baseLowest);
  EXPECT_EQ(Wave(0.2), -1);
}

TEST_F(SignalGeneratorEditorTest, TheFlatStepHasALineInItsPicture) {
  const MColor line = editor.GetColor(MStdColor::Shape);
  // Row 0 is the very edge of the picture, where the line is easily cut off.
  EXPECT_NEAR(MakeStepShapeIcon(0, editor)->GetPixel(16, 0).green, line.green, 20);
}

TEST_F(SignalGeneratorEditorTest, AStepPresetRenewsCountAndLabels) {
  auto& steps = dynamic_cast<MStepSequencerEditor&>(OpenSteps());
  MXMLItem preset("preset");
  preset.SetAttribute("Count", "4");
  // Far beyond the range of a float. It must not spoil the other steps: 0.3 * 4 = 1.2 lies in step
  // 1, which still gives its 0.5.
  preset.SetAttribute("Item0", "1e300");
  preset.SetAttribute("Item1", "0.5");
  ASSERT_TRUE(steps.presets.ApplyPreset(preset));
  Settle();
  EXPECT_EQ(Find<MControlValue>(steps, "Count").GetValue()->GetText(), "4");
  auto& labels = dynamic_cast<MAxisRendererList&>(*Find<MGraphEditor>(steps, "graph").bottomAxis.renderer);
  // Four steps have five borders.
  EXPECT_EQ(labels.GetLabels().size(), 5u);
  EXPECT_GT(Wave(0.3), 0.4);

  // The count is not remembered with the window.
  Click(Find(steps, "okbutton"));
  settings.steps.count = 6;
  OpenSteps();
  EXPECT_EQ(settings.steps.count, 6);
}

TEST_F(SignalGeneratorEditorTest, AdvancedSettingsAddHarmonicsAndTransform) {
  MControl& advanced = OpenAdvanced();
  Record(editor.shapeHarmonicChanged);
  Set(advanced, "2", 0.75);
  // Position 0.75 adds the second harmonic at 0.5. At 45 degrees that makes 0.7071 + 0.5 = 1.2071,
  // and the sum peaks at 1.299, which is scaled to 1: 1.2071 / 1.299 = 0.9292. At 90 degrees the
  // harmonic is 0, leaving 1 / 1.299 = 0.7698.
  EXPECT_NEAR(Wave(0.125), 0.9292, 1e-3);
  EXPECT_NEAR(Wave(0.25), 0.7698, 1e-3);
  Set(advanced, "4phase", 0.5);
  Set(advanced, "2", 0.5);
  // Both moves of the second harmonic report index 0; the phase of the fourth is not reported
  // here.
  EXPECT_THAT(items, ElementsAre(0, 0));

  MControl& amplitude = Find(advanced, "AmplitudeTransform");
  auto& graph = Find<MGraphEditor>(amplitude, "Graph");
  EXPECT_FALSE(graph.IsEnabled());
  Click(FindCaptionButton(amplitude, "Enabled"));
  DoubleClick(InPlot(graph, 0.5, 0.75));
  // The new point sends the middle of the input range, 0, to height 0.75, which is 0.5.
  EXPECT_NEAR(Wave(0), 0.5, 0.02);
  SavePicture(advanced, "generator-advanced");
  Click(FindCaptionButton(amplitude, "Enabled"));
  EXPECT_NEAR(Wave(0), 0, 1e-4);
}

TEST_F(SignalGeneratorEditorTest, ConvertsToHarmonicsWhichAreDrawn) {
  settings.shape = 11;
  // The shape was written directly, so the waveform has to be computed before it can be converted.
  generator->UpdateWaveform();
  Click(ModeButton(1));
  EXPECT_EQ(settings.mode, MSignalGeneratorMode::Harmonics);
  EXPECT_FALSE(ModeButton(1).IsEnabled());
  EXPECT_FALSE(viewer.IsShowing());
  EXPECT_GT(settings.magnitudes[2], 0.5);
  SavePicture(window, "generator-harmonics");

  Record(editor.harmonicMagnitudeChanged);
  // The count runs from 1 to 256, so one 255th of the travel gives 2 harmonics. The click at 0.75
  // then falls on the second, index 1.
  Set(editor, "Count", 1 / 255.0);
  Click(InPlot(Find<MGraphEditor>(editor, "Magnitudes"), 0.75, 0.99));
  EXPECT_THAT(items, ElementsAre(1));
  EXPECT_GT(Wave(0.125), 0.9);

  Click(ModeButton(2));
  EXPECT_TRUE(dynamic_cast<MButton&>(ModeButton(2)).IsSwitched());
  Click(ModeButton(0));
  // Back in shape mode the rectangle is heard again, untouched by what was drawn as harmonics.
  EXPECT_EQ(Wave(0.4), 1);
}

TEST_F(SignalGeneratorEditorTest, RandomizesSlightlyWithCtrl) {
  Click(ModeButton(2));
  const auto before = settings.harmonics;
  Click(Find(editor, "ModeHarmonics/Random"), MModifierCtrl);
  EXPECT_EQ(settings.harmonics.seed, before.seed);
  // Ctrl moves a value by at most 0.1; the rest of the tolerance is for rounding.
  EXPECT_NEAR(settings.harmonics.slope, before.slope, 0.1001);
  Click(Find(editor, "ModeHarmonics/Random"));
  EXPECT_NE(settings.harmonics.seed, before.seed);
}

TEST_F(SignalGeneratorEditorTest, TheHarmonicsGeneratorWorksAtEveryChange) {
  // A file that can't be opened must not keep the generator from working.
  settings.sampleFilePath = "C:/nowhere/gone.wav";
  MControl& generatorWindow = OpenHarmonicsGenerator();
  EXPECT_EQ(settings.magnitudes[1], 0);
  Set(generatorWindow, "Fullness", 1);
  const float second = settings.magnitudes[1];
  EXPECT_GT(second, 0);
  Click(Find(generatorWindow, "NewSeed"));
  EXPECT_NE(settings.magnitudes[1], second);

  auto& sample = Find<MGraphEditor>(generatorWindow, "Sample");
  Drag(InPlot(sample, 0.2, 0.5), InPlot(sample, 0.6, 0.5));
  EXPECT_NEAR(settings.harmonics.samplePosition, 0.6, 0.01);
}

TEST_F(SignalGeneratorEditorTest, LoadsACustomSampleUnlessItIsDamaged) {
  const TemporaryFolder folder;
  MControl& panel = Find(OpenAdvanced(), "CustomSample");
  AnswerFileDialog(*this, folder.Write("damaged.wav", "RIFF"));
  AnswerModal("Close");
  Click(FindCaptionButton(panel, "Load"));
  EXPECT_FALSE(Find(panel, "Depth").IsEnabled());

  AnswerFileDialog(*this, WriteWave(folder, {0.25, 0.5, -0.5, 0}));
  Click(FindCaptionButton(panel, "Load"));
  EXPECT_TRUE(Find(panel, "Depth").IsEnabled());
  Set(panel, "Depth", 1);
  // Phase 0.1 falls on the first of the four samples, 0.25. It is heard as 0.5 because the loudest
  // sample, 0.5, is scaled to 1.
  EXPECT_NEAR(Wave(0.1), 0.5, 1e-4);
}

TEST_F(SignalGeneratorEditorTest, AnalysesAFileAndShowsIt) {
  const TemporaryFolder folder;
  MControl& generatorWindow = OpenHarmonicsGenerator();
  auto& period = Find<MGraphEditor>(generatorWindow, "SamplePeriod");
  // Taken before the file is loaded, to show below that a curve has been drawn there.
  const MColor empty = PixelAt(InPlot(period, 0.25, 0.9));
  const MString path = WriteWave(folder, Sine(480, 0.8, 50'000));
  AnswerFileDialog(*this, path);
  Click(Find(generatorWindow, "File"));
  SavePicture(generatorWindow, "generator-analyser");
  EXPECT_THAT(testing::PrintToString(Find<MEdit>(generatorWindow, "Log").GetText()),
              testing::HasSubstr("Sample analyzed successfuly."));
  EXPECT_NEAR(Wave(0.25), 1, 0.05);
  EXPECT_NE(PixelAt(InPlot(period, 0.25, 0.9)), empty);

  AnswerFileDialog(*this, folder.Write("damaged.wav", "RIFF"));
  AnswerModal("Close");
  Click(Find(generatorWindow, "File"));
  // The failed load leaves the path of the last good file.
  EXPECT_EQ(settings.sampleFilePath, path);
}

TEST_F(SignalGeneratorEditorTest, DrawnHarmonicsOutliveAFileWithoutAPitch) {
  const TemporaryFolder folder;
  MControl& generatorWindow = OpenHarmonicsGenerator();
  Click(InPlot(Find<MGraphEditor>(editor, "Magnitudes"), 0.3, 0.6));
  const std::vector<float> drawn(std::begin(settings.magnitudes), std::end(settings.magnitudes));
  // A short sine and pure silence. Neither loading them nor moving the sample position afterwards
  // may replace the drawn magnitudes.
  for (const std::vector<float>& sound : {Sine(80, 0.5, 600), std::vector<float>(20000)}) {
    AnswerFileDialog(*this, WriteWave(folder, sound));
    Click(Find(generatorWindow, "File"));
    auto& sample = Find<MGraphEditor>(generatorWindow, "Sample");
    Drag(InPlot(sample, settings.harmonics.samplePosition, 0.5), InPlot(sample, 0.6, 0.5));
    EXPECT_THAT(settings.magnitudes, testing::ElementsAreArray(drawn));
  }
}

TEST_F(SignalGeneratorEditorTest, APresetIsShownInTheOpenWindowsToo) {
  settings.operations.skew = 0.5;
  settings.operations.transformEnable = true;
  editor.OnValueChanged();
  generator->presets.AddPreset("Skewed");
  generator->Reset();
  MControl& advanced = OpenAdvanced();
  generator->presets.LoadPreset(0);
  Settle();
  // Skew runs from -1 to 1, so 0.5 sits at three quarters of the travel.
  EXPECT_EQ(Find<MControlValue>(advanced, "Skew").GetValue()->Get01(), 0.75);
  EXPECT_TRUE(Find(advanced, "Transform/Graph").IsEnabled());

  Click(Find(advanced, "okbutton"));
  RightClick(viewer);
  ChooseFromMenu(*this, {"Presets"});
  EXPECT_TRUE(IsOpen("MSignalGeneratorpresets"));
}

TEST_F(SignalGeneratorEditorTest, OnlyItsOwnGeneratorIsPartOfTheWindowsState) {
  // Created without a link, it has a generator of its own, which is saved with the window. The
  // fixture's editor is linked to a generator from outside, so loading the state leaves that one's
  // shape at 1.
  auto& own = window.Add<MSignalGeneratorEditor>("Own");
  MXMLItem element;
  element.SetAttribute("type", "sAW");
  // The name is matched regardless of case, and the unknown one below throws without changing the
  // shape already set.
  own.LoadFromXML(element);
  element.SetAttribute("type", "none");
  EXPECT_THROW(own.LoadFromXML(element), MException);

  MXMLItem state;
  window.SaveState(state);
  own.GetGenerator().settings.shape = settings.shape = 1;
  window.LoadState(state);
  EXPECT_EQ(own.GetGenerator().settings.shape, 12);
  EXPECT_EQ(settings.shape, 1);
}

}  // namespace
