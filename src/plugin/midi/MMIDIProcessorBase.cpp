/*
 * Passes typed MIDI calls down a tree of processors, so that one call at the top reaches the
 * sub-processors whose channel mask and enable flag let it in. Volume, pan and pitch bend are also
 * remembered here, one value for all channels, and set before the call goes on.
 */
#include "plugin/midi/MMIDIProcessorBase.h"

// Ignores mask and enable flag, so a sub-processor that was switched off while notes were held
// still hears of it.
void MMIDIProcessorBase::ProcessAllNotesOff(int32_t offset, double position) {
  for (MMIDIProcessorBase* processor : subProcessors) processor->ProcessAllNotesOff(offset, position);
}

void MMIDIProcessorBase::ProcessMonoMode(int32_t offset, double position, int32_t channel) {
  Forward(channel, [&](MMIDIProcessorBase& processor) { processor.ProcessMonoMode(offset, position, channel); });
  // Virtual, so a derived class also releases the notes it counts, on all channels and not just
  // this one.
  ProcessAllNotesOff(offset, position);
}

void MMIDIProcessorBase::ProcessAftertouch(int32_t offset, double position, int32_t channel, int32_t note,
                                           double value) {
  Forward(channel,
          [&](MMIDIProcessorBase& processor) { processor.ProcessAftertouch(offset, position, channel, note, value); });
}

void MMIDIProcessorBase::ProcessProgramChange(int32_t offset, double position, int32_t channel, int32_t program) {
  Forward(channel,
          [&](MMIDIProcessorBase& processor) { processor.ProcessProgramChange(offset, position, channel, program); });
}

void MMIDIProcessorBase::ProcessVolume(int32_t offset, double position, int32_t channel, double value) {
  volume = value;
  Forward(channel, [&](MMIDIProcessorBase& processor) { processor.ProcessVolume(offset, position, channel, value); });
}

void MMIDIProcessorBase::ProcessPan(int32_t offset, double position, int32_t channel, double value) {
  pan = value;
  Forward(channel, [&](MMIDIProcessorBase& processor) { processor.ProcessPan(offset, position, channel, value); });
}

void MMIDIProcessorBase::ProcessPitchBend(int32_t offset, double position, int32_t channel, double value) {
  pitchBend = value;
  Forward(channel,
          [&](MMIDIProcessorBase& processor) { processor.ProcessPitchBend(offset, position, channel, value); });
}

bool MMIDIProcessorBase::ProcessMIDIController(int32_t offset, double position, int32_t channel, int32_t controller,
                                               double value) {
  bool isTaken = false;
  Forward(channel, [&](MMIDIProcessorBase& processor) {
    // With |= the call is made even after another has taken the controller; || would skip the
    // rest.
    isTaken |= processor.ProcessMIDIController(offset, position, channel, controller, value);
  });
  return isTaken;
}
