// What graphs and knobs are drawn with.
#include <benchmark/benchmark.h>

#include <cmath>

#include "graphics/MBitmap.h"

namespace {

// Times lines, circles and a rounded rectangle on one bitmap. Run fills it once and then repeats
// the drawing, so the colour goes over what earlier rounds left. Curve feeds both line benchmarks,
// PolyLine with whole pixels and LineToD with fractions.
constexpr MColor kColor(200, 100, 50, 180);

template <class Draw>
void Run(benchmark::State& state, Draw draw) {
  MBitmap bitmap(750, 600);
  bitmap.Fill({10, 20, 30});
  for (auto _ : state) {
    draw(bitmap);
    benchmark::ClobberMemory();
  }
}

// A curve over the whole width, with a point for each column.
double Curve(int32_t x) { return 300 + 250 * std::sin(x / 40.0); }

void PolyLine(benchmark::State& state) {
  MList<MPoint> points;
  // Made once, outside the timing. The cast cuts off the fraction, so Curve(1) = 306.2 becomes
  // 306.
  for (int32_t x = 0; x < 750; ++x) points.Append({x, static_cast<int32_t>(Curve(x))});
  Run(state, [&](MBitmap& bitmap) { bitmap.PolyLine<MColorOp::Alphablend>(points, kColor); });
}
BENCHMARK(PolyLine)->Unit(benchmark::kMicrosecond);

void LineToD(benchmark::State& state) {
  Run(state, [](MBitmap& bitmap) {
    // Without this, the first line would come back from the last round's end at x = 749.
    bitmap.MoveToD({0, Curve(0)});
    // x + 0.0 makes a double, as braces refuse to narrow an int. The sines are timed along with
    // the lines.
    for (int32_t x = 1; x < 750; ++x) bitmap.LineToD<MColorOp::Overlay>({x + 0.0, Curve(x)}, kColor);
  });
}
BENCHMARK(LineToD)->Unit(benchmark::kMicrosecond);

void CircleOutline(benchmark::State& state) {
  Run(state, [](MBitmap& bitmap) { bitmap.CircleOutline<MColorOp::Alphablend>({375, 300}, 100, kColor); });
}
BENCHMARK(CircleOutline)->Unit(benchmark::kMicrosecond);

void FillCircle(benchmark::State& state) {
  Run(state, [](MBitmap& bitmap) { bitmap.FillCircle<MColorOp::Alphablend>({375, 300}, 100, kColor); });
}
BENCHMARK(FillCircle)->Unit(benchmark::kMicrosecond);

void FillRoundRectangle(benchmark::State& state) {
  Run(state, [](MBitmap& bitmap) {
    bitmap.FillRoundRectangle<MColorOp::Alphablend>({100, 100, 399, 299}, 12, kColor);
  });
}
BENCHMARK(FillRoundRectangle)->Unit(benchmark::kMicrosecond);

}  // namespace
