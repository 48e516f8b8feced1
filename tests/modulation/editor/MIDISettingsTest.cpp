#include "ModulationEditorTest.h"

namespace {

class MIDISettings : public ModulationEditorTest {
 protected:
  MControl& OpenSettings() {
    Click(FindCaptionButton(Editor(), "settings"));
    ChooseFromMenu(*this, {"MIDI settings"});
    return FindWindow("MIDI settings");
  }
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
  AnswerSelector("Output gain");
  Click(Find(notes, "Parameter"));
  Click(CheckBoxSpot(Find<MStringListBox>(notes, "NoteControllers"), "Output gain"));
  Choose(Find(notes, "Mode"), "On/Off");
  TypeValue(*this, Find(notes, "MinValue"), "-6 dB");
  TypeValue(*this, Find(notes, "MaxValue"), "3 dB");

  Click(FindCaptionButton(Find(notes, "MIDI"), "Learn"));
  PlayNote(60, true);
  Click(FindCaptionButton(Find(notes, "MIDI"), "Learn"));
  PlayNote(62, true);
  EXPECT_EQ(TextOf(Find(notes, "Channel")), "5");
  EXPECT_EQ(TextOf(Find(notes, "Note")), "C5");

  PlayNote(60, false);
  EXPECT_EQ(OutputGain(), "-6.00 dB");
  PlayNote(60, true);
  EXPECT_EQ(OutputGain(), "+3.00 dB");
}

TEST_F(MIDISettings, LearnForTheSelectedControllerAndForThoseThatStillWait) {
  MControl& panel = Find(OpenSettings(), "Controllers");
  Click(FindCaptionButton(panel, "Enable"));
  auto& list = Find<MStringListBox>(panel, "Controllers");
  const auto select = [&](int32_t row) {
    const MRect rect = list.GetItemRect(row);
    Click({list, rect.right - 8, (rect.top + rect.bottom) / 2});
  };
  const auto learn = [&] { Click(FindCaptionButton(Find(panel, "MIDI"), "Learn")); };
  const auto turn = [&](int32_t controller) {
    plugin.ProcessMIDIController(0, 0, 0, controller, 0.5);
    plugin.UpdateEditors();
    Settle();
    return std::vector{plugin.midiControl.controllers[0].controller, plugin.midiControl.controllers[1].controller,
                       plugin.midiControl.controllers[2].controller};
  };
  learn();
  turn(20);
  EXPECT_THAT(turn(21), testing::ElementsAre(21, 1, 1)) << "until another one is selected";
  select(1);
  learn();
  select(2);
  learn();
  EXPECT_THAT(turn(22), testing::ElementsAre(21, 22, 22));
  select(0);
  EXPECT_THAT(turn(23), testing::ElementsAre(21, 22, 22));
}

TEST_F(MIDISettings, KeepTheirTicksAtReopeningAndFollowALoadedState) {
  const MXMLItem fresh = SaveState();
  plugin.midiControl.Attach("Output gain");
  const auto isTicked = [](MControl& window) {
    return FindAll<MStringListBox>(window).at(0)->GetItem(0)->GetCheck() == MCheckBoxState::On;
  };
  Click(FindByText(OpenSettings(), "Ok"));
  EXPECT_FALSE(IsOpen("MIDI settings"));
  MControl& window = OpenSettings();
  EXPECT_TRUE(isTicked(window));
  LoadState(fresh);
  EXPECT_FALSE(isTicked(window));
}

}  // namespace
