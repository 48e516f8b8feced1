/*
 * Tests both ends of the connection between a host object and an effect that is reached through
 * one entry function. Connect builds the pair with CreatePlugin; commands then go down through
 * SendCommand, and notifications come back through CallHost to the host's events and callbacks.
 * GetPluginObject lets a test look at what the effect itself noted down. TestEffect::alive is
 * shared by the tests here, so a check for 0 also needs the earlier tests to have let go of their
 * effects.
 */
#include <gmock/gmock.h>

#include "core/events/PostToUI.h"
#include "plugin/TestEffect.h"
#include "plugin/effect/MPluginHost.h"
#include "support/print.h"

namespace {

using testing::ElementsAre;

// The default entry creates a TestEffect, which is what allows the callers to cast the plug-in
// object to that type.
std::unique_ptr<MAudioEffectPluginHost> Connect(MPluginFunction entry = PluginEntry<TestEffect>) {
  std::unique_ptr<MAudioEffectPluginHost> host;
  EXPECT_EQ(MPluginSystem::CreatePlugin(entry, "Test", &host), MPluginSystem::Created);
  return host;
}

TEST(MPluginHost, DrivesAnEffectThroughItsEntryAlone) {
  {
    // The inner scope destroys the host, and the effect with it, before the living effects are
    // counted.
    const auto host = Connect();
    auto* effect = static_cast<TestEffect*>(host->GetPluginObject());
    ASSERT_EQ(host->parameterBlock, &effect->parameterBlock);

    double rate = 48000;
    EXPECT_EQ(host->SendCommand(PluginInitProcessing, {2, &rate}), 0);
    EXPECT_EQ(effect->channels, 2);
    EXPECT_EQ(effect->sampleRate, 48000);
    EXPECT_EQ(effect->actualised, 1);
    EXPECT_EQ(host->GetTailSize(), 1024);

    // 20 dB is a factor of 10, so 0.1 comes out as 1. Setting the previous value too keeps the
    // block from moving there gradually.
    effect->gain.continuous.value = effect->gain.continuous.previous = 20;
    float left[] = {0.1f, 0.2f}, right[] = {-0.1f, 0}, out[2][2];
    float *inputs[] = {left, right}, *outputs[] = {out[0], out[1]};
    MHostTimeRecord time;
    EXPECT_EQ(host->SendCommand(PluginProcess, {&time, inputs, outputs, 2}), 0);
    EXPECT_THAT(out[0], ElementsAre(testing::FloatEq(1), testing::FloatEq(2)));
    EXPECT_THAT(out[1], ElementsAre(testing::FloatEq(-1), 0));

    for (const int32_t unknown : {8, 14, 20, 99, 108, -1}) {
      EXPECT_EQ(host->SendCommand(static_cast<MPluginCommand>(unknown)), -1) << unknown;
    }
  }
  EXPECT_EQ(TestEffect::alive, 0);
}

TEST(MPluginHost, TellsWhichParameterChanged) {
  const auto host = Connect();
  auto* effect = static_cast<TestEffect*>(host->GetPluginObject());
  host->ParameterChanged(0);
  host->ParameterChanged(4);  // needs no new processing state
  // Four calls give three updates: index 4 is noted in the list of changes but leaves the count
  // alone.
  EXPECT_EQ(effect->actualised, 1);
  host->ParameterChanged(-1);
  host->ParameterChanged(6);
  EXPECT_EQ(effect->actualised, 3);
  EXPECT_THAT(effect->changed, ElementsAre(0, 4, -1, 6));
}

TEST(MPluginHost, HearsTheEffect) {
  const auto host = Connect();
  auto* effect = static_cast<TestEffect*>(host->GetPluginObject());
  EXPECT_EQ(effect->CallHost(HostValuesChanged, {3}), 0);  // nobody listens yet

  std::vector<int32_t> heard;
  MEventTarget editor;
  // The list shows which event came: a changed value adds its index, a loaded group adds 100. The
  // 3 sent before anyone was connected must not turn up.
  host->valuesChangedEvent.Connect(&editor, [&](MOnItemParams<int32_t>* params) { heard.push_back(params->item); });
  host->groupLoadedEvent.Connect(&editor, [&] { heard.push_back(100); });
  g_WakeWindowSystem = [] {};
  host->callbacks.notified = [] { throw std::runtime_error("stays outside of the effect"); };
  effect->CallHost(HostValuesChanged, {-1});
  effect->CallHost(HostGroupLoaded);
  EXPECT_EQ(effect->CallHost(HostNotified), -1);
  EXPECT_EQ(effect->CallHost(static_cast<MPluginNotification>(9)), -1);
  g_WakeWindowSystem = nullptr;
  // The handlers' work is checked only after the queued events have run on this thread.
  g_EventProcessor.ExecuteEvents();
  EXPECT_THAT(heard, ElementsAre(-1, 100));
}

// The base is complete when this constructor throws, so its destructor still runs and the count of
// living effects returns to 0.
struct BrokenEffect : TestEffect {
  BrokenEffect() { throw std::runtime_error("no memory"); }
};

TEST(MPluginHost, ReportsAnEffectThatDoesNotCome) {
  // Accepts the host's callback with 1 and answers 0 to every other command, so the connection
  // succeeds and the parameter block is then null.
  const MPluginFunction withoutParameters = [](intptr_t, int32_t command, MPluginArguments*) {
    return intptr_t{command == PluginSetHostCallback};
  };
  const std::pair<MPluginFunction, MPluginSystem::Result> cases[] = {
      {nullptr, MPluginSystem::NoEntry},
      {PluginEntry<BrokenEffect>, MPluginSystem::DidNotConnect},
      {[](intptr_t, int32_t, MPluginArguments*) { return intptr_t{-1}; }, MPluginSystem::DidNotConnect},
      {withoutParameters, MPluginSystem::NoParameters},
  };
  for (const auto& [entry, result] : cases) {
    std::unique_ptr<MAudioEffectPluginHost> host;
    EXPECT_EQ(MPluginSystem::CreatePlugin(entry, "Test", &host), result);
    EXPECT_EQ(host, nullptr);
  }
  EXPECT_EQ(TestEffect::alive, 0);
}

TEST(PluginEntry, SurvivesAHostThatCallsOutOfOrder) {
  const MPluginFunction entry = PluginEntry<TestEffect>;
  // Without an object each command fails with -1, except the request for the parameter block,
  // where 0 reads as a null pointer.
  for (const int32_t command : {1, 2, 4, 11, 100, 101, 999}) {
    EXPECT_EQ(entry(0, command, nullptr), command == PluginGetParameterBlock ? 0 : -1) << command;
  }
  EXPECT_EQ(TestEffect::alive, 0);

  const intptr_t effect = entry(0, PluginGetObject, nullptr);
  ASSERT_NE(effect, 0);
  // The answers don't matter here. The effect has to outlast these calls and still be deletable
  // afterwards.
  for (const int32_t command : {11, 12, 15, 100}) entry(effect, command, nullptr);  // without what they work on
  EXPECT_EQ(entry(effect, PluginDelete, nullptr), 0);
  EXPECT_EQ(TestEffect::alive, 0);
}

}  // namespace
