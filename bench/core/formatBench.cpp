// What a parameter's display costs: "{0}" with a number, next to the C library's formatting.
#include <benchmark/benchmark.h>

#include <cstdio>

#include "core/text/MFormat.h"

namespace {

// Times number formatting and parsing: Format beside snprintf, both with 440.25 and the unit, and
// then MString's conversions from text to double and back.
void BM_Format(benchmark::State& state) {
  double value = 440.25;
  for (auto _ : state) {
    // Makes the compiler treat the value as unknown, so that it can't work out the result ahead of
    // the loop.
    benchmark::DoNotOptimize(value);
    benchmark::DoNotOptimize(Format("{0.2} Hz", value));
  }
}
BENCHMARK(BM_Format);

void BM_Snprintf(benchmark::State& state) {
  double value = 440.25;
  for (auto _ : state) {
    char text[64];
    benchmark::DoNotOptimize(value);
    // "440.25 Hz" takes 9 characters and the ending zero, well within the 64.
    std::snprintf(text, sizeof(text), "%.2f Hz", value);
    benchmark::DoNotOptimize(text);
  }
}
BENCHMARK(BM_Snprintf);

void BM_ToDouble(benchmark::State& state) {
  const MString text = MString::CopyCString("1234.56789012");
  for (auto _ : state) benchmark::DoNotOptimize(MString::ToDouble(text));
}
BENCHMARK(BM_ToDouble);

void BM_FromDouble(benchmark::State& state) {
  double value = 1234.56789012;
  for (auto _ : state) {
    benchmark::DoNotOptimize(value);
    benchmark::DoNotOptimize(MString::FromDouble(value, 12));
  }
}
BENCHMARK(BM_FromDouble);

}  // namespace
