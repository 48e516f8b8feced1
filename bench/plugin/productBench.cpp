// The built module, as a host runs it: stereo blocks of 256 samples at 48 kHz. "realtime" tells how many times faster
// than the audio plays.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <string>

#include "plugin/Instance.h"

namespace {

// One of each kind.
std::string GetModulators() {
  std::string modulators = "<LFOs>";
  int index = 0;
  for (const std::string mode : {"Normal", "Envelope", "Random", "Pitch"}) {
    const std::string number = std::to_string(index++);
    modulators += "<LFO" + number + " Enabled=\"1\" Mode=\"" + mode + "\"><Parameter ParameterName=\"Equalizer band " +
                  number + " - Gain " + number + "\"/></LFO" + number + ">";
  }
  return modulators + "</LFOs>";
}

void Run(benchmark::State& state, const std::string& settings) {
  Instance instance(settings.empty() ? "" : "<settings>" + settings + "</settings>");
  for (auto _ : state) instance.Process();
  state.counters["realtime"] = benchmark::Counter(state.iterations() * kCount / kRate, benchmark::Counter::kIsRate);
}

void BM_Defaults(benchmark::State& state) { Run(state, ""); }
BENCHMARK(BM_Defaults);

void BM_StaticBands(benchmark::State& state) { Run(state, GetBands("")); }
BENCHMARK(BM_StaticBands);

void BM_DynamicBands(benchmark::State& state) { Run(state, GetBands("Dynamics.Depth=\"6\"")); }
BENCHMARK(BM_DynamicBands);

void BM_DynamicBandsAndModulators(benchmark::State& state) {
  Run(state, GetBands("Dynamics.Depth=\"6\"") + GetModulators());
}
BENCHMARK(BM_DynamicBandsAndModulators);

// From nothing to the first block, while another instance is there.
void BM_NewInstance(benchmark::State& state) {
  const auto count = [] {
    const auto info = mallinfo2();
    return info.uordblks + info.hblkhd;
  };
  const Instance first;
  const size_t before = count();
  size_t used = 0;
  for (auto _ : state) {
    Instance instance;
    instance.Process();
    used = count() - before;
  }
  state.counters["MB"] = static_cast<double>(used) / 1e6;
}
BENCHMARK(BM_NewInstance)->Unit(benchmark::kMillisecond);

}  // namespace
