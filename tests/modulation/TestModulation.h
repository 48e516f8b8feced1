// The modulators and multiparameters of a plug-in with plain parameters "P0" to "P7", at 48 kHz.
#pragma once

#include <memory>

#include "modulation/MModulation.h"
#include "plugin/TestPlugin.h"

struct TestModulation {
  TestModulation() { modulation->InitProcessing(48000); }

  // Lets them run for a number of blocks. The input is what stands in the channels.
  void Process(int32_t blocks = 1) {
    for (int32_t i = 0; i < blocks; ++i) {
      modulation->PrepareBlock();
      modulation->Process(time, buffers.pointers, kBlock, 2);
      if (time.position >= 0) time.position += kBlock / 48000.0 * time.tempo / 60;
    }
  }

  static constexpr int32_t kBlock = 240;

  TestPlugin plugin;
  TestAdapter* parameters = plugin.Add({0.5, 0.5, 0.5, 0.5, 0.5, 0.5, 0.5, 0.5});
  MModulationOwner owner{plugin};
  std::unique_ptr<MModulation> modulation = std::make_unique<MModulation>(owner);
  MLFO& lfo = modulation->modulators[0];
  MMultiParameter& multiParameter = modulation->multiParameters[0];
  MHostTimeRecord time;
  TestBuffers buffers{kBlock};
};
