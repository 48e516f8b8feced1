// A window of the editor's size with 150 controls in captioned panels, in the real style.
#include <benchmark/benchmark.h>

#include "gui/controls/MCaptionButton.h"
#include "gui/controls/MPanel.h"
#include "gui/layouts/layouts.h"
#include "support/windows/Desktop.h"
#include "widgets/buttons/MButton.h"
#include "widgets/buttons/MCheckBox.h"
#include "widgets/labels/MStatic.h"

namespace {

// The reference leads into what `desktop` made, so a caller keeps its Desktop for as long as it
// uses the window.
MWindow& OpenFullWindow(Desktop& desktop) {
  MWindow& window = desktop.MakeWindow();
  window.flags.keepRootSize = true;
  auto& column = window.AddLayout<MLayoutVertical>();
  // 5 panels of 10 rounds with 3 controls each make the 150; the panels and their caption buttons
  // come on top.
  for (int i = 0; i < 5; ++i) {
    auto& panel = column.Add<MPanel>("", MPanel::Framed);
    panel.SetCaption("Dynamics");
    panel.AddCaptionButton("Reset", "Reset");
    auto& grid = panel.AddLayout<MLayoutGrid>(9);
    for (int j = 0; j < 10; ++j) {
      grid.Add<MStatic>("", "Attack");
      grid.Add<MButton>("", "Listen");
      grid.Add<MCheckBox>("", "Link");
    }
  }
  window.SetSize({750, 600});
  desktop.Open(window);
  return window;
}

void LayOutAndPaintWindow(benchmark::State& state) {
  Desktop desktop;
  MWindow& window = OpenFullWindow(desktop);
  for (auto _ : state) {
    window.UpdateMinimalSize();
    window.Repaint();
  }
  // Read after the loop, so the counters show what the layout made of the 750 by 600 that was
  // asked for.
  state.counters["width"] = window.GetWidth();
  state.counters["height"] = window.GetHeight();
}
BENCHMARK(LayOutAndPaintWindow)->Unit(benchmark::kMillisecond);

void RepaintOneButton(benchmark::State& state) {
  Desktop desktop;
  // All 50 buttons carry this text and are built alike, so it does not matter which of them is
  // found.
  MControl& button = Desktop::FindByText(OpenFullWindow(desktop), "Listen");
  for (auto _ : state) button.Repaint();
}
BENCHMARK(RepaintOneButton)->Unit(benchmark::kMicrosecond);

}  // namespace
