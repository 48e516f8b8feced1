// What modulators cost: one running modulator for a block at 48 kHz, and a new set of them.
#include <benchmark/benchmark.h>

#include <cmath>
#include <memory>
#include <vector>

#include "modulation/MModulation.h"
#include "plugin/automation/MPluginParameterAdapter.h"

namespace {

// Measures one modulator at work in each of five modes, and the making of a whole MModulation.
// Both need a plug-in with parameters and an owner around it, which are set up outside the timed
// loop. In BM_Modulator the mode and the targets are set before InitProcessing, and the modulator
// is switched on after it.
constexpr int32_t kBlock = 256;
constexpr double kRate = 48000;

class Plugin : public MAudioPlugin {
 public:
  Plugin() {
    for (int32_t i = 0; i < 3; ++i) {
      m_parameters[i].DefineContinuous("P" + MString::FromInt64(i), {}, "", 0, 1, 0.5);
      AddAutomationAdapter(std::make_unique<MPluginParameterAdapter>(*this, m_parameters[i], "", 0));
    }
    RebuildParameterIndex();
  }
  // The members of this class are destroyed before its base, so adapters left in the base would
  // outlast the parameters they were given.
  ~Plugin() override { ClearAutomationAdapters(); }

 private:
  MPluginParameter m_parameters[3];
};

// Argument: the mode.
void BM_Modulator(benchmark::State& state) {
  Plugin plugin;
  MModulationOwner owner(plugin);
  const auto modulation = std::make_unique<MModulation>(owner);
  MLFO& lfo = modulation->modulators[0];
  lfo.mode = static_cast<MLFOMode>(state.range(0));
  state.SetLabel(IdentifiersOf(MLFOMode{})[state.range(0)]);
  lfo.ChooseParameter(0, 0);
  lfo.AddTarget(1, 1);
  lfo.AddTarget(2, 2);
  for (MLFOParameter* target : lfo.targets) target->enabled = true;
  modulation->InitProcessing(kRate);
  lfo.SetEnabled(true);

  // A second of a tone, whose cycles fit.
  std::vector<float> sound(static_cast<size_t>(kRate) / kBlock * kBlock);
  // A step of 0.0589 radians a sample is a tone of about 450 Hz at 48 kHz.
  for (size_t i = 0; i < sound.size(); ++i) sound[i] = static_cast<float>(0.5 * std::sin(0.0589 * i));
  float* channels[MAudioPlugin::kChannelPointers] = {};
  size_t place = 0;
  for (auto _ : state) {
    channels[0] = channels[1] = sound.data() + place;
    // The sound is 187 whole blocks, or 47,872 samples, so the place runs from 0 to 47,616 and
    // back to 0, and no block reaches past the end.
    place = (place + kBlock) % sound.size();
    modulation->Process({}, channels, kBlock, 2);
  }
  state.SetItemsProcessed(state.iterations() * kBlock);
  // As a rate, this is divided by the time spent. 1,000 blocks are 5.33 seconds of sound; done in
  // 0.01 seconds, they give 533.
  const double seconds = state.iterations() * kBlock / kRate;
  state.counters["faster than real time"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}
// Both ends are included. The argument is also the index of the label, so it must stay within the
// modes.
BENCHMARK(BM_Modulator)->DenseRange(0, 4);

void BM_NewModulators(benchmark::State& state) {
  Plugin plugin;
  MModulationOwner owner(plugin);
  for (auto _ : state) {
    const auto modulation = std::make_unique<MModulation>(owner);
    modulation->InitProcessing(kRate);
  }
  // Whole kilobytes, rounded down, of the object itself, without what it allocates.
  state.counters["KB"] = sizeof(MModulation) / 1024;
}
BENCHMARK(BM_NewModulators)->Unit(benchmark::kMillisecond);

}  // namespace
