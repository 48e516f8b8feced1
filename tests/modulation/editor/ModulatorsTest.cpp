/*
 * Takes the modulators' window through its work: targets and ranges, the page of each mode,
 * learning, copying, random settings and the advanced detector. Steps are made with the mouse and
 * typed text, and the outcome is looked for in the modulator's record, in the values the host
 * receives or in the level of a played tone. Modes are numbered like their tabs, from 0 to 4.
 * Answers to menus and boxes are always prepared before the click that opens them.
 */
#include "ModulationEditorTest.h"
#include "widgets/tabs/MTabSet.h"

using testing::ElementsAre;

namespace {

class Modulators : public ModulationEditorTest {
 protected:
  void SelectMode(MControl& window, int32_t mode) {
    auto& tabs = Find<MTabSet>(window, "Mode");
    const MRect tab = tabs.GetTabRect(mode);
    Click({tabs, (tab.left + tab.right) / 2, (tab.top + tab.bottom) / 2});
  }
};

TEST_F(Modulators, AreSetUpWithTheMouseAndHeard) {
  MControl& window = OpenWindowOf("lfo0");
  EXPECT_EQ(window.GetTitle(), "Modulator 1");
  TargetOutputGain(window);
  SetInterval(window, "-12 dB", "0 dB");
  TypeValue(*this, Find(window, "Frequency/Frequency"), "1 Hz");
  EXPECT_EQ(TextOf(Find(window, "ParameterSettings/Value")), "-12.00 dB");
  // An interval is given by its two ends, so the depth has no part in it.
  EXPECT_FALSE(Find(window, "ParameterSettings/Depth").IsEnabled());
  window.CloseWindow();

  Click(Find(Editor(), "enable0"));
  // Two seconds at 1 Hz, so the wave passes both its ends. The first tenth of a second is left
  // out, and the rest is cut into periods of 48 samples; 91200 is a multiple of 48, so the loop
  // meets the end exactly.
  const std::vector<float> heard = Play(Sine(1000, 0.1, 96000));
  double lowest = 1, highest = 0;
  for (auto ms = heard.begin() + 4800; ms != heard.end(); ms += 48) {
    lowest = std::min<double>(lowest, Peak({ms, ms + 48}));
    highest = std::max<double>(highest, Peak({ms, ms + 48}));
  }
  // -12 dB of 0.1 is 0.1 * 10^(-12 / 20) = 0.0251.
  EXPECT_NEAR(lowest, 0.0251, 0.001);
  EXPECT_NEAR(highest, 0.1, 0.001);
  Click(Find(Editor(), "enable0"));
  // Switched off, the modulator leaves the parameter at its own value again.
  EXPECT_EQ(OutputGain(), "0.00 dB");
}

TEST_F(Modulators, HaveAPageForEachMode) {
  for (const int32_t kind : {0, 1, 2}) {
    Editor().SetEditorMode(kind);
    Settle();
    MControl& window = OpenWindowOf("lfo1");
    // Counting down makes mode 0 a page that is come back to, not one that was merely there at the
    // start.
    for (int32_t mode = 4; mode >= 0; --mode) {
      SelectMode(window, mode);
      EXPECT_EQ(Modulator(1).mode, static_cast<MLFOMode>(mode));
      SavePicture(window, "modulator-" + std::to_string(kind) + "-" + std::to_string(mode));
    }
    window.CloseWindow();
    Settle();
  }
}

TEST_F(Modulators, KeepTheirCaptionOnAScreenThatIsTooLow) {
  GetBackend().monitors = {{0, 30, 1366, 600}};
  // The screen begins at y = 30, and the window is placed no higher, so that its caption can still
  // be grasped.
  EXPECT_EQ(OpenWindowOf("lfo0").GetScreenPosition().y, 30);
}

TEST_F(Modulators, EnableOnlyTheControlsThatCount) {
  MControl& window = OpenWindowOf("lfo0");
  const auto enabled = [&](const char* path) { return Find(window, path).IsEnabled(); };
  EXPECT_TRUE(enabled("Frequency/Frequency") && !enabled("synclength"));
  Click(FindCaptionButton(Find(window, "Sync"), "enabled"));
  EXPECT_TRUE(Modulator().sync.enabled);
  // With sync on, the length in beats takes the place of the frequency.
  EXPECT_TRUE(!enabled("Frequency/Frequency") && !enabled("PhaseSyncGroup") && enabled("synclength"));

  SelectMode(window, 2);
  EXPECT_TRUE(enabled("Threshold On"));
  Choose(Find(window, "Envelope/Mode"), "MIDI");
  // Notes open the envelope in this mode, so there is no level to compare with a threshold.
  EXPECT_FALSE(enabled("Threshold On"));
}

TEST_F(Modulators, ExchangeTheirSettingsWithTheHost) {
  MControl& window = OpenWindowOf("lfo0");
  SelectMode(window, 1);
  const int32_t attack = plugin.FindParameterByID("LFO 1 - Follower - Attack");
  TypeValue(*this, Find(window, "Follower/Attack"), "250 ms");
  EXPECT_DOUBLE_EQ(Modulator().follower.attack.GetValue(), 0.25);
  // The same time on three scales: 250 ms as typed, 0.25 in the record and 0.5 as the host sees
  // it.
  EXPECT_DOUBLE_EQ(host.LastValueOf(attack), 0.5);
  // Now the other way, from the host to the open window.
  Automate(attack, 1);
  EXPECT_EQ(TextOf(Find(window, "Follower/Attack")), plugin.GetParameterValueName(attack));

  // The second target's range is published through a record of its own.
  AddTarget(window, "Output gain");
  TypeValue(*this, Find(window, "ParameterSettings/Depth"), "25%");
  EXPECT_DOUBLE_EQ(host.LastValueOf(plugin.FindParameterByID("LFO 1 - Parameter 2 Range")), 0.25);
}

TEST_F(Modulators, KeepAtLeastOneTarget) {
  MControl& window = OpenWindowOf("lfo0");
  auto& list = Find<MStringListBox>(window, "List");
  const MString first = RowTexts(list).at(0);
  AddTarget(window, "Output gain");
  EXPECT_THAT(RowTexts(list), ElementsAre(first, "Output gain"));
  Click(Find(window, "UseFirstRange"));
  // The added target is the selected one. Once it borrows the first target's range, its own mode
  // means nothing; the first target itself has nobody to borrow from.
  EXPECT_FALSE(Find(window, "RangeMode").IsEnabled());

  Click(RowSpot(list, first));
  EXPECT_FALSE(Find(window, "UseFirstRange").IsEnabled());
  Click(Find(window, "List/delete"));
  EXPECT_THAT(RowTexts(list), ElementsAre("Output gain"));
  // Prepared for the second deletion, which is refused with this message and leaves the target in
  // place.
  WhenModal([&](MControl& box) {
    EXPECT_TRUE(ShowsText(box, "There must be at least one parameter for each modulator."));
    PressKey(VK_RETURN);
  });
  Click(Find(window, "List/delete"));
  EXPECT_EQ(Modulator().targets.Count(), 1);
}

TEST_F(Modulators, LearnWhatTheUserMoves) {
  AnswerMenu(*this, {"Clear & Learn"});
  RightClick(Face("lfo2"));
  EXPECT_EQ(TextOf(Find(Editor(), "lfo2")), "REC");
  // The lowest and the highest value met while recording become the ends of the learned range.
  for (const char* gain : {"-12", "+6"}) {
    Find<MControlValue>(Editor(), "GainOut").EnterText(gain);
    Settle();
  }
  // While it records, a click on the face ends the recording instead of opening the window.
  Click(Face("lfo2"));
  EXPECT_FALSE(IsOpen("Modulator 3"));
  EXPECT_EQ(TextOf(Find(Editor(), "lfo2")), "Modulator 3");

  MControl& window = OpenWindowOf("lfo2");
  EXPECT_THAT(RowTexts(Find<MStringListBox>(window, "List")), ElementsAre("Output gain"));
  EXPECT_TRUE(Modulator(2).targets[0]->enabled);
  EXPECT_EQ(TextOf(Find(window, "ParameterSettings/Value")), "-12.00 dB");
  EXPECT_EQ(TextOf(Find(window, "ParameterSettings/MaxValue")), "+6.00 dB");
}

TEST_F(Modulators, AreCopiedWithTheirTargets) {
  MControl& first = OpenWindowOf("lfo0");
  TargetOutputGain(first);
  SelectMode(first, 3);
  Click(FindCaptionButton(first, "ModulatorCopy"));
  first.CloseWindow();

  MControl& second = OpenWindowOf("lfo1");
  Click(FindCaptionButton(second, "ModulatorPaste"));
  EXPECT_THAT(RowTexts(Find<MStringListBox>(second, "List")), ElementsAre("Output gain"));
  // The copy takes the mode along, as the tab was changed before copying.
  EXPECT_EQ(Find<MTabSet>(second, "Mode").GetSelection(), 3);
}

TEST_F(Modulators, ApplyTheAdvancedDetectorSettings) {
  MControl& window = OpenWindowOf("lfo0");
  SelectMode(window, 1);
  Click(FindByText(window, "Advanced detector settings"));
  MControl& advanced = FindWindow("Advanced settings");
  EXPECT_FALSE(Find(advanced, "AttackShape").IsShowing());
  Choose(Find(advanced, "AttackMode"), "Custom");
  Click(FindCaptionButton(Find(advanced, "SideChainEq"), "Enabled"));
  // Attack and release have shapes of their own, and only the one set to "Custom" is shown.
  EXPECT_TRUE(Find(advanced, "AttackShape").IsShowing() && !Find(advanced, "ReleaseShape").IsShowing());
  EXPECT_EQ(Modulator().follower.detector.attackMode, MAttackReleaseMode::Custom);
  EXPECT_TRUE(Modulator().follower.sideChain.settings.equalizerEnabled);
  SavePicture(advanced, "modulator-advanced");
}

TEST_F(Modulators, AreSwitchedTogetherByTheirMenu) {
  AnswerMenu(*this, {"Enable modulators"});
  Click(Find(Editor(), "LFOMenu"));
  EXPECT_FALSE(plugin.modulation.modulatorsEnabled);
}

TEST_F(Modulators, LoseTheirWindowWhenTheHostLoadsAState) {
  const MXMLItem state = SaveState();
  MControl& window = OpenWindowOf("lfo0");
  // The state arrives while the selector opened from this window is still waiting for an answer.
  // Both have to go, and the click that opened them must add no target.
  WhenModal([&](MControl&) { LoadState(state); });
  Click(Find(window, "List/add"));
  EXPECT_FALSE(IsOpen("Modulator 1"));
  EXPECT_EQ(Modulator().targets.Count(), 1);
}

// The gain that each source gives a loud tone of 632 Hz, which lies in the middle of the pitch's range.
TEST_F(Modulators, AreHeardInEveryOtherMode) {
  MControl& window = OpenWindowOf("lfo0");
  TargetOutputGain(window);
  SetInterval(window, "-24 dB", "0 dB");
  Modulator().SetEnabled(true);
  // The gain in dB, from the peak that comes out against the amplitude that went in.
  const auto gainFor = [&](double amplitude) { return 20 * std::log10(PlaySine(632, amplitude, 1000) / amplitude); };

  SelectMode(window, 1);
  // Amplitude 0.001 is -60 dB. The follower then stands at its bottom, which is the lower end of
  // the interval.
  EXPECT_NEAR(gainFor(0.001), -24, 0.5) << "below the follower's range";
  EXPECT_GT(gainFor(0.9), -3);
  SelectMode(window, 2);
  EXPECT_NEAR(gainFor(0.001), -24, 0.5) << "the envelope's gate is shut";
  // Halfway between -24 and 0 dB, so a sustain of 0.5.
  EXPECT_NEAR(gainFor(0.9), -12, 0.5) << "its sustain";
  SelectMode(window, 3);
  // The level of the tone doesn't steer this mode, and two readings in a row differ.
  EXPECT_GT(std::fabs(gainFor(0.5) - gainFor(0.5)), 0.1);
  SelectMode(window, 4);
  EXPECT_NEAR(gainFor(0.5), -12, 0.5);
}

TEST_F(Modulators, BendTheirWayThroughTheRangeByTheShape) {
  MControl& window = OpenWindowOf("lfo0");
  AddTarget(window, "Output gain");
  MControl& shape = Find(window, "LFOParameters/Shape");
  Click(FindCaptionButton(shape, "ShapeEnabled"));
  DoubleClick(Spot::Across(shape, 0.5, 0.3));
  EXPECT_TRUE(Modulator().targets[1]->shapeEnabled);
  // The shape belongs to the selected second target. A wave of 0 is the middle of the range, 0.5
  // without a shape, and the point set above the middle lifts it. The first target keeps 0.5, so
  // the bend isn't shared.
  EXPECT_GT(Modulator().targets[1]->Compute(0, *Modulator().targets[0]), 0.6);
  EXPECT_DOUBLE_EQ(Modulator().targets[0]->Compute(0, *Modulator().targets[0]), 0.5);
}

TEST_F(Modulators, TakeRandomSettingsBack) {
  MControl& window = OpenWindowOf("lfo0");
  // Without presets there is nothing to draw from, and the click only brings this message.
  WhenModal([this](MControl& box) {
    EXPECT_THAT(Describe(box), testing::HasSubstr("made of presets"));
    Click(Find(box, "Button0"));
  });
  Click(FindCaptionButton(window, "random"));
  // None of these presets has mode 0, so any draw from them leaves the first tab.
  for (const int32_t mode : {1, 3, 1}) {
    Modulator().mode = static_cast<MLFOMode>(mode);
    Modulator().presets.AddPreset("Preset", {});
  }
  Modulator().mode = MLFOMode::Normal;
  Click(FindCaptionButton(window, "random"));
  EXPECT_NE(Find<MTabSet>(window, "Mode").GetSelection(), 0);
  AddTarget(window, "Output gain");
  // With Shift the button takes the last draw back, but keeps the target added after it.
  Click(FindCaptionButton(window, "random"), MModifierShift);
  EXPECT_EQ(Find<MTabSet>(window, "Mode").GetSelection(), 0);
  EXPECT_EQ(Modulator().targets.Count(), 2) << "chosen since";

  Click(FindCaptionButton(window, "random"));
  // The draw was made in the slot left here, so taking it back must not touch the mode set in this
  // one.
  plugin.SelectPreset(1);
  Modulator().mode = MLFOMode::Pitch;
  Click(FindCaptionButton(window, "random"), MModifierShift);
  EXPECT_EQ(Modulator().mode, MLFOMode::Pitch) << "that of another slot";
}

}  // namespace
