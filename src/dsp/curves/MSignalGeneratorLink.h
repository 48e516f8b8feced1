// Which generator a viewer or an editor shows: one that exists, which it then edits in place, or a new one of its own.
#pragma once

#include <memory>

#include "dsp/curves/MSignalGenerator.h"

struct MSignalGeneratorLink {
  MSignalGenerator* target = nullptr;                 // null or `local`: a generator of its own
  std::unique_ptr<MSignalGenerator> local = nullptr;  // only when it is in use
  bool linked = false;                                // starts its own generator as a copy of the given one

  // Takes over what a caller asks for.
  void Attach(const MSignalGeneratorLink& given) {
    linked = given.linked;
    if (given.target && given.target != given.local.get()) {
      target = given.target;
      local.reset();
      return;
    }
    local = std::make_unique<MSignalGenerator>();
    if (linked && given.local) local->CopyFrom(*given.local);
    target = local.get();
  }
};
