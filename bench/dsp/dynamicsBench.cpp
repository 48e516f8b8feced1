// What follows levels and pitches, over blocks of 256 samples of one channel at 48 kHz. "realtime" tells how many times
// faster than the audio plays.
#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

#include "dsp/dynamics/MAutomaticGainCompensation.h"
#include "dsp/dynamics/MDynamicsProcessorFollower.h"
#include "dsp/dynamics/MSoftSaturation.h"
#include "dsp/spectrum/MPitchDetectorFFT.h"

namespace {

constexpr int32_t kCount = 256;
constexpr double kRate = 48000;

// A tone of 200 Hz that swells and fades.
template <class Operation>
void Run(benchmark::State& state, Operation operation) {
  std::vector<float> signal(48000), block(kCount);
  for (int32_t i = 0; i < 48000; ++i)
    signal[i] = static_cast<float>(std::sin(i * 0.0262) * (0.5 + 0.4 * std::sin(i * 0.0005)));
  int32_t position = 0;
  for (auto _ : state) {
    std::copy_n(&signal[position], kCount, block.data());
    operation(block.data());
    benchmark::DoNotOptimize(block.data());
    position = (position + kCount) % (48000 - kCount);
  }
  state.counters["realtime"] = benchmark::Counter(state.iterations() * kCount / kRate, benchmark::Counter::kIsRate);
}

void BM_Follower(benchmark::State& state) {
  MDynamicsProcessorFollower::Settings settings;
  settings.sampleRate = kRate;
  settings.attack = 0.005;
  settings.release = 0.05;
  settings.attackMode = settings.releaseMode = static_cast<MAttackReleaseMode>(state.range(0));
  settings.releaseTimeMode = static_cast<MReleaseTimeMode>(state.range(1));
  MDynamicsProcessorFollower follower;
  MDynamicsProcessorFollower::ChannelState channel;
  follower.Setup(settings);
  Run(state, [&](float* block) {
    for (int32_t i = 0; i < kCount; ++i) block[i] *= block[i];
    follower.ProcessBlock(channel, block, kCount);
  });
}
// Fast with a manual release, Fast with an adaptive one, as the bands of the equalizer use them; and Slow.
BENCHMARK(BM_Follower)->ArgNames({"mode", "release"})->Args({3, 0})->Args({3, 5})->Args({1, 0});

void BM_SoftSaturation(benchmark::State& state) {
  MSoftSaturation saturation;
  saturation.Setup(MSoftSaturation::Shape::Sine, 0);
  Run(state, [&](float* block) { saturation.ProcessMix(block, kCount); });
}
BENCHMARK(BM_SoftSaturation);

void BM_AutomaticGainCompensation(benchmark::State& state) {
  MAutomaticGainCompensation agc;
  agc.Setup(kRate, 2, 0);
  Run(state, [&](float* block) {
    float* const channels[] = {block, block};
    agc.MeasureInput(channels, kCount, 2);
    agc.ApplyToOutput(channels, kCount, 2);
  });
}
BENCHMARK(BM_AutomaticGainCompensation);

void BM_PitchDetector(benchmark::State& state) {
  MPitchDetectorFFT detector;
  detector.SetSampleRate(kRate);
  detector.SetSettings({.overlap = static_cast<double>(state.range(0)) / 1000});
  Run(state, [&](float* block) { detector.Process(block, kCount); });
}
BENCHMARK(BM_PitchDetector)->ArgName("overlap")->Arg(500)->Arg(995);

}  // namespace
