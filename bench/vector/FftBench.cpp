// The real FFT in place, with a work buffer, by order and processor level.
#include <benchmark/benchmark.h>

#include <vector>

#include "vector/simd.h"

namespace {

template <auto& Table>
void RealFft(benchmark::State& state) {
  const int order = static_cast<int>(state.range(0)), level = static_cast<int>(state.range(1));
  SimdFftRealSpec* spec = nullptr;
  int size = 0;
  if (SimdFftRealInitAlloc32fTable[level](&spec, order, SimdFftNormNone, 0) != SimdStatusOk ||
      SimdFftRealGetBufferSize32fTable[level](spec, &size) != SimdStatusOk) {
    return state.SkipWithError("no spec");
  }
  std::vector<uint8_t> buffer(size);
  // Silence, since anything else would sink to denormal numbers or rise to infinity over so many transforms.
  std::vector<float> data(size_t{1} << order);
  for (auto _ : state) Table[level](data.data(), spec, buffer.data());
  SimdFftRealFree32fTable[level](spec);
}

void OrdersAndLevels(benchmark::internal::Benchmark* benchmark) {
  benchmark->ArgNames({"order", "level"});
  for (int order = 6; order <= 20; order++) {
    for (int level = 0; level < SimdLevelCount; level++) benchmark->Args({order, level});
  }
}

BENCHMARK(RealFft<SimdFftRealForward32fTable>)->Name("RealFftForward")->Apply(OrdersAndLevels);
BENCHMARK(RealFft<SimdFftRealInverse32fTable>)->Name("RealFftInverse")->Apply(OrdersAndLevels);

}  // namespace
