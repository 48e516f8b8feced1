// What most sources of a modulator have in common. What they find, from 0 to 1, either moves the modulator itself or is
// a place in the wave; and the running wave may be mixed in.
#pragma once

#include "core/threading/MShared.h"
#include "plugin/effect/MPluginParameter.h"

class MSignalGenerator;
struct MXMLExchange;

struct MLFOProjection {
  explicit MLFOProjection(const char* source);

  MPluginParameter lfoModulation;  // how much of the running wave is mixed in
  MShared<bool> project = false;
  MPluginParameter phase;         // the place in the wave for 0, in cycles
  MPluginParameter intervalSize;  // from there to the place for 1

  void Store(const MXMLExchange& exchange);

  // From -1 to 1. `wave` is where that is.
  double GetOutput(double found, double wave, const MSignalGenerator& generator) const;
};
