// One repaint of the equalizer's graph at the editor's default size, with seven dynamic bands at work: alone, over
// the spectrum, and over the sonogram too.
#include <benchmark/benchmark.h>

#include "graphs/MGraphEditor.h"
#include "product/editor/MOmbrellEditor.h"
#include "support/ProductEditorTest.h"

namespace {

// Sets up the bands and the analyser of a hosted product, then times nothing but the repaint of
// its graph. The two flags choose what is drawn behind the curves. Fresh noise is played before
// each repaint, with the clock stopped.
void RepaintEqualizerGraph(benchmark::State& state, bool spectrum, bool sonogram) {
  Desktop desktop;
  HostedProduct product(desktop);
  for (double gain = 9; MDynamicBandPoint & band : product.Effect().equalizer.bands) {
    band.enabled = true;
    // The sign flips from band to band: the first gets a gain of -9 and a depth of 4.5, the second
    // 9 and -4.5. So each band's dynamics work against its gain.
    band.y = gain = -gain;
    band.dynamics.depth = -gain / 2;
  }
  product.Effect().Actualise();
  MSpectralAnalyzerAdvanced& analyser = product.Effect().autoEqualizer.analyser;
  analyser.settings.enabled = spectrum;
  analyser.settings.curves[0].showColorValuesFill = spectrum;
  analyser.settings.sonogramEnabled = sonogram;
  // The fields above are written directly, so this has to follow them, before any sound is played.
  analyser.ApplySettings();
  product.PlaySine(1000, 0.5);
  const std::vector<float> noise = Noise(0.3, 2400);

  MGraphEditor& graph = Desktop::Find<MOmbrellEditor>(product.Editor(), "Equalizer").GetGraph();
  for (auto _ : state) {
    state.PauseTiming();
    product.Play(noise);
    state.ResumeTiming();
    graph.Repaint();
  }
}
BENCHMARK_CAPTURE(RepaintEqualizerGraph, Alone, false, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(RepaintEqualizerGraph, Spectrum, true, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(RepaintEqualizerGraph, Sonogram, true, true)->Unit(benchmark::kMillisecond);

}  // namespace
