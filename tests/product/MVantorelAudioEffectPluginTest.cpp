/*
 * Checks how the plug-in keeps a state per preset slot, how it stores the slots together with
 * settings that belong to none of them, and how MABCDMorph blends four of them. Most tests set
 * values in one slot, go to another and read them back; those about storage save into an MXMLItem,
 * create the plug-in anew and load the item there. Changes that the plug-in reports to its host
 * are found in automations. The last test holds two of the plug-in's locks itself to learn which
 * lock a second thread takes before them.
 */
#include <gmock/gmock.h>

#include <future>
#include <thread>

#include "io/xml/MXMLExchangeDocument.h"
#include "modulation/TestEffectPlugin.h"
#include "product/MABCDMorph.h"
#include "product/MVantorelAudioEffectPlugin.h"
#include "support/Eventually.h"
#include "support/print.h"

namespace {

using testing::Contains;
using testing::Pair;

class VendorPlugin : public testing::Test, protected TestEffectPlugin<MVantorelAudioEffectPlugin> {
 protected:
  enum Parameter : int32_t { Gain, Attack };

  VendorPlugin() { Create(); }
  void TearDown() override { plugin.reset(); }  // which may be telling this host of a slot

  MXMLItem Save() {
    MXMLExchangeDocument document("settings");
    plugin->Store(document);
    return document.root;
  }
  // Store works in both directions, and the false in the exchange makes it read. The item is a
  // copy, so a test can load the same state again.
  void Load(MXMLItem state) {
    MXMLExchange exchange{false, &state};
    plugin->Store(exchange);
  }
};

TEST_F(VendorPlugin, KeepsAStateInEachSlot) {
  plugin->SetParameter(Gain, 1, false);
  plugin->SelectPreset(0);
  // Neither setting a value with false as the last argument nor choosing the slot that is already
  // current reports anything.
  EXPECT_TRUE(automations.empty());
  plugin->SelectPreset(2);
  // Slot 2 was never used, so the gain goes from 1 to its default, and the host is told.
  EXPECT_EQ(plugin->GetParameter(Gain), 0.5);
  EXPECT_THAT(automations, Contains(Pair(Gain, 0.5)));
  EXPECT_EQ(plugin->GetPreviousPreset(), 0);
  plugin->SetParameter(Gain, 0, false);
  plugin->SelectPreset(0);
  EXPECT_EQ(plugin->GetParameter(Gain), 1);
  plugin->SelectPreset(2);
  EXPECT_EQ(plugin->GetParameter(Gain), 0);

  const MXMLItem state = Save();
  EXPECT_FALSE(state.FindSubItem("Preset2"));
  // What the new plug-in has can only come from the loaded state.
  Create();
  Load(state);
  EXPECT_EQ(plugin->GetPresetIndex(), 2);
  EXPECT_EQ(plugin->GetParameter(Gain), 0);
  plugin->SelectPreset(0);
  EXPECT_EQ(plugin->GetParameter(Gain), 1);
}

TEST_F(VendorPlugin, StoresWhatConcernsNoPreset) {
  plugin->SetUpsamplingFactor(2);
  plugin->highQualityUpsampling = false;
  plugin->automaticGainCompensation = true;
  const MXMLItem state = Save();
  Create();
  Load(state);
  EXPECT_EQ(plugin->GetUpsamplingFactor(), 2);
  EXPECT_FALSE(plugin->highQualityUpsampling);
  EXPECT_TRUE(plugin->automaticGainCompensation);

  // An item without attributes turns the high quality on again, but the factor of 2 stays.
  Load(MXMLItem("settings"));
  EXPECT_EQ(plugin->GetUpsamplingFactor(), 2);
  EXPECT_TRUE(plugin->highQualityUpsampling);
  EXPECT_TRUE(plugin->automaticGainCompensation);
}

TEST_F(VendorPlugin, TakesNoNumberThatItDoesNotHave) {
  // A number out of range ends at the nearest limit: 0 and -3 give factor 1 and slot 0, 999 gives
  // factor 4 and slot 7.
  for (const auto& [given, factor, slot] : {std::tuple{"0", 1, 0}, std::tuple{"-3", 1, 0}, std::tuple{"999", 4, 7}}) {
    MXMLItem state;
    state.SetAttribute("upsampling", given);
    state.SetAttribute("PresetIndex", given);
    Load(state);
    EXPECT_EQ(plugin->GetUpsamplingFactor(), factor);
    EXPECT_EQ(plugin->GetPresetIndex(), slot);
  }
}

TEST_F(VendorPlugin, GoesToASlotWithAMidiProgram) {
  SendMidi({0xC0, 10});
  // Programs beyond the eight slots start over: 10 - 8 = 2. The change may come later than the
  // message, so it is waited for.
  EXPECT_EQ(Eventually([&] { return plugin->GetPresetIndex(); }, 2), 2);
}

TEST_F(VendorPlugin, BlendsFourSlots) {
  const double gains[] = {0, 1, 0.25, 0.5};
  for (int32_t slot = 0; slot < 4; ++slot) {
    plugin->SelectPreset(slot);
    plugin->SetParameter(Gain, gains[slot], false);
  }
  for (int32_t slot = 0; slot < 4; ++slot) {
    plugin->SelectPreset(slot);
    // A morph begins in the corner of the current slot, so applying it unmoved must change
    // nothing.
    MABCDMorph(*plugin).ApplyMorph();
    EXPECT_EQ(plugin->GetParameter(Gain), gains[slot]) << "The blend doesn't begin where slot " << slot << " is";
  }
  automations.clear();
  plugin->restartInterpolation = false;
  MABCDMorph morph(*plugin);
  EXPECT_FALSE(plugin->restartInterpolation) << "A state was loaded, and the sound interrupted";
  EXPECT_EQ(plugin->GetParameter(Gain), 0.5);
  EXPECT_TRUE(automations.empty());
  // Slot 3 is the corner where both axes are 1; x tells slot 0 from 1 and 2 from 3, y the first
  // pair from the second.
  EXPECT_EQ(morph.x, 1);
  EXPECT_EQ(morph.y, 1);

  // The corners give the gains of slots 0, 1 and 2. The middle gives their mean with slot 3: (0 +
  // 1 + 0.25 + 0.5) / 4 = 0.4375.
  const std::tuple<double, double, double> places[] = {{0, 0, 0}, {1, 0, 1}, {0, 1, 0.25}, {0.5, 0.5, 0.4375}};
  for (const auto& [x, y, gain] : places) {
    morph.x = x;
    morph.y = y;
    morph.ApplyMorph();
    EXPECT_NEAR(plugin->GetParameter(Gain), gain, 1e-9);
  }
  EXPECT_EQ(automations.size(), 4u);  // of this parameter only
  morph.Cancel();
  EXPECT_EQ(plugin->GetParameter(Gain), 0.5);
  // Morphing has left the slots themselves as they were.
  plugin->SelectPreset(1);
  EXPECT_EQ(plugin->GetParameter(Gain), 1);
}

// In one slot a modulator moves the gain. In the other one a multiparameter does, but it was set by hand since.
TEST_F(VendorPlugin, MorphingSetsValuesAsLoadingDoes) {
  MLFO& modulator = plugin->modulation.modulators[0];
  MMultiParameter& multiParameter = plugin->modulation.multiParameters[0];
  for (const MMultiParameterMode mode : {MMultiParameterMode::Normal, MMultiParameterMode::Switch}) {
    SCOPED_TRACE(Utf8(EnumToString(mode)));
    multiParameter.ChooseParameter(0, Gain);
    multiParameter.EnableTarget(0, true);
    multiParameter.mode = mode;
    plugin->SelectPreset(1);
    multiParameter.ChooseParameter(0, Gain);
    multiParameter.EnableTarget(0, true);
    multiParameter.mode = mode;
    plugin->SetParameter(multiParameter.value.adapter->firstIndex, 0.9, false);
    // The multiparameter has to arrive at its target before the gain is set by hand; otherwise it
    // would still be moving over the 0.6.
    for (int32_t i = 0; i < 300; ++i) Process(256);
    plugin->SetParameter(Gain, 0.6, false);
    plugin->SelectPreset(0);
    plugin->SetParameter(Gain, 0.3, false);
    modulator.ChooseParameter(0, Gain);
    modulator.EnableTarget(0, true);
    modulator.SetEnabled(true);
    for (int32_t i = 0; i < 9; ++i) Process(256);
    ASSERT_NE(plugin->GetParameter(Gain), 0.3);

    MABCDMorph morph(*plugin);
    // With y still 0 from slot 0, this is slot 1 and nothing else.
    morph.x = 1;
    morph.ApplyMorph();
    // Time enough for the multiparameter to move the gain to its own value, if the morph had set
    // it going.
    for (int32_t i = 0; i < 300; ++i) Process(256);
    EXPECT_FALSE(modulator.enabled.toggle.value);
    EXPECT_NEAR(plugin->GetParameter(Gain), 0.6, 1e-9);
    morph.Cancel();
    modulator.SetEnabled(false);
    EXPECT_NEAR(plugin->GetParameter(Gain), 0.3, 1e-9);
  }
}

// In any other order, the editor's thread and the host's could wait for each other for good.
TEST_F(VendorPlugin, MorphingSavingAndLoadingTakeTheSlotsLockFirst) {
  const MXMLItem state = Save();
  const std::pair<const char*, std::function<void()>> works[] = {
      {"morphing", [&] { MABCDMorph morph(*plugin); }}, {"saving", [&] { Save(); }}, {"loading", [&] { Load(state); }}};
  for (const auto& [name, work] : works) {
    std::future<void> running;  // ends when the locks are free again
    // Declared after the future, the guards are released before its destructor waits for the work.
    // The other way round, a failed assertion would never return.
    const MLockGuard settings(&plugin->stateLock), editing(&plugin->editorLock);
    running = std::async(std::launch::async, work);
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    // The lock can't be had once the worker holds it and is stuck at one of the two held here. An
    // attempt that succeeds gives the lock back at once.
    while (MTryLockGuard(&plugin->GetSlotLock())) {
      ASSERT_LT(std::chrono::steady_clock::now(), end) << name << " waits without the slots' lock";
      std::this_thread::yield();
    }
  }
}

}  // namespace
