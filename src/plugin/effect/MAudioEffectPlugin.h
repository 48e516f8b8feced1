// An effect that processes audio. Process runs on the audio thread; the others on the host's.
#pragma once

#include "plugin/MHostTimeRecord.h"
#include "plugin/effect/MPlugin.h"

class MAudioEffectPlugin : public MPlugin {
 public:
  intptr_t Dispatch(int32_t command, const MPluginArguments& arguments) override;

  // Actualise and SettleParameters follow.
  virtual int32_t InitProcessing(int32_t channels, double sampleRate) = 0;
  // The part of a new set-up that takes long, and that blocks can do without meanwhile: no lock is held.
  virtual void InitAnalysis() {}
  // The part that must run on the user-interface thread.
  virtual void InitProcessingGUI() {}
  // Channel pointers stand in groups of 8: the main input from 0, the side-chain from 8.
  virtual void Process(const MHostTimeRecord* time, float** inputs, float** outputs, int32_t count) = 0;
  // What its filters remember. Audio thread; it allocates nothing.
  virtual void ForgetAudio() {}
  // Refreshes the effect's graphs while an editor is open.
  virtual void ProcessUpdate() {}
  // The host shows the editor, or has closed it. Its controls stay for the next time.
  virtual void SetEditorOpened(bool /*opened*/) {}
  virtual int32_t GetProcessingLatency() { return 0; }  // in samples
  // In samples. The host also gives Process no longer blocks than this.
  virtual int32_t GetTailSize() { return 0; }
  // For the effect to define.
  virtual void Command104(int32_t) {}

 protected:
  // Applies a parameter in decibels, which moves smoothly from what it was in the last block. Another parameter may
  // tell how much of it, from 0 to 1. Inputs and outputs may be the same.
  static void ApplyGain(MPluginParameter& gain, float* const* inputs, float* const* outputs, int32_t channels,
                        int32_t count, MPluginParameter* share = nullptr);
};
