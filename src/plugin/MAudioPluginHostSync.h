// Lets a modulator run in time with the host: turns the host's tempo and place in the song into the modulator's speed
// and phase. What the user sets are four parameters, which the modulator publishes among its own.
#pragma once

#include "core/threading/MShared.h"
#include "plugin/MHostTimeRecord.h"
#include "plugin/effect/MPluginParameter.h"

struct MXMLExchange;

class MAudioPluginHostSync {
 public:
  // Defines the parameters; the suffix makes their identifiers unique. The shorter names call each length by half of
  // what it is otherwise called.
  void Setup(const MString& idSuffix, bool hasShorterNames = false);
  void Store(const MXMLExchange& exchange);

  // Audio thread. While the host has no position, the phase stays as it is; while this is off, both do.
  void Compute(const MHostTimeRecord& time, double* modulatorPhase, double* cyclesPerSample, double sampleRate) const;

  MShared<bool> enabled = false;  // switched by the group
  MPluginParameter group;
  MPluginParameter length;
  MPluginParameter type;
  MPluginParameter phase;

 private:
  double GetCycles() const;  // in a whole note
};
