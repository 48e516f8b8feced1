// The built module, as a host runs it: stereo blocks of 256 samples at 48 kHz. "realtime" tells how many times faster
// than the audio plays.
#include <benchmark/benchmark.h>
#include <dlfcn.h>
#include <malloc.h>

#include <random>
#include <string>

#include "plugin/vst2/vst2.h"

namespace {

constexpr int kCount = 256;
constexpr double kRate = 48000;

intptr_t AnswerEffect(vst2::Effect*, int32_t opcode, int32_t, intptr_t, void*, float) {
  static vst2::TimeInfo time = {};
  if (opcode != vst2::HostGetTime) return vst2::kVersion;
  time.tempo = 120;
  time.numerator = time.denominator = 4;
  time.position += kCount / kRate * 2;
  time.flags = vst2::TransportPlaying | vst2::PositionValid | vst2::TempoValid | vst2::SignatureValid;
  return reinterpret_cast<intptr_t>(&time);
}

class Instance {
 public:
  explicit Instance(std::string state = "") {
    static void* const module = dlopen(PRODUCT_MODULE, RTLD_NOW | RTLD_LOCAL);
    static const auto entry = reinterpret_cast<vst2::Effect* (*)(vst2::HostCallback)>(dlsym(module, "VSTPluginMain"));
    m_effect = entry(AnswerEffect);
    Call(vst2::SetSampleRate, 0, nullptr, kRate);
    Call(vst2::SetActive, 1);
    if (!state.empty()) Call(vst2::SetChunk, static_cast<intptr_t>(state.size()), state.data());
    std::minstd_rand random;
    for (auto& input : m_inputs)
      for (float& x : input) x = std::uniform_real_distribution<float>(-0.5, 0.5)(random);
  }
  Instance(const Instance&) = delete;
  ~Instance() { Call(vst2::Close); }

  void Process() {
    float* inputs[] = {m_inputs[0], m_inputs[1], m_inputs[2], m_inputs[3]};
    float* outputs[] = {m_outputs[0], m_outputs[1]};
    m_effect->processReplacing(m_effect, inputs, outputs, kCount);
  }

 private:
  intptr_t Call(int32_t opcode, intptr_t value = 0, void* data = nullptr, double option = 0) {
    return m_effect->dispatcher(m_effect, opcode, 0, value, data, static_cast<float>(option));
  }

  vst2::Effect* m_effect;
  float m_inputs[4][kCount];
  float m_outputs[2][kCount];
};

std::string GetBands(const std::string& settings) {
  std::string bands = "<Graph>";
  for (const char* x : {"1.6", "2", "2.4", "2.8", "3.2", "3.6", "4"})
    bands += std::string("<point x=\"") + x + "\" y=\"3\" q=\"0.707107\" type=\"Peak\" " + settings + "/>";
  return bands + "</Graph>";
}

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
