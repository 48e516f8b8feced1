// What the style costs: reading the built-in package, and the background of one control of each type.
#include <benchmark/benchmark.h>

#include "gui/system/MDrawerUsingStyle.h"
#include "styles/MTexturedStyle.h"
#include "support/windows/Desktop.h"

namespace {

// Each round builds a fresh temporary style, so its construction and destruction are timed
// together with the loading.
void LoadAndInitialize(benchmark::State& state) {
  for (auto _ : state) MTexturedStyle().Initialize(nullptr);
}
BENCHMARK(LoadAndInitialize)->Unit(benchmark::kMillisecond);

// Everything up to the loop is set up once, so only DrawBackground is timed. `desktop` is declared
// first and therefore destroyed last, after the drawer and the bitmap.
void Background(benchmark::State& state, MControlType type, int32_t width, int32_t height) {
  Desktop desktop;
  auto& control = desktop.MakeWindow().Add<MControl>("control");
  // A plain MControl takes on each type through this field, so the runs differ in type and size
  // but not in the class of the control.
  control.controlType = type;
  control.SetCaption("Dynamics");
  control.sizeX = width;
  control.sizeY = height;
  // As large as the control, so that the whole background has pixels to land on.
  MBitmap bitmap(width, height, true);
  MDrawerUsingStyle drawer(&control, control.GetStyle(), &bitmap);
  for (auto _ : state) control.GetStyle().DrawBackground(control, drawer);
}
BENCHMARK_CAPTURE(Background, window, MControlType::Window, 750, 600)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Background, panel, MControlType::Panel, 740, 400)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Background, control, MControlType::Control, 740, 400)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Background, button, MControlType::Button, 80, 20)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Background, checkbox, MControlType::CheckBox, 120, 20)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Background, tracker, MControlType::Tracker, 200, 20)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Background, knob, MControlType::Knob, 104, 40)->Unit(benchmark::kMicrosecond);

}  // namespace
