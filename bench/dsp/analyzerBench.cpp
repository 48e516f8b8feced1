// The spectrum analyser, fed with stereo blocks of 256 samples at 48 kHz, and the automatic equalization. "core" tells
// which part of a processor core the feeding takes while the audio plays.
#include <benchmark/benchmark.h>

#include <cstdlib>

#include "dsp/analyzer/MSpectralAnalyzerAdvanced.h"
#include "dsp/bandfit/BandMatcher.h"
#include "dsp/spectrum/MSignalWindow.h"

namespace {

constexpr int32_t kCount = 256;
constexpr double kRate = 48000;

struct Display : MSpectralAnalyzerDisplay {
  void Invalidate() override {}
};

struct Analyser {
  explicit Analyser(bool hasAllCurves, bool superResolution = false) {
    for (MSpectrumCurveSettings& curve : analyser.settings.curves) curve.enabled |= hasAllCurves;
    analyser.settings.superResolution = superResolution;
    analyser.SetSampleRate(kRate);
    analyser.SetDisplay(&display);
    for (float& x : noise) x = static_cast<float>(static_cast<double>(rand()) / RAND_MAX - 0.5);
  }

  void Feed(benchmark::State& state) {
    for (auto _ : state) analyser.FeedInput(channels, kCount, 2);
    state.counters["core"] = benchmark::Counter(state.iterations() * kCount / kRate,
                                                benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
  }

  Display display;
  MSpectralAnalyzerAdvanced analyser;
  float noise[kCount];
  const float* channels[2] = {noise, noise};
};

void BM_FeedAnalyser(benchmark::State& state) { Analyser(false).Feed(state); }
BENCHMARK(BM_FeedAnalyser);
void BM_FeedAnalyserWithAllCurves(benchmark::State& state) { Analyser(true).Feed(state); }
BENCHMARK(BM_FeedAnalyserWithAllCurves);
void BM_FeedAnalyserInSuperResolution(benchmark::State& state) { Analyser(true, true).Feed(state); }
BENCHMARK(BM_FeedAnalyserInSuperResolution);

void BM_UpdateGraphs(benchmark::State& state) {
  Analyser fed(true);
  for (int32_t i = 0; i < 100; ++i) fed.analyser.FeedInput(fed.channels, kCount, 2);
  for (auto _ : state) fed.analyser.UpdateGraphs();
}
BENCHMARK(BM_UpdateGraphs);

// Of the analyser's longest analysis: the plainest and the dearest.
void BM_SignalWindow(benchmark::State& state) {
  MSignalWindow window;
  for (auto _ : state) window.Create(262144, static_cast<MSignalWindowType>(state.range(0)));
}
BENCHMARK(BM_SignalWindow)
    ->Arg(static_cast<int64_t>(MSignalWindowType::Hann))
    ->Arg(static_cast<int64_t>(MSignalWindowType::Kaiser))
    ->Unit(benchmark::kMillisecond);

// All seven bands, from a matcher that has to prepare itself first, and from one that has worked before.
void BM_FitBands(benchmark::State& state) {
  MSpectrum curve;
  float value = 0;
  for (float& x : curve) x = value = value * 0.99f + static_cast<float>(static_cast<double>(rand()) / RAND_MAX - 0.5);
  auto matcher = std::make_unique<BandMatcher>();
  for (auto _ : state) {
    if (state.range(0)) matcher = std::make_unique<BandMatcher>();
    benchmark::DoNotOptimize(matcher->Fit(curve, {kRate, 7, false, static_cast<ZeltAlgorithm>(state.range(1))}));
  }
}
BENCHMARK(BM_FitBands)->ArgNames({"first", "optimized"})->ArgsProduct({{0, 1}, {0, 1}})->Unit(benchmark::kMillisecond);

}  // namespace
