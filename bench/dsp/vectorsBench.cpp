// The arithmetic that every block of samples goes through, on 512 of them.
#include <benchmark/benchmark.h>

#include <vector>

#include "dsp/filters/Delay.h"
#include "dsp/simd/vectors.h"

namespace {

// Times the vector routines and the delay on one block. Run owns the two buffers, filled once with
// 0.5 and 0.25, and calls the given operation on them again and again, so what it writes is still
// there in the next round.
constexpr int32_t kCount = 512;

template <class Operation>
void Run(benchmark::State& state, Operation operation) {
  std::vector<float> source(kCount, 0.5f), destination(kCount, 0.25f);
  for (auto _ : state) {
    operation(destination.data(), source.data());
    benchmark::ClobberMemory();
  }
  state.SetItemsProcessed(state.iterations() * kCount);
}

void BM_ScaleVector(benchmark::State& state) {
  Run(state, [](float* dst, const float* src) { ScaleVector(dst, src, kCount, 0.7f); });
}
BENCHMARK(BM_ScaleVector);

void BM_AddScaledVector(benchmark::State& state) {
  // The tiny factor keeps the destination steady: 0.5 * 1e-9 is far below half a float step at
  // 0.25, about 1.5e-8, and rounds away.
  Run(state, [](float* dst, const float* src) { AddScaledVector(dst, src, kCount, 1e-9f); });
}
BENCHMARK(BM_AddScaledVector);

void BM_ClampVector(benchmark::State& state) {
  // 0.25 lies within the limits, so the values stay as they are.
  Run(state, [](float* dst, const float*) { ClampVectorInPlace(dst, kCount, -1, 1); });
}
BENCHMARK(BM_ClampVector);

// What every block that leaves the plug-in is checked with.
void BM_SumVector(benchmark::State& state) {
  Run(state, [](float*, const float* src) { benchmark::DoNotOptimize(SumVector(src, kCount)); });
}
BENCHMARK(BM_SumVector);

void BM_Delay(benchmark::State& state) {
  MAudioFilters::Delay delay;
  // 1 and 16 are shorter than a block, 2048 is four blocks long.
  delay.SetLength(static_cast<int32_t>(state.range(0)));
  Run(state, [&](float* dst, const float*) { delay.Process(dst, kCount); });
}
BENCHMARK(BM_Delay)->Arg(1)->Arg(16)->Arg(2048);

}  // namespace
