/*
 * Turns a finding from 0 to 1 into an output, either by stretching it to -1 to 1 or by reading the
 * generator's wave at a matching place, and then blends that with the running wave.
 */
#include "modulation/modulators/MLFOProjection.h"

#include <algorithm>

#include "dsp/curves/MSignalGenerator.h"
#include "modulation/settings.h"
#include "values/textcallbacks.h"

namespace {

constexpr MSetting<MLFOProjection> kSettings[] = {
    {&MLFOProjection::lfoModulation, "LFO modulation", "LFOModulation", 0, 1, 0, TextCallbackPercent},
    {&MLFOProjection::phase, "Phase", "PhaseShift", 0, 1, 0.75, TextCallbackDegrees},
    {&MLFOProjection::intervalSize, "Interval size", "IntervalSize", 0, 2, 0.5, TextCallbackDegrees},
};

}  // namespace

MLFOProjection::MLFOProjection(const char* source) { DefineSettings(*this, kSettings, source); }

void MLFOProjection::Store(const MXMLExchange& exchange) {
  StoreSettings(exchange, *this, kSettings);
  exchange.ExchangeUnlessDefault("Project", project, true);
}

// Unprojected, a finding of 0.75 becomes 0.5. With a share of 0.25 and a wave at -1, the answer is
// 0.25 * -1 + 0.75 * 0.5 = 0.125.
double MLFOProjection::GetOutput(double found, double wave, const MSignalGenerator& generator) const {
  const double own = project ? generator.GetValue(phase.continuous.value + intervalSize.continuous.value * found)
                             : std::clamp(2 * found - 1, -1.0, 1.0);
  const double share = lfoModulation.continuous.value;
  return share * wave + (1 - share) * own;
}
