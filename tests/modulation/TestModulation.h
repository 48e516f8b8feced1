// The modulators and multiparameters of a plug-in with the plain parameters "P0" to "P7", at 48 kHz.
#pragma once

#include <memory>

#include "modulation/MModulation.h"
#include "plugin/TestPlugin.h"

class TestModulation : public MModulationOwner, public MModulationView {
 public:
  static constexpr int32_t kBlock = 240;
  static constexpr double kRate = 48000;

  TestModulation() : MModulationOwner(plugin) {
    SetView(this);
    modulation->InitProcessing(kRate);
  }

  // Lets them run for a number of blocks over what stands in the buffers. While the host plays, it goes on.
  void Process(int32_t blocks = 1) {
    for (int32_t i = 0; i < blocks; ++i) {
      MLockGuard processing(&plugin.processingLock);
      modulation->PrepareBlock();
      modulation->Process(time, buffers.pointers, kBlock, 2);
      if (time.HasPosition()) time.position += kBlock / kRate * time.tempo / 60;
    }
  }
  double Get(int32_t parameter) const { return parameters->values[parameter]; }
  // The user moves a parameter.
  void Move(int32_t parameter, double value) {
    parameters->values[parameter] = value;
    modulation->RecordAutomation(parameter, value);
  }

  void TargetsReplaced(MModulationKind kind, int32_t index) override {
    if (kind == MModulationKind::Modulator && index == 0) shownTargets = lfo.targets.Count();
    if (onTargetsReplaced) onTargetsReplaced();
  }
  void ShowError(const MString& message) override { error = message; }

  TestPlugin plugin;
  TestAdapter* parameters = plugin.Add({0.5, 0.5, 0.5, 0.5, 0.5, 0.5, 0.5, 0.5});
  std::unique_ptr<MModulation> modulation = std::make_unique<MModulation>(*this);
  MLFO& lfo = modulation->modulators[0];
  MMultiParameter& multiParameter = modulation->multiParameters[0];
  MHostTimeRecord time;
  TestBuffers buffers{kBlock};
  int32_t shownTargets = 0;  // by the first modulator's editor
  std::function<void()> onTargetsReplaced;
  MString error;
};

// A modulator that drives P0 through its whole range, so that P0 shows the modulator's value.
struct TestLFO : TestModulation {
  TestLFO() {
    lfo.ChooseParameter(0, 0);
    lfo.targets[0]->enabled = true;
    for (int32_t channel = 0; channel < 2; ++channel) {
      input[channel] = &buffers(0, channel);
      sideChain[channel] = &buffers(1, channel);
    }
    lfo.SetEnabled(true);
  }
  // From 0 to 1.
  double Output() {
    Process();
    return Get(0);
  }
  void FillInput(float value) {
    for (std::vector<float>* channel : input) std::fill(channel->begin(), channel->end(), value);
  }

  std::vector<float>* input[2];
  std::vector<float>* sideChain[2];
};
