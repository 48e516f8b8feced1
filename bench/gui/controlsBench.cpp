// What the toolkit costs in a window of the editor's size with 150 controls.
#include <benchmark/benchmark.h>

#include "gui/controls/MPanel.h"
#include "gui/layouts/layouts.h"
#include "support/windows/Desktop.h"
#include "values/UnitValues.h"
#include "widgets/buttons/MButton.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/values/MTracker.h"

namespace {

// Six panels, each with eleven rows of a label and a control.
MWindow& OpenEditor(Desktop& desktop) {
  MWindow& window = desktop.MakeWindow();
  auto& columns = window.AddLayout<MLayoutHorizontal>();
  for (int32_t x = 0; x < 3; ++x) {
    auto& column = columns.Add<MPanel>("").AddLayout<MLayoutVertical>();
    for (int32_t y = 0; y < 2; ++y) {
      MPanel& panel = column.Add<MPanel>("", MPanel::Framed);
      panel.SetCaption("Band");
      for (int32_t row = 0; row < 9; ++row) {
        // The tracker is added to the panel first and then handed over to get its label. Its name
        // repeats in all 54 of these rows.
        panel.AddLabeledControl("Depth", panel.Add<MTracker>("depth", std::make_unique<MValuePercents>(0.5, 0, 1)));
      }
      panel.AddLabeledControl("Phase", panel.Add<MCheckBox>("invert", "Invert", true));
      panel.AddLabeledControl("All", panel.Add<MButton>("reset", "Reset"));
    }
  }
  desktop.Open(window);
  desktop.Resize(window, {750, 600});
  return window;
}

// Times the minimal size and the update of the whole window together. Building and opening the
// window happen once, before the loop.
void LayOutAndPaintWindow(benchmark::State& state) {
  Desktop desktop;
  MWindow& window = OpenEditor(desktop);
  for (auto _ : state) {
    window.UpdateMinimalSize();
    window.UpdateWindow();
  }
  // Counted after the loop, so the search isn't timed. Both counters are plain values, not divided
  // by time.
  state.counters["controls"] = static_cast<double>(Desktop::FindAll<MControl>(window).size());
  state.counters["pixels"] = window.GetWidth() * window.GetHeight();
}
BENCHMARK(LayOutAndPaintWindow)->Unit(benchmark::kMillisecond);

void RepaintOneControl(benchmark::State& state) {
  Desktop desktop;
  // All 54 trackers with this name are made alike, so it doesn't matter which one is found.
  MControl& tracker = Desktop::Find(OpenEditor(desktop), "depth");
  for (auto _ : state) tracker.Repaint();
}
BENCHMARK(RepaintOneControl)->Unit(benchmark::kMicrosecond);

// Each round moves the mouse to the next button, so it leaves one control and enters another.
void MoveMouseBetweenControls(benchmark::State& state) {
  Desktop desktop;
  const std::vector<MButton*> buttons = Desktop::FindAll<MButton>(OpenEditor(desktop));
  size_t next = 0;
  // The remainder leads from the last button back to the first. It needs a list that isn't empty,
  // and OpenEditor adds a button to each of its six panels.
  for (auto _ : state) desktop.MoveMouse(*buttons[next++ % buttons.size()]);
}
BENCHMARK(MoveMouseBetweenControls)->Unit(benchmark::kMicrosecond);

}  // namespace
