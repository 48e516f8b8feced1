// What a plug-in's thousand parameters cost: to make, and to move from the audio thread.
#include <benchmark/benchmark.h>

#include <array>

#include "plugin/MAudioPlugin.h"
#include "plugin/automation/MPluginParameterAdapter.h"
#include "values/textcallbacks.h"

namespace {

// Gives a plug-in a thousand continuous parameters with a curve and a text callback, then times
// making them, setting them and writing out their values. The records live in Settings, while the
// adapters made for them are held by the plug-in. That is why each benchmark clears the adapters
// before Settings goes.
struct Settings {
  explicit Settings(MAudioPlugin& plugin) {
    for (MPluginParameter& record : records) {
      record.DefineContinuous("Follower - Attack", "", "", 0, 1, 0.01, TextCallbackTimeMS);
      record.continuous.curve = MPluginParameter::Squared;
      auto* adapter =
          plugin.AddAutomationAdapter(std::make_unique<MPluginParameterAdapter>(plugin, record, "LFO 1", 5));
      adapter->onShow = [] {};
    }
    plugin.RebuildParameterIndex();
  }
  std::array<MPluginParameter, 1000> records;
};

void BM_MakeParameters(benchmark::State& state) {
  for (auto _ : state) {
    MAudioPlugin plugin;
    const auto settings = std::make_unique<Settings>(plugin);
    // Settings was made after the plug-in and is destroyed before it. Without this call the
    // plug-in would be left with adapters for records that are gone.
    plugin.ClearAutomationAdapters();
  }
  // Only the two objects themselves, without the memory they allocate for texts.
  state.counters["bytes each"] = sizeof(MPluginParameter) + sizeof(MPluginParameterAdapter);
}
BENCHMARK(BM_MakeParameters);

void BM_SetParameter(benchmark::State& state) {
  MAudioPlugin plugin;
  const auto settings = std::make_unique<Settings>(plugin);
  int32_t index = 0;
  for (auto _ : state) {
    plugin.SetParameter(index, 0.5, false);
    index = (index + 1) % 1000;
  }
  plugin.ClearAutomationAdapters();
}
BENCHMARK(BM_SetParameter);

void BM_FormatAllValues(benchmark::State& state) {
  MAudioPlugin plugin;
  const auto settings = std::make_unique<Settings>(plugin);
  for (auto _ : state) {
    // One iteration covers all thousand, so a result of 1 ms means 1 microsecond for a value.
    for (int32_t i = 0; i < 1000; ++i) benchmark::DoNotOptimize(plugin.GetParameterValueName(i));
  }
  plugin.ClearAutomationAdapters();
}
BENCHMARK(BM_FormatAllValues);

}  // namespace
