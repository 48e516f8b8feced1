// An effect with a parameter of every kind. It applies its gain, and counts what it is told.
#pragma once

#include <vector>

#include "io/xml/MXMLExchange.h"
#include "plugin/effect/MAudioEffectPlugin.h"
#include "values/textcallbacks.h"

class TestEffect : public MAudioEffectPlugin {
 public:
  // Four items lie a third apart in the host's range, so "Tube" is 3 / 3 = 1.
  static constexpr const char* kShapes[] = {"Soft", "Hard", "Tape", "Tube"};

  TestEffect() {
    ++alive;
    gain.DefineContinuous("Input gain", "Gain", "", -24, 24, 0, "{+0.2} dB");
    gain.isGain = true;
    attack.DefineContinuous("Attack", "Attack 1", "", 0, 100, 25, TextCallbackTimeMS);
    attack.continuous.curve = MPluginParameter::Squared;
    // The group's switch has no value of its own: it reads and writes isShaping through this
    // pointer.
    section.DefineGroup("Shaper", "Shaper", "", &isShaping);
    shape.DefineList("Shape", "Shape 1", "", kShapes, 1);
    steps.DefineInteger("Steps", "Steps", "", 0, 10, 5);
    // A change of this one is told through ParameterChanged but leaves actualisePending unset.
    steps.needsActualise = false;
    // Shape has the group's name in its ID, Steps and Bypass don't.
    steps.endsGroup = true;
    bypass.DefineSwitch("Bypass", "Bypass", "", false);
    // The order gives the numbers 0 to 5 that the tests and the panel's enum count on. The block
    // keeps pointers to members, so it is of use only while the effect lives.
    for (MPluginParameter* parameter : {&gain, &attack, &section, &shape, &steps, &bypass}) {
      parameterBlock.parameters.Append(parameter);
    }
  }
  ~TestEffect() override { --alive; }

  int32_t InitProcessing(int32_t newChannels, double rate) override {
    channels = newChannels;
    sampleRate = rate;
    return 0;
  }
  void Process(const MHostTimeRecord*, float** inputs, float** outputs, int32_t count) override {
    // The channel count comes from InitProcessing and is 0 until then, so that call has to be
    // first.
    ApplyGain(gain, inputs, outputs, channels, count);
  }
  int32_t GetTailSize() override { return 1024; }
  // Keeps each call in order, repeats included; a change in a special object arrives as -1.
  void ParameterChanged(int32_t index) override { changed.push_back(index); }
  void Actualise() override { ++actualised; }
  void StoreSettings(const MXMLExchange& exchange) override { exchange.ExchangeValue("Note", note); }

  using MAudioEffectPlugin::CallHost;

  MPluginParameter gain, attack, section, shape, steps, bypass;
  MShared<bool> isShaping = false;
  MString note;

  int32_t channels = 0;
  double sampleRate = 0;
  std::vector<int32_t> changed;
  int actualised = 0;
  // Goes up in the constructor and down in the destructor, so it is back at its old value once
  // every effect made since is gone.
  inline static int alive = 0;
};
