// The mathematics over the 1024 bins of a spectrum, at each level, and beside it the C library called for each element.
#include <benchmark/benchmark.h>

#include <cmath>
#include <string>
#include <vector>

#include "vector/simd.h"

namespace {

constexpr int bins = 1024;

// The vectors lie apart by no whole number of pages, which would slow down every store.
struct Vectors {
  // Must stay the first member: the pointers below are initialised from it. They point into this
  // memory, so a copy of the struct would still refer to the original's vector; pass it by
  // reference.
  std::vector<float> memory = std::vector<float>(8 * bins);
  // `dst` starts at float 3272, which is 3 pages of 4096 bytes and 800 bytes behind `src`; `dst2`
  // lies 2 pages and 800 bytes behind `dst` and ends at float 6544 of 8192.
  float *const src = memory.data(), *const dst = src + 3 * bins + 200, *const dst2 = dst + 2 * bins + 200;

  Vectors(float from, float to) {
    // Fills two floats for each bin, since Magnitude and Phase read pairs. 389 is odd, so 1024
    // elements in a row meet each step of the range once, in scrambled order: 0, 389, 778, 143.
    // `to` itself is not reached.
    for (int i = 0; i < 2 * bins; i++) src[i] = from + (to - from) * static_cast<float>(i * 389 % bins) / bins;
  }
};

template <class Function>
void EachElement(const Vectors& v, Function function) {
  for (int i = 0; i < bins; i++) v.dst[i] = function(v.src[i]);
}

// Each row pairs a library routine with its C counterpart over the same input range. Ln starts at
// 1e-6 to keep clear of the logarithm of zero. The C loop for Hann multiplies `dst` in place,
// which starts as zeros and so stays zero over any number of rounds.
const struct {
  const char* name;
  float from, to;
  void (*run)(int level, const Vectors& v);
  void (*cLibrary)(const Vectors& v);
} routines[] = {
    {"Ln", 1e-6f, 2, [](int l, const Vectors& v) { SimdLn32fTable[l](v.src, v.dst, bins); },
     [](const Vectors& v) { EachElement(v, [](float x) { return std::log(x); }); }},
    {"Exp", -20, 3, [](int l, const Vectors& v) { SimdExp32fTable[l](v.src, v.dst, bins); },
     [](const Vectors& v) { EachElement(v, [](float x) { return std::exp(x); }); }},
    {"Sqrt", 0, 2, [](int l, const Vectors& v) { SimdSqrt32fTable[l](v.src, v.dst, bins); },
     [](const Vectors& v) { EachElement(v, [](float x) { return std::sqrt(x); }); }},
    {"SinCos", 0, 7, [](int l, const Vectors& v) { SimdSinCos32fTable[l](v.src, v.dst, v.dst2, bins); },
     [](const Vectors& v) {
       // Two passes, the cosines written over the sines, because the C functions give one result
       // per call.
       EachElement(v, [](float x) { return std::sin(x); });
       EachElement(v, [](float x) { return std::cos(x); });
     }},
    {"Pow", 0.01f, 1, [](int l, const Vectors& v) { SimdPowConst32fTable[l](v.src, 2.3f, v.dst, bins); },
     [](const Vectors& v) { EachElement(v, [](float x) { return std::pow(x, 2.3f); }); }},
    {"Magnitude", -1, 1, [](int l, const Vectors& v) { SimdMagnitude32fcTable[l](v.src, v.dst, bins); },
     [](const Vectors& v) {
       // Bin i lies at 2i and 2i + 1, so the last bin reads floats 2046 and 2047, the end of what
       // the constructor filled.
       for (int i = 0; i < bins; i++) v.dst[i] = std::hypot(v.src[2 * i], v.src[2 * i + 1]);
     }},
    {"Phase", -1, 1, [](int l, const Vectors& v) { SimdPhase32fcTable[l](v.src, v.dst, bins); },
     [](const Vectors& v) {
       // atan2 takes the second number of the pair first.
       for (int i = 0; i < bins; i++) v.dst[i] = std::atan2(v.src[2 * i + 1], v.src[2 * i]);
     }},
    {"Hann", 1, 1, [](int l, const Vectors& v) { SimdWindowHann32fTable[l](v.dst, bins); },
     [](const Vectors& v) {
       // One full turn over 1023 steps: the weight is 0 at bin 0, close to 1 in the middle and 0
       // again at bin 1023.
       for (int i = 0; i < bins; i++)
         v.dst[i] *= 0.5f - 0.5f * std::cos(6.2831853f / (bins - 1) * static_cast<float>(i));
     }},
};

void Measure(benchmark::State& state, const Vectors& vectors, auto run) {
  for (auto _ : state) {
    run(vectors);
    benchmark::ClobberMemory();
  }
  state.SetItemsProcessed(state.iterations() * bins);
}

// A window's worth of pixels, copied and filled.
void CopyPixels(benchmark::State& state) {
  const int width = 750, height = 600;
  std::vector<uint32_t> src(width * height), dst(width * height);
  for (auto _ : state) {
    // The strides are in bytes: 750 pixels of 4 bytes make 3000, so the rows follow each other
    // without gaps.
    SimdCopy2D32uTable[state.range(0)](src.data(), width * 4, dst.data(), width * 4, width, height);
    benchmark::ClobberMemory();
  }
  // 1,800,000 bytes a round, each pixel counted once although it is both read and written.
  state.SetBytesProcessed(state.iterations() * width * height * 4);
}
void FillPixels(benchmark::State& state) {
  const int width = 750, height = 600;
  const uint32_t color = 0xFF336699;
  std::vector<uint32_t> dst(width * height);
  for (auto _ : state) {
    SimdSet2D32uTable[state.range(0)](&color, dst.data(), width * 4, width, height);
    benchmark::ClobberMemory();
  }
  state.SetBytesProcessed(state.iterations() * width * height * 4);
}
// DenseRange includes both ends, hence the - 1; the number arrives as range(0) and picks the table
// entry.
BENCHMARK(CopyPixels)->DenseRange(0, SimdLevelCount - 1);
BENCHMARK(FillPixels)->DenseRange(0, SimdLevelCount - 1);

// Runs before main, and after `routines` above has been initialised.
[[maybe_unused]] const bool registered = [] {
  for (const auto& routine : routines) {
    const auto add = [&](const std::string& variant, auto run) {
      // Runs long after this loop has ended. `run` is therefore copied, while `routine` may be a
      // reference because the table lives as long as the program.
      benchmark::RegisterBenchmark((routine.name + variant).c_str(), [=, &routine](benchmark::State& state) {
        // The vectors are made anew for each run, before the timed loop begins.
        Measure(state, Vectors(routine.from, routine.to), run);
      });
    };
    add("/C library", routine.cLibrary);
    for (int level = 0; level < SimdLevelCount; level++)
      add("/" + std::to_string(level), [=, &routine](const Vectors& v) { routine.run(level, v); });
  }
  return true;
}();

}  // namespace
