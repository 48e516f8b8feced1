/*
 * Watches the notes that pass through and calls Reset when one meets the chosen conditions. The
 * settings are saved and loaded by one function, which brings loaded ones into range.
 */
#include "plugin/midi/MMIDIResetProcessor.h"

#include <algorithm>

#include "io/xml/MXMLExchange.h"

void MMIDIResetProcessor::ProcessNote(const MNoteEvent& event) {
  Forward(event.channel, [&](MMIDIProcessorBase& processor) { processor.ProcessNote(event); });
  // Comes after the forwarding, so sub-processors get the note before the reset.
  if (enabled && Matches(event)) Reset();
}

bool MMIDIResetProcessor::Matches(const MNoteEvent& event) const {
  // The count is taken after the event: the first note-on has 1, the last note-off 0. A note-off
  // under the pedal doesn't lower it.
  const bool isWanted = event.isOn ? onNoteOn && (!onlyFirstNoteOn || event.heldOnChannel <= 1)
                                   : onNoteOff && (!onlyLastNoteOff || event.heldOnChannel <= 0);
  return isWanted && event.note >= minimumNote && event.note <= maximumNote &&
         (channel <= 0 || channel == event.channel + 1) &&  //
         event.velocity >= minimumVelocity - 1e-20 && event.velocity <= maximumVelocity + 1e-20;
}

void MMIDIResetProcessor::Store(const MXMLExchange& exchange) {
  exchange.ExchangeUnlessDefault("Enabled", enabled, false);
  exchange.ExchangeUnlessDefault("NoteOn", onNoteOn, true);
  exchange.ExchangeUnlessDefault("NoteOnOnlyFirst", onlyFirstNoteOn, false);
  exchange.ExchangeUnlessDefault("NoteOff", onNoteOff, false);
  exchange.ExchangeUnlessDefault("NoteOffOnlyLast", onlyLastNoteOff, false);
  exchange.ExchangeUnlessDefault("MinVelocity", minimumVelocity, 0.0);
  exchange.ExchangeUnlessDefault("MaxVelocity", maximumVelocity, 1.0);
  exchange.ExchangeUnlessDefault("MinNote", minimumNote, 0);
  exchange.ExchangeUnlessDefault("MaxNote", maximumNote, 127);
  exchange.ExchangeUnlessDefault("Channel", channel, 0);
  exchange.ExchangeUnlessDefault("Phase", phase, 0.0);
  // Only loaded values need the limits. A minimum above its maximum is kept and matches nothing.
  if (exchange.storing) return;
  for (double* fraction : {&minimumVelocity, &maximumVelocity, &phase}) *fraction = std::clamp(*fraction, 0.0, 1.0);
  for (int32_t* note : {&minimumNote, &maximumNote}) *note = std::clamp(*note, 0, 127);
}
