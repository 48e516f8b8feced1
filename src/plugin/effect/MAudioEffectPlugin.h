// An effect that processes audio. Process runs on the audio thread; the others on the host's.
#pragma once

#include "plugin/MHostTimeRecord.h"
#include "plugin/effect/MPlugin.h"

class MAudioEffectPlugin : public MPlugin {
 public:
  intptr_t Dispatch(int32_t opcode, MPluginArguments* arguments) override;

  virtual int32_t InitProcessing(int32_t channels, double sampleRate) = 0;
  // The part of a new set-up that must run on the user-interface thread.
  virtual void InitProcessingGUI() {}
  // Channel pointers stand in groups of 8: the main input from 0, the side-chain from 8.
  virtual void Process(const MHostTimeRecord* time, float** inputs, float** outputs, int32_t count) = 0;
  // Refreshes the effect's graphs while an editor is open.
  virtual void ProcessUpdate() {}
  virtual int32_t Command102() { return 0; }
  virtual int32_t GetProcessingLatency() { return 0; }  // in samples
  virtual int32_t GetTailSize() { return 0; }           // in samples
  virtual void Command104(intptr_t) {}

  int32_t largestBlock = 0;  // of one Process call; below 1 the tail length serves
};
