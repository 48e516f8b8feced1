// Filters over blocks of 256 samples at 48 kHz. "realtime" tells how many times faster than the audio plays.
#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

#include "dsp/filters/MFilterCascade.h"
#include "dsp/filters/MFilterChain.h"

namespace {

constexpr int32_t kCount = 256;
constexpr double kRate = 48000;

void ReportRealtime(benchmark::State& state) {
  state.counters["realtime"] = benchmark::Counter(state.iterations() * kCount / kRate, benchmark::Counter::kIsRate);
}

// Peaks one behind the other, as the static bands of the equalizer.
void BM_Peaks(benchmark::State& state) {
  const auto channelCount = static_cast<int32_t>(state.range(0)), peaks = static_cast<int32_t>(state.range(1));
  MFilterCascade cascade;
  for (int32_t i = 0; i < peaks; ++i) cascade.Add(MAudioFilters::FilterType::Peak, 3, 60 * std::exp2(i), kRate, 1);
  MIirStageList runners[2];
  std::vector<float> input(kCount, 0.1f), left(kCount), right(kCount);
  const float* const inputs[] = {input.data(), input.data()};
  float* const outputs[] = {left.data(), right.data()};
  for (auto _ : state) {
    MFilterChain chain(inputs, outputs, channelCount, kCount);
    cascade.AddTo(chain, runners[0].Data(), channelCount == 2 ? runners[1].Data() : nullptr);
    chain.Finish();
    benchmark::ClobberMemory();
  }
  ReportRealtime(state);
}
BENCHMARK(BM_Peaks)->ArgNames({"channels", "peaks"})->ArgsProduct({{1, 2}, {1, 2, 4, 7}});

}  // namespace
