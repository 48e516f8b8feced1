// What values cost where there are many: a plug-in makes and shows about a thousand.
#include <benchmark/benchmark.h>

#include <memory>

#include "values/MValueEnum.h"
#include "values/UnitValues.h"
#include "values/styleParts.h"

namespace {

void MakeValue(benchmark::State& state) {
  double variable = 0.5;
  // The pointer is a temporary, so a round covers allocation, construction, destruction and
  // release.
  for (auto _ : state) benchmark::DoNotOptimize(std::make_unique<MValuePercents>(&variable, 0, 1));
  // The object itself, without anything it may hold elsewhere on the heap.
  state.counters["bytes"] = sizeof(MValuePercents);
}
BENCHMARK(MakeValue);

void ShowText(benchmark::State& state) {
  const MValuePercents value(0.5, 0, 1);
  for (auto _ : state) benchmark::DoNotOptimize(value.GetText());
}
BENCHMARK(ShowText);

void TakeText(benchmark::State& state) {
  MValueGain value(0, -24, 24);
  const MString texts[] = {"+3.00 dB", "-3.00 dB"};
  int i = 0;
  // The index runs 1, 0, 1, 0, so every round brings another text than the round before and none
  // merely repeats the current value.
  for (auto _ : state) benchmark::DoNotOptimize(value.SetText(texts[i ^= 1]));
}
BENCHMARK(TakeText);

void FindName(benchmark::State& state) {
  const MString name = MString::CopyCString("checkboxgrayed");
  for (auto _ : state) benchmark::DoNotOptimize(FindIdentifier<MStdIcon>(name));
}
BENCHMARK(FindName);

}  // namespace
