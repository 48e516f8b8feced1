// Text and filled graphs: what an editor draws most.
#include <benchmark/benchmark.h>

#include <cmath>

#include "graphics/MBitmap.h"
#include "graphics/drawer/MDrawerToMBitmap.h"
#include "graphics/text/MFont.h"

namespace {

const MString kLine = "Threshold -24.0 dB, ratio 4.00 : 1, done";  // 40 characters

struct Sheet {
  Sheet() : bitmap(750, 600), drawer(&bitmap) {
    font.LoadSystemFont("DejaVu Sans", false, false, true);
    font.SetSizeD(13, 0);
    bitmap.Fill({40, 40, 40});
  }

  MBitmap bitmap;
  MDrawerToMBitmap drawer;
  MFont font;
};

void DrawLineOfText(benchmark::State& state) {
  Sheet sheet;
  for (auto _ : state) {
    sheet.drawer.AlignedTextOut(sheet.font, {10, 10, 700, 30}, kLine, MTextMiddle, {220, 220, 220},
                                MColorOp::Alphablend);
  }
}
BENCHMARK(DrawLineOfText);

void MeasureLineOfText(benchmark::State& state) {
  Sheet sheet;
  for (auto _ : state) benchmark::DoNotOptimize(sheet.font.GetTextWidth(kLine));
}
BENCHMARK(MeasureLineOfText);

// The area below a curve with a point for each column. Zoomed in, it reaches far beyond the bitmap.
void FillGraph(benchmark::State& state) {
  Sheet sheet;
  MList<MPoint> area;
  for (int32_t x = 0; x < 750; ++x) {
    area.Append({x, static_cast<int32_t>(300 + state.range(0) * std::sin(x * 0.7) * std::sin(x * 0.01))});
  }
  area.Append({749, 599});
  area.Append({0, 599});
  for (auto _ : state) sheet.drawer.FillPolygon(area, {60, 140, 255, 90}, MColorOp::Alphablend);
}
BENCHMARK(FillGraph)->Arg(100)->Arg(1000000)->Unit(benchmark::kMicrosecond);

}  // namespace
