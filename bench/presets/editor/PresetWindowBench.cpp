// From the click on "Presets" to the painted window, with 5,000 presets in one folder.
#include <benchmark/benchmark.h>

#include "presets/LargeLibrary.h"
#include "presets/editor/MPresetBar.h"
#include "support/windows/Desktop.h"

namespace {

void OpenPresetWindow(benchmark::State& state) {
  Desktop desktop;
  LargeLibrary library;
  MPresetBar& bar = AddPresetBar(desktop.MakeWindow(), library.presets);
  for (auto _ : state) {
    bar.OpenWindow();
    desktop.Settle();
  }
}
BENCHMARK(OpenPresetWindow)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
