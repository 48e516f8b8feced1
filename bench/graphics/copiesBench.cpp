// Copies of a whole editor, 750 by 600 pixels.
#include <benchmark/benchmark.h>

#include <random>

#include "graphics/MBitmap.h"
#include "vector/simd.h"

namespace {

// Times drawing from one bitmap of an editor's size to another, with one function for each way of
// drawing. Run makes both with Picture, then repeats the given draw, each round on top of the last
// one's result. The edges of a rectangle are inclusive, so 749 and 599 cover 750 by 600 pixels.
constexpr MRect kEditor = {0, 0, 749, 599};

MBitmap Picture(int32_t width, int32_t height) {
  MBitmap bitmap(width, height);
  // The fixed seed gives the same pixels in each call, so runs can be compared, and source and
  // target start out equal.
  std::mt19937 random(1);
  for (int32_t y = 0; y < height; ++y) {
    for (int32_t x = 0; x < width; ++x) {
      const uint32_t bits = random();
      // One random number serves four components of 8 bits: 0x80FF1020 gives 32, 16, 255 and 128.
      bitmap.GetRow(y)[x] = MColor(bits & 255, bits >> 8 & 255, bits >> 16 & 255, bits >> 24);
    }
  }
  return bitmap;
}

template <class Draw>
void Run(benchmark::State& state, Draw draw) {
  SimdLibraryInit();
  const MBitmap source = Picture(750, 600);
  MBitmap target = Picture(750, 600);
  for (auto _ : state) {
    draw(target, source);
    benchmark::ClobberMemory();
  }
  // iterations() comes first and is 64 bits wide: at 1,800,000 bytes a round, a 32-bit product
  // would overflow after 1,193 rounds.
  state.SetBytesProcessed(state.iterations() * 750 * 600 * 4);
}

void CopyRect(benchmark::State& state) {
  Run(state, [](MBitmap& target, const MBitmap& source) { target.CopyRect(kEditor, source, {}); });
}
BENCHMARK(CopyRect)->Unit(benchmark::kMicrosecond);

template <MColorOp op>
void BitBlt(benchmark::State& state) {
  Run(state, [](MBitmap& target, const MBitmap& source) { target.BitBlt<op>(kEditor, source, {}); });
}
BENCHMARK(BitBlt<MColorOp::Alphablend>)->Unit(benchmark::kMicrosecond);
BENCHMARK(BitBlt<kAlphablendExact>)->Unit(benchmark::kMicrosecond);
BENCHMARK(BitBlt<MColorOp::Copy>)->Unit(benchmark::kMicrosecond);
BENCHMARK(BitBlt<MColorOp::Overlay>)->Unit(benchmark::kMicrosecond);
BENCHMARK(BitBlt<MColorOp::Lighten>)->Unit(benchmark::kMicrosecond);
BENCHMARK(BitBlt<MColorOp::IncContrast>)->Unit(benchmark::kMicrosecond);
BENCHMARK(BitBlt<MColorOp::Color>)->Unit(benchmark::kMicrosecond);

void FillRectangle(benchmark::State& state) {
  Run(state, [](MBitmap& target, const MBitmap&) {
    target.FillRectangle<MColorOp::Alphablend>(kEditor, {10, 20, 30, 128});
  });
}
BENCHMARK(FillRectangle)->Unit(benchmark::kMicrosecond);

void PatBlt(benchmark::State& state) {
  Run(state, [](MBitmap& target, const MBitmap& source) {
    // Takes 16 by 16 pixels of the source, as 5 to 20 includes both ends.
    target.PatBlt<kAlphablendExact>(kEditor, source, {5, 5, 5 + 15, 5 + 15}, 255, {});
  });
}
BENCHMARK(PatBlt)->Unit(benchmark::kMicrosecond);

void StretchBlt(benchmark::State& state) {
  Run(state, [](MBitmap& target, const MBitmap& source) {
    // Stretches 512 by 300 pixels to 750 by 600: about 1.46 times in width, twice in height.
    target.StretchBlt<kAlphablendExact>(kEditor, source, {0, 0, 511, 299});
  });
}
BENCHMARK(StretchBlt)->Unit(benchmark::kMicrosecond);

}  // namespace
