// Decodes a host's MIDI messages into the typed calls, and keeps what they leave behind: the held notes, the pedal and
// the host's time. Runs where the host delivers its events, before the block; nothing here is locked.
#pragma once

#include "plugin/midi/MMIDIProcessorBase.h"

struct MMIDIState {
  static constexpr int32_t kChannels = 17;  // hosts use the first 16
  static constexpr int32_t kNotes = 128;

  double tempo = 120.0;   // beats per minute
  double position = 0.0;  // of the block, or of the part of it being processed, in beats
  double barStart = 0.0;
  int32_t numerator = 4;
  int32_t denominator = 4;
  double processingRate = 44100.0;  // the sample rate times the upsampling factor
  double cycleStart = -1.0;
  double cycleEnd = -1.0;
  bool sustain[kChannels] = {};
  int32_t pendingNoteOffs[kChannels][kNotes] = {};  // held back by the pedal
  int32_t heldNotes[kChannels][kNotes] = {};
  int32_t heldOnChannel[kChannels] = {};
};

class MMIDIProcessor : public MMIDIProcessorBase, public MMIDIState {
 public:
  void ProcessNote(const MNoteEvent& event) override;
  void ProcessAllNotesOff(int32_t offset, double position) override;
  bool ProcessMIDIController(int32_t offset, double position, int32_t channel, int32_t controller,
                             double value) override;

  // One message of up to 3 bytes; false when it was not understood.
  virtual bool ProcessMIDIEvent(int32_t offset, const uint8_t* message);
  virtual void GenerateNote(int32_t offset, int32_t channel, int32_t note, double velocity, bool on);
  virtual void GenerateMIDIEvent(int32_t /*offset*/, const uint8_t* /*message*/) {}

  // Counts the held notes, holds note-offs back while the pedal is down, and calls ProcessNote.
  void ProcessNotePerform(MNoteEvent event);

 private:
  void ReleaseHeldNote(int32_t offset, double position, int32_t channel, int32_t note);
};
