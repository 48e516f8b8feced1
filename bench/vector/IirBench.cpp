// Filter cascades at each level. items_per_second counts the samples that left the whole cascade.
#include <benchmark/benchmark.h>

#include <vector>

#include "vector/simd.h"

namespace {

// The same cascade in either precision: every section gets the same six taps, so 14 sections take
// 84 numbers.
template <class Tap>
std::vector<Tap> Taps(int sections) {
  std::vector<Tap> taps;
  for (int k = 0; k < sections; k++) taps.insert(taps.end(), {Tap(1.01), Tap(-1.7), Tap(0.8), 1, Tap(-1.7), Tap(0.81)});
  return taps;
}

void Arguments(benchmark::internal::Benchmark* benchmark) {
  // 6 levels, 2 cascade lengths and 3 block lengths give 36 runs. Measure reads the ranges by
  // position, so the order here must match the order there.
  benchmark->ArgNames({"level", "sections", "len"})->ArgsProduct({{0, 1, 2, 3, 4, 5}, {1, 14}, {64, 1024, 65536}});
}

// `create`, `filter` and `free` are tables indexed by level. One level serves all three, so a
// state is filtered and freed by the level that made it.
template <class Tap, class Create, class Filter, class Free>
void Measure(benchmark::State& run, Create create, Filter filter, Free free) {
  const int level = run.range(0), sections = run.range(1), len = run.range(2);
  SimdIirState* state = nullptr;
  create[level](&state, Taps<Tap>(sections).data(), sections, nullptr);
  std::vector<float> src(len, 0.5f), dst(len);
  for (auto _ : run) {
    // The state is kept between rounds, so each block continues the signal of the last one.
    filter[level](src.data(), dst.data(), len, state);
    benchmark::ClobberMemory();
  }
  run.SetItemsProcessed(run.iterations() * len);
  free[level](state);
}

void DoubleTaps(benchmark::State& run) {
  // The samples are floats here too; only the taps are doubles.
  Measure<double>(run, SimdIirBiquadInitAlloc64fTable, SimdIirFilter32fTaps64fTable, SimdIirFree32fTaps64fTable);
}
BENCHMARK(DoubleTaps)->Apply(Arguments);

void FloatTaps(benchmark::State& run) {
  Measure<float>(run, SimdIirBiquadInitAlloc32fTable, SimdIirFilter32fTable, SimdIirFree32fTable);
}
BENCHMARK(FloatTaps)->Apply(Arguments);

// New taps for a running filter, as they come with every move of an interpolated parameter.
void SetDoubleTaps(benchmark::State& run) {
  // Built before the loop, so that only the handing over of one section's taps is timed.
  const std::vector<double> taps = Taps<double>(1);
  SimdIirState* state = nullptr;
  SimdIirBiquadInitAlloc64f(&state, taps.data(), 1, nullptr);
  for (auto _ : run) SimdIirSetTaps64f(taps.data(), state);
  SimdIirFree32fTaps64f(state);
}
BENCHMARK(SetDoubleTaps);

}  // namespace
