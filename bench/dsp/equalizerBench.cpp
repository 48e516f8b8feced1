// The equalizer with all of its seven bands, over stereo blocks of 256 samples at 48 kHz. "realtime" tells how many
// times faster than the audio plays.
#include <benchmark/benchmark.h>

#include <cstdlib>

#include "dsp/dynamics/OmbrellProcessor.h"

namespace {

// Times OmbrellProcessor with its bands static, dynamic and moving, and the filter update alone.
// Stereo holds the processor with its buffers: it switches bands on, prepares the processor and
// makes the noise. A benchmark that changes bands afterwards calls UpdateFilters before the next
// block.
constexpr int32_t kCount = 256;
constexpr double kRate = 48000;

// Must not be copied: inputs and outputs point into the object's own arrays, and a copy would
// still point to the first one's.
struct Stereo {
  explicit Stereo(int32_t bands) {
    processor.SetChannelCount(2);
    for (int32_t i = 0; i < bands; ++i) {
      processor.bands[i].enabled = true;
      processor.bands[i].type = MBandType::Peak;
      processor.bands[i].y = 3;
    }
    processor.Prepare(kRate, 1);
    for (float& x : noise) x = static_cast<float>(static_cast<double>(rand()) / RAND_MAX - 0.5);
  }

  void Run(benchmark::State& state) {
    for (auto _ : state) {
      processor.ProcessBlock(inputs, silence, outputs, kCount);
      benchmark::ClobberMemory();
    }
    // Seconds of audio divided by the time taken: 1,000 blocks are 5.33 s, and if they take 0.01 s
    // the counter shows 533.
    state.counters["realtime"] = benchmark::Counter(state.iterations() * kCount / kRate, benchmark::Counter::kIsRate);
  }

  OmbrellProcessor processor;
  float noise[kCount], left[kCount], right[kCount];
  const float* inputs[2] = {noise, noise};
  // Two null pointers: no second signal is passed.
  const float* silence[2] = {};
  float* outputs[2] = {left, right};
};

void BM_StaticBands(benchmark::State& state) { Stereo(7).Run(state); }
BENCHMARK(BM_StaticBands);

void BM_DynamicBands(benchmark::State& state) {
  Stereo stereo(7);
  for (auto& band : stereo.processor.bands) {
    band.dynamics.depth = 6;
    band.dynamics.threshold = 0.3;
  }
  stereo.processor.UpdateFilters();
  stereo.Run(state);
}
BENCHMARK(BM_DynamicBands);

// While all frequencies move, the former filters fade out.
void BM_MovingBands(benchmark::State& state) {
  Stereo stereo(7);
  double shift = 0.05;
  for (auto _ : state) {
    // Goes up by 0.05 in one round and back in the next, so the bands move each time but don't
    // wander off.
    for (auto& band : stereo.processor.bands) band.x = band.x + shift;
    shift = -shift;
    stereo.processor.UpdateFilters();
    stereo.processor.ProcessBlock(stereo.inputs, stereo.silence, stereo.outputs, kCount);
  }
}
BENCHMARK(BM_MovingBands);

// What a moved parameter costs.
void BM_UpdateFilters(benchmark::State& state) {
  Stereo stereo(7);
  for (auto& band : stereo.processor.bands) band.dynamics.depth = 6;
  for (auto _ : state) stereo.processor.UpdateFilters();
}
BENCHMARK(BM_UpdateFilters);

}  // namespace
