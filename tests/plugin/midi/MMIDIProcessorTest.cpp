/*
 * Feeds raw MIDI bytes to MMIDIProcessor and MMIDIResetProcessor and checks what they make of
 * them. Send hands the bytes to ProcessMIDIEvent, and the overridden callbacks of Listener keep
 * what comes out, for the test to read afterwards. Held notes, pedals and controller values stay
 * in the processor from one message to the next, so the order of the messages within a test
 * matters. The reset tests append a Resetter to a Listener, count its resets, and send its
 * settings through an XML document and back.
 */
#include <gmock/gmock.h>

#include "io/xml/MXMLExchangeDocument.h"
#include "plugin/midi/MMIDIProcessor.h"
#include "plugin/midi/MMIDIResetProcessor.h"

namespace {

using testing::ElementsAre;

// Notes what it is told.
struct Listener : MMIDIProcessor {
  // Records first and then calls the base class, so that overriding the callback doesn't cut off
  // what the base does with a note.
  void ProcessNote(const MNoteEvent& event) override {
    notes.push_back(event);
    MMIDIProcessor::ProcessNote(event);
  }
  void ProcessAftertouch(int32_t, double, int32_t, int32_t note, double value) override {
    pressures.emplace_back(note, value);
  }
  // Reads four bytes, so the generator has to supply that many, although a note message has only
  // three.
  void GenerateMIDIEvent(int32_t, const uint8_t* message) override { generated.assign(message, message + 4); }

  bool Send(uint8_t status, uint8_t first, uint8_t second = 0, int32_t offset = 0) {
    const uint8_t message[] = {status, first, second};
    return ProcessMIDIEvent(offset, message);
  }
  // Leaves the list empty, so that the indices in the checks that follow start at 0 again.
  std::vector<MNoteEvent> TakeNotes() { return std::exchange(notes, {}); }

  std::vector<MNoteEvent> notes;
  std::vector<std::pair<int32_t, double>> pressures;
  std::vector<int> generated;
};

TEST(MMIDIProcessor, DecodesMessages) {
  Listener midi;
  midi.position = 8;
  // The low half of the status is the channel, counted from 0. At 44100 samples a second, the
  // reported offset of 22050 is one beat, hence position 8 + 1 = 9.
  EXPECT_TRUE(midi.Send(0x91, 60, 127, 22051));
  const MNoteEvent note = midi.TakeNotes().at(0);
  EXPECT_EQ(note.offset, 22050);  // a sample earlier
  EXPECT_EQ(note.position, 9);    // half a second at 120 beats per minute
  EXPECT_EQ(note.channel, 1);
  EXPECT_EQ(note.note, 60);
  EXPECT_EQ(note.velocity, 126 / 127.0);
  EXPECT_TRUE(note.isOn);
  EXPECT_EQ(note.heldSame, 1);
  EXPECT_EQ(note.heldOnChannel, 1);

  // The first data byte holds the low seven bits, the second the high ones. The full range 0 to
  // 16383 maps to -1 to 1, so the centre 8192 lands at about 0.00006, which is why that check has
  // a tolerance.
  EXPECT_TRUE(midi.Send(0xE0, 0x7F, 0x7F));
  EXPECT_EQ(midi.pitchBend, 1);
  EXPECT_TRUE(midi.Send(0xE0, 0, 0));
  EXPECT_EQ(midi.pitchBend, -1);
  EXPECT_TRUE(midi.Send(0xE0, 0, 0x40));
  EXPECT_NEAR(midi.pitchBend, 0, 1e-4);
  EXPECT_TRUE(midi.Send(0xB0, 7, 127));
  EXPECT_EQ(midi.volume, 1);
  EXPECT_TRUE(midi.Send(0xB0, 10, 0));
  EXPECT_EQ(midi.pan, -1);
  EXPECT_FALSE(midi.Send(0xB0, 11, 127));
  // Pressure on a single key names its note, pressure on the whole channel reports -1 instead.
  EXPECT_TRUE(midi.Send(0xA0, 64, 127));
  EXPECT_TRUE(midi.Send(0xD0, 127));
  EXPECT_THAT(midi.pressures, ElementsAre(testing::Pair(64, 1.0), testing::Pair(-1, 1.0)));
  // A program change, a clock, the start of a system exclusive message and a byte without the
  // status bit: the false result says that none of them was used.
  for (const int status : {0xC0, 0xF8, 0xF0, 0x40}) EXPECT_FALSE(midi.Send(static_cast<uint8_t>(status), 1, 1));
}

TEST(MMIDIProcessor, CountsHeldNotes) {
  Listener midi;
  // A note on with velocity 0 means note off in MIDI, and an off for a note that isn't held is not
  // reported.
  midi.Send(0x90, 64, 0);  // not held
  EXPECT_TRUE(midi.notes.empty());
  midi.Send(0x90, 64, 100);
  midi.Send(0x90, 64, 100);
  midi.Send(0x90, 65, 100);
  // The counts are of presses, not of different keys: 64 twice and 65 once make three on the
  // channel.
  EXPECT_EQ(midi.notes[1].heldSame, 2);
  EXPECT_EQ(midi.notes[2].heldOnChannel, 3);
  midi.TakeNotes();
  midi.Send(0x80, 64, 0);
  midi.Send(0x93, 1, 1);
  EXPECT_EQ(midi.notes[0].heldSame, 1);
  EXPECT_FALSE(midi.notes[0].isOn);
  midi.TakeNotes();

  // Sent on channel 0, but it also ends the note on channel 3: 64, 65 and that one make three
  // events. After the second, channel 0 holds nothing.
  midi.Send(0xB0, 123, 0);
  EXPECT_EQ(midi.notes.size(), 3u);
  for (const MNoteEvent& note : midi.notes) EXPECT_FALSE(note.isOn);
  EXPECT_EQ(midi.notes[1].heldOnChannel, 0);
  midi.TakeNotes();
  midi.Send(0x80, 64, 0);
  EXPECT_TRUE(midi.notes.empty());
}

TEST(MMIDIProcessor, HoldsNotesWithThePedalOfTheirChannel) {
  Listener midi;
  for (const uint8_t channel : {0, 1}) {
    midi.Send(0xB0 | channel, 64, 127);
    midi.Send(0x90 | channel, 60, 100);
    // With the pedal down, the first release is reported as sustained and the note still counts as
    // held. The second one finds nothing left to release and is not reported, which leaves two
    // events for each channel.
    midi.Send(0x80 | channel, 60, 0);
    midi.Send(0x80 | channel, 60, 0);  // some keyboards say it twice
  }
  EXPECT_EQ(midi.notes.size(), 4u);
  EXPECT_EQ(midi.notes[1].heldSame, 1);
  EXPECT_TRUE(midi.notes[1].isSustained);
  midi.TakeNotes();

  // Only now does the note of channel 0 really end. The one on channel 1 waits for its own pedal.
  midi.Send(0xB0, 64, 0);
  ASSERT_EQ(midi.notes.size(), 1u);
  EXPECT_EQ(midi.notes[0].channel, 0);
  EXPECT_EQ(midi.notes[0].heldSame, 0);
  EXPECT_EQ(midi.notes[0].heldOnChannel, 0);
  midi.TakeNotes();
  midi.Send(0xB1, 64, 0);
  EXPECT_EQ(midi.TakeNotes().size(), 1u);

  // With the pedal up, a release ends the note at once and leaves nothing behind from before.
  midi.Send(0x90, 60, 100);
  midi.Send(0x80, 60, 0);
  EXPECT_EQ(midi.notes.size(), 2u);
}

TEST(MMIDIProcessor, PassesCallsOnToThoseThatTakeTheChannel) {
  Listener midi, all, second, disabled;
  // One bit for each channel, so this listener takes channel 1 alone.
  second.channelMask = 1 << 1;
  const bool off = false;
  disabled.enableFlag = &off;
  for (Listener* listener : {&all, &second, &disabled}) midi.subProcessors.Append(listener);
  midi.Send(0x90, 60, 100);
  midi.Send(0x91, 60, 100);
  midi.Send(0xB0, 7, 0);
  EXPECT_EQ(all.notes.size(), 2u);
  EXPECT_EQ(second.notes.size(), 1u);
  EXPECT_EQ(disabled.notes.size(), 0u);
  EXPECT_EQ(all.volume, 0);
  // The volume message went to channel 0, which this listener doesn't take, so it still has the
  // value it began with.
  EXPECT_EQ(second.volume, 0.5);
}

TEST(MMIDIProcessor, GeneratesNotes) {
  Listener midi;
  midi.GenerateNote(0, 2, 64, 1.0, true);
  EXPECT_THAT(midi.generated, ElementsAre(0x92, 0x40, 0x7F, 0x01));
  midi.GenerateNote(0, 2, 64, 0.5, false);
  // 0.5 * 127 = 63.5 is cut down to 63. A release keeps its velocity and has a status of its own,
  // 0x80 plus the channel.
  EXPECT_THAT(midi.generated, ElementsAre(0x82, 0x40, 63, 0x01));
}

struct Resetter : MMIDIResetProcessor {
  void Reset() override { ++resets; }
  int resets = 0;
};

TEST(MMIDIResetProcessor, ResetsForTheNotesOfItsSettings) {
  struct Case {
    const char* name;
    void (*set)(Resetter&);
    int resets;  // for the notes below
  };
  // The notes below are 60 (soft), 61 (loud) and 62 (soft, on the second channel), and 61 begins
  // while 60 is held. So only 60 and 62 are first notes, and only the releases of 61 and 62 leave
  // nothing held. The channel setting counts from 1: 2 picks status 0x91.
  const Case cases[] = {
      {"off", [](Resetter& r) { r.enabled = false; }, 0},
      {"every note on", [](Resetter&) {}, 3},
      {"first note on", [](Resetter& r) { r.onlyFirstNoteOn = true; }, 2},
      {"note off too", [](Resetter& r) { r.onNoteOff = true; }, 6},
      {"last note off", [](Resetter& r) { r.onNoteOn = false, r.onNoteOff = r.onlyLastNoteOff = true; }, 2},
      {"high notes", [](Resetter& r) { r.minimumNote = 61; }, 2},
      {"low notes", [](Resetter& r) { r.maximumNote = 60; }, 1},
      {"loud notes", [](Resetter& r) { r.minimumVelocity = 0.5; }, 1},
      {"soft notes", [](Resetter& r) { r.maximumVelocity = 0.5; }, 2},
      {"one channel", [](Resetter& r) { r.channel = 2; }, 1},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    Listener midi;
    Resetter resetter;
    resetter.enabled = true;
    c.set(resetter);
    midi.subProcessors.Append(&resetter);
    midi.Send(0x90, 60, 10);
    midi.Send(0x90, 61, 127);
    midi.Send(0x80, 60, 0);
    midi.Send(0x80, 61, 0);
    midi.Send(0x91, 62, 10);
    midi.Send(0x81, 62, 0);
    EXPECT_EQ(resetter.resets, c.resets);
  }
}

TEST(MMIDIResetProcessor, StoresWhatDiffersFromItsDefaults) {
  Resetter resetter, loaded;
  MXMLExchangeDocument document("MIDIReset");
  resetter.Store(document);
  EXPECT_TRUE(document.root.GetAttributes().IsEmpty());

  resetter.enabled = true;
  resetter.onNoteOn = false;
  resetter.minimumVelocity = 0.25;
  resetter.maximumNote = 60;
  resetter.phase = 0.5;
  resetter.Store(document);
  // One attribute for each of the five settings changed above.
  EXPECT_EQ(document.root.GetAttributes().Count(), 5);
  // The document has no channel, so loading has to put this back to the default 0 instead of
  // leaving the 3.
  loaded.channel = 3;
  // The same Store call reads or writes, depending on this flag.
  document.storing = false;
  loaded.Store(document);
  EXPECT_TRUE(loaded.enabled);
  EXPECT_FALSE(loaded.onNoteOn);
  EXPECT_EQ(loaded.minimumVelocity, 0.25);
  EXPECT_EQ(loaded.maximumNote, 60);
  EXPECT_EQ(loaded.phase, 0.5);
  EXPECT_EQ(loaded.channel, 0);
}

}  // namespace
