// The mathematics of the analyser and the dynamics over its 1024 bins, beside the C library called for each of them.
#include <benchmark/benchmark.h>

#include <cmath>
#include <vector>

#include "vector/simd.h"

namespace {

constexpr int bins = 1024;

// Spreads `bins` values over from..to in scrambled order, without reaching `to`. With -20 and 3,
// element 1 becomes -20 + 23 * 389 / 1024, about -11.26.
std::vector<float> Spread(float from, float to) {
  std::vector<float> values(bins);
  for (int i = 0; i < bins; i++) values[i] = from + (to - from) * (i * 389 % bins) / bins;
  return values;
}

// Library routines and EachElement share this signature, so both are timed by the same loop
// through a function pointer. The returned int is ignored.
void Run(benchmark::State& state, const std::vector<float>& src, int (*routine)(const float*, float*, int)) {
  std::vector<float> dst(bins);
  for (auto _ : state) {
    routine(src.data(), dst.data(), bins);
    // Lets the address escape, so that ClobberMemory on the next line counts the stores to `dst`
    // as seen and the compiler must keep them.
    benchmark::DoNotOptimize(dst.data());
    benchmark::ClobberMemory();
  }
  state.SetItemsProcessed(state.iterations() * bins);
}

// The function is a template argument, so the compiler knows it and may inline it. The 0 only
// serves to match the signature that Run expects.
template <float (*function)(float)>
int EachElement(const float* src, float* dst, int len) {
  for (int i = 0; i < len; i++) dst[i] = function(src[i]);
  return 0;
}
// std::log and its like are overloaded; these wrappers give EachElement one function of a fixed
// type each.
float Log(float x) { return std::log(x); }
float Exp(float x) { return std::exp(x); }
float Sqrt(float x) { return std::sqrt(x); }

void Ln(benchmark::State& state) { Run(state, Spread(1e-6f, 2), SimdLn32fTable[state.range(0)]); }
void LnCLibrary(benchmark::State& state) { Run(state, Spread(1e-6f, 2), EachElement<Log>); }
void Exponential(benchmark::State& state) { Run(state, Spread(-20, 3), SimdExp32fTable[state.range(0)]); }
void ExponentialCLibrary(benchmark::State& state) { Run(state, Spread(-20, 3), EachElement<Exp>); }
void SquareRoot(benchmark::State& state) { Run(state, Spread(0, 2), SimdSqrt32fTable[state.range(0)]); }
void SquareRootCLibrary(benchmark::State& state) { Run(state, Spread(0, 2), EachElement<Sqrt>); }

// The argument is the index into the routine's table. The C library versions read no range and so
// take none.
BENCHMARK(Ln)->Arg(SimdLevelGeneric)->Arg(SimdLevelAvx);
BENCHMARK(LnCLibrary);
BENCHMARK(Exponential)->Arg(SimdLevelGeneric)->Arg(SimdLevelAvx);
BENCHMARK(ExponentialCLibrary);
BENCHMARK(SquareRoot)->Arg(SimdLevelGeneric)->Arg(SimdLevelAvx);
BENCHMARK(SquareRootCLibrary);

}  // namespace
