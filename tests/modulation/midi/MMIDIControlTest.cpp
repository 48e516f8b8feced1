/*
 * Feeds controllers, notes, pitch bends and raw MIDI messages to the MIDI control of a small test
 * plugin and reads what they do to its four parameters. Enable and EnableNote set up a record,
 * Play and Bend tell the plugin first and then the MIDI control, and m_values shows the outcome
 * directly. Later tests store and load the records, and check how free ones are found for new
 * assignments. Message channels count from 0, while records count from 1 and take 0 for every
 * channel.
 */
#include <gmock/gmock.h>

#include <atomic>

#include "io/xml/MXMLExchangeDocument.h"
#include "modulation/adapter/MPresetSwitch.h"
#include "modulation/midi/MMIDIControl.h"
#include "plugin/TestPlugin.h"
#include "support/print.h"

namespace {

using testing::DoubleNear;
using testing::Each;

class MIDIControl : public testing::Test {
 protected:
  // An enabled controller that moves the parameter with the same number.
  MController& Enable(int32_t index) {
    // Two switches have to be on before a record does anything: this one for the whole list and
    // the record's own below.
    m_midi.controllersEnabled = true;
    MController& record = m_midi.controllers[index];
    record.Assign("P" + MString::FromInt64(index), m_owner);
    record.enabled.toggle.value = true;
    return record;
  }
  // This is the same record on each call, so settings from an earlier call other than the mode
  // stay, such as the channel.
  MNoteController& EnableNote(MNoteControllerMode mode) {
    m_midi.noteControllersEnabled = true;
    MNoteController& record = m_midi.noteControllers[0];
    record.SetParameterName("P0", m_owner);
    record.enabled.toggle.value = true;
    record.mode = mode;
    return record;
  }
  void Play(uint8_t note, bool isOn, uint8_t channel = 0) {
    const MNoteEvent event{.channel = channel, .note = note, .velocity = 0.25, .isOn = isOn};
    // The plugin keeps track of held notes, so it has to hear the note before the MIDI control
    // reacts to it. The fixed velocity of 0.25 is what a velocity controller passes on.
    m_plugin.ProcessNotePerform(event);
    m_midi.ProcessNote(event);
  }
  void Bend(double value) {
    // The bend goes from -1 to 1 with 0 at rest. It is set in the plugin as well, as a note that
    // starts later may already be bent.
    m_plugin.pitchBend = value;
    m_midi.ProcessPitchBend(0, value);
  }

  TestPlugin m_plugin;
  TestAdapter* m_parameters = m_plugin.Add({0.5, 0.5, 0.5, 0.5});
  // Refers to the values inside the adapter, so the tests see each change at once and can set a
  // value without going through the plugin.
  std::vector<double>& m_values = m_parameters->values;
  MModulationOwner m_owner{m_plugin};
  MPresetSwitch m_presets;
  // It is built from the members above, so it has to stay below them.
  MMIDIControl m_midi{m_owner, m_presets};
};

TEST_F(MIDIControl, MovesParametersByControllers) {
  Enable(0).channel = 3;
  Enable(1).controller = ControllerAftertouch;
  Enable(2).controller = ControllerPitchBend;
  Enable(3).controller = ControllerNoteOnVelocity;
  m_presets.enabled = true;
  m_presets.controller = 1;
  m_presets.channel = 3;
  std::atomic<int32_t> presetSteps = 0;
  m_presets.SetStepper([&](int32_t step) { presetSteps += step; });
  // Finish comes before the count is read, so that no step is still on its way.
  const auto countPresetSteps = [&] { return m_presets.Finish(), presetSteps.load(); };

  // The record and the preset switch want channel 3, which is 2 in a message, so 0, 1 and 3 are
  // wrong channels. The next call has the right channel but the wrong controller.
  for (const int32_t channel : {0, 1, 3}) m_midi.ProcessController(channel, 1, 1);
  m_midi.ProcessController(2, 2, 1);
  EXPECT_THAT(m_values, Each(0.5));
  EXPECT_EQ(countPresetSteps(), 0);
  m_midi.ProcessController(2, 1, 1);
  EXPECT_EQ(countPresetSteps(), 1);
  m_midi.ProcessController(9, ControllerAftertouch, 0.75);
  Bend(-1);
  Play(60, true);
  // In order: the controller at 1, the aftertouch at 0.75, the full downward bend as (-1 + 1) / 2
  // = 0 and the velocity of 0.25.
  EXPECT_EQ(m_values, (std::vector<double>{1, 0.75, 0, 0.25}));
  // A note that ends has no velocity to pass on, so the value set here has to outlast it.
  m_plugin.SetParameter(3, 0.5, false);
  Play(60, false);
  EXPECT_EQ(m_values[3], 0.5);

  m_midi.controllersEnabled = false;
  m_midi.ProcessController(2, 1, 0);
  EXPECT_EQ(m_values[0], 1);
}

TEST_F(MIDIControl, ControllersGoThroughTheirRange) {
  MController& record = Enable(0);
  record.rangeMode = MRangeMode::UpAndDown;
  // With the value in the middle and the range going both ways, the controller reaches 0 and 1.
  // Inverting swaps these ends.
  record.value.continuous.value = 0.5;
  for (const bool isInverted : {false, true}) {
    record.invert.toggle.value = isInverted;
    m_midi.ProcessController(0, 1, 0);
    EXPECT_EQ(m_values[0], isInverted ? 1 : 0);
    m_midi.ProcessController(0, 1, 1);
    EXPECT_EQ(m_values[0], isInverted ? 0 : 1);
  }
}

TEST_F(MIDIControl, NotesSwitchParameters) {
  struct Case {
    MNoteControllerMode mode;
    uint8_t note;
    std::vector<double> values;  // after on, off, on, off
  };
  // The record's note is 48. With all octaves the remainder by 12 counts: 120 and 0 match, as 48
  // does, and 61 doesn't. Without it even 36, an octave below, is ignored. OnOff follows the key,
  // while Switch changes over at each press and ignores the release.
  for (const auto& [mode, note, values] : {
           Case{MNoteControllerMode::OnOff, 48, {0.9, 0.6, 0.9, 0.6}},
           Case{MNoteControllerMode::OnOff, 60, {0.65, 0.65, 0.65, 0.65}},
           Case{MNoteControllerMode::OnOffAllOctaves, 120, {0.9, 0.6, 0.9, 0.6}},
           Case{MNoteControllerMode::OnOffAllOctaves, 61, {0.65, 0.65, 0.65, 0.65}},
           Case{MNoteControllerMode::Switch, 48, {0.9, 0.9, 0.6, 0.6}},
           Case{MNoteControllerMode::Switch, 36, {0.65, 0.65, 0.65, 0.65}},
           Case{MNoteControllerMode::SwitchAllOctaves, 0, {0.9, 0.9, 0.6, 0.6}},
       }) {
    MNoteController& record = EnableNote(mode);
    record.value.continuous.value = 0.6;
    record.maxValue.continuous.value = 0.9;
    // It differs from both 0.6 and 0.9, so a note that is ignored leaves a value that can be told
    // apart.
    m_values[0] = 0.65;
    std::vector<double> seen;
    // Two presses bring a switch back to where it began, so the next case starts from the same
    // state.
    for (const bool isOn : {true, false, true, false}) {
      Play(note, isOn);
      seen.push_back(m_values[0]);
    }
    EXPECT_EQ(seen, values) << Utf8(EnumToString(mode)) << " " << int{note};
  }
}

TEST_F(MIDIControl, NotesSetFrequencies) {
  EnableNote(MNoteControllerMode::Logarithmic);
  // No note is held yet, so there is nothing to bend and the value stays.
  Bend(1);
  EXPECT_EQ(m_values[0], 0.5);
  Bend(0);
  Play(60, true);
  // The scale has three decades from 20 Hz to 20 kHz. Note 60 gives 523.25 Hz, and log10(523.25 /
  // 20) / 3 is about 0.473.
  EXPECT_THAT(m_values[0], DoubleNear(std::log10(523.2511306 / 20) / 3, 1e-9));
  // A full bend raises the held note by one semitone, from 523.25 to 554.37 Hz.
  Bend(1);
  EXPECT_THAT(m_values[0], DoubleNear(std::log10(554.3652620 / 20) / 3, 1e-9));
  Play(60, false);
  // The key is up, so going back to 0 doesn't move the value any more.
  Bend(0);
  EXPECT_THAT(m_values[0], DoubleNear(std::log10(554.3652620 / 20) / 3, 1e-9));

  // A record of one channel doesn't hear the notes of others.
  EnableNote(MNoteControllerMode::Logarithmic).channel = 1;
  Play(60, true);
  // Comes from another channel. If it were heard, the bend below would start from note 72 instead
  // of 60.
  Play(72, true, 5);
  Bend(1);
  EXPECT_THAT(m_values[0], DoubleNear(std::log10(554.3652620 / 20) / 3, 1e-9));
  Bend(0);

  // The channel is set back to 0 because the record still has the 1 from above.
  EnableNote(MNoteControllerMode::Linear).channel = 0;
  Play(48, true);
  EXPECT_THAT(m_values[0], DoubleNear((261.6255653 - 20) / 19980, 1e-9));
  // It would be about 25088 Hz, beyond the end of the scale, so the value stops at 1.
  Play(127, true);  // above 20 kHz
  EXPECT_EQ(m_values[0], 1);
}

TEST_F(MIDIControl, FollowsTheBendOfANoteThatWasHeldBefore) {
  EnableNote(MNoteControllerMode::Logarithmic);
  // The plugin still hears this note, the note controllers don't. They get its release later
  // without the press, and that mustn't upset what they know of the next note.
  m_midi.noteControllersEnabled = false;
  Play(60, true);
  m_midi.noteControllersEnabled = true;
  Play(60, false);
  Play(72, true);
  const double value = m_values[0];
  Bend(1);
  EXPECT_GT(m_values[0], value);
}

TEST_F(MIDIControl, BendsTheNoteThatIsStillHeld) {
  EnableNote(MNoteControllerMode::Logarithmic);
  const auto send = [&](uint8_t status, uint8_t first, uint8_t second) {
    const uint8_t message[] = {status, first, second};
    m_plugin.ProcessMIDIEvent(0, message);
  };
  Play(60, true);
  // Controller 64 is the sustain pedal. While it is down the release of note 60 is held back, so
  // lifting it ends note 60 after note 72 has begun, and the bend has to follow 72.
  send(0xB0, 64, 127);
  Play(60, false);
  Play(72, true);
  send(0xB0, 64, 0);  // the pedal gives the first one free
  const double value = m_values[0];
  Bend(1);
  EXPECT_GT(m_values[0], value);
}

TEST_F(MIDIControl, StoresWhatIsNotAsInANewInstance) {
  Enable(2).controller = 7;
  Enable(3).enabled.toggle.value = false;
  EnableNote(MNoteControllerMode::Switch).note = 60;
  MXMLExchangeDocument state("State");
  m_midi.StoreControllers(state);
  // Record 2 is on with another controller, and record 3 is off but has a parameter. The others
  // are as new and aren't written.
  EXPECT_EQ(state.root.FindSubItem("Controllers")->GetSubItems().Count(), 2);

  MMIDIControl other{m_owner, m_presets};
  // Changes a record that the state doesn't mention, since loading has to set it back to its
  // defaults too.
  other.controllers[0].enabled.toggle.value = true;
  other.controllers[0].controller = 5;
  state.storing = false;
  other.StoreControllers(state);
  EXPECT_FALSE(other.controllers[0].enabled.toggle.value);
  EXPECT_EQ(other.controllers[0].controller, 1);
  EXPECT_EQ(other.controllers[3].parameterName, "P3");
  EXPECT_TRUE(other.controllers[2].enabled.toggle.value);
  EXPECT_EQ(other.controllers[2].controller, 7);
  EXPECT_EQ(other.controllers[2].parameterIndex, 2);
  EXPECT_EQ(other.noteControllers[0].mode, MNoteControllerMode::Switch);
  EXPECT_EQ(other.noteControllers[0].note, 60);
}

TEST(MController, HasAttributesOfItsOwnDefaults) {
  TestPlugin plugin;
  MModulationOwner owner{plugin};
  MController record;
  record.enabled.toggle.value = true;
  MXMLExchangeDocument stored("Controller0");
  record.Store(stored, owner);
  std::vector<std::string> attributes;
  for (const MAttribute& attribute : stored.root.GetAttributes()) {
    attributes.push_back(Utf8(attribute.name + "=" + attribute.value));
  }
  // FullRange and MaxValue are written although they are those of a new record: a missing MaxValue
  // is read as 0, as the sparse item below shows, so leaving out the 1 would change it.
  EXPECT_THAT(attributes, testing::ElementsAre("Enabled=1", "FullRange=4", "MaxValue=1", "ParameterName="));

  MXMLItem sparse;
  sparse.SetAttribute("Enabled", "1");
  record.invert.toggle.value = true;
  record.Store({false, &sparse}, owner);
  EXPECT_EQ(record.maxValue.continuous.value, 0);
  EXPECT_EQ(record.rangeMode, MRangeMode::UpOnly);
  EXPECT_FALSE(record.invert.toggle.value);

  // Where both attributes are present, Logarithmic decides, and its 0 means Linear whatever Mode
  // says.
  sparse.SetAttribute("Mode", "Switch");
  sparse.SetAttribute("Logarithmic", "0");
  MNoteController note;
  note.Store({false, &sparse}, owner);
  EXPECT_EQ(note.mode, MNoteControllerMode::Linear);
}

TEST_F(MIDIControl, AttachesAFreeController) {
  for (MController& record : m_midi.controllers) record.enabled.toggle.value = true;
  EXPECT_EQ(m_midi.Attach("P1"), 0);  // controllers were off, so none was in use
  EXPECT_EQ(m_midi.Attach("P2"), 1);
  EXPECT_EQ(m_midi.controllers[1].parameterIndex, 2);
  m_midi.controllers[0].enabled.toggle.value = false;
  m_midi.controllers[0].controller = 9;
  // The name is found regardless of case. The record that had this parameter before is taken again
  // and switched on, and it keeps its controller 9.
  EXPECT_EQ(m_midi.Attach("p1"), 0);
  EXPECT_TRUE(m_midi.controllers[0].enabled.toggle.value);
  EXPECT_EQ(m_midi.controllers[0].controller, 9);
  m_midi.controllers[0].enabled.toggle.value = false;
  EXPECT_EQ(m_midi.Attach("P3"), 2) << "an assignment that is off is kept while there are others";

  for (MController& record : m_midi.controllers) record.enabled.toggle.value = true;
  // Every record is in use now, so there is nothing to give and Attach throws.
  EXPECT_THROW(m_midi.Attach("P0"), MException);
}

TEST_F(MIDIControl, PreparesControllersForMultiParameters) {
  m_midi.controllers[2].enabled.toggle.value = true;
  const MString names[] = {"Tone", "", "Size", "Air"};
  m_midi.PrepareMultiParameterControllers(names);
  const auto& records = m_midi.controllers;
  // The first multiparameter gets controller 1 in record 0. After that each named one has the
  // record of its turn with controllers from 21 on: "Tone" record 1 with 21, "Size" record 2 with
  // 22, "Air" record 3 with 23. The empty name takes no turn, and record 2 is already on, so it is
  // left alone and "Size" gets none.
  EXPECT_EQ(records[0].parameterName, "MultiParameter 1");
  EXPECT_EQ(records[0].controller, 1);
  EXPECT_EQ(records[1].parameterName, "MultiParameter 1");
  EXPECT_EQ(records[1].controller, 21);
  EXPECT_EQ(records[2].parameterName, "");
  EXPECT_EQ(records[3].parameterName, "MultiParameter 4");
  EXPECT_EQ(records[3].controller, 23);
  EXPECT_FALSE(records[3].enabled.toggle.value);
}

}  // namespace
