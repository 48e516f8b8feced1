// Lets a modulator run in time with the host: turns the host's tempo and place in the song into the modulator's speed
// and phase. What the user sets are four parameters, which the modulator publishes among its own.
#pragma once

#include "core/events/MEvent.h"
#include "core/events/MEventParams.h"
#include "plugin/MHostTimeRecord.h"
#include "plugin/effect/MPluginParameter.h"

class MAudioPluginHostSync : public MEventTarget {
 public:
  // Defines the parameters; the suffix makes their identifiers unique. The shorter names call each length by half of
  // what it is otherwise called.
  void Setup(const MString& idSuffix, bool hasShorterNames = false);

  // Takes over changes of the length and the type.
  virtual void UpdateLength();
  virtual double GetPhaseOffset() { return phase.continuous.value; }

  // Audio thread. While the host doesn't play, the phase stays as it is; while this is off, both do.
  void Compute(const MHostTimeRecord& time, double* modulatorPhase, double* cyclesPerSample, double sampleRate);

  bool enabled = false;  // switched by the group
  MPluginParameter group;
  MPluginParameter length;
  MPluginParameter type;
  MPluginParameter phase;
  MEvent<MOnNotifyParams> changed;  // after every change of these

 private:
  double m_cycles = 0.0;  // in a whole note
};
