// What the framework itself costs for a block of the host's: the effect does nothing.
#include <benchmark/benchmark.h>

#include <vector>

#include "plugin/vst2/MAudioPluginVSTAdapter.h"
#include "plugin/vst3/MAudioPluginVST3Adapter.h"

namespace {

// Runs blocks through a plug-in that has pins and parameters but no sound processing of its own,
// first directly and then through the VST2 and VST3 adapters. Buffers holds constant samples and
// the pointers to them, laid out as ProcessBlock takes them. The adapters for the hosts get the
// same samples, arranged in the way of their interface. Setup and closing stay outside the timed
// loops.
class Adapter : public AutomationAdapter {
 public:
  Adapter() { parameterCount = 1; }
  void SetParameter(int32_t, double value, bool) override { m_value = value; }
  double GetParameter(int32_t) override { return m_value; }
  // Makes the parameters count as interpolated, which is the case that BM_ProcessBlock sets out to
  // measure.
  bool IsParameterInterpolated(int32_t) override { return true; }

 private:
  double m_value = 0.5;
};

class Plugin : public MAudioPlugin {
 public:
  explicit Plugin(int32_t parameters) {
    for (const char* pin : {"In L", "In R", "Sidechain L", "Sidechain R"}) inputPins.Append(pin);
    for (const char* pin : {"Out L", "Out R"}) outputPins.Append(pin);
    for (int32_t i = 0; i < parameters; ++i) AddAutomationAdapter(new Adapter);
    RebuildParameterIndex();
    SetChannelConfiguration(2, 2);
  }
};

struct Buffers {
  explicit Buffers(int32_t count) : samples(6, std::vector<float>(count, 0.5f)) {
    // The second stereo pair starts at pointer 8, so the four inputs land at 0, 1, 8 and 9, and
    // the pointers between stay null.
    for (int32_t i = 0; i < 4; ++i) inputs[i / 2 * 8 + i % 2] = samples[i].data();
    for (int32_t i = 0; i < 2; ++i) outputs[i] = samples[4 + i].data();
  }
  // The pointers below lead into these vectors, so they must not be resized, and a copy of Buffers
  // would still point into the original.
  std::vector<std::vector<float>> samples;
  float* inputs[MAudioPlugin::kChannelPointers] = {};
  float* outputs[MAudioPlugin::kChannelPointers] = {};
};

// Arguments: samples in the block, interpolated parameters, channel mode.
void BM_ProcessBlock(benchmark::State& state) {
  const auto count = static_cast<int32_t>(state.range(0));
  Plugin plugin(static_cast<int32_t>(state.range(1)));
  plugin.channelMode = static_cast<MChannelMode>(state.range(2));
  plugin.InitProcessing();
  Buffers buffers(count);
  for (auto _ : state) plugin.ProcessBlock(buffers.inputs, buffers.outputs, count, true);
  state.SetItemsProcessed(state.iterations() * count);
}
// The other three rows differ from 64, 200, 0 in one argument each, so comparing with it gives the
// cost of the parameters, of the mode and of a longer block.
BENCHMARK(BM_ProcessBlock)
    ->ArgNames({"samples", "parameters", "mode"})
    ->Args({64, 0, 0})
    ->Args({64, 200, 0})
    ->Args({64, 200, 4})
    ->Args({1024, 200, 0});

void BM_ProcessBlockWithAMovingParameter(benchmark::State& state) {
  Plugin plugin(200);
  Buffers buffers(1024);
  double value = 0;
  for (auto _ : state) {
    // The value alternates between 1 and 0, so each block meets a change and not a parameter at
    // rest.
    plugin.SetParameter(3, value = 1 - value, false);
    plugin.ProcessBlock(buffers.inputs, buffers.outputs, 1024, true);
  }
}
BENCHMARK(BM_ProcessBlockWithAMovingParameter);

// Arguments: the factor, high quality.
void BM_Upsampling(benchmark::State& state) {
  Plugin plugin(0);
  plugin.highQualityUpsampling = state.range(1) != 0;
  plugin.SetUpsamplingFactor(static_cast<int32_t>(state.range(0)));
  Buffers buffers(512);
  for (auto _ : state) plugin.ProcessBlock(buffers.inputs, buffers.outputs, 512, true);
  state.SetItemsProcessed(state.iterations() * 512);
}
// The first two rows differ only in quality, the last two only in the factor.
BENCHMARK(BM_Upsampling)->ArgNames({"factor", "quality"})->Args({2, 0})->Args({2, 1})->Args({4, 1});

// The same block as BM_ProcessBlock/64/200 through the host interfaces, with the host's time.
void BM_Vst2Block(benchmark::State& state) {
  static vst2::TimeInfo time = {};
  // It captures nothing, as it must convert to a plain function pointer. The time can be used all
  // the same because it is static.
  const auto host = [](vst2::Effect*, int32_t opcode, int32_t, intptr_t, void*, float) {
    return opcode == vst2::HostGetTime ? reinterpret_cast<intptr_t>(&time) : intptr_t{vst2::kVersion};
  };
  vst2::Effect* effect = (new MAudioPluginVSTAdapter(host, std::make_unique<Plugin>(200)))->GetEffect();
  Buffers buffers(64);
  // VST2 takes one flat list of channels, so the gap between the two pairs is closed here.
  float* inputs[] = {buffers.inputs[0], buffers.inputs[1], buffers.inputs[8], buffers.inputs[9]};
  for (auto _ : state) effect->processReplacing(effect, inputs, buffers.outputs, 64);
  effect->dispatcher(effect, vst2::Close, 0, 0, nullptr, 0);
}
BENCHMARK(BM_Vst2Block);

void BM_Vst3Block(benchmark::State& state) {
  auto* adapter = new MAudioPluginVST3Adapter(std::make_unique<Plugin>(200));
  adapter->initialize(nullptr);
  Buffers buffers(64);
  // VST3 takes a list for each bus, so the second one simply starts at pointer 8.
  vst3::AudioBusBuffers inputs[] = {{2, 0, {buffers.inputs}}, {2, 0, {buffers.inputs + 8}}};
  vst3::AudioBusBuffers outputs = {2, 0, {buffers.outputs}};
  vst3::ProcessContext context = {};
  vst3::ProcessData data = {};
  data.samples = 64;
  data.inputBuses = 2;
  data.outputBuses = 1;
  data.inputs = inputs;
  data.outputs = &outputs;
  data.context = &context;
  for (auto _ : state) adapter->process(&data);
  // Gives up the reference that came with new. The adapter must not be used after this.
  adapter->release();
}
BENCHMARK(BM_Vst3Block);

void BM_GetParameter(benchmark::State& state) {
  Plugin plugin(200);
  int32_t index = 0;
  // 77 and 200 have no common factor, so the steps 77, 154, 31, 108 and so on reach all 200
  // parameters before one comes again.
  for (auto _ : state) benchmark::DoNotOptimize(plugin.GetParameter(index = (index + 77) % 200));
}
BENCHMARK(BM_GetParameter);

}  // namespace
