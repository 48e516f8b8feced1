// What drawn curves cost a sample, and signal generators an update.
#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

#include "dsp/curves/MADSR.h"
#include "dsp/curves/MEnvelope.h"
#include "dsp/curves/MEnvelopeComputer.h"
#include "dsp/curves/MSignalGenerator.h"

namespace {

// Times envelopes, the ADSR update and the signal generator. Zigzag makes the test envelope: an
// MEnvelopeComputer is built from it before values are read, one by one or as a block, and the
// generator takes it as a setting. As 1 / 512 is exact in binary, steps of that size from 0 to 1
// add up without rounding.
constexpr int32_t kCount = 512;

// Twenty points of one type, or of all in turn, with round corners.
MEnvelope Zigzag(int64_t type) {
  MEnvelope envelope;
  for (int32_t i = 0; i < 20; ++i) {
    // x runs from 0 to 1 inclusive, as 19 / 19.0 is 1, and y jumps between 0.1 and 0.9.
    auto point = std::make_unique<MEnvelope::Point>(i / 19.0, i % 2 ? 0.9 : 0.1, 0.4);
    point->cx = 0.3;
    point->smoothX1 = point->smoothX2 = 0.3;
    // A negative type cycles through 0 to 11: point 11 gets 11, point 12 gets 0 again.
    point->type = static_cast<MEnvelopePointType>(type < 0 ? i % 12 : type);
    envelope.points.Append(std::move(point));
  }
  return envelope;
}

void BM_FillEnvelope(benchmark::State& state) {
  MEnvelopeComputer computer(Zigzag(state.range(0)));
  std::vector<float> block(kCount);
  for (auto _ : state) {
    // Rewinds, so that each round fills the same stretch, from 0 to 511 / 512.
    computer.SetPosition(0);
    computer.FillFloat(block.data(), 0, 1.0 / kCount, kCount);
    benchmark::ClobberMemory();
  }
  state.SetItemsProcessed(state.iterations() * kCount);
}
// -1 is the mixture, 0 to 11 are one type each.
BENCHMARK(BM_FillEnvelope)->DenseRange(-1, 11);

void BM_EnvelopeValues(benchmark::State& state) {
  MEnvelopeComputer computer(Zigzag(1));
  double x = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(computer.GetValueAt(x));
    // Visits 513 positions, both ends included, then starts over.
    x = x < 1 ? x + 1.0 / kCount : 0;
  }
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK(BM_EnvelopeValues);

void BM_BuildEnvelope(benchmark::State& state) {
  const MEnvelope envelope = Zigzag(1);
  MEnvelopeComputer computer;
  for (auto _ : state) computer.Build(envelope);
}
BENCHMARK(BM_BuildEnvelope);

// A host automates a setting.
void BM_UpdateADSR(benchmark::State& state) {
  MADSR adsr;
  for (auto _ : state) {
    // Alternates between two values that add up to 0.03, such as 0.01 and 0.02, so the setting
    // moves without drifting away.
    adsr.settings.attack = 0.03 - adsr.settings.attack;
    adsr.UpdateEnvelope();
  }
}
BENCHMARK(BM_UpdateADSR);

// Everything that a wave can be made of.
void BM_UpdateWaveform(benchmark::State& state) {
  const auto generator = std::make_unique<MSignalGenerator>();
  auto& settings = generator->settings;
  settings.envelope = Zigzag(-1);
  settings.envelopeDepth = settings.stepDepth = 0.5;
  // The arguments are percentages: 0 and 100 become 0 and 1.
  settings.smoothness = state.range(0) / 100.0;
  auto& operations = settings.operations;
  operations.phase = operations.skew = operations.fullSkew = operations.halve = 0.3;
  for (double& level : operations.harmonicLevels) level = 0.1;
  operations.transformEnable = operations.amplitudeTransformEnable = true;
  for (auto _ : state) generator->UpdateWaveform();
}
BENCHMARK(BM_UpdateWaveform)->Arg(0)->Arg(100)->Unit(benchmark::kMillisecond);

void BM_GeneratorValue(benchmark::State& state) {
  const auto generator = std::make_unique<MSignalGenerator>();
  double phase = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(generator->GetValue(phase));
    phase = phase < 1 ? phase + 0.0013 : 0;
  }
}
BENCHMARK(BM_GeneratorValue);

}  // namespace
