// Restarts its owner, a modulator, when a note begins or ends: the settings say which notes count.
#pragma once

#include "plugin/midi/MMIDIProcessorBase.h"

struct MXMLExchange;

class MMIDIResetProcessor : public MMIDIProcessorBase {
 public:
  void ProcessNote(const MNoteEvent& event) override;
  void Store(const MXMLExchange& exchange);

  bool enabled = false;
  bool onNoteOn = true;
  bool onlyFirstNoteOn = false;  // the first of the notes that are held together
  bool onNoteOff = false;
  bool onlyLastNoteOff = false;
  double minimumVelocity = 0.0;
  double maximumVelocity = 1.0;
  int32_t minimumNote = 0;
  int32_t maximumNote = 127;
  int32_t channel = 0;  // from 1; 0 stands for all
  double phase = 0.0;   // where the owner starts again

 protected:
  virtual void Reset() = 0;

 private:
  bool Matches(const MNoteEvent& event) const;
};
