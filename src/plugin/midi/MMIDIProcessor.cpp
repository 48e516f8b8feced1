/*
 * Turns raw MIDI bytes into typed calls with a time in beats, and counts held notes so that each
 * note event tells how many remain. ProcessMIDIEvent decodes a message and hands notes to
 * ProcessNotePerform and controllers to ProcessMIDIController; notes kept by the pedal or ended
 * together leave through ReleaseHeldNote. A note's pending note-offs must not exceed its held
 * count, and a channel's total is the sum over its notes. Tempo, rate and position have to be
 * current before events arrive, as the times are computed from them.
 */
#include "plugin/midi/MMIDIProcessor.h"

#include "core/ShieldEntry.h"

namespace {

enum Status : uint8_t {
  NoteOff = 0x80,
  NoteOn = 0x90,
  KeyPressure = 0xA0,
  Controller = 0xB0,
  Program = 0xC0,
  ChannelPressure = 0xD0,
  PitchBend = 0xE0,
};

enum ControllerNumber : int32_t { Volume = 7, Pan = 10, SustainPedal = 64, AllNotesOff = 123, MonoMode = 126 };

}  // namespace

void MMIDIProcessor::ProcessNote(const MNoteEvent& event) {
  Forward(event.channel, [&](MMIDIProcessorBase& processor) { processor.ProcessNote(event); });
}

void MMIDIProcessor::ProcessNotePerform(MNoteEvent event) {
  ShieldEntry("MMIDIProcessor::ProcessNotePerform", [&] {
    int32_t& held = heldNotes[event.channel][event.note];
    int32_t& pending = pendingNoteOffs[event.channel][event.note];
    if (event.isOn) {
      ++held;
      ++heldOnChannel[event.channel];
    } else if (pending >= held) {
      return;  // the note isn't held, or the pedal alone holds it
    } else if (sustain[event.channel]) {
      // The note stays counted until the pedal rises, but the event still goes out, marked as
      // sustained. Struck and released twice under the pedal, a note has 2 held and 2 pending, and
      // a third note-off is dropped above.
      ++pending;
    } else {
      --held;
      --heldOnChannel[event.channel];
    }
    event.heldSame = held;
    event.heldOnChannel = heldOnChannel[event.channel];
    event.isSustained = sustain[event.channel];
    ProcessNote(event);
  });
}

// Needs a held count above 0, which the callers check or ensure. The event is a note-off with
// velocity 0 and not sustained.
void MMIDIProcessor::ReleaseHeldNote(int32_t offset, double position, int32_t channel, int32_t note) {
  MNoteEvent event;
  event.offset = offset;
  event.position = position;
  event.channel = static_cast<uint8_t>(channel);
  event.note = static_cast<uint8_t>(note);
  event.heldSame = --heldNotes[channel][note];
  event.heldOnChannel = --heldOnChannel[channel];
  ProcessNote(event);
}

void MMIDIProcessor::ProcessAllNotesOff(int32_t offset, double position) {
  ShieldEntry("MMIDIProcessor::ProcessAllNotesOff", [&] {
    MMIDIProcessorBase::ProcessAllNotesOff(offset, position);
    for (int32_t channel = 0; channel < kChannels; ++channel) {
      for (int32_t note = 0; note < kNotes; ++note) {
        // Cleared first, or a later pedal release would take the counts below zero.
        pendingNoteOffs[channel][note] = 0;
        while (heldNotes[channel][note] > 0) ReleaseHeldNote(offset, position, channel, note);
      }
    }
  });
}

bool MMIDIProcessor::ProcessMIDIController(int32_t offset, double position, int32_t channel, int32_t controller,
                                           double value) {
  return ShieldEntry("MMIDIProcessor::ProcessMIDIController", false, [&] {
    MMIDIProcessorBase::ProcessMIDIController(offset, position, channel, controller, value);
    switch (controller) {
      case Volume: ProcessVolume(offset, position, channel, value); return true;
      case Pan: ProcessPan(offset, position, channel, value * 2 - 1); return true;
      case SustainPedal:
        // From 0..127 the pedal is down at 64 (0.504) and up at 63 (0.496). The loop below runs
        // only when it is up.
        sustain[channel] = value >= 0.5;
        for (int32_t note = 0; note < kNotes && !sustain[channel]; ++note) {
          for (int32_t& pending = pendingNoteOffs[channel][note]; pending > 0;) {
            // Lowered before the release, so that pending stays within held while the event is
            // being handled.
            --pending;
            ReleaseHeldNote(offset, position, channel, note);
          }
        }
        return true;
      case AllNotesOff: ProcessAllNotesOff(offset, position); return true;
      case MonoMode: ProcessMonoMode(offset, position, channel); return true;
      default: return false;
    }
  });
}

bool MMIDIProcessor::ProcessMIDIEvent(int32_t offset, const uint8_t* message) {
  return ShieldEntry("MMIDIProcessor::ProcessMIDIEvent", false, [&] {
    const uint8_t status = message[0] & 0xF0;
    if (status < NoteOff || status > PitchBend) return false;

    if (offset > 0) --offset;
    // At 120 beats per minute and a rate of 44100, offset 22050 lies one beat after the position.
    const double time = offset * tempo / (processingRate * 60) + position;
    const int32_t channel = message[0] & 0x0F;
    const int32_t first = message[1] & 0x7F;
    switch (status) {
      case Program: ProcessProgramChange(offset, time, channel, first); return false;
      case ChannelPressure: ProcessAftertouch(offset, time, channel, -1, first / 127.0); return true;
    }
    // Read only now, because program change and channel pressure have no third byte.
    const int32_t second = message[2] & 0x7F;
    switch (status) {
      case KeyPressure: ProcessAftertouch(offset, time, channel, first, second / 127.0); return true;
      case Controller: return ProcessMIDIController(offset, time, channel, first, second / 127.0);
      // Two 7-bit halves, the low one first, make 0..16383, spread over -1..1. The centre, 8192,
      // gives about 0.00006 rather than exactly 0.
      case PitchBend: ProcessPitchBend(offset, time, channel, (first + 128 * second) * 2 / 16383.0 - 1); return true;
    }
    MNoteEvent event;
    event.offset = offset;
    event.position = time;
    event.channel = static_cast<uint8_t>(channel);
    event.note = static_cast<uint8_t>(first);
    event.velocity = (second > 0 ? second - 1 : 0) / 127.0;
    // In MIDI a note-on with velocity 0 is a note-off.
    event.isOn = status == NoteOn && second > 0;
    ProcessNotePerform(event);
    return true;
  });
}

// Leaves the held counts alone; the message goes nowhere unless GenerateMIDIEvent is overridden.
// The velocity is cut to a whole number, so 0.5 becomes 63.
void MMIDIProcessor::GenerateNote(int32_t offset, int32_t channel, int32_t note, double velocity, bool on) {
  const uint8_t message[4] = {static_cast<uint8_t>((on ? NoteOn : NoteOff) | channel), static_cast<uint8_t>(note),
                              static_cast<uint8_t>(velocity * 127), 1};
  GenerateMIDIEvent(offset, message);
}
