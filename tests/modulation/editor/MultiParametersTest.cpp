/*
 * Works a hosted plugin through its own editor: the tests open the window of a multiparameter,
 * give it targets, choose a mode and then move the slider, press buttons or automate the published
 * parameter. What comes of it is read in several places: the text of controls, the values the host
 * was told, the stored bank values and the level of a sine that was played through the plugin.
 * Menu answers and handlers for modal boxes have to be set up before the click that needs them. In
 * these tests the output gain runs evenly from -24 dB at 0 to +24 dB at 1, so -12 dB is stored as
 * 0.25.
 */
#include <thread>

#include "ModulationEditorTest.h"
#include "modulation/editor/multiparameters/MActivePresetPanel.h"
#include "modulation/editor/multiparameters/MBankPage.h"
#include "widgets/buttons/MButton.h"
#include "widgets/values/MRotator.h"

using testing::ElementsAre;

namespace {

class MultiParameters : public ModulationEditorTest {
 protected:
  MControlValue& Slider() { return Find<MControlValue>(Editor(), "multiparam0/value"); }

  // Makes one bank for each gain, with the output gain as the target. The number of banks is typed
  // before the columns are collected, because the columns have to exist by then; at() throws if
  // there are fewer than expected.
  MControl& MakeBanks(std::initializer_list<const char*> gains) {
    MControl& window = OpenWindowOf("multiparam0");
    TargetOutputGain(window);
    Choose(Find(window, "Mode"), "Banks");
    TypeValue(*this, Find(window, "Settings/Banks"), MString::FromInt64(gains.size()));
    auto columns = FindAll<MBankColumn>(window);
    for (size_t bank = 0; bank < gains.size(); ++bank) {
      // Save takes over the value that the target has at that moment, so the gain is set first and
      // its column is saved right after.
      Automate(OutputGainIndex(), plugin.ParseParameterValueName(OutputGainIndex(), gains.begin()[bank]));
      Click(Find(*columns.at(bank), "Save"));
    }
    return window;
  }
  // With a single target this gives one text for each bank, in the order of the columns.
  static std::vector<MString> BankTexts(MControl& window) {
    std::vector<MString> texts;
    for (MControl* value : FindAll<MValueButton>(Find(window, "Scroller"))) texts.push_back(TextOf(*value));
    return texts;
  }
};

TEST_F(MultiParameters, MoveTheirTargetsAndTellTheHost) {
  MControl& window = OpenWindowOf("multiparam0");
  ReplaceText(*this, Find(window, "Name"), "Drive");
  TargetOutputGain(window);
  SetInterval(window, "-12 dB", "0 dB");
  Choose(Find(window, "ValueMode"), "By first parameter");
  SavePicture(window, "multiparameter");
  window.CloseWindow();
  EXPECT_EQ(TextOf(Find(Editor(), "multiparam0")), "Drive");

  // The interval is 12 dB wide and -3 dB lies 9 dB above its lower end, so the host has to hear 9
  // / 12 = 0.75.
  TypeValue(*this, Slider(), "-3 dB");
  EXPECT_EQ(OutputGain(), "-3.00 dB");
  EXPECT_EQ(TextOf(Slider()), "-3.00 dB");
  const int32_t published = plugin.FindParameterByID("MultiParameter 1");
  EXPECT_NEAR(host.LastValueOf(published), 0.75, 1e-6);
  Automate(published, 0);
  EXPECT_EQ(TextOf(Slider()), "-12.00 dB");
}

TEST_F(MultiParameters, BecomeASwitch) {
  MControl& window = OpenWindowOf("multiparam0");
  TargetOutputGain(window);
  SetInterval(window, "-12 dB", "0 dB");
  // Starts at the lower end, so that the first click below goes up to 0 dB and the second one back
  // down.
  Automate(plugin.FindParameterByID("MultiParameter 1"), 0);
  EXPECT_FALSE(Find(window, "SwitchTime").IsEnabled());
  Choose(Find(window, "Mode"), "Switch");
  TypeValue(*this, Find(window, "SwitchTime"), "100 ms");
  window.CloseWindow();
  Settle();

  auto& button = Find<MButton>(Editor(), "multiparam0/switch");
  EXPECT_FALSE(Slider().IsShowing());
  // The sine has an amplitude of 0.1. At 0 dB it stays so, and at -12 dB it is 0.1 * 10^(-12 / 20)
  // = 0.0251.
  for (const double level : {0.1, 0.0251}) {
    Click(button);
    EXPECT_NEAR(PlaySine(1000, 0.1, 300), level, 0.001);
    EXPECT_EQ(button.IsSwitched(), level == 0.1);
  }
}

TEST_F(MultiParameters, AsATriggerGoThereAndBack) {
  MControl& window = OpenWindowOf("multiparam0");
  TargetOutputGain(window);
  SetInterval(window, "-12 dB", "0 dB");
  Choose(Find(window, "Mode"), "Trigger");
  TypeValue(*this, Find(window, "SwitchTime"), "100 ms");
  window.CloseWindow();
  Automate(plugin.FindParameterByID("MultiParameter 1"), 0);
  PlaySine(1000, 0.1, 400);

  auto& button = Find<MButton>(Editor(), "multiparam0/switch");
  Click(button);
  // The peak shows that the gain came near 0 dB on the way, and the next measurement that it went
  // back to -12 dB without a second click.
  EXPECT_GT(Peak(Play(Sine(1000, 0.1, 9600))), 0.09);
  EXPECT_NEAR(PlaySine(1000, 0.1, 300), 0.0251, 0.001);
  EXPECT_FALSE(button.IsSwitched());
}

TEST_F(MultiParameters, MoveBetweenTheirBanks) {
  MControl& window = MakeBanks({"-12 dB", "0 dB", "+6 dB"});
  EXPECT_THAT(BankTexts(window), ElementsAre("-12.00 dB", "0.00 dB", "+6.00 dB"));
  // Three banks have two steps between them, so 0.25 is half a step after the first one, shown as
  // 1.50. Halfway from -12 dB to 0 dB is -6 dB, which makes 0.1 * 10^(-6 / 20) = 0.0501 of the
  // sine.
  Slider().SetPosition(0.25);
  Settle();
  EXPECT_EQ(TextOf(Slider()), "1.50");
  EXPECT_NEAR(PlaySine(1000, 0.1), 0.0501, 0.001);
  std::vector<int> highlights;
  for (const MBankColumn* column : FindAll<MBankColumn>(window)) highlights.push_back(column->GetHighlight());
  // The two banks around the position share 255 by their weights, here one half each, and the
  // third one has no part in it.
  EXPECT_THAT(highlights, ElementsAre(127, 128, 0));
  SavePicture(window, "multiparameter-banks");

  // The banks are now +6, 0 and -12 dB while the slider stays at 1.50, so the gain is halfway
  // between +6 and 0 dB.
  Click(Find(window, "Reverse"));
  EXPECT_EQ(OutputGain(), "+3.00 dB");
  AnswerMenu(*this, {"Move to bank 3"});
  Click(Find(window, "Scroller/1/Process"));
  // The bank is moved, not swapped: taking +6 from the front of {+6, 0, -12} to the third place
  // gives {0, -12, +6}, while a swap would give {-12, 0, +6}.
  EXPECT_THAT(BankTexts(window), ElementsAre("0.00 dB", "-12.00 dB", "+6.00 dB"));
  Click(Find(window, "SortUp"));
  EXPECT_THAT(BankTexts(window), ElementsAre("-12.00 dB", "0.00 dB", "+6.00 dB"));
}

TEST_F(MultiParameters, StopMeasuringWhenTheEditorIsClosed) {
  MControl& window = MakeBanks({"-12 dB", "0 dB"});
  MEvent<MOnNotifyParams> later;
  // The handler posts itself again until a third window is open, which means that the measurement
  // is running, and then takes the editor away from under it.
  later.Connect(&Editor(), [&] {
    if (OpenWindows().size() > 2) return plugin.hostedEditor.load()->Detach();  // the measurement has one, too
    later.Post(&g_EventProcessor, {});
  });
  Find<MButton>(window, "Auto-gain").Click(0, 0);
  later.Post(&g_EventProcessor, {});
  Settle();
  EXPECT_FALSE(plugin.automaticGainCompensation);
  // The first bank still has its -12 dB, which is (-12 + 24) / 48 = 0.25, so the broken off
  // measurement has written nothing into it.
  EXPECT_FLOAT_EQ(MultiParameter().targets[0]->bankValues[0], 0.25);
}

TEST_F(MultiParameters, SurviveAStateThatIsLoadedBehindTheSelector) {
  // Saved before there are targets, so loading it later takes away the two that are added below.
  const MXMLItem fresh = SaveState();
  MControl& window = OpenWindowOf("multiparam0");
  AddTarget(window, "Output gain");
  AddTarget(window, "Output gain");
  WhenModal([&](MControl& selector) {
    // The state is loaded by another thread while this one is inside the modal selector. The join
    // makes sure that loading is over before Ok is pressed; it would hang if Store waited for this
    // thread.
    std::thread([&] {
      MXMLItem state = fresh;
      MXMLExchange exchange{false, &state};
      plugin.Store(exchange);
    }).join();
    Click(FindByText(selector, "Ok"));
  });
  Click(Find(window, "Target/Parameter"));
  // One row is left: the earlier two targets went with the loaded state, and the confirmed choice
  // has to cope with that.
  EXPECT_THAT(RowTexts(Find<MStringListBox>(window, "List")), ElementsAre("Output gain"));
}

TEST_F(MultiParameters, AreReorderedAndCopied) {
  MControl& window = OpenWindowOf("multiparam0");
  ReplaceText(*this, Find(window, "Name"), "Drive");
  Click(FindCaptionButton(window, "Copy"));
  window.CloseWindow();
  AnswerMenu(*this, {"Reorder -> Multiparameter 3"});
  Click(Find(Editor(), "multiparam0/Menu"));
  // The first place has no name of its own any more and shows the default one. The copy was taken
  // before the move, and pasting still gives "Drive".
  EXPECT_EQ(TextOf(Find(Editor(), "multiparam0")), "Multiparameter 1");
  EXPECT_EQ(TextOf(Find(Editor(), "multiparam2")), "Drive");

  Click(FindCaptionButton(OpenWindowOf("multiparam3"), "Paste"));
  EXPECT_EQ(TextOf(Find(Editor(), "multiparam3")), "Drive");
}

TEST_F(MultiParameters, AreGivenAMIDIControllerThatLearns) {
  AnswerMenu(*this, {"Attach MIDI controller"});
  RightClick(Face("multiparam0"));
  MControl& window = FindWindow("MIDI settings");
  // Channels count from 0 here and from 1 in the window, so 2 is shown as "3". This first message
  // is the one that is learned; the next one, with the value 1, moves the slider.
  plugin.ProcessMIDIController(0, 0, 2, 74, 0);
  plugin.UpdateEditors();
  Settle();
  EXPECT_EQ(TextOf(Find(window, "MIDI/Channel")), "3");
  EXPECT_EQ(TextOf(Find(window, "MIDI/Controller")), "74 - Brightness");
  SavePicture(window, "midi-settings");

  plugin.ProcessMIDIController(0, 0, 2, 74, 1);
  PlaySine(1000, 0.1);
  EXPECT_EQ(Slider().GetValue()->Get01(), 1);
  // Clicking the ticked row unticks it, which switches off the controller record itself.
  Click(CheckBoxSpot(*FindAll<MStringListBox>(window).at(0), "MultiParameter 1"));
  EXPECT_EQ(plugin.midiControl.controllers[0].enabled.GetValue(), 0);
}

TEST_F(MultiParameters, AreNotChangedByWhatOtherInstancesShowed) {
  MControl& window = OpenWindowOf("multiparam0");
  ReplaceText(*this, Find(window, "Name"), "Drive");
  Choose(Find(window, "Mode"), "Trigger");
  window.CloseWindow();

  HostedProduct other(static_cast<Desktop&>(*this));
  Click({Find(other.Editor(), "multiparam0"), 40, 8});
  EXPECT_TRUE(IsOpen("Multiparameter 1"));
  // The title "Multiparameter 1" is a default for display. The stored name stays empty, and
  // opening the window mustn't write the name or the mode from the first instance into this one.
  EXPECT_EQ(other.plugin.modulation.multiParameters[0].name, "");
  EXPECT_EQ(other.plugin.modulation.multiParameters[0].mode, MMultiParameterMode::Normal);
}

TEST_F(MultiParameters, WithNamesMakeThePanelOfAnActivePreset) {
  MWindow& window = MakeWindow();
  MModulationEditor editor(plugin, window);
  editor.CreateActivePresetPanel(window);
  // Find throws when there is no such control, so this line proves that the panel without named
  // multiparameters shows its replacement.
  EXPECT_NO_THROW(Find(window, "NoEditor"));

  // The groups "A" and "a" are one, under the spelling that came first, and groups are sorted
  // without regard to case. A name that starts with an asterisk is left out.
  const char* names[][2] = {{"one", "b"}, {"two", "A"}, {"three", "a"}, {"*hidden", ""}};
  for (int32_t i = 0; i < 4; ++i) {
    MultiParameter(i).name = names[i][0];
    MultiParameter(i).group = names[i][1];
  }
  MultiParameter(2).mode = MMultiParameterMode::Switch;
  editor.CreateActivePresetPanel(window);
  Open(window);
  // Two rotators for "one" and "two": "three" is a switch and "*hidden" isn't shown.
  EXPECT_EQ(FindAll<MRotator>(window).size(), 2);
  EXPECT_LT(Find(window, "A/three").originY, Find(window, "b/one").originY);
  SavePicture(window, "active-preset");
  Click(Find(window, "A/three"));
  EXPECT_TRUE(MultiParameter(2).IsSwitchedOn());
  Destroy(window);
}

TEST_F(MultiParameters, LevelTheirBanksWhileTheHostPlays) {
  Automate(plugin.FindParameterByID("Input gain"), 0.625);
  MControl& window = MakeBanks({"-12 dB", "0 dB"});
  AddTarget(window, "Input gain");
  Click(CheckBoxSpot(Find<MStringListBox>(window, "List"), "Input gain"));
  MultiParameter().targets[1]->bankValues = {0.1f, 0.9f};
  {
    // The sound comes from a thread of its own while this one is busy with the click. At the end
    // of the block the jthread asks it to stop and joins it, so nothing plays during the checks.
    const std::jthread audio([&](const std::stop_token& stop) {
      while (!stop.stop_requested()) {
        Play(Sine(1000, 0.1, 4800));
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
      }
    });
    Click(Find(window, "Auto-gain"));
  }
  // Both banks end as far below the middle as the input gain is above it: 0.5 - 0.125 against 0.5
  // + 0.125.
  for (const int32_t bank : {0, 1}) EXPECT_NEAR(MultiParameter().targets[0]->bankValues[bank], 0.375, 0.005);
  EXPECT_FALSE(plugin.automaticGainCompensation);
  EXPECT_EQ(MultiParameter().targets[1]->bankValues[0], 0.1f) << "it isn't ticked";

  Click(CheckBoxSpot(Find<MStringListBox>(window, "List"), "Output gain"));
  Automate(OutputGainIndex(), 0.4);
  WhenModal([this](MControl& box) {
    EXPECT_THAT(Describe(box), testing::HasSubstr("isn't among the parameters"));
    Click(Find(box, "Button0"));
  });
  Click(Find(window, "Auto-gain"));
  // The gain of 0.4 is 0.4 * 48 - 24 = -4.8 dB and stays, since an attempt that is refused mustn't
  // touch it.
  EXPECT_EQ(OutputGain(), "-4.80 dB");
}

TEST_F(MultiParameters, KeepTheirBanksWhenThereIsNoSoundToLevelThemBy) {
  MControl& window = MakeBanks({"-12 dB", "0 dB"});
  WhenModal([this](MControl& box) {
    EXPECT_TRUE(ShowsText(box,
                          "No sound comes in, so the output gain can't be measured. Please start the playback in "
                          "your host and try again."))
        << Describe(box);
    Click(Find(box, "Button0"));
  });
  Click(Find(window, "Auto-gain"));
  EXPECT_THAT(BankTexts(window), ElementsAre("-12.00 dB", "0.00 dB"));
  const int32_t value = plugin.FindParameterByID("MultiParameter 1");
  // After the failed attempt the host has to know the same value as the plugin, or its automation
  // would go on from a wrong one.
  EXPECT_EQ(host.LastValueOf(value), plugin.GetParameter(value));
}

}  // namespace
