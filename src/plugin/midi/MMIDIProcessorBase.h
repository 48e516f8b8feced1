// The typed MIDI calls. A processor passes each on to its sub-processors that take the channel.
#pragma once

#include <cstdint>

#include "core/containers/MList.h"

// A note that began or ended.
struct MNoteEvent {
  int32_t offset = 0;     // in samples from the start of the block
  double position = 0.0;  // in beats
  uint8_t channel = 0;    // from 0
  uint8_t note = 0;
  double velocity = 0.0;  // 0..1
  bool isOn = false;
  int32_t heldSame = 0;       // how often this note is held on its channel after the event
  int32_t heldOnChannel = 0;  // how many notes are held on the channel after the event
  bool isSustained = false;
};

class MMIDIProcessorBase {
 public:
  virtual ~MMIDIProcessorBase() = default;

  virtual void ProcessNote(const MNoteEvent& event) = 0;
  virtual void ProcessAllNotesOff(int32_t offset, double position);
  virtual void ProcessMonoMode(int32_t offset, double position, int32_t channel);
  // Note -1 stands for the pressure of the whole channel.
  virtual void ProcessAftertouch(int32_t offset, double position, int32_t channel, int32_t note, double value);
  virtual void ProcessProgramChange(int32_t offset, double position, int32_t channel, int32_t program);
  virtual void ProcessVolume(int32_t offset, double position, int32_t channel, double value);
  virtual void ProcessPan(int32_t offset, double position, int32_t channel, double value);
  virtual void ProcessPitchBend(int32_t offset, double position, int32_t channel, double value);
  // True when somebody took the controller.
  virtual bool ProcessMIDIController(int32_t offset, double position, int32_t channel, int32_t controller,
                                     double value);

  double volume = 0.5;
  double pan = 0.0;
  double pitchBend = 0.0;
  MList<MMIDIProcessorBase*> subProcessors;  // not owned
  int32_t channelMask = -1;                  // bit c: takes the calls for channel c
  const bool* enableFlag = nullptr;          // when set, takes calls only while it is true

 protected:
  // Whether a call for this channel reaches the processor.
  bool Takes(int32_t channel) const { return (!enableFlag || *enableFlag) && (channelMask >> (channel & 31) & 1); }
  template <class Call>
  void Forward(int32_t channel, Call call) {
    for (MMIDIProcessorBase* processor : subProcessors) {
      if (processor->Takes(channel)) call(*processor);
    }
  }
};
