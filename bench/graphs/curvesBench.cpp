// One repaint of an envelope's editor of 600 by 300 pixels, with its grid and labels.
#include <benchmark/benchmark.h>

#include <cmath>

#include "dsp/curves/MEnvelope.h"
#include "graphs/MGraphEditor.h"
#include "graphs/curves/MEnvelopeEditorControl.h"
#include "support/windows/Desktop.h"

namespace {

// Builds a wavy envelope, shows it in an editor inside an open window and times Repaint alone. The
// control is given a pointer to the envelope, which is declared before the desktop and so
// destroyed after it.
void RepaintEnvelope(benchmark::State& state) {
  MEnvelope envelope;
  const auto count = static_cast<int32_t>(state.range(0));
  for (int32_t i = 0; i < count; ++i) {
    // Needs a count of at least 2, as 1 would divide by zero. The last of 50 points lies at 49 /
    // 49.0 = 1.
    envelope.points.Append(std::make_unique<MEnvelope::Point>(i / (count - 1.0), 0.6 + 0.35 * std::sin(i), 0.4));
    envelope.points[i]->smoothX1 = 0.3;
  }
  Desktop desktop;
  MWindow& window = desktop.MakeWindow();
  MGraphEditor& editor = window.AddClient<MEnvelopeEditorControl>("Shape", &envelope, nullptr).GetGraphEditor();
  editor.SetMinClientSize(600, 300);
  desktop.Open(window);
  for (auto _ : state) editor.Repaint();
}
BENCHMARK(RepaintEnvelope)->Arg(50)->Unit(benchmark::kMillisecond);

}  // namespace
