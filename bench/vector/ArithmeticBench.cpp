// The operations over whole vectors, at each level and from 64 to 65,536 elements. "plain" is the loop that one would
// write without the library, compiled with -O3: what copies, fills, sums and products are measured against.
#include <benchmark/benchmark.h>

#include <string>
#include <vector>

#include "vector/simd.h"

namespace {

// Borrowed pointers to `len` floats each. Measure owns the memory and keeps it until its last
// round is over.
struct Vectors {
  int len;
  float *a, *b, *dst;
};

// The lambdas capture nothing and so convert to this plain function pointer, which lets the
// library's routines and the plain loops share one type.
struct Operation {
  const char* name;
  void (*run)(int level, const Vectors& v);
};
// All rows stay within `len` elements: Move shifts `a` down by one and so handles len - 1,
// Magnitude gets len / 2 as its count, and MinMax puts its second result in dst[1]. The in-place
// rows meet their own results again in the next round, so the constants must not let the data
// drift: 1e-15f vanishes in rounding beside 0.5, and -1 only flips the sign.
const Operation operations[] = {
    {"Zero", [](int l, const Vectors& v) { SimdZero32fTable[l](v.dst, v.len); }},
    {"Set", [](int l, const Vectors& v) { SimdSet32fTable[l](0.5f, v.dst, v.len); }},
    {"Copy", [](int l, const Vectors& v) { SimdCopy32fTable[l](v.a, v.dst, v.len); }},
    {"Move", [](int l, const Vectors& v) { SimdMove32fTable[l](v.a + 1, v.a, v.len - 1); }},
    {"Add", [](int l, const Vectors& v) { SimdAdd32fTable[l](v.a, v.b, v.dst, v.len); }},
    {"Sub", [](int l, const Vectors& v) { SimdSub32fTable[l](v.a, v.b, v.dst, v.len); }},
    {"AddInPlace", [](int l, const Vectors& v) { SimdAddInPlace32fTable[l](v.a, v.dst, v.len); }},
    {"SubInPlace", [](int l, const Vectors& v) { SimdSubInPlace32fTable[l](v.a, v.dst, v.len); }},
    {"AddConst", [](int l, const Vectors& v) { SimdAddConst32fTable[l](v.a, 0.5f, v.dst, v.len); }},
    {"AddConstInPlace", [](int l, const Vectors& v) { SimdAddConstInPlace32fTable[l](1e-15f, v.dst, v.len); }},
    {"MulConstInPlace", [](int l, const Vectors& v) { SimdMulConstInPlace32fTable[l](-1, v.dst, v.len); }},
    {"AddProduct", [](int l, const Vectors& v) { SimdAddProduct32fTable[l](v.a, v.b, v.dst, v.len); }},
    {"Abs", [](int l, const Vectors& v) { SimdAbs32fTable[l](v.a, v.dst, v.len); }},
    {"Square", [](int l, const Vectors& v) { SimdSquare32fTable[l](v.a, v.dst, v.len); }},
    {"ThresholdBelow", [](int l, const Vectors& v) { SimdThresholdBelowInPlace32fTable[l](v.dst, v.len, 0.25f); }},
    {"DotProduct", [](int l, const Vectors& v) { SimdDotProduct32fTable[l](v.a, v.b, v.len, v.dst); }},
    {"Max", [](int l, const Vectors& v) { SimdMax32fTable[l](v.a, v.len, v.dst); }},
    {"MinMax", [](int l, const Vectors& v) { SimdMinMax32fTable[l](v.a, v.len, v.dst, v.dst + 1); }},
    {"MaxIndex",
     [](int l, const Vectors& v) {
       // Only there to receive the position, which nobody reads; the maximum itself goes to `dst`.
       int index;
       SimdMaxIndex32fTable[l](v.a, v.len, v.dst, &index);
     }},
    {"MaxEvery", [](int l, const Vectors& v) { SimdMaxEveryInPlace32fTable[l](v.a, v.dst, v.len); }},
    {"Magnitude", [](int l, const Vectors& v) { SimdMagnitude32fcTable[l](v.a, v.dst, v.len / 2); }},
};

#pragma GCC push_options
#pragma GCC optimize("O3")
const Operation plain[] = {
    {"Set",
     [](int, const Vectors& v) {
       for (int i = 0; i < v.len; i++) v.dst[i] = 0.5f;
     }},
    {"Copy",
     [](int, const Vectors& v) {
       for (int i = 0; i < v.len; i++) v.dst[i] = v.a[i];
     }},
    {"Add",
     [](int, const Vectors& v) {
       for (int i = 0; i < v.len; i++) v.dst[i] = v.a[i] + v.b[i];
     }},
    {"MulConstInPlace",
     [](int, const Vectors& v) {
       for (int i = 0; i < v.len; i++) v.dst[i] *= -1;
     }},
};
#pragma GCC pop_options

void Measure(benchmark::State& run, const Operation& operation, int level) {
  const int len = run.range(0);
  std::vector<float> a(len), b(len, 0.5f), dst(len, 0.5f);
  // Scrambled values from 0 to 0.999: element 1 gets 7919 % 1000 = 919, so 0.919, and element 2
  // gets 0.838. The largest product, 65535 * 7919, still fits an int.
  for (int i = 0; i < len; i++) a[i] = static_cast<float>(i * 7919 % 1000) / 1000;
  const Vectors vectors = {len, a.data(), b.data(), dst.data()};
  for (auto _ : run) {
    operation.run(level, vectors);
    // Makes the compiler assume that memory is read here, so it cannot drop the stores of a round.
    benchmark::ClobberMemory();
  }
  // Counts elements and not calls, which makes the rates of different lengths comparable.
  run.SetItemsProcessed(run.iterations() * len);
}

// `kind` is joined to the name, as in "Add/level:0" or "Add/plain", and each such benchmark runs
// at three lengths.
void Register(const Operation& operation, const std::string& kind, int level) {
  benchmark::RegisterBenchmark((operation.name + kind).c_str(), Measure, operation, level)
      ->ArgName("len")
      ->Arg(64)
      ->Arg(1024)
      ->Arg(65536);
}

// The initialiser is what matters, not the value: it registers everything before main starts. Both
// tables must stand above it, since initialisation within a file follows the order of definition.
const bool registered = [] {
  for (const Operation& operation : operations)
    for (int level = 0; level < SimdLevelCount; level++) Register(operation, "/level:" + std::to_string(level), level);
  // The plain loops ignore their level, so 0 merely fills the place.
  for (const Operation& operation : plain) Register(operation, "/plain", 0);
  return true;
}();

}  // namespace
