// One repaint of the equalizer's graph at the editor's default size, with seven dynamic bands at work.
#include <benchmark/benchmark.h>

#include "graphs/MGraphEditor.h"
#include "product/editor/MOmbrellEditor.h"
#include "support/ProductEditorTest.h"

namespace {

void RepaintEqualizerGraph(benchmark::State& state) {
  Desktop desktop;
  HostedProduct product(desktop);
  for (double gain = 9; MDynamicBandPoint & band : product.Effect().equalizer.bands) {
    band.enabled = true;
    band.y = gain = -gain;
    band.dynamics.depth = -gain / 2;
  }
  product.Effect().Actualise();
  product.PlaySine(1000, 0.5);

  MGraphEditor& graph = Desktop::Find<MOmbrellEditor>(product.Editor(), "Equalizer").GetGraph();
  for (auto _ : state) graph.Repaint();
}
BENCHMARK(RepaintEqualizerGraph)->Unit(benchmark::kMillisecond);

}  // namespace
