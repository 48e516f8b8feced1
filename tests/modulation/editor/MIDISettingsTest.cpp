/*
 * Works the window of MIDI settings with the mouse and with played MIDI, then reads the result
 * from the plug-in's records, its output gain and the window itself. Messages go straight to the
 * plug-in, and its editors are updated afterwards so that the controls show what was learned. One
 * test compares which controls are grey with what the settings are found to do, instead of with a
 * written table.
 */
#include <random>

#include "ModulationEditorTest.h"
#include "support/seed.h"

namespace {

using testing::ElementsAre;

class MIDISettings : public ModulationEditorTest {
 protected:
  MControl& OpenSettings() {
    Click(FindCaptionButton(Editor(), "settings"));
    ChooseFromMenu(*this, {"MIDI settings"});
    return FindWindow("MIDI settings");
  }
  // Channel 4 counts from 0 here, while the window counts from 1 and shows 5.
  void PlayNote(uint8_t note, bool isOn) {
    plugin.ProcessNote({.channel = 4, .note = note, .velocity = 1, .isOn = isOn});
    plugin.UpdateEditors();
    Settle();
  }
};

TEST_F(MIDISettings, LetANoteSwitchAParameter) {
  MControl& notes = Find(OpenSettings(), "Notes");
  EXPECT_FALSE(Find(notes, "Parameter").IsEnabled());
  Click(FindCaptionButton(notes, "Enable"));
  // The answer has to be ready before the click, because the selector is modal and the click comes
  // back only when it is closed.
  AnswerSelector("Output gain");
  Click(Find(notes, "Parameter"));
  Click(CheckBoxSpot(Find<MStringListBox>(notes, "NoteControllers"), "Output gain"));
  Choose(Find(notes, "Mode"), "On/Off");
  TypeValue(*this, Find(notes, "MinValue"), "-6 dB");
  TypeValue(*this, Find(notes, "MaxValue"), "3 dB");

  Click(FindCaptionButton(Find(notes, "MIDI"), "Learn"));
  PlayNote(60, true);
  // Learning goes on after a note has been taken, and this second click ends it. Note 62 is
  // therefore ignored, and the window keeps 60, which it calls C5.
  Click(FindCaptionButton(Find(notes, "MIDI"), "Learn"));
  PlayNote(62, true);
  EXPECT_EQ(TextOf(Find(notes, "Channel")), "5");
  EXPECT_EQ(TextOf(Find(notes, "Note")), "C5");

  // In this mode a released note sets the lower value and a pressed one the upper.
  PlayNote(60, false);
  EXPECT_EQ(OutputGain(), "-6.00 dB");
  PlayNote(60, true);
  EXPECT_EQ(OutputGain(), "+3.00 dB");
}

TEST_F(MIDISettings, LearnForTheSelectedControllerAndForThoseThatStillWait) {
  MControl& window = OpenSettings();
  MControl& panel = Find(window, "Controllers");
  Click(FindCaptionButton(panel, "Enable"));
  auto& list = Find<MStringListBox>(panel, "Controllers");
  const auto select = [&](int32_t row) {
    const MRect rect = list.GetItemRect(row);
    Click({list, rect.right - 8, (rect.top + rect.bottom) / 2});
  };
  const auto learn = [&] { Click(FindCaptionButton(Find(panel, "MIDI"), "Learn")); };
  using Source = std::pair<int32_t, int32_t>;  // the channel from 1, and the controller
  // Answers what the first three controllers listen to, and the trigger of presets.
  const auto turn = [&](int32_t channel, int32_t controller) {
    // The plug-in takes channels from 0 and its records hold them from 1, so turn(5, 20) sends
    // channel 4 and is learned as (5, 20).
    plugin.ProcessMIDIController(0, 0, channel - 1, controller, 0.5);
    plugin.UpdateEditors();
    Settle();
    const auto sourceOf = [](const auto& record) { return Source(record.channel, record.controller); };
    const auto& records = plugin.midiControl.controllers;
    return std::vector{sourceOf(records[0]), sourceOf(records[1]), sourceOf(records[2]), sourceOf(plugin.presetSwitch)};
  };
  const Source none = {0, 1}, noTrigger = {0, 0};
  learn();
  turn(5, 20);
  // No second click on "Learn" was needed: the selected row goes on taking whatever comes, and (6,
  // 21) replaces (5, 20).
  EXPECT_THAT(turn(6, 21), ElementsAre(Source(6, 21), none, none, noTrigger)) << "until another one is selected";
  select(1);
  learn();
  select(2);
  learn();
  // Row 1 had heard nothing when row 2 was selected, so it still waits and both take the same
  // message. Row 0 already had its source and lost its turn with the selection, so it stays at (6,
  // 21).
  EXPECT_THAT(turn(7, 22), ElementsAre(Source(6, 21), Source(7, 22), Source(7, 22), noTrigger));
  select(0);
  Click(FindCaptionButton(Find(window, "PresetSwitchTrigger"), "Enable"));
  Click(FindCaptionButton(Find(window, "PresetSwitchTrigger"), "Learn"));
  // Rows 1 and 2 have been served by now, so only the trigger takes this one.
  EXPECT_THAT(turn(8, 23), ElementsAre(Source(6, 21), Source(7, 22), Source(7, 22), Source(8, 23)));
}

// A control is grey exactly when nothing comes of it, whatever the others are set to.
TEST_F(MIDISettings, GreyWhatMeansNothingInTheChosenMode) {
  const uint32_t seed = GetSeed();
  // The seed is named with a failure, so that the same draws can be repeated.
  SCOPED_TRACE("seed " + std::to_string(seed));
  std::minstd_rand random(seed);
  const auto draw = [&] { return std::uniform_real_distribution(0.05, 0.95)(random); };
  MControl& window = OpenSettings();
  MControl &controllers = Find(window, "Controllers"), &notes = Find(window, "Notes");
  for (MControl* panel : {&controllers, &notes}) Click(FindCaptionButton(*panel, "Enable"));

  MController& controller = plugin.midiControl.controllers[0];
  const std::pair<const char*, MPluginParameter MMIDIRecord::*> places[] = {{"Value", &MMIDIRecord::value},
                                                                            {"MaxValue", &MMIDIRecord::maxValue}};
  for (const char* mode : IdentifiersOf(MRangeMode())) {
    SCOPED_TRACE(mode);
    Choose(Find(controllers, "RangeMode"), mode);
    const auto expectGreyUnlessUsed = [&](const char* name, MPluginParameter& setting) {
      bool isUsed = false;
      // A setting counts as used if changing it alone alters the mapped value at least once. Fifty
      // random settings are tried, since in a single one the change might have no effect.
      for (int i = 0; i < 50; ++i) {
        for (auto* any : {&controller.value, &controller.maxValue, &controller.range}) any->SetValue(draw());
        const double position = draw(), before = controller.Map(position);
        setting.SetValue(draw());
        isUsed |= controller.Map(position) != before;
      }
      EXPECT_EQ(Find(controllers, name).IsEnabled(), isUsed) << name;
    };
    for (const auto& [name, place] : places) expectGreyUnlessUsed(name, controller.*place);
    expectGreyUnlessUsed("Depth", controller.range);
  }

  MNoteController& record = plugin.midiControl.noteControllers[0];
  record.SetParameterName("Output gain", plugin);
  record.enabled.SetValue(1);
  // The record listens to the given note, while the note played is 60 each time. If 60 and 61 give
  // the same gains, the mode takes no heed of the note, and its control has to be grey.
  const auto playWith = [&](int32_t note) {
    record.note = note;
    std::vector<double> gains;
    for (const bool isOn : {true, false, true, false}) {
      PlayNote(60, isOn);
      gains.push_back(plugin.GetParameter(OutputGainIndex()));
    }
    return gains;
  };
  for (const char* mode : IdentifiersOf(MNoteControllerMode())) {
    SCOPED_TRACE(mode);
    Choose(Find(notes, "Mode"), mode);
    EXPECT_EQ(Find(notes, "Note").IsEnabled(), playWith(60) != playWith(61));
  }
}

TEST_F(MIDISettings, KeepTheirTicksAtReopeningAndFollowALoadedState) {
  // Saved before anything is attached, so that loading it later has a tick to take away.
  const MXMLItem fresh = SaveState();
  plugin.midiControl.Attach("Output gain");
  const auto isTicked = [](MControl& window) {
    return FindAll<MStringListBox>(window).at(0)->GetItem(0)->GetCheck() == MCheckBoxState::On;
  };
  Click(FindByText(OpenSettings(), "Ok"));
  EXPECT_FALSE(IsOpen("MIDI settings"));
  MControl& window = OpenSettings();
  EXPECT_TRUE(isTicked(window));
  // The window stays open meanwhile and has to follow by itself.
  LoadState(fresh);
  EXPECT_FALSE(isTicked(window));
}

}  // namespace
