// Every operation reads the whole library.
#include <benchmark/benchmark.h>

#include "presets/LargeLibrary.h"

namespace {

// Times single operations on a library filled beforehand. Real time is used because CPU time would
// leave out any waiting for the disk.
void StepPreset(benchmark::State& state) {
  LargeLibrary library;
  for (auto _ : state) library.presets.StepPreset(1);
}
BENCHMARK(StepPreset)->Unit(benchmark::kMillisecond)->UseRealTime();

void AddPreset(benchmark::State& state) {
  LargeLibrary library;
  for (auto _ : state) library.presets.AddPreset("Another");
}
BENCHMARK(AddPreset)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
