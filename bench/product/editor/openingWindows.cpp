// From the click to the painted window.
#include <benchmark/benchmark.h>

#include "support/ProductEditorTest.h"

namespace {

// Beside the controls that stand on the button.
Spot GetFace(MControl& editor, const MString& name) {
  MControl& button = Desktop::Find(editor, name);
  return {button, button.GetWidth() / 2, 8};
}

// Expects a running clock, stops it while the window closes, and starts it again for the next
// opening.
void CloseTopWindow(benchmark::State& state, Desktop& desktop) {
  state.PauseTiming();
  desktop.TopWindow().OnCloseButton();
  desktop.Settle();
  state.ResumeTiming();
}

void OpenWindowOf(benchmark::State& state, const char* button) {
  Desktop desktop;
  HostedProduct product(desktop);
  for (auto _ : state) {
    desktop.Click(GetFace(product.Editor(), button));
    // If the editor is still on top, the click has opened nothing, and CloseTopWindow would close
    // the editor itself. The return leaves the loop, as it must after an error.
    if (&desktop.TopWindow() == &product.Editor()) return state.SkipWithError("No window has opened.");
    CloseTopWindow(state, desktop);
  }
}
BENCHMARK_CAPTURE(OpenWindowOf, Modulator, "lfo0")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OpenWindowOf, MultiParameter, "multiparam0")->Unit(benchmark::kMillisecond);

// With the main menu.
void OpenMIDISettings(benchmark::State& state) {
  Desktop desktop;
  HostedProduct product(desktop);
  for (auto _ : state) {
    desktop.Click(Desktop::FindCaptionButton(product.Editor(), "settings"));
    ChooseFromMenu(desktop, {"MIDI settings"});
    CloseTopWindow(state, desktop);
  }
}
BENCHMARK(OpenMIDISettings)->Unit(benchmark::kMillisecond);

// It is modal, so its closing counts too.
void OpenParameterSelector(benchmark::State& state) {
  Desktop desktop;
  HostedProduct product(desktop);
  // The modulator's window is opened once, ahead of the loop, and stays open: the button clicked
  // below belongs to it.
  desktop.Click(GetFace(product.Editor(), "lfo0"));
  MControl& button = Desktop::Find(desktop.TopWindow(), "Target/Parameter");
  for (auto _ : state) {
    // The answer has to be arranged first, because the click doesn't return until the modal window
    // has closed.
    desktop.AnswerModal("Cancel");
    desktop.Click(button);
  }
}
BENCHMARK(OpenParameterSelector)->Unit(benchmark::kMillisecond);

}  // namespace
