// Each parameter has one value of its own, which is what anyone but a modulator has set last, by whatever way.
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "modulation/TestEffectPlugin.h"
#include "product/MVantorelAudioEffectPlugin.h"
#include "product/OmbrellAudioEffectPlugin.h"
#include "support/print.h"
#include "support/seed.h"

namespace {

// The last modulator, multiparameter and MIDI controller are the test's. The others are parameters like any other.
class OwnValues : public testing::Test, protected TestEffectPlugin<MVantorelAudioEffectPlugin> {
 protected:
  OwnValues() { Create(PluginEntry<OmbrellAudioEffectPlugin>); }

  // Values that are set with a delay, and the modulators, take effect only when sound is
  // processed.
  void Play() {
    for (int32_t i = 0; i < 2; ++i) Process(64);
  }
  // The same item is written and then read by the same plug-in; the flag in the exchange gives the
  // direction.
  void SaveAndLoad() {
    MXMLItem state("settings");
    MXMLExchange saving{true, &state}, loading{false, &state};
    plugin->Store(saving);
    plugin->Store(loading);
  }
  void GoToAnotherSlotAndBack() {
    plugin->SelectPreset(1);
    Play();
    plugin->SelectPreset(0);
  }
  // Makes the record move the parameter over its whole range. From 0 to 1, a multiparameter at 0.4
  // sets its target to 0.4, so the value can be compared directly.
  template <class Record>
  void Aim(Record& record, int32_t parameter) {
    record.ChooseParameter(0, parameter);
    record.EnableTarget(0, true);
    // The range is written under both locks, the one for processing first.
    const MLockGuard processing(&plugin->processingLock), guard(&record.GetLock());
    record.targets[0]->rangeMode = MRangeMode::Interval;
    record.targets[0]->value.continuous.value = 0;
    record.targets[0]->maxValue.continuous.value = 1;
  }
  bool IsUsed(int32_t parameter) {
    // Names count from one, so the records at index 3 are called 4, and the controller at 31 is
    // 32. Their parameters are left out because the test itself changes them.
    const MString id = plugin->GetParameterID(parameter);
    const auto contains = [&](const char* name) { return id.FindString(name) >= 0; };
    return contains("LFO 4") || contains("MultiParameter 4") || contains("Controller 32 ");
  }

  MLFO& GetModulator() { return plugin->modulation.modulators[3]; }
  MMultiParameter& GetMultiParameter() { return plugin->modulation.multiParameters[3]; }
};

TEST_F(OwnValues, AreWhatWasSetLastWhateverModulatorsDo) {
  const uint32_t seed = GetSeed();
  // A failure shows the seed, with which the same choices can be made again.
  SCOPED_TRACE(seed);
  std::mt19937 random(seed);
  const std::pair<const char*, std::function<void(int32_t, double)>> ways[] = {
      {"the host", [&](int32_t i, double value) { plugin->SetParameterSoon(i, value); }},
      {"the host, with a block",
       [&](int32_t i, double value) {
         plugin->MAudioPlugin::AddEvent({.kind = MBlockEvent::Parameter, .number = i, .value = value});
       }},
      {"a controller",
       [&](int32_t i, double value) {
         {
           // The scope ends the lock before the message is sent.
           const MLockGuard processing(&plugin->processingLock);
           plugin->midiControl.controllersEnabled = true;
           MController& controller = plugin->midiControl.controllers[31];
           controller.Assign(plugin->GetParameterID(i), *plugin);
           controller.enabled.toggle.value = true;
           controller.controller = 20;
         }
         // A control change for number 20. The values are multiples of 1/127, so seven bits hold
         // them without loss: 64/127 is sent as 64.
         SendMidi({0xB0, 20, static_cast<uint8_t>(std::lround(value * 127))});
       }},
      {"a multiparameter",
       [&](int32_t i, double value) {
         // The parameter follows the multiparameter when the next blocks are played.
         Aim(GetMultiParameter(), i);
         plugin->SetParameter(GetMultiParameter().value.adapter->firstIndex, value, false);
       }},
      {"an editor",
       [&](int32_t i, double value) {
         // Finds the adapter whose range holds the parameter and speaks to it by its own index,
         // past the plug-in's SetParameter.
         for (AutomationAdapter* adapter : plugin->GetAutomationAdapters()) {
           const int32_t index = i - adapter->firstIndex;
           if (index < 0 || index >= adapter->parameterCount) continue;
           const MLockGuard processing(&plugin->processingLock);
           adapter->SetParameter(index, value, false);
           adapter->KeepEdit(index);
         }
       }},
      {"a state", [&](int32_t i, double value) { plugin->LoadParameter(i, value); }},
  };
  const std::pair<const char*, std::function<void(int32_t)>> events[] = {
      {"nothing", [](int32_t) {}},
      {"saving and loading", [&](int32_t) { SaveAndLoad(); }},
      {"another slot", [&](int32_t) { GoToAnotherSlotAndBack(); }},
      {"a host that sets again what it has read",
       [&](int32_t i) { plugin->SetParameterSoon(i, std::stod(std::to_string(plugin->GetParameterForHost(i)))); }},
  };
  for (int32_t i = 0; i < plugin->GetParameterCount(); ++i) {
    if (IsUsed(i)) continue;
    // One way and one event are drawn for each parameter; trying all pairs for all of them would
    // take 24 times as long.
    const auto& [way, set] = ways[random() % std::size(ways)];
    const auto& [event, happen] = events[random() % std::size(events)];
    const double value = static_cast<double>(random() % 128) / 127;  // as MIDI has it
    SCOPED_TRACE(Utf8(plugin->GetParameterID(i)) + " set to " + std::to_string(value) + " by " + way + ", then " +
                 event);
    plugin->SetParameter(i, value, false);
    // The value is set once without a modulator to learn what the parameter makes of it.
    const double expected = plugin->GetParameter(i);  // some have steps
    // Away from the expected value, so that a way that sets nothing is noticed.
    plugin->SetParameter(i, 0.3, false);
    // The modulator is already moving the parameter when the value is set.
    Aim(GetModulator(), i);
    GetModulator().SetEnabled(true);
    Play();
    set(i, value);
    Play();
    ASSERT_NEAR(plugin->GetBaseValue(i), expected, 1e-6);
    happen(i);
    Play();
    // Whatever has happened in between, what the modulator did may not have become the own value.
    ASSERT_NEAR(plugin->GetBaseValue(i), expected, 1e-6);
    GetModulator().SetEnabled(false);
    // With the modulator off, the parameter returns to its own value at once, without another
    // block.
    ASSERT_NEAR(plugin->GetParameter(i), expected, 1e-6);
    // The next parameter starts from a plug-in that this one hasn't changed.
    plugin->SetParameter(i, plugin->GetParameterDefaultValue(i), false);
  }
}

// What a modulator does to a multiparameter, that does to its targets.
TEST_F(OwnValues, AreThoseOfAllThatAMovedMultiparameterMoves) {
  const int32_t gain = plugin->FindParameterByID("Output gain");
  const int32_t knob = GetMultiParameter().value.adapter->firstIndex;
  for (const MMultiParameterMode mode : {MMultiParameterMode::Normal, MMultiParameterMode::Switch,
                                         MMultiParameterMode::Trigger, MMultiParameterMode::Banks}) {
    SCOPED_TRACE(Utf8(EnumToString(mode)));
    Aim(GetMultiParameter(), gain);
    GetMultiParameter().mode = mode;
    plugin->LoadParameter(knob, 0);
    // Set after the knob, the gain has a value of its own that differs from what the knob at 0
    // would give it.
    plugin->SetParameter(gain, 0.7, false);
    Aim(GetModulator(), knob);
    // The modulator now moves the knob between 0.8 and 1, well away from its own 0.
    GetModulator().targets[0]->value.continuous.value = 0.8;
    GetModulator().SetEnabled(true);
    // The blocks leave time for slow moves to reach the gain. Both own values must stay, while the
    // heard ones may differ.
    const auto expectOwn = [&] {
      for (int32_t i = 0; i < 200; ++i) Process(256);
      EXPECT_EQ(plugin->GetBaseValue(knob), 0);
      EXPECT_NEAR(plugin->GetBaseValue(gain), 0.7, 1e-9);
    };
    expectOwn();
    // Proves that the gain really is being moved. In Trigger mode this isn't asked for.
    if (mode != MMultiParameterMode::Trigger) {
      EXPECT_NE(plugin->GetParameter(gain), plugin->GetBaseValue(gain));
    }
    // The state is saved while both are moved, and must hold their own values nevertheless.
    SaveAndLoad();
    expectOwn();
    GetModulator().SetEnabled(false);
    // Stopping the modulator gives back the gain as well, although it moved only the knob.
    EXPECT_NEAR(plugin->GetParameter(gain), 0.7, 1e-9);
    expectOwn();
  }
}

}  // namespace
